/*
 * Turns the walks and rests listed for one scene into paths with waypoints and spots that carry an
 * anchor. Add is an iterator, so nothing is made until its caller enumerates it. The first step
 * makes the paths and the regulars, each later one a single rest, whose kind decides in AddAnchor
 * which component it gets. Everything hangs below one inactive object, which only a full run
 * switches on.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Places;

namespace Corvane.Game.Town.Crowd;

/// <summary>Puts the paths of one part of the town into its scene, and the spots where its people linger.</summary>
internal static class CrowdPlaces
{
    /// <summary>Where the feet of somebody stand who sits in the middle of a seat, and how far the two on a bench sit from each other.</summary>
    private const float BeforeSeat = 0.37f, BetweenSeats = 0.78f;

    /// <summary>
    /// The third stands midway and 0.86 off the line of the two, so he is about 1.01 from each (the
    /// root of 0.525² + 0.86²), nearly as far as they are from each other.
    /// </summary>
    private const float BetweenTalkers = 1.05f, ThirdTalker = 0.86f;

    /// <summary>Degrees. Talkers stand a little open towards the street, not like duellists.</summary>
    private const float OpenStance = 16f;

    /// <summary>Every so manieth of the places where people stop to talk belongs to children.</summary>
    private const int ChatsForGame = 2;

    private const string SitsClip = "sit_loop";

    private static readonly string[] s_poses = ["Stand_Hips", "Stand_Folded", "Stand_Behind", "Stand_Cross"];

    private static readonly string[] s_trades = ["Shop_Browse_1", "Stand_Hips", "Shop_Browse_2", "Chat_Speaker_1"];

    /// <summary>Does it in small steps, so that no frame has to wait for all of them.</summary>
    public static IEnumerable Add(Scene scene, TownPlaces places)
    {
        SceneObject home = scene.World.Create("People", scene: scene, active: false);
        NPCSpawnManager manager = home.Add<NPCSpawnManager>();
        manager.allPaths = [.. places.walks.Where(walk => walk.chunk == scene.Name).Select((walk, i) => MakePath(home, walk, i))];
        manager.npcContainer = AddRegulars(home);
        yield return null;
        // The number counts this scene's rests of all kinds. It picks clips, games and third
        // talkers in AddAnchor, so a rest put into the middle of the list can change those after
        // it.
        foreach ((int number, TownPlaces.Rest rest) in places.rests.Where(rest => rest.chunk == scene.Name).Index())
        {
            SceneObject spot = scene.World.Create($"{rest.kind} {number + 1}", home.Transform);
            // Has to come before AddAnchor, which works out seats and slots from where the spot
            // stands and faces.
            spot.Transform.Place(rest.position, Maths.Turn(rest.yaw));
            AddAnchor(spot, rest, number);
            yield return null;
        }

        home.SetActive(true);
    }

    /// <summary>Those who are always found walking here, and nowhere else.</summary>
    private static SceneObject AddRegulars(SceneObject home)
    {
        SceneObject container = home.World.Create("Regulars", home.Transform);
        // Without a pool that has both a config and a template there are no regulars, but the
        // manager still gets its container, an empty one.
        if (home.World.Find<FigurantPool>() is { config: { } config, figurantTemplate: { } template })
        {
            foreach (FigurantVariant who in config.regulars.Where(who => Array.IndexOf(who.places, home.Scene.Name) >= 0))
            {
                // Copied inactive, so that the walker has its Who before it is switched on.
                SceneObject person = home.World.Copy(template, container.Transform, active: false);
                person.Name = who.person;
                person.Add<NPCPathFollower>().Who = who;
                person.SetActive(true);
            }
        }

        return container;
    }

    private static NPCPath MakePath(SceneObject home, TownPlaces.Walk walk, int number)
    {
        SceneObject way = home.World.Create($"Walk {number + 1}", home.Transform);
        return new NPCPath
        {
            pathName = way.Name,
            waypoints = [.. walk.points.Select((point, i) => MakePlace(way, $"{i + 1}", point, 0f))],
        };
    }

    private static void AddAnchor(SceneObject spot, TownPlaces.Rest rest, int number)
    {
        switch (rest.kind)
        {
            case "sit":
                spot.Add<SitAnchor>().sitPoses = [.. new[] { -0.5f, 0.5f }.Select(side => MakeLocal(spot, new Vector3(side * BetweenSeats, 0f, BeforeSeat), 0f))];
                break;
            case "stool":
                spot.Add<SitAnchor>().sitPose = MakeLocal(spot, new Vector3(0f, 0f, BeforeSeat), 0f);
                break;
            case "sell":
                PoseAnchor stall = spot.Add<PoseAnchor>();
                stall.isStall = true;
                stall.closesAtNight = rest.closesAtNight;
                // A rest without a clip of its own takes one by its number: 6 gets the third, as 6
                // % 4 is 2.
                stall.loopAnimName = rest.clip.Length > 0 ? rest.clip : s_trades[number % s_trades.Length];
                ShopCounter counter = MakePlace(spot, $"Counter of {rest.title}", rest.counter, Maths.Yaw(rest.position - rest.counter)).Object.Add<ShopCounter>();
                (counter.trade, counter.title, counter.keeperPlace) = (rest.trade, rest.title, stall);
                ShopTrigger.AddTo(counter);
                break;
            case "buy" when rest.clip == SitsClip:
                spot.Add<SitAnchor>().sitPose = spot.Transform;
                break;
            case "buy":
                // Not marked as a stall, so the pool fills it like other resting places and
                // doesn't count its guest among the keepers.
                PoseAnchor guest = spot.Add<PoseAnchor>();
                guest.closesAtNight = rest.closesAtNight;
                guest.loopAnimName = rest.clip;
                break;
            // Even numbers become games: 0, 2 and 4 pass 0, 1 and 2 to Choose. Odd ones go on to
            // the next case.
            case "chat" when number % ChatsForGame == 0:
                spot.Add<PlayAnchor>().Choose(number / ChatsForGame);
                break;
            case "chat":
                ChatAnchor chat = spot.Add<ChatAnchor>();
                chat.slotA = MakeLocal(spot, new Vector3(BetweenTalkers * -0.5f, 0f, 0f), 90f + OpenStance);
                chat.slotB = MakeLocal(spot, new Vector3(BetweenTalkers * 0.5f, 0f, 0f), -90f - OpenStance);
                var third = new Vector3(0f, 0f, ThirdTalker);
                // Only numbers such as 1, 5 and 9 can have a third; 3 and 7 stay pairs. The
                // remainder is tested first, so navigation is asked for no others.
                bool hasRoom = number % 4 == 1 && spot.World.Host.Navigation.IsStraight(spot.Transform.Position, spot.Transform.PointToWorld(third), out _);
                chat.slotC = hasRoom ? MakeLocal(spot, third, 180f) : null;
                break;
            case "shopfront":
                spot.Add<ShopAnchor>().browsePose = spot.Transform;
                break;
            // Takes every kind not named above, a misspelt one too.
            default:
                spot.Add<PoseAnchor>().loopAnimName = s_poses[number % s_poses.Length];
                break;
        }
    }

    /// <summary>
    /// Place and yaw are relative to the spot: slot A's 106 degrees on a spot turned by 30 make
    /// 136.
    /// </summary>
    private static Transform MakeLocal(SceneObject spot, Vector3 place, float yaw) =>
        MakePlace(spot, "Place", OnGround(spot.World.Host, spot.Transform.PointToWorld(place)), spot.Transform.Yaw + yaw);

    /// <summary>Streets slope: who stands a step beside the middle of his group stands higher or lower.</summary>
    internal static Vector3 OnGround(Host host, Vector3 place) => host.Physics.OnGround(place, 0.5f, 1 << Layers.Default);

    private static Transform MakePlace(SceneObject above, string name, Vector3 place, float yaw)
    {
        Transform made = above.World.Create(name, above.Transform).Transform;
        made.Place(place, Maths.Turn(yaw));
        return made;
    }
}
