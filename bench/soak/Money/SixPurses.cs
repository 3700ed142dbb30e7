/*
 * Reckons evening by evening how much gold and time each kind of player gathers. Run prints the
 * table of TellWays, then that of TellPlayers, whose result of 0 or 1 it returns. Both tables
 * start with Begin and get gold and seconds from Do, which gives zero for both when nothing is
 * left to do. Live repeats Spend, a trip to the shops and NextDate until three weeks after the
 * story. The fields hold the one player being reckoned, so the kinds are lived one after another.
 */
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Soak.Friends;

namespace Corvane.Soak.Money;

/// <summary>
/// Six kinds of player from the first bus until three weeks after the story, an evening on each day of the calendar: what they earn, what
/// they can buy, and whether each evening still has something new and something to wish for. The purses are those of the game; how long
/// everything takes is reckoned. Before that a table tells what each way to earn brings at most.
/// </summary>
internal sealed class SixPurses
{
    /// <summary>
    /// In seconds, except Waking, which is in hours and gets multiplied by Hour.
    /// </summary>
    private const double Evening = 3600.0, ShortEvening = 600.0, Night = 40.0, Hour = 3600.0, Waking = 16.0;

    /// <summary>How much longer than a script somebody needs who searches, thinks and loses.</summary>
    private const double Hesitates = 3.4;
    /// <summary>
    /// Fixed seconds for one of each; Hesitates lengthens only the quests, in SecondsOf.
    /// </summary>
    private const double Errand = 150.0, Title = 300.0, Yard = 180.0, Exam = 60.0, Scene = 240.0;
    private const int WeeksAfter = 3, LongestStory = 150, Errands = 3;

    /// <summary>The richest has at most so much more than the poorest.</summary>
    internal const double FarthestApart = 4.0;

    /// <summary>Each quest of the story brings about a level.</summary>
    private const int FirstLevel = 2;
    /// <summary>
    /// Has compares these as text with the id of the next story quest, so ids need equally many
    /// digits: "M06" sorts before "M12", but "M6" would sort after it.
    /// </summary>
    private const string FirstJob = "M06", SchoolBrawls = "M12";

    /// <summary>What one has with a friend, by the names of his talks.</summary>
    private static readonly string[] s_together = ["_step", "_topic_", "_hobby_", "_invite_", "_date_"];

    private readonly PlayedGame _game = new(isHurried: true);
    private readonly Pay _pay;
    private readonly NewMinutes _minutes;
    private readonly List<QuestSO> _story, _side, _errands;
    private readonly WishList _wishes;
    private readonly DailyQuestConfig _day;

    /// <summary>Most of them can be played in three ways.</summary>
    private readonly int _newErrands, _newTalks;
    private readonly HashSet<Way> _doneToday = [];
    private DateTimeOffset _today, _yardDate;
    /// <summary>
    /// Sleep sets _errandsToday back to zero; the others count through a whole life and are cleared
    /// by Live, not by Begin.
    /// </summary>
    private int _errandsToday, _errandsDone, _yards, _scenes, _storyDone, _sideDone;
    /// <summary>
    /// Seconds left of the evening, below zero if the last thing took longer, and seconds already
    /// put into the unfinished story quest. Begin leaves _left at zero, which makes Has open
    /// everything for TellWays.
    /// </summary>
    private double _left, _begun;
    private bool _hasBonus, _isNew;

    private enum Way
    {
        Story,
        Side,
        Errand,
        Till,
        Title,
        Yard,
        Exam,
        Friend,
    }

    private SixPurses()
    {
        _game.InTheStreet();
        (_pay, _minutes) = (new Pay(Host), new NewMinutes(Host));
        QuestManager quests = Host.Services.Resolve<QuestManager>()!;
        // The order of the database becomes the order in which GoOn plays; OfType also drops null
        // entries.
        _story = [.. quests.questDatabase!.AllQuests.OfType<QuestSO>()];
        _side = [.. quests.sideQuestDatabase!.AllQuests.OfType<QuestSO>()];
        _day = Host.Assets.Get<DailyQuestConfig>("DailyQuestConfig")!;
        _errands = [.. Host.Assets.Get<DailyQuestPoolSO>("DailyQuests")!.entries.Select(static entry => entry.quest).OfType<QuestSO>()];
        Game.Talk.Talks talks = Host.Services.Resolve<Game.Talk.Talks>()!;
        // An errand with a further talk counts as new three times, any other once: ten errands,
        // four of them with such a talk, give 6 + 12 = 18.
        _newErrands = _errands.Sum(errand => talks.Find(errand.questId + RuntimeQuest.MoreTalk) == null ? 1 : 3);
        string[] friends = [.. Host.Assets.Get<PhoneContactsSO>("PhoneContacts")!.socialContacts.Select(static friend => friend.npcId)];
        _newTalks = talks.All.Count(talk => Array.Exists(friends, friend => Array.Exists(s_together, what => talk.Id.StartsWith(friend + what, StringComparison.Ordinal))));
        _wishes = new WishList(Host);
    }

    private Host Host => _game.Host;

    private TimeManager Clock => Host.World.Find<TimeManager>()!;

