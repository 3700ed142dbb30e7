/*
 * Walks through the steps of a story quest and stands the player around each thing laid out for
 * them, to see what the key offers him there. For each thing GoTo brings him to its scene and
 * spot, and Try looks at it from six sides. Misses are gathered in _silent and reported together
 * at the end, so one run shows all that a quest has.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core.Audio;
using Corvane.Game.Interaction;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Quests;

/// <summary>A hand hangs over what the key does something with: whoever stands there, and looks roughly at it, is offered it, or what the kite hangs over.</summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class HandSignTests : IDisposable
{
    /// <summary>
    /// Away is how far from the hand he stands, Aside how many degrees he looks past it, and
    /// SameSpot how far from a spot a thing may lie and still belong to it.
    /// </summary>
    private const float Away = 1.3f, Aside = 35f, SameSpot = 3f;

    private readonly FollowedKite _player = new(picturesASecond: 30);
    private readonly HashSet<AdditionalQuestSpawn> _seen = [];
    private readonly List<string> _silent = [];

    public void Dispose() => _player.Dispose();

    public static TheoryData<string> Story => [.. Enumerable.Range(1, 20).Select(static number => $"M{number:00}")];

    [Theory]
    [MemberData(nameof(Story))]
    public void Where_a_hand_hangs_the_key_does_something(string questId)
    {
        StoryMoment.Begin(_player, questId);
        _player.Quests.StartQuest(questId);
        RuntimeQuest quest = _player.Quests.GetQuest(questId)!;
        // The copy keeps the loop valid even if the list changes while the game plays on inside
        // it.
        foreach (QuestObjective step in quest.objectives.ToArray())
        {
            foreach (AdditionalQuestSpawn thing in quest.additionalSpawns.Where(spawn => spawn.tiedToObjectiveId == step.objectiveId && spawn.person.Length == 0 && spawn.enemies.Count == 0).ToArray())
            {
                // Find comes first, so a thing whose place isn't found is passed over without
                // being marked as seen.
                if (_player.Game.Service<QuestPlaces>().Find(thing.near, thing.at) is { } spot && _seen.Add(thing))
                {
                    GoTo(spot);
                    Try(step, spot.Position);
                }
            }

            // Only now, since the things of a step are to be tried while it is still open.
            step.Complete();
            _player.Game.Seconds(0.3);
        }

        Assert.True(_silent.Count == 0, string.Join("\n", _silent));
    }

    private void GoTo(QuestPlaces.Spot spot)
    {
        RoomScenes rooms = _player.Game.Service<RoomScenes>();
        // A scene is loaded only if he or the spot is in a room; otherwise the teleport is enough.
        // A spot whose scene has no data is looked for in the City.
        if (_player.Game.Registry.CurrentScene!.sceneName is var here && here != spot.Scene && (rooms.Has(here) || rooms.Has(spot.Scene)))
        {
            _player.Game.Registry.LoadScene(_player.Game.Registry.GetSceneData(spot.Scene) == null ? "City" : spot.Scene);
            _player.Game.Seconds(0.5);
            _player.Game.Until(() => !_player.Game.Registry.IsLoading);
        }

        _player.Player.Teleport(_player.Host.Navigation.Nearest(spot.Position + new Vector3(0f, 0f, SameSpot), SameSpot, out Vector3 foot) ? foot : spot.Position, Maths.Turn(180f));
        _player.Game.Seconds(2.0);
    }

    private void Try(QuestObjective step, Vector3 near)
    {
        PlacesInReach reach = _player.Game.Service<PlacesInReach>();
        List<QuestThing> things = [];
        _player.Host.World.FindAll(things);
        foreach (QuestThing thing in things)
        {
            if (Vector3.Distance(thing.Transform.Position, near) > SameSpot || thing.GetBelow<InteractionMarker>() is not { } sign)
            {
                continue;
            }

            for (int side = 0; side < 360; side += 60)
            {
                Vector3 hangs = sign.Transform.Position with { Y = thing.Transform.Position.Y };
                // At side 0 he stands 1.3 from the hand towards negative Z. A side without a
                // foothold within 0.3 is left out and is no miss.
                if (!_player.Host.Navigation.Nearest(hangs - Vector3.Transform(Vector3.UnitZ, Maths.Turn(side)) * Away, 0.3f, out Vector3 foot))
                {
                    continue;
                }

                // Sides 0, 120 and 240 look 35 degrees past the hand one way, 60, 180 and 300 the
                // other way.
                _player.Player.Teleport(foot, Maths.Turn(Maths.Yaw(hangs - foot) + (side % 120 == 0 ? Aside : -Aside)));
                _player.Player.LookAhead();
                _player.Game.Seconds(0.7);
                // Standing there can end the sign, begin a talk or lock the key. Then no offer can
                // be expected, and the thing's other sides are dropped.
                if (sign is not { IsDestroyed: false, Object.IsActive: true } || _player.Game.Service<DialogueNotices>().Running != null || _player.Game.Registry.IsInteractionLocked)
                {
                    break;
                }

                // Another thing is right too if it does the step or is under the kite; no offer at
                // all is a miss.
                if (reach.Offered != thing && !(reach.Offered is { } offered && (offered.DoesStep || reach.IsUnderKite(offered))))
                {
                    _silent.Add($"{step.objectiveId}, '{thing.objName}' from {side}: {reach.Offered?.objName ?? "nothing"}{(thing.IsServing ? "" : ", it isn't open")}");
                }
            }
        }
    }
}
