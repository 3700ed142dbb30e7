/*
 * Keeps one row with portrait, name and health bar for each active ally. OnFrame compares the
 * allies with those in _lines and lets Fill build all rows anew when they differ. After that it
 * updates the bars, so new rows have their health in the same frame.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Quests.Walking;

namespace Corvane.Game.UI.Display;

/// <summary>Who fights beside the player, and how he is.</summary>
public sealed class FriendsUI : Component
{
    [MustBeSet] public Template? friendTemplate;

    [Inject] private EnemyAIManager _enemies = null!;

    private readonly List<Line> _lines = [];

    protected override void OnFrame()
    {
        IReadOnlyList<BaseCharacterAI> friends = _enemies.GetActiveAllies();
        bool isChanged = friends.Count != _lines.Count;
        // Order counts too: two friends who change places cause a new list. With different counts
        // the loop doesn't start, so _lines isn't read past its end.
        for (int i = 0; i < friends.Count && !isChanged; i++)
        {
            isChanged = _lines[i].Friend != friends[i];
        }

        if (isChanged)
        {
            Fill(friends);
        }

        foreach (Line line in _lines)
        {
            // Health as a share of 1: 30 of 120 gives 0.25. An ally whose MaxHealth is 0 isn't
            // divided by it and shows a full bar.
            float share = line.Friend switch
            {
                AllyAI { MaxHealth: > 0 } friend => (float)friend.CurrentHealth / friend.MaxHealth,
                ProtectNpcObjectiveAgent guarded => guarded.Health,
                _ => 1f,
            };
            if (line.Health.Value != share)
            {
                line.Health.Value = share;
            }
        }
    }

    private void Fill(IReadOnlyList<BaseCharacterAI> friends)
    {
        foreach (Line line in _lines)
        {
            line.Object.Destroy();
        }

        _lines.Clear();
        for (int i = 0; i < friends.Count; i++)
        {
            SceneObject thing = World.Copy(friendTemplate!, Transform);
            if (friends[i] is AllyAI { characterData: { } who })
            {
                // The person whom the figure shows goes before the sprite of the character data,
                // which serves when there is no figure or its name is empty.
                thing.GetBelow<Portrait>()!.Person = friends[i].GetBelow<PersonFigure>()?.Person is { Length: > 0 } shown ? shown : who.characterSprite;
                thing.GetBelow<Label>()!.Text = who.characterName;
            }
            else if (friends[i] is ProtectNpcObjectiveAgent guarded)
            {
                thing.GetBelow<Portrait>()!.Person = guarded.NpcId;
                thing.GetBelow<Label>()!.Text = guarded.DisplayName;
            }

            _lines.Add(new Line(friends[i], thing, thing.GetBelow<Bar>()!));
        }
    }

    private readonly record struct Line(BaseCharacterAI Friend, SceneObject Object, Bar Health);
}
