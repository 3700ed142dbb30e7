using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Quests.World;
using Corvane.Game.Steps.Unused;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Town;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI.Friends;
using Corvane.Soak.Money;

namespace Corvane.Soak.Friends;

/// <summary>
/// Two weeks in town, lived by six kinds of player: who goes on with the story each day, who lives with his friends, who fights and
/// works, who does all of it, who has only ten minutes, and who wants money before everything else. Each takes what the day offers him. A line a day tells what was new and how long that took, and the
/// end what was heard too often. After the story's end two of them live on.
/// </summary>
internal sealed class TwoWeeks
{
    /// <summary>For days: until three weeks after the story's end.</summary>
    public const int Whole = 0;

    private const int DaysAfter = 21;
    private const int AfterFirstChapter = 1700, MostOften = 10, ApartDays = 3, WeekApart = 7, FirstLevel = 6, LastLevel = 25, KnownWell = 60, LongestWalk = 30;
    private const double Tap = 0.05, Reads = 0.35, NewSeconds = 300.0, Fight = 75.0, Brawl = 150.0, Game = 180.0, Match = 60.0, ShortEvening = 600.0;

    /// <summary>So many hours the first chapter takes, and the whole story; and how much longer than a script somebody needs who searches, thinks and loses.</summary>
    private const double FirstChapter = 1.6, WholeStory = 9.0, Hesitates = 3.4;

    /// <summary>
    /// What the plan of all wages and prizes says: a day at the till, a yard (the middle one of three), a title, an errand, the bonus of a
    /// calendar day; and in shares of a level a corner, a friendly match, an errand of the day.
    /// </summary>
    private const double PlannedTill = 1000.0, PlannedYard = 800.0, PlannedYardExperience = 50.0, PlannedTitle = 1000.0, PlannedErrandGold = 170.0, PlannedBonus = 800.0, PlannedCorner = 0.03, PlannedMatch = 0.05, PlannedErrand = 0.11;

    /// <summary>After this quest a bus goes to the other schools.</summary>
    private const string SchoolBrawls = "M12", FirstJob = "M06";
    private const string Tournament = "a tournament";

    private static readonly float[] s_hours = [8f, 13f, 18f, 22f];
    private static readonly string[] s_games = ["a race", "a song", "a boxing match", "another song", Tournament];

    private readonly PlayedGame _game = new(isHurried: true);
    private readonly Dictionary<string, List<int>> _heard = [];
    private readonly HashSet<string> _known = [];
    private readonly List<string> _today = [];
    private readonly NewMinutes _minutes;
    private double _new, _played, _begun;
    private Pay _pay = null!;
    private Plan _plan = null!;
    private int _yards, _answers;

    /// <summary>Whether it takes longer the first time than for somebody who knows the way.</summary>
    private bool _isSearching;
    private int _earned, _owned, _bonusDay;
    private WishList _wishes = null!;

    private TwoWeeks() => _minutes = new NewMinutes(Host);

    private Host Host => _game.Host;

    private PlayerStats Stats => Host.World.Find<PlayerStats>()!;

    private TimeManager Clock => Host.World.Find<TimeManager>()!;

    private QuestManager Quests => Get<QuestManager>();

    private List<NPCDataSO> Everybody => Host.Assets.Get<PhoneContactsSO>("PhoneContacts")!.socialContacts;

    /// <param name="isAfter">Whether the whole story is over when the first day begins.</param>
    public static int Run(int days, bool isAfter, string only = "")
    {
        int faults = 0;
        List<int> earned = [];
        foreach (PlayerKind kind in Enum.GetValues<PlayerKind>().Where(kind => only.Length > 0 ? kind.ToString().Equals(only, StringComparison.OrdinalIgnoreCase) : !isAfter || kind is PlayerKind.Friends or PlayerKind.Everything))
        {
            var life = new TwoWeeks();
            using (life._game)
            {
                faults += life.Live(kind, days, isAfter);
                earned.Add(life._earned);
            }
        }

        if (earned.Count > 1)
        {
            double apart = earned.Max() / (double)earned.Min();
            Console.WriteLine($"the richest has {apart:0.0} times as much as the poorest");
            faults += apart > SixPurses.FarthestApart ? 1 : 0;
        }

        return faults == 0 ? 0 : 1;
    }

    private T Get<T>() where T : class => Host.Services.Resolve<T>()!;