    public static int Run()
    {
        var purses = new SixPurses();
        using (purses._game)
        {
            // Has to come before the players: Begin does not clear _storyDone, and the pay of an
            // errand depends on it.
            purses.TellWays();
            return purses.TellPlayers();
        }
    }

    /// <summary>Somebody who does nothing else than this, for an hour and for a whole day of the calendar, and goes to bed whenever it pays no more.</summary>
    private void TellWays()
    {
        Console.WriteLine($"{"gold at most",-12} {"once",6} {"a minute",9} {"an hour",8} {"a day",7}");
        foreach (Way way in (Way[])[Way.Errand, Way.Till, Way.Title, Way.Yard, Way.Exam])
        {
            Begin();
            (int once, double seconds) = Do(way);
            int gold = once, hour = once, nights = 0;
            for (double time = seconds; time < Waking * Hour && nights < 3;)
            {
                (int more, double longer) = Do(way);
                // Three tries in a row without any time end the loop. A yard needs a new date,
                // which sleeping does not bring, so it stops here after its first fight.
                nights = longer > 0.0 ? 0 : nights + 1;
                time += longer;
                gold += more;
                hour += time <= Hour ? more : 0;
                if (longer == 0.0)
                {
                    time += Night;
                    Sleep();
                }
            }

            Console.WriteLine($"{way,-12} {once,6} {once / seconds * 60.0,9:0} {hour,8} {gold,7}");
        }

        Console.WriteLine($"{"Story",-12} {_story.Sum(PayOf),6} in all, {_story.Sum(PayOf) / _story.Sum(SecondsOf) * 60.0:0} a minute");
        Console.WriteLine($"{"Side quests",-12} {_side.Sum(PayOf),6} in all, {_side.Sum(PayOf) / _side.Sum(SecondsOf) * 60.0:0} a minute");
    }

    private int TellPlayers()
    {
        Console.WriteLine($"\n{"earned",-12} {"a week",8} {"the end",8} {"3 weeks",8}  evenings  wishes of {_wishes.Count}  without anything new  without a wish within reach");
        List<int> earned = [];
        int poor = 0;
        foreach (PlayerKind kind in Enum.GetValues<PlayerKind>())
        {
            earned.Add(Live(kind, ref poor));
        }

        double apart = earned.Max() / (double)earned.Min();
        Console.WriteLine($"the richest has {apart:0.0} times as much as the poorest; {poor} evenings with too little");
        // The sum is taken before the comparison, so 0 needs a small enough spread, no poor
        // evening and no error in the game.
        return (apart > FarthestApart ? 1 : 0) + poor + _game.ErrorCount == 0 ? 0 : 1;
    }

    private int Live(PlayerKind kind, ref int poor)
    {
        Begin();
        (_storyDone, _sideDone, _errandsDone, _scenes, _yards, _begun) = (0, 0, 0, 0, 0, 0.0);
        _wishes.Begin();
        int all = 0, week = 0, end = 0, last = int.MaxValue, evening = 0, dull = 0, wishless = 0;
        // The end is open until the story is done. If that happens in evening 30, last becomes 52,
        // and evenings 31 to 51 are the three weeks.
        for (; evening < last; evening++)
        {
            (_left, _isNew) = (kind == PlayerKind.TenMinutes ? ShortEvening : Evening, false);
            int before = all;
            all += Spend(kind, evening);
            // Shopping goes before the question about the next wish, so that what was bought
            // tonight no longer counts as a wish.
            _wishes.Shop(all);
            week = evening == 6 ? all : week;
            dull += _isNew ? 0 : 1;
            wishless += _wishes.HasNextInReach(all, all - before, evening + 1) ? 0 : 1;
            if (_storyDone == _story.Count && end == 0)
            {
                (end, last) = (all, evening + 1 + WeeksAfter * 7);
            }

            // Keeps the loop finite, as last stays at int.MaxValue while the story is unfinished.
            if (evening > LongestStory)
            {
                throw new InvalidOperationException($"{kind} never sees the end.");
            }

            NextDate();
        }

        Console.WriteLine($"{kind,-12} {week,8} {end,8} {all,8} {evening,9} {_wishes.Owned,10} {dull,21} {wishless,28}");
        poor += dull + wishless;
        return all;
    }

