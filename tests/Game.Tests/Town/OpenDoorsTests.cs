/*
 * Walks the player to the town's doors and to the usable things around and behind them, once for
 * each pairing of story moment and hour. The test method goes through the street doors first: it
 * starts a little way off, tries what stands nearby through TryStreet, walks to the door with GoTo
 * and, if a room lies behind it, enters and hands over to TryRoom. Rooms that have no street door
 * are queued there and loaded directly afterwards. What doesn't offer itself is noted in _silent,
 * which is judged only at the end, while _seen keeps things and rooms from being tried twice.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Gangs.Encounters;
using Corvane.Game.Interaction;
using Corvane.Game.Minigames;
using Corvane.Game.Minigames.Exam;
using Corvane.Game.Places;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Tests.Quests;
using Corvane.Game.Town;
using Corvane.Game.UI.Testers;

namespace Corvane.Game.Tests.Town;

/// <summary>Somebody walks to every door, and behind it to everything that can be used, at several moments of the story.</summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class OpenDoorsTests
{
    /// <summary>
    /// Until this quest is completed, TryStreet expects nothing from a BrawlSchoolSystem.
    /// </summary>
    private const string BusesRun = "M12";
    /// <summary>
    /// Limit handed to Go for a walk; what isn't offered by then counts as not reached.
    /// </summary>
    private const double LongestWalk = 14.0;
    /// <summary>
    /// Before is how far from the arrival point a walk begins, InSight the radius in which things
    /// are tried, and DoorWidth the level distance at which an object still belongs to a door.
    /// </summary>
    private const float Before = 5f, InSight = 30f, DoorWidth = 2f;

    /// <summary>
    /// Collected instead of asserted one by one, so that a failing case lists all the silent places
    /// together.
    /// </summary>
    private readonly List<string> _silent = [];
    /// <summary>
    /// Things are keyed by type name and whole metres, so a kiosk at X 12.7, Z -3.2 becomes
    /// (KioskInteractable, 12, -3). Rooms are keyed by scene name with two zeros. xUnit makes a new
    /// instance for each case, so each case starts with an empty set.
    /// </summary>
    private readonly HashSet<(string, int, int)> _seen = [];
    private readonly List<Interactable> _all = [];

    [Theory]
    [InlineData("M02", 12f)]
    [InlineData("M02", 23f)]
    [InlineData("M06", 12f)]
    [InlineData("M06", 23f)]
    [InlineData("M12", 12f)]
    [InlineData("M12", 23f)]
    [InlineData("M17", 12f)]
    [InlineData("M17", 23f)]
    [InlineData(StoryMoment.After, 12f)]
    [InlineData(StoryMoment.After, 23f)]
    public void Whatever_can_be_used_offers_itself_or_says_why_not(string moment, float hour)
    {
        using var player = new FollowedKite(picturesASecond: 30);
        StoryMoment.Begin(player, moment);
        TimeManager clock = player.Game.The<TimeManager>();
        clock.SetTime(hour);
        // The walks take long, and a running clock would leave the hour that the case is about.
        clock.SetTimePaused("test", true);

        // Whoever is stopped in the street opens no doors.
        player.Game.The<EncounterManager>().Enabled = false;
        RoomScenes rooms = player.Game.Service<RoomScenes>();
        // Rooms found behind other rooms, waiting to be loaded without a walk through the street.
        var behind = new Queue<string>();
        TownScenes town = player.Game.Service<TownScenes>();

        // Where nobody is ever in, the house itself says so: its shutter is down.
        foreach (TownPlaces.Door door in town.Places.doors.Where(door => town.TargetOf(door) != null))
        {
            player.Game.The<TesterCheatPanel>().OnTeleport(door.outside);
            Arrive(player);
            // The direction points from the door to its arrival point. With the door at Z 20 and
            // the arrival at Z 22, the walk starts 5 m further along positive Z from where the
            // teleport put the player.
            Vector3 street = player.Player.Transform.Position + Maths.Normalize(Maths.Level(door.arrival - door.place)) * Before;
            player.Player.Teleport(player.Host.Navigation.Nearest(street, 2f, out Vector3 ground) ? ground : street, player.Player.Transform.Rotation);
            TryStreet(player);
            // Tested only after TryStreet, so what stands near a closed door is still tried.
            if (HasBoard(player, door.place) || IsLaterBus(player, door))
            {
                continue;
            }

            // The second attempt runs only if the first walk fails, and a door is noted as silent
            // only if both do.
            if (!GoTo(player, door.chunk, door.place, IsIt) && !IsOfferedBefore())
            {
                _silent.Add($"{door.scene}, door in the street, where the key is for {player.Game.Service<PlacesInReach>().Offered?.Object.Name ?? "nobody"}");
            }
            else if (rooms.Has(door.scene))
            {
                // Either attempt ended with this door holding the interact key, so the key press
                // opens it and no neighbour. Doors without a room behind them are checked for the
                // offer alone.
                player.Game.Press(Key.E);
                Arrive(player);
                Assert.Equal(door.scene, player.Game.Registry.CurrentScene?.sceneName);
                TryRoom(player, door.scene, behind);
            }

            // Height is ignored, because the door's place and the teleport need not be equally
            // high.
            bool IsIt(Interactable? offered) => offered is Teleport there && Maths.Level(there.Transform.Position - door.place).Length() < DoorWidth;

            // Somebody to talk to may stand on the way: then the key is for him, until one is right before the door.
            bool IsOfferedBefore()
            {
                player.Game.The<TesterCheatPanel>().OnTeleport(door.outside);
                Arrive(player);
                return IsIt(player.Game.Service<PlacesInReach>().Offered) || GoTo(player, door.chunk, door.place, IsIt);
            }
        }

        // TryRoom may add to the queue while it is drained, so rooms behind rooms are reached at
        // any depth. It ends because _seen lets a room in only once.
        while (behind.TryDequeue(out string? room))
        {
            player.Game.Registry.LoadScene(room);
            Arrive(player);
            TryRoom(player, room, behind);
        }

        Assert.True(_silent.Count == 0, string.Join("\n", _silent));
    }

    /// <summary>
    /// The short pause gives a scene load time to begin; without it the wait for IsLoading could
    /// end before the load has started. The last pause lets the new scene settle before anybody
    /// looks at what is offered.
    /// </summary>
    private static void Arrive(FollowedKite player)
    {
        player.Game.Until(() => !player.Player.IsMovingToPosition);
        player.Game.Seconds(0.3);
        player.Game.Until(() => !player.Game.Registry.IsLoading);
        player.Game.Seconds(1.2);
    }

    /// <summary>Walks there with keys until what he came for has the interact key.</summary>
    private static bool GoTo(FollowedKite player, string scene, Vector3 place, Predicate<Interactable?> isIt)
    {
        // The goal is set for this one walk and cleared whether or not it succeeded.
        player.Place = new QuestPlaces.Spot(scene, place, 0f);
        bool isThere = player.Go(() => isIt(player.Game.Service<PlacesInReach>().Offered), LongestWalk);
        player.Place = null;
        return isThere;
    }

    /// <summary>A bus that doesn't run yet stops nowhere.</summary>
    private static bool IsLaterBus(FollowedKite player, TownPlaces.Door door)
    {
        var doors = new List<Teleport>();
        player.Host.World.FindAll(doors);
        return doors.Exists(bus => !bus.hasBoard && Maths.Level(bus.Transform.Position - door.place).Length() < DoorWidth)
            && door.quest.Length > 0 && !player.Quests.IsQuestCompleted(door.quest);
    }

    /// <summary>
    /// A place is closed if a canvas hangs within 2 m of it, measured level, under a parent named
    /// ClosedBoard.
    /// </summary>
    private static bool HasBoard(FollowedKite player, Vector3 place)
    {
        var boards = new List<Canvas>();
        player.Host.World.FindAll(boards);
        return boards.Exists(board => board.Transform.Parent is { Object.Name: "ClosedBoard" } && Maths.Level(board.Transform.Position - place).Length() < DoorWidth);
    }

    /// <summary>Boards, kiosks and starting lines that can be seen from here; and once buses go to other schools, the letter box for challenges.</summary>
    private void TryStreet(FollowedKite player) =>
        Try(player, place => place is LeaderboardInteractable or KioskInteractable or MinigameTrigger && (place is not BrawlSchoolSystem || player.Quests.IsQuestCompleted(BusesRun)), InSight);

    /// <summary>
    /// The player must already stand in the room, since Try measures from his position.
    /// </summary>
    private void TryRoom(FollowedKite player, string room, Queue<string> behind)
    {
        Try(player, static place => place is BedInteractable or WardrobeInteractable or FridgeInteractable or BoutiqueInteractable or BarberShopInteractable or MotorcycleShopInteractable
            or ExamMiniGameTrigger or MinigameTrigger or ShopTrigger or KioskInteractable or LeaderboardInteractable or SightInteractable, InSight);
        var doors = new List<Teleport>();
        player.Host.World.FindAll(doors);
        foreach (Teleport door in doors.FindAll(door => door.Object.Scene.Name == room))
        {
            string to = door.TargetScene!.sceneName;
            // Only this very door counts, not another one to the same scene. A boarded door isn't
            // walked to, yet the room behind it can still be queued below.
            if (!HasBoard(player, door.Transform.Position) && !GoTo(player, room, door.Transform.Position, offered => offered == door))
            {
                _silent.Add($"{room}: door to {to}");
            }
            else if (player.Game.Service<RoomScenes>().Has(to) && !player.Game.Service<TownScenes>().Places.doors.Exists(known => known.scene == to) && _seen.Add((to, 0, 0)))
            {
                behind.Enqueue(to);
            }
        }
    }

    private void Try(FollowedKite player, Predicate<Interactable> isMeant, float within)
    {
        _all.Clear();
        player.Host.World.FindAll(_all);
        Vector3 here = player.Player.Transform.Position;
        foreach (Interactable place in _all.FindAll(place => isMeant(place) && Vector3.Distance(place.Transform.Position, here) < within))
        {
            Vector3 at = place.Transform.Position;
            // The order matters: a thing is marked before the walk, so it gets one attempt per
            // case, and IsForQuest is asked only about the moment after a failed walk.
            if (_seen.Add((place.GetType().Name, (int)at.X, (int)at.Z)) && !GoTo(player, place.Object.Scene.Name, at, offered => offered == place) && !IsForQuest(player, at))
            {
                _silent.Add($"{player.Game.Registry.CurrentScene?.sceneName}: {place.GetType().Name} '{place.objName}', offered is '{player.Game.Service<PlacesInReach>().Offered?.objName}'");
            }
        }
    }

    /// <summary>Whether the kite hangs right there over somebody or something else, which goes first, or the story wants it quiet.</summary>
    private static bool IsForQuest(FollowedKite player, Vector3 place) => player.Game.Service<Talks>().QuietFor.Length > 0 || player.Kite.IsFlying && Vector3.Distance(player.Kite.Next, place) < 4f;
}
