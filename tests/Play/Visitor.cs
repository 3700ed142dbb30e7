using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;

namespace Corvane.Play;

/// <summary>Brings the player before a friend, wherever he is at this hour, and lets him know everybody.</summary>
public static class Visitor
{
    /// <summary>He looks a little past him, so that one sees both.</summary>
    private const float Before = 1.4f, Past = 40f, GroundSearch = 2f, Highest = 30f;

    /// <summary>Starts the journey; once it is over, <see cref="StandBefore"/> does the last step.</summary>
    public static QuestPlaces.Spot SetOut(Host host, string who)
    {
        List<NPCDataSO> everybody = host.Assets.Get<PhoneContactsSO>("PhoneContacts")!.socialContacts;
        everybody.ForEach(static one => one.unlockQuestId = "");
        NPCDataSO friend = everybody.Find(one => one.npcId == who) ?? throw new FormatException($"there is no friend '{who}'");
        NPCScheduleEntry entry = host.Services.Resolve<NPCSpawner>()!.WhereIs(friend) ?? throw new InvalidOperationException($"{who} is nowhere at this hour");
        return Travel(host, host.Services.Resolve<QuestPlaces>()!.Find(entry.near, entry.at, entry.yaw)!.Value);
    }

    /// <summary>Starts the journey to a place that the town's plan names, and so many metres beside it.</summary>
    public static QuestPlaces.Spot SetOut(Host host, string near, Vector3 at, float yaw) => Travel(host, Find(host, near, at, yaw));

    public static QuestPlaces.Spot Find(Host host, string near, Vector3 at = default, float yaw = 0f) =>
        host.Services.Resolve<QuestPlaces>()!.Find(near, at, yaw) ?? throw new FormatException($"there is no place '{near}'");

    /// <summary>Puts him exactly there.</summary>
    public static void Stand(Host host, in QuestPlaces.Spot spot)
    {
        PlayerManager player = host.World.Find<PlayerManager>()!;
        Vector3 ground = spot.Position;

        // The town rises towards the school.
        for (float up = 0f; up < Highest && !host.Navigation.Nearest(spot.Position + Vector3.UnitY * up, GroundSearch, out ground); up += GroundSearch)
        {
            ground = spot.Position;
        }

        player.Teleport(ground + Vector3.UnitY * 0.1f, Maths.Turn(spot.Yaw));
        player.LookAhead();
    }

    private static QuestPlaces.Spot Travel(Host host, in QuestPlaces.Spot spot)
    {
        string area = host.Assets.Has<SceneSO>(spot.Scene) ? spot.Scene : spot.Scene is "City" or "City_West" ? "City" : "City_Central";
        host.World.Find<GameManager>()!.SwitchScene(host.Assets.Get<SceneSO>(area)!, 0, true, false, null);
        return spot;
    }

    public static void StandBefore(Host host, in QuestPlaces.Spot spot)
    {
        PlayerManager player = host.World.Find<PlayerManager>()!;
        Vector3 before = spot.Position + Vector3.Transform(Vector3.UnitZ, Maths.Turn(spot.Yaw)) * Before;
        Vector3 ground = host.Navigation.Nearest(before, GroundSearch, out Vector3 found) ? found : before;
        player.Teleport(ground + Vector3.UnitY * 0.1f, Maths.Turn(Maths.Yaw(spot.Position - ground) + Past));
        player.LookAhead();
    }
}