    /// <summary>An evening as this player likes it.</summary>
    private int Spend(PlayerKind kind, int evening)
    {
        int gold = 0;
        // Each entry is tried once, in this order, while time is left. The daily bonus takes three
        // errands, so Friends and Fights, with two at most, never get it.
        Way[] ways = kind switch
        {
            PlayerKind.Story or PlayerKind.TenMinutes => [Way.Story, Way.Side, Way.Friend, Way.Errand, Way.Errand, Way.Errand],
            PlayerKind.Friends => [Way.Friend, Way.Friend, evening % 2 == 1 ? Way.Story : Way.Side, Way.Errand, Way.Errand],
            PlayerKind.Fights => [Way.Title, Way.Yard, evening % 2 == 1 ? Way.Story : Way.Errand, Way.Errand, Way.Friend],
            PlayerKind.Everything => [Way.Story, Way.Friend, Way.Errand, Way.Till, Way.Title, Way.Errand, Way.Errand, Way.Friend, Way.Yard, Way.Side],
            _ => [Way.Till, Way.Title, Way.Yard, Way.Exam, Way.Errand, Way.Errand, Way.Errand],
        };
        foreach (Way way in ways)
        {
            gold += _left > 0.0 ? Earn(way) : 0;
        }

        // The list above was the first paid day, so this starts at 1. Each further night costs 40
        // seconds and opens the till again.
        for (int night = 1; kind == PlayerKind.MoneyFirst && night < Purses.PaidDays; night++)
        {
            Sleep();
            _left -= Night;
            gold += Earn(Way.Till) + Earn(Way.Exam);
        }

        // What is left of the evening goes to whatever comes next.
        while (_left > 0.0 && kind is PlayerKind.Story or PlayerKind.TenMinutes or PlayerKind.MoneyFirst && _storyDone < _story.Count)
        {
            gold += Earn(Way.Story);
        }

        gold += _left > 0.0 ? Earn(Way.Friend) : 0;

        return gold;
    }

    private int Earn(Way way)
    {
        (int gold, double seconds) = Do(way);
        _left -= seconds;
        return gold;
    }

    /// <summary>Does it once, if the day still has it.</summary>
    private (int Gold, double Seconds) Do(Way way)
    {
        switch (way)
        {
            case Way.Story:
                return GoOn(_story, ref _storyDone);
            case Way.Side:
                return GoOn(_side, ref _sideDone);
            case Way.Errand when _errandsToday < Errands:
                _errandsToday++;
                _isNew |= _errandsDone < _newErrands;
                // Comes with the third errand and once a date, because Sleep resets the count but
                // not _hasBonus. The multiplier does not touch it.
                int bonus = _errandsToday == Errands && !_hasBonus ? _day.completionBonusGold : 0;
                _hasBonus |= bonus > 0;
                return ((int)(PayOf(_errands[_errandsDone++ % _errands.Count]) * _day.GetRewardMultiplier(FirstLevel + _storyDone)) + bonus, Errand);
            // Has must be asked first: Add already marks the shift as done for this day.
            case Way.Till when Has(FirstJob) && _doneToday.Add(way):
                return _pay.ForShift(false);
            case Way.Title:
                // The purse decides whether there is a title today; one that pays nothing takes no
                // time either.
                return _pay.ForTitle() is var title and > 0 ? (title, Title) : default;
            case Way.Yard when Has(SchoolBrawls) && _yardDate != _today:
                _yardDate = _today;
                _isNew |= _yards < 3;
                return (_pay.ForYard(_yards++).Gold, Yard);
            case Way.Exam:
                return _pay.ForPaper() is var mark and > 0 ? (mark, Exam) : default;
            case Way.Friend:
                // The right side runs even if _isNew is already true, so each scene is counted.
                _isNew |= _scenes++ < _newTalks;
                return (0, Scene);
            default:
                return default;
        }
    }

    /// <summary>A quest that the evening is too short for goes on in the next one.</summary>
    private (int Gold, double Seconds) GoOn(List<QuestSO> quests, ref int done)
    {
        if (done == quests.Count)
        {
            return default;
        }

        _isNew = true;
        // With 600 seconds left, a story quest of 900 puts 600 into _begun and pays nothing; next
        // evening it needs 300 and pays. A side quest is not split: it pays at once and may push
        // _left below zero.
        double needs = SecondsOf(quests[done]) - (quests == _story ? _begun : 0.0);
        if (needs > _left && quests == _story)
        {
            _begun += _left;
            return (0, _left);
        }

        _begun = quests == _story ? 0.0 : _begun;
        return (PayOf(quests[done++]), needs);
    }

    /// <summary>Whoever only looks what a way brings has the whole town.</summary>
    private bool Has(string quest) => _left == 0.0 || string.CompareOrdinal(_story[Math.Min(_storyDone, _story.Count - 1)].questId, quest) >= 0;

    private double SecondsOf(QuestSO quest) => _minutes.OfQuest(quest) * Hesitates;

    private static int PayOf(QuestSO quest) => quest.reward?.gold ?? 0;

    private void Begin()
    {
        // Goes on from the last date instead of back to the first, so that _yardDate never equals
        // the date a new player starts with.
        _today = (_today == default ? new DateTimeOffset(2026, 1, 5, 20, 0, 0, TimeSpan.Zero) : _today).AddDays(1);
        // Reads the field at each call, so the calendar follows NextDate without being set again.
        Host.Calendar.Source = () => _today;
        (_left, _hasBonus) = (0.0, false);
        Sleep();
    }

    private void NextDate()
    {
        _today = _today.AddDays(1);
        _hasBonus = false;
        Sleep();
    }

    private void Sleep()
    {
        // Moves the game's own day but not _today, so the yard and the errand bonus stay used up
        // until NextDate.
        Clock.SetTimeAndDay(8f, Clock.CurrentDay + 1);
        _errandsToday = 0;
        _doneToday.Clear();
    }
}
