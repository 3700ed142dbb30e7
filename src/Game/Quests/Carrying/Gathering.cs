using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Quests.Carrying;

/// <summary>What is played with several people who stand there for the quest: the interact key asks each, and each answers himself.</summary>
public abstract class Gathering : StepPart
{
    private const float Near = 30f;

    /// <summary>People answer from as far as one stands to talk, and from beside them; in a queue it is whoever one looks at.</summary>
    private const float Reach = 3.2f;

    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private Talks _talks = null!;

    private readonly Dictionary<string, AskedSpot> _spots = [];
    private readonly List<QuestPerson> _people = [];

    /// <summary>Two of them don't make the same joke.</summary>
    private readonly HashSet<TalkRow> _said = [];
    private TicketUI? _card;

    /// <summary>What there is to know meanwhile.</summary>
    private protected TicketUI? Card => _card ??= World.Find<TicketUI>();

    private protected bool IsNear => IsPlayerWithin(Near);

    protected override void OnDestroy()
    {
        _card?.Show(null, "");
        foreach (AskedSpot spot in _spots.Values)
        {
            if (spot.IsAlive())
            {
                spot.Object.Destroy();
            }
        }
    }

    private protected Transform? SpotOf(string who) => _spots.GetValueOrDefault(who)?.Transform;

    /// <summary>Says what the key would do with somebody; nothing for nobody.</summary>
    /// <param name="ahead">So far before him one is asked to stand.</param>
    /// <param name="rests">Whoever has just answered is left in peace for so long.</param>
    /// <param name="isHandedOver">Whether one stands before him for it, and doesn't call it across the street.</param>
    /// <param name="isFarFetched">Whether only whoever stands right before him can mean that.</param>
    private protected void Offer(string who, string prompt, Action asked, float ahead = 0f, bool isUrgent = true, InteractionType kind = InteractionType.INTERACT, double rests = 0.0, bool isFarFetched = false, bool isHandedOver = false)
    {
        if (!_spots.TryGetValue(who, out AskedSpot? spot))
        {
            if (BodyOf(who) is not { } body)
            {
                return;
            }

            _spots[who] = spot = Interactable.Place<AskedSpot>(Object.Scene!, "Ask " + who, body.Position + body.Forward * ahead, body.Yaw, place =>
            {
                (place.interactionType, place.IsUrgent, place.IsFarFetched) = (kind, isUrgent, isFarFetched);
                place.Asked = () =>
                {
                    place.OpensAt = Time.Now + rests;
                    asked();
                };
            }, isUrgent && !isHandedOver ? Reach : Interactable.Reach);
        }

        spot.Offer(Time.Now < spot.OpensAt ? "" : prompt);
    }

    /// <summary>Says whom of them the quest looks for; nothing where that is for the player to find out.</summary>
    private protected void LookFor(string? wanted)
    {
        foreach ((string who, AskedSpot spot) in _spots)
        {
            spot.IsAside = wanted != null && who != wanted;
        }
    }

    private protected void Dismiss()
    {
        foreach (AskedSpot spot in _spots.Values)
        {
            spot.Offer("");
        }
    }

    /// <summary>Lets somebody say one of the lines of a moment, whoever it is written for.</summary>
    private protected void Say(string who, string when)
    {
        TalkRow[] lines = [.. _talks.LinesOf(Calls, when)];
        TalkRow[] fresh = Array.FindAll(lines, line => !_said.Contains(line));
        if ((fresh.Length > 0 ? fresh : lines) is { Length: > 0 } choice)
        {
            TalkRow line = choice[Host.ShowChance.Whole(0, choice.Length)];
            _said.Add(line);
            _talks.Say(new TalkRow { Who = who, Texts = line.Texts });
        }
    }

    private Transform? BodyOf(string who)
    {
        foreach (EnemyAI enemy in _enemies.GetActiveEnemies())
        {
            if (enemy.characterData?.characterId == who && enemy.questSourceId == Step.QuestId)
            {
                return enemy.Transform;
            }
        }

        _people.Clear();
        World.FindAll(_people);
        return _people.Find(person => person.Who == who && Vector3.Distance(person.Transform.Position, Transform.Position) < Near)?.Transform;
    }
}