    private int Live(PlayerKind kind, int days, bool isAfter)
    {
        Begin(isAfter);
        int poor = 0, wishless = 0;
        Console.WriteLine($"{kind}: day, hours played, level (plan), gold earned (plan), friendship in all (plan), new minutes, what there was");
        int end = days == Whole ? int.MaxValue : days + 2;
        for (int day = 2; day < end; day++)
        {
            end = end == int.MaxValue && IsStoryOver ? day + DaysAfter : end;
            _today.Clear();
            _new = 0.0;
            int before = _earned;

            // An evening on each day of the calendar.
            Host.Calendar.Source = () => new DateTimeOffset(2026, 1, 5, 20, 0, 0, TimeSpan.Zero).AddDays(day);
            foreach (float hour in s_hours)
            {
                Clock.SetTime(hour);
                _game.Seconds(0.2);
                if (hour == s_hours[1])
                {
                    Work(kind, day, isAfter);
                }

                // Each part of the day is long enough for two.
                for (int visit = kind is PlayerKind.Friends ? 2 : 1; visit > 0 && (kind is PlayerKind.Friends or PlayerKind.Everything || IsAwaited || (IsStoryOver && _new < 1.0)) && (kind != PlayerKind.TenMinutes || _new < ShortEvening); visit--)
                {
                    Meet();
                }
            }

            int owned = _wishes.Owned;
            Get<MoneyManager>().SpendCurrency(CurrencyType.Gold, _wishes.Shop(_earned));
            if (_wishes.Owned > owned)
            {
                _today.Add($"buys wish {_wishes.Owned} of {_wishes.Count}");
            }

            bool isWishless = !_wishes.HasNextInReach(_earned, _earned - before, day - 1);
            wishless += isWishless ? 1 : 0;
            double hours = (isAfter ? WholeStory : FirstChapter) + _played / 3600.0;
            bool isPoor = _new < (IsStoryOver ? 1.0 : NewSeconds);
            poor += isPoor ? 1 : 0;
            Console.WriteLine($"{day,3} {hours,5:0.0} h {_plan.Compare(Stats.CurrentLevel, _earned, Everybody.Sum(LevelOf))} {_new / 60.0,5:0.0}{(isPoor ? " TOO LITTLE" : "")}{(isWishless ? " NO WISH" : "")}  {string.Join(", ", _today)}");
        }

        int apart = isAfter ? WeekApart : ApartDays;
        List<string> often = [.. _heard.Where(line => line.Key.Contains(' ') && (line.Value.Count >= MostOften || line.Value.Zip(line.Value.Skip(1)).Any(two => two.Second - two.First < apart))).Select(static line => $"  on days {string.Join(" ", line.Value)}: {line.Key}")];
        string[] unseen = [.. Everybody.Where(friend => LevelOf(friend) >= RelationshipData.Full && Get<FriendTalks>().HasMore(friend.npcId)).Select(static friend => friend.npcId)];
        Console.WriteLine($"earned {_earned}, {_wishes.Owned} of {_wishes.Count} wishes, {wishless} evenings without one in reach, {_known.Count(static talk => talk.Contains(FriendTalks.Step, StringComparison.Ordinal))} of the friends' own scenes, known best {Everybody.Max(LevelOf)}, known through and through before the last scene: {(unseen.Length == 0 ? "nobody" : string.Join(", ", unseen))}");
        Console.WriteLine($"{_heard.Count} lines, {often.Count} of them too often, {poor} days with too little, {_game.ErrorCount} errors\n{string.Join('\n', often.Take(20))}");
        return often.Count + poor + wishless + unseen.Length + _game.ErrorCount;
    }

    private void Begin(bool isAfter)
    {
        Get<QuestActionHandler>().PlaysOpenings = false;
        _game.InTheStreet();
        _wishes = new WishList(Host);
        (_pay, _plan) = (new Pay(Host), new Plan(isAfter ? WholeStory : FirstChapter));
        Quests.ClearAllQuests();
        foreach (QuestSO quest in Quests.questDatabase!.AllQuests.OfType<QuestSO>().Where(quest => isAfter || string.CompareOrdinal(quest.questId, "M05") <= 0))
        {
            Quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(quest, Host.Texts), QuestStatus.Completed);
        }

        while (Stats.CurrentLevel < (isAfter ? LastLevel : FirstLevel))
        {
            Stats.LevelUp(false);
        }

        if (isAfter)
        {
            // Whoever has come so far has friends.
            Everybody.ForEach(friend => Get<RelationshipSystemManager>().IncreaseRelationshipLevel(friend.relationShipData?.characterId ?? "", KnownWell));
        }

