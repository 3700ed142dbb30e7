/*
 * Plays through days of the friends' timetable and reports each breach as a fault. Shortly before
 * each change of hour Live picks the next friend who has a place, Visit puts the player in front
 * of him, SpendTime talks to him, and Watch moves the clock over the change and looks on for a
 * minute. Watch compares the people of each frame with those of the one before, then checks where
 * they ended up. Faults, talks and ways add up over the whole run, and any fault or logged error
 * makes Run return 1.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;
using Corvane.Game.UI.Friends;

namespace Corvane.Soak.Friends;

/// <summary>
/// Lives with all friends for some days. He looks at one of them while the hour changes, spends his time with him, and tells
/// who appeared or vanished before his eyes, who isn't where he should be, and who got stuck.
/// </summary>
internal sealed class FriendsByTheHour
{
    private const float InSight = 80f, NearEnough = 2.5f, Doorstep = 2f;
    private const double Minute = 60.0;

    /// <summary>
    /// Hours of the day at which Live lets the timetable change; it sets the clock a little before
    /// each.
    /// </summary>
    private static readonly float[] s_changes = [5f, 12f, 17f, 20f];

    private readonly PlayedGame _game = new(isHurried: true);
    /// <summary>
    /// Where each one was in the last frame; somebody who is gone can only be placed by this.
    /// </summary>
    private readonly Dictionary<SocialNPC, Vector3> _people = [];
    /// <summary>
    /// Filled anew each frame, and still holds the last frame's people when Watch makes its final
    /// check.
    /// </summary>
    private readonly List<SocialNPC> _now = [];
    private readonly HashSet<SocialNPC> _walking = [];

    /// <summary>Whoever works in a room has a body that stays when nobody may speak to him any more.</summary>
    private readonly HashSet<SocialNPC> _residents = [];
    private readonly List<Teleport> _doors = [];
    private int _faults, _walked, _talks;

    private Host Host => _game.Host;

    private List<NPCDataSO> Everybody => Host.Assets.Get<PhoneContactsSO>("PhoneContacts")!.socialContacts;

    private PlayerManager Player => Host.World.Find<PlayerManager>()!;

    public static int Run(int days)
    {
        var life = new FriendsByTheHour();
        using (life._game)
        {
            return life.Live(days);
        }
    }

    private T Get<T>() where T : class => Host.Services.Resolve<T>()!;

    private int Live(int days)
    {
        // All this has to be done before the first visit, so that no quest or opening comes
        // between the player and his friends.
        Get<QuestActionHandler>().PlaysOpenings = false;
        _game.InTheStreet();
        Host.World.Find<QuestManager>()!.ClearAllQuests();
        Everybody.ForEach(static friend => friend.unlockQuestId = "");
        TimeManager clock = Host.World.Find<TimeManager>()!;
        // Runs on over hours and days, so the friends take turns instead of the first one being
        // visited each time.
        int next = 0;
        for (int day = 1; day <= days; day++)
        {
            foreach (float hour in s_changes)
            {
                // 0.01 hours are 36 seconds: for 5 the clock shows 4.99, so the visit still falls
                // under the old hour and Watch makes the change itself.
                clock.SetTimeAndDay(hour - 0.01f, day);
                NPCDataSO? friend = null;
                // Asks each friend once at most. With four friends and next at 3 the order is 3,
                // 0, 1, 2; if none has a place, this hour is skipped.
                for (int i = 0; i < Everybody.Count && friend == null; i++)
                {
                    NPCDataSO asked = Everybody[next++ % Everybody.Count];
                    friend = Get<NPCSpawner>().WhereIs(asked) != null ? asked : null;
                }

                if (friend != null && Visit(friend))
                {
                    SpendTime(friend);
                    Watch(hour, day);
                }
            }

            Console.WriteLine($"day {day}: {_faults} faults, {_talks} talks, {_walked} ways walked, {_game.ErrorCount} errors, {PlayedGame.UsedMegabytes():0} MB");
        }

        return _faults + _game.ErrorCount == 0 ? 0 : 1;
    }

    /// <summary>Goes to where he stands and looks at him.</summary>
    private bool Visit(NPCDataSO friend)
    {
        // Live has just seen that WhereIs gives a place, and the clock must not be moved in
        // between.
        NPCScheduleEntry entry = Get<NPCSpawner>().WhereIs(friend)!;
        QuestPlaces.Spot spot = _game.GoTo(entry);
        // A point 1.3 in front of him, in the direction he faces, so that the two stand face to
        // face.
        Vector3 before = spot.Position + Vector3.Transform(Vector3.UnitZ, Maths.Turn(spot.Yaw)) * 1.3f;
        Vector3 ground = Host.Navigation.Nearest(before, 2f, out Vector3 found) ? found : before;
        // The turn is worked out from the ground that was found, since that may lie up to 2 beside
        // the wanted point and he would look past him otherwise.
        Player.Teleport(ground + Vector3.UnitY * 0.1f, Maths.Turn(Maths.Yaw(spot.Position - ground)));
        Player.LookAhead();
        for (double end = Host.Time.RealNow + 20.0; Host.Time.RealNow < end && !Get<NPCSpawner>().IsNPCSpawned(friend.npcId);)
        {
            _game.Frame();
        }

        if (!Get<NPCSpawner>().IsNPCSpawned(friend.npcId))
        {
            Tell($"{friend.npcId} isn't at {entry.near}, where the phone says he is ({Get<Whereabouts>().Of(friend)})");
            return false;
        }

        // SpendTime asks at once whether the player is in range, so a friend who has only just
        // appeared gets a second of frames first.
        _game.Seconds(1.0);
        return true;
    }

    /// <summary>Speaks to him, or does the first thing that the menu offers, and sees that both are free afterwards.</summary>
    private void SpendTime(NPCDataSO friend)
    {
        // No body, out of range or unwilling to talk is no fault: the talk is left out and Watch
        // still follows.
        SocialNPC? person = Get<NPCSpawner>().GetSpawnedNPC(friend.npcId)?.GetBelow<SocialNPC>();
        if (person is not { IsPlayerInRange: true } || !person.Interact(null))
        {
            return;
        }

        _talks++;
        SocialInteractUI menu = Host.World.Find<SocialInteractUI>(true)!;
        if (menu.Object.IsActive)
        {
            (menu.talkTopicButton is { Object.IsActive: true } topic ? topic : menu.closeButton)!.Click();
        }

        DialogueScreen screen = Host.World.Find<DialogueScreen>(true)!;
        // Stops after 10,800 frames, three minutes at 60 a second, so a talk that hangs ends in a
        // fault below and not in an endless loop.
        for (int frame = 0; frame < 60 * 180 && (person.IsInteracting || Get<DialogueNotices>().Running != null); frame++)
        {
            _game.Frame();
            // Moves the talk on at frames 19, 39, 59 and so forth, and takes the first answer
            // whenever there is a choice.
            if (frame % 20 == 19)
            {
                screen.nextDialogue();
                if (screen.IsWaitingChoice)
                {
                    screen.optionButtons[0].Click();
                }
            }
        }

        _game.Seconds(0.5);
        // He may have gone during the talk, so he is asked only while he is alive.
        if (person.IsAlive() && person.IsInteracting)
        {
            Tell($"{friend.npcId} doesn't get out of his talk");
        }

        if (!Player.IsMovementEnabled)
        {
            Tell($"the player can't move after {friend.npcId}");
        }
    }

    /// <summary>The hour changes: nobody comes or goes in the picture but on foot.</summary>
    private void Watch(float hour, int day)
    {
        // The places of the last visit are out of date; an empty dictionary also marks the first
        // frame, in which nobody counts as newly come.
        _people.Clear();
        Sight sight = Get<Sight>();
        Host.World.Find<TimeManager>()!.SetTimeAndDay(hour, day);
        for (double end = Host.Time.RealNow + Minute; Host.Time.RealNow < end;)
        {
            _game.Frame();
            _now.Clear();
            Host.World.FindAll(_now);
            // Somebody known from the last frame and no longer alive has vanished. That is a fault
            // only if his last place was in sight and not at a door, and if he is no resident.
            foreach ((SocialNPC person, Vector3 place) in _people)
            {
                if (!person.IsAlive() && !_residents.Contains(person) && IsSeen(place) && !IsAtDoor(place))
                {
                    Tell($"day {day}, {hour}: {person.NPCId} vanishes {Away(place):0} m away at {place:0}");
                }
            }

            bool isFirst = _people.Count == 0;
            foreach (SocialNPC person in _now)
            {
                if (!isFirst && !_people.ContainsKey(person))
                {
                    if (IsSeen(person.Body.Position))
                    {
                        Tell($"day {day}, {hour}: {person.NPCId} appears {Away(person.Body.Position):0} m away at {person.Body.Position:0}");
                    }
                }
            }

            // Built from nothing each frame, so whoever is gone is reported once and then
            // forgotten.
            _people.Clear();
            foreach (SocialNPC person in _now)
            {
                _people[person] = person.Body.Position;
                if (person.agent == null)
                {
                    _residents.Add(person);
                }

                // Add is true only the first time, so somebody on his way isn't counted again in
                // each frame.
                if (person.IsWalking && _walking.Add(person))
                {
                    _walked++;
                }
            }
        }

        foreach (SocialNPC person in _now)
        {
            // Without an entry he should have left, unless he is still walking. With one he has to
            // be within 2.5 of his spot, except while he walks or if he has no agent to walk with.
            if (Get<NPCSpawner>().WhereIs(person.npcData!) is not { } entry)
            {
                if (!person.IsWalking)
                {
                    Tell($"day {day}, {hour}: {person.NPCId} is still there");
                }
            }
            else if (Get<QuestPlaces>().Find(entry.near, entry.at, entry.yaw) is { } spot
                && !person.IsWalking && Vector3.Distance(spot.Position, person.Body.Position) > NearEnough && person.agent != null)
            {
                Tell($"day {day}, {hour}: {person.NPCId} stands {Vector3.Distance(spot.Position, person.Body.Position):0.0} m beside his place {entry.near}");
            }
        }

        // Gathers the doors anew at each call, but stands last in the condition, so that happens
        // only for those who vanished in sight.
        bool IsAtDoor(Vector3 place)
        {
            _doors.Clear();
            Host.World.FindAll(_doors);
            return _doors.Exists(door => Vector3.Distance(door.Transform.Position, place) < Doorstep);
        }

        // The distance is tested first, so Sees is asked only within 80. It is measured from the
        // camera, not from the player.
        bool IsSeen(Vector3 place) => Away(place) < InSight && sight.Sees(place);
        float Away(Vector3 place) => Vector3.Distance(place, Host.Cameras.Main!.Transform.Position);
    }

    /// <summary>
    /// Faults have to go through here, as the result of the run depends on this count and not on
    /// what is printed.
    /// </summary>
    private void Tell(string fault)
    {
        _faults++;
        Console.WriteLine(fault);
    }
}