        Earn(AfterFirstChapter);
        (_earned, _owned) = (Get<MoneyManager>().Gold, Get<MoneyManager>().Gold);
        Get<MoneyManager>().OnGoldUpdated += gold => (_earned, _owned) = (_earned + Math.Max(0, gold - _owned), gold);
        Get<Game.Talk.Talks>().Said += line => Hear(line.Texts[0].Text);
        Get<DialogueNotices>().Started += BeginTalk;
    }

    /// <summary>Everything but friends: what the story, the page, the streets and the town's games offer, in the order in which this player likes it.</summary>
    private void Work(PlayerKind kind, int day, bool isAfter)
    {
        bool wantsStory = !isAfter && (kind is PlayerKind.Story or PlayerKind.Everything or PlayerKind.TenMinutes || day % 3 == 2);
        if (kind == PlayerKind.TenMinutes && NextInStory is { } next && (_begun += ShortEvening) < _minutes.OfQuest(next) * Hesitates)
        {
            // He goes on with it tomorrow.
            Add($"part of {next.questId}", ShortEvening);
            return;
        }

        _begun = 0.0;
        bool hasPlayed = wantsStory && PlayStory();
        if (kind == PlayerKind.Story && _new < NewSeconds && !IsStoryOver)
        {
            // Whoever wants to know how it goes on doesn't stop after a short one.
            PlayStory();
        }
        else if (!hasPlayed && !PlaySide() && !isAfter)
        {
            PlayStory();
        }

        if (IsStoryOver && !hasPlayed && kind is PlayerKind.Story or PlayerKind.TenMinutes)
        {
            // Whoever came for the story and stays does what the town asks of him.
            PlayErrands(day);
        }

        while (kind == PlayerKind.Friends && _new < NewSeconds && PlaySide())
        {
        }

        if (kind == PlayerKind.Friends && Everybody.Find(friend => friend.canSpar && friend.IsUnlockedByQuest(Quests) && _known.Add("match with " + friend.npcId)) is { } rival)
        {
            Add($"a match with {rival.npcId}", Match);
            Gain(_pay.Match);
            _plan.Add(0.0, share: PlannedMatch);
        }

        if (kind is PlayerKind.Fights or PlayerKind.Everything or PlayerKind.MoneyFirst)
        {
            FightForCorner();
            PlayGame(kind == PlayerKind.MoneyFirst ? Tournament : s_games[day % s_games.Length]);
            if (Quests.IsQuestCompleted(FirstJob))
            {
                ServeAtTill();
            }

            if (day % 2 == 0 && Quests.IsQuestCompleted(SchoolBrawls))
            {
                (int gold, int experience) = _pay.ForYard(_yards);
                Add("another school's yard", Brawl, _known.Add($"yard {_yards++ % 3}"));
                Earn(gold);
                Stats.GainXp(experience);
                _plan.Add(PlannedYard, PlannedYardExperience);
            }
        }

        if (kind is PlayerKind.Everything or PlayerKind.MoneyFirst)
        {
            PlayErrands(day);
        }
    }

    private void PlayErrands(int day)
    {
        foreach (RuntimeQuest daily in Host.World.Find<DailyQuestManager>()!.ActiveDailyQuests.Where(static quest => quest.status == QuestStatus.Active).ToArray())
        {
            Complete(daily.questId, 150.0, isCounted: _known.Add(daily.questId));
            _plan.Add(PlannedErrandGold + (_bonusDay != day ? PlannedBonus : 0.0), share: PlannedErrand);
            _bonusDay = day;
        }
    }

    private void ServeAtTill()
    {
        (int gold, double seconds) = _pay.ForShift(false);
        Add("a shift", seconds, _known.Add("shift"));
        Earn(gold);

        // Whoever has worked for a quest has had that day's wages.
        _plan.Add(gold > 0 ? PlannedTill : 0.0);
    }

    /// <summary>The town's games. A race pays nothing but the honour.</summary>
    private void PlayGame(string game)
    {
        Add(game, Game);
        if (game == Tournament)
        {
            Earn(_pay.ForTitle());
            Gain(_pay.Title);
            _plan.Add(PlannedTitle, share: 0.06);
        }
        else if (game.EndsWith("song", StringComparison.Ordinal))
        {
            Gain(_pay.Song);
            _plan.Add(0.0, share: 0.02);
        }
    }

    private void Gain(float level) => Stats.GainXp(Stats.XpShare(level * 100f));

    private bool IsStoryOver => NextInStory == null;

    private QuestSO? NextInStory => Quests.questDatabase!.AllQuests.OfType<QuestSO>().FirstOrDefault(quest => !Quests.IsQuestCompleted(quest.questId));

    private bool PlayStory()
    {
        if (NextInStory is not { } next)
        {
            return false;
        }

        Quests.StartQuest(next.questId);
        Earn(next.objectiveConfigs.Exists(static step => step.Kind == ObjectiveType.CompleteJob) ? _pay.ForShift(true).Gold : 0);
        Complete(next.questId, _minutes.OfQuest(next));
        _plan.Follow(_minutes.OfQuest(next) * Hesitates / 3600.0);
        return true;
    }

    private bool PlaySide()
    {
        if (Quests.GetAvailableQuests().FirstOrDefault() is not { } offered || Quests.FindDefinition(offered.questId) is not { } quest)
        {
            return false;
        }

        Quests.StartSideQuest(offered.questId);
        Complete(offered.questId, _minutes.OfQuest(quest));

        // The plan leaves these as they are written.
        _plan.Add(quest.reward?.gold ?? 0.0, quest.reward?.experience ?? 0.0);
        return true;
    }

    private void Complete(string quest, double seconds, bool isCounted = true)
    {
        Quests.CompleteQuestById(quest);
        _isSearching = Quests.GetQuest(quest) is { questType: not QuestType.Daily };
        Add(quest, seconds, isCounted);
        _isSearching = false;
        _game.Seconds(0.5);
        Listen();
    }

    /// <summary>Each of the twelve is new once.</summary>
    private void FightForCorner()
    {
        if (Get<TownScenes>().Places.gangs.Find(ground => ground.id.Length > 0 && _known.Add(ground.id)) is { } corner)
        {
            Add(corner.title, Fight);
        }

        Gain(_pay.Corner);
        _plan.Add(0.0, share: PlannedCorner);
    }

    private void Earn(int gold) => Get<MoneyManager>().AddCurrency(CurrencyType.Gold, gold);

    private void Add(string what, double seconds, bool isNew = true)
    {
        _today.Add($"{what} {seconds / 60.0:0.#}");
        _played += _isSearching ? seconds * Hesitates : seconds;
        _new += isNew ? seconds : 0.0;
    }

    private bool IsAwaited => Everybody.Exists(friend => Get<Meetings>().WhereWaits(friend.npcId) != null);

    private int LevelOf(NPCDataSO friend) => Get<RelationshipSystemManager>().GetRelationshipData(friend.relationShipData?.characterId ?? "")?.relationshipLevel ?? 0;

    private void Hear(string line)
    {
        if (!_heard.TryGetValue(line, out List<int>? days))
        {
            _heard.Add(line, days = []);
        }

        days.Add(Clock.CurrentDay);
    }

    private void BeginTalk()
    {
        if (Get<DialogueNotices>().Running?.Name is not { } id || Get<Game.Talk.Talks>().Find(id) is not { } talk)
        {
            return;
        }

        if (Get<Meetings>().PlaceOf(id) != null || Everybody.Exists(friend => id.StartsWith(friend.npcId + "_", StringComparison.Ordinal)))
        {
            _plan.Talk();
        }

        // Its own lines say what it does for those who are in it.
        _plan.Share(talk.Rows.Where(static row => row.Call == nameof(ModifyRelationship)).Sum(static row => (int)(row.Values?["amount"]?.Number ?? 0.0)));
        bool isNew = _known.Add(id);
        Add(isNew ? id : $"({id})", _minutes.OfTalk(talk), isNew);
        foreach (TalkRow line in talk.Rows.Where(static row => row.Texts.Length > 0 && row.Only == 0))
        {
            Hear(line.Texts[0].Text);
        }
    }

    /// <summary>Goes to whoever waits for him, else to the first who has time, and takes what he offers.</summary>
    private void Meet()
    {
        NPCSpawner people = Get<NPCSpawner>();
        Meetings meetings = Get<Meetings>();
        if (Everybody.Where(friend => people.WhereIs(friend) != null && !Get<QuestWorldSpawner>().Holds(friend.npcId)
                && (meetings.WhereWaits(friend.npcId) != null || !Get<TalkDays>().HasInteractedToday(friend.npcId)))
            .OrderBy(friend => meetings.WhereWaits(friend.npcId) == null).ThenByDescending(friend => Get<TalkDays>().DaysSince(friend.npcId) is > 0 and var since ? since : int.MaxValue).FirstOrDefault() is not { } friend)
        {
            return;
        }

        Vector3 from = Host.World.Find<PlayerManager>()!.Transform.Position;
        GoTo(people.WhereIs(friend)!);
        if (meetings.WhereWaits(friend.npcId) != null)
        {
            // To somebody who waits one goes on purpose.
            Add("the way", _minutes.OfWay(from, Host.World.Find<PlayerManager>()!.Transform.Position));
        }

        // Whoever comes from around the corner is waited for.
        for (int seconds = 0; seconds < LongestWalk && people.GetSpawnedNPC(friend.npcId)?.GetBelow<SocialNPC>() is { IsWalking: true }; seconds++)
        {
            _game.Seconds(1.0);
        }

        if (people.GetSpawnedNPC(friend.npcId)?.GetBelow<SocialNPC>() is { IsPlayerInRange: false } aside)
        {
            // At work he stands a few steps from where one is led.
            Host.World.Find<PlayerManager>()!.Teleport(aside.Body.Position + aside.Body.Forward * 1.3f + Vector3.UnitY * 0.1f, Quaternion.Identity);
            _game.Seconds(0.5);
        }

        if (Get<ICombatModeService>().GetCurrentCombatState() != CombatModeState.Normal)
        {
            // Nobody talks to raised fists.
            Get<ICombatModeService>().ExitCombat();
            _game.Seconds(1.5);
        }

        bool isBeside = Get<Companions>().TalkTo(friend.npcId);
        if (!isBeside && (people.GetSpawnedNPC(friend.npcId)?.GetBelow<SocialNPC>() is not { IsPlayerInRange: true } person || !person.Interact(null)))
        {
            _today.Add($"{friend.npcId} wasn't there ({Explain(friend)})");
            return;
        }

        if (Host.World.Find<SocialInteractUI>() is { } menu)
        {
            Hear($"{friend.npcId}: {menu.greetingText?.Text}");
            if (menu.invitePlaceButton is { Object.IsActive: true } invite && _known.Add("out with " + friend.npcId))
            {
                // The first time he asks him out. Whoever comes along at once is there when they arrive.
                invite.Click();
                _today.Add($"asks {friend.npcId} out");
            }
            else if (((Button?[])[menu.talkTopicButton, menu.talkHobbiesButton]).FirstOrDefault(static button => button is { Object.IsActive: true }) is { } choice)
            {
                choice.Click();
            }
        }

        Listen();
    }

    private string Explain(NPCDataSO friend)
    {
        SocialNPC? person = Get<NPCSpawner>().GetSpawnedNPC(friend.npcId)?.GetBelow<SocialNPC>();
        return Get<QuestWorldSpawner>().Holds(friend.npcId) ? "a quest has him" : Get<Companions>().Has(friend.npcId) ? "he walks beside the player"
            : person == null ? $"nobody has come to {Host.World.Find<PlayerManager>()!.Transform.Position:0}, {Get<NPCSpawner>().FindPlaceOf(friend.npcId)}, fight {Get<ICombatModeService>().IsCombatModeEnabled}" : person.IsWalking ? "he is on his way" : person.IsInteracting ? "he is busy" : !person.IsPlayerInRange ? "out of reach" : "he doesn't answer";
    }

    private void GoTo(NPCScheduleEntry entry)
    {
        QuestPlaces.Spot spot = _game.GoTo(entry);
        Vector3 before = spot.Position + Vector3.Transform(Vector3.UnitZ, Maths.Turn(spot.Yaw)) * 1.3f;
        Vector3 ground = Host.Navigation.Nearest(before, 2f, out Vector3 found) ? found : before;
        PlayerManager player = Host.World.Find<PlayerManager>()!;

        // Nobody appears before his eyes while the place is still being loaded: he looks round only once he has arrived.
        foreach (float turned in (ReadOnlySpan<float>)[180f, 0f])
        {
            player.Teleport(ground + Vector3.UnitY * 0.1f, Maths.Turn(Maths.Yaw(spot.Position - ground) + turned));
            player.LookAhead();
            _game.Seconds(1.5);
        }

        Listen();
    }

    /// <summary>Reads until he can walk again, and closes what has opened by itself.</summary>
    private void Listen()
    {
        UserInterface screens = Get<UserInterface>();
        for (double end = Host.Time.RealNow + 120.0; Host.Time.RealNow < end && (Get<DialogueNotices>().Running != null || _game.Registry.IsInteractionLocked || screens.TopScreen != null);)
        {
            if (Host.World.Find<DialogueScreen>() is { IsWaitingChoice: true })
            {
                // Nobody always finds the kindest answer.
                for (int i = _answers++ % 3; i > 0; i--)
                {
                    Press(Key.Down);
                }
            }

            bool isToClose = Get<DialogueNotices>().Running == null && Host.World.Find<VictoryScreenUI>() == null && Host.World.Find<MessageDialogUI>() == null;
            Press(isToClose ? Key.Escape : Key.Enter);
        }
    }

    private void Press(Key key)
    {
        Host.Devices.Set(key, true);
        _game.Seconds(Tap);
        Host.Devices.Set(key, false);
        _game.Seconds(Reads);
    }
}
