using System.Text.RegularExpressions;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Things;

namespace Corvane.Game.Tests.Quests;

/// <summary>
/// Everything that can come between, at each step of each quest that lies in the content's folders: it ends all the same, each of its
/// scenes is seen once, and it pays once.
/// </summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed partial class EveryStepTests : IDisposable
{
    private const string Paid = "test_paid_", Needs = "flag_";
    private const float Noon = 12f;

    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-steps-").FullName;
    private readonly List<string> _way = [], _seenAgain = [];
    private FollowedKite? _wanderer;
    private string _questId = "";
    private int _lost;
    private bool _isErrand;

    private enum Trouble
    {
        Crash,
        Night,
        Title,
        Language,
        Defeat,

        /// <summary>The program ends as it should, and is started again.</summary>
        Quit,
    }

    public static TheoryData<string> AllQuests => [.. ((string[])["story", "side"])
        .SelectMany(static folder => Directory.GetFiles(Path.Combine(ContentFolder.Find(), "data", "quests", folder), "*.json")).Order(StringComparer.Ordinal)
        .Where(static file => !File.ReadAllText(file).Contains("\"comingSoon\": true", StringComparison.Ordinal)).Select(Path.GetFileNameWithoutExtension).OfType<string>()];

    /// <summary>Each errand in one of its three ways.</summary>
    public static TheoryData<string, int> AllErrands
    {
        get
        {
            var errands = new TheoryData<string, int>();
            string file = File.ReadAllText(Path.Combine(ContentFolder.Find(), "data", "quests", "daily.json"));
            foreach (string key in ErrandKey().Matches(file).Select(static match => match.Value))
            {
                errands.Add(key, 1 + (errands.Count % 3));
            }

            return errands;
        }
    }

    /// <summary>Whether the third chapter has begun when it is played.</summary>
    private bool IsLate => string.CompareOrdinal(_questId, "M11") > 0 && _questId is not ("S02" or "S03" or "S08" or "S10");

    private FollowedKite Wanderer => _wanderer!;

    /// <summary>After a restart the day alone remembers its errands that are done.</summary>
    private RuntimeQuest Quest => Wanderer.Quests.GetQuest(_questId) ?? Wanderer.Game.The<DailyQuestManager>().ActiveDailyQuests.First(quest => quest.questId == _questId);

    private string Step => Quest.status == QuestStatus.Active ? Quest.GetCurrentObjective(Wanderer.Game.The<TimeManager>().CurrentTimeOfDay)?.objectiveId ?? "" : "";

    /// <summary>Some last scenes are others once the story is over.</summary>
    private string Ending => Quest.cutsceneEndingLater.Length > 0 && !Wanderer.Game.Service<Talks>().MayPlay(Quest.cutsceneEndingName) ? Quest.cutsceneEndingLater : Quest.cutsceneEndingName;

    public void Dispose()
    {
        _wanderer?.Dispose();
        Directory.Delete(_folder, true);
    }

    [Theory]
    [MemberData(nameof(AllQuests))]
    public void A_quest_ends_whatever_comes_at_each_of_its_steps(string questId)
    {
        _questId = questId;
        Open();
        BeginQuest();
        PlayThrough(questId);
    }

    /// <summary>Whatever a day can bring; what is broken off there is paid once, too.</summary>
    [Theory]
    [MemberData(nameof(AllErrands))]
    public void An_errand_ends_whatever_comes_at_each_of_its_steps(string questId, int turn)
    {
        (_questId, _isErrand) = (questId, true);
        Open();
        Wanderer.Quests.ClearAllQuests();
        CompleteStory(static _ => true);
        GrowTo(25);

        // Some errands are only for a gang that is known.
        Wanderer.Game.Service<GangPointsServiceImpl>().AddPoints(60_000);
        Wanderer.Game.The<DailyQuestManager>().Bring(questId, turn);
        Wanderer.Game.Service<MoneyManager>().AddCurrency(CurrencyType.Gold, 1000);
        InventoryManager things = Wanderer.Game.Service<InventoryManager>();
        things.AddItem(things.Find("tea")!);
        Wanderer.Game.Service<SaveSystemManager>().SaveGame();
        Wanderer.Game.Frames(5);
        PlayThrough(questId);
    }

    [GeneratedRegex("(?<=\"QuestSO\", \"key\": \")[^\"]+")]
    private static partial Regex ErrandKey();

    private void PlayThrough(string questId)
    {
        string step = "";
        int steps = 0;
        while (Quest.status != QuestStatus.Completed)
        {
            Assert.True(Go(() => Step != step, 700.0), $"{questId} {step} doesn't end at {Wanderer.Player.Transform.Position} in {Wanderer.Game.Registry.CurrentScene?.sceneName}, the kite is at {Wanderer.Kite.Next}, he is held by '{Wanderer.Player.HeldBy}', it is {Wanderer.Game.The<TimeManager>().CurrentTime}. "
                + $"Before: {string.Join(", ", _way)}");
            step = Step;
            steps++;
            foreach (Trouble trouble in Enum.GetValues<Trouble>())
            {
                // Later quests and errands are made of the same pieces: there each step meets two of them in turn, or all tests would take a quarter of an hour.
                if ((IsLate || _isErrand) && ((int)trouble + steps) % 3 != 0)
                {
                    continue;
                }

                // A moment into the step, so that it has begun each time.
                Go(() => Step != step, 1.5);
                if (Step == step && step.Length > 0)
                {
                    _way.Add($"{step} {trouble}");
                    Come(trouble);
                }
            }
        }

        string[] scenes = [.. new[] { Quest.openingCutscene ? Quest.cutsceneOpeningName : "", Quest.endingCutscene ? Ending : "" }.Where(static scene => scene.Length > 0)];
        Assert.True(Go(() => Array.TrueForAll(scenes, Wanderer.Game.Service<Talks>().WasHeard), 200.0), $"{questId}: a scene is missing. Before: {string.Join(", ", _way)}");
        Wanderer.Game.Seconds(1.0);
        Wanderer.Game.Crash();
        Go(() => false, 3.0);
        Assert.Empty(_seenAgain);
        Assert.Equal((QuestStatus.Completed, 1), (Quest.status, Wanderer.Game.Service<SaveSystemManager>().GetIntValue(Paid + questId)));
    }

    private void Open()
    {
        _wanderer = new FollowedKite(tellsStory: true, _folder);
        SaveSystemManager saves = Wanderer.Game.Service<SaveSystemManager>();
        DialogueNotices talks = Wanderer.Game.Service<DialogueNotices>();
        Wanderer.Game.The<DailyQuestManager>().Enabled = _isErrand;
        if (_isErrand)
        {
            // This is about finding the way back, not about who fights a whole school alone.
            Wanderer.Game.Service<TestSwitches>().Config = new GameDebugConfig { unlimitedHealth = true };
            Wanderer.Game.Service<TestSwitches>().OneHitKill = true;
        }

        // The slot counts, so that what a crash takes back isn't counted.
        Wanderer.Quests.QuestCompleted += quest => saves.SetIntValue(Paid + quest.questId, saves.GetIntValue(Paid + quest.questId) + 1);
        talks.Started += () =>
        {
            if (talks.Running is { Name: var name } && Wanderer.Quests.GetQuest(_questId) is { } quest && (name == quest.cutsceneOpeningName || name == quest.cutsceneEndingName || name == quest.cutsceneEndingLater)
                && Wanderer.Game.Service<Talks>().WasHeard(name))
            {
                _seenAgain.Add(name);
            }
        };
    }

    /// <summary>With all of the story done that comes before it; for whatever is only offered on the way, with the whole chapter.</summary>
    private void BeginQuest()
    {
        TestSwitches switches = Wanderer.Game.Service<TestSwitches>();
        QuestSO quest = Wanderer.Quests.FindDefinition(_questId)!;
        bool isStory = quest.questType == QuestType.Main;
        var config = new GameDebugConfig { debugTesting = true, testQuest = isStory ? quest : Wanderer.Quests.questDatabase!.AllQuests.OfType<QuestSO>().Last(static quest => !quest.comingSoon) };
        GameDebugConfig? before = switches.Config;
        switches.Config = config;
        Wanderer.Quests.InitializeQuest();
        switches.Config = before;
        if (isStory)
        {
            CompleteStory(earlier => earlier != quest);

            // Whoever has come so far has grown by a level and a bit with each quest.
            const int ThirdChapter = 11;
            int place = Wanderer.Quests.questDatabase!.AllQuests.OfType<QuestSO>().TakeWhile(earlier => earlier != quest).Count();
            GrowTo(place < ThirdChapter ? 1 : 2 + (int)(1.1f * place));
        }
        else
        {
            Wanderer.Quests.CompleteQuestById(config.testQuest!.questId);
            Wanderer.Quests.ClearAllQuests();
            CompleteStory(static _ => true);
            foreach (AdditionalQuestSpawn spawn in quest.additionalSpawns.Where(static spawn => spawn.needs.StartsWith(Needs, StringComparison.Ordinal) && spawn.needs[Needs.Length] != '!'))
            {
                // Something that the story has brought about by then.
                Wanderer.Game.Service<SaveSystemManager>().SetGameFlag(spawn.needs[Needs.Length..], true);
            }

            GrowTo(quest.minPlayerLevel);
            Wanderer.Quests.StartQuest(_questId);
            Wanderer.Quests.SetTrackedQuest(_questId);
        }

        Wanderer.Game.Service<SaveSystemManager>().SaveGame();
        Wanderer.Game.Frames(5);
    }

    /// <summary>What the story has opened until then stays open after loading.</summary>
    private void CompleteStory(Predicate<QuestSO> isOver)
    {
        foreach (QuestSO earlier in Wanderer.Quests.questDatabase!.AllQuests.OfType<QuestSO>().TakeWhile(earlier => isOver(earlier)))
        {
            if (!Wanderer.Quests.IsQuestCompleted(earlier.questId))
            {
                Wanderer.Quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(earlier, Wanderer.Host.Texts), QuestStatus.Completed);
            }
        }
    }

    /// <summary>As strong as whoever is offered the quest.</summary>
    private void GrowTo(int level)
    {
        PlayerStats stats = Wanderer.Game.The<PlayerStats>();
        while (stats.CurrentLevel < level)
        {
            stats.GainXp(stats.XPToNextLevel);
        }

        while (stats.AvailableStatPoints > 0)
        {
            stats.UpgradeStat(stats.AvailableStatPoints % 2 == 0 ? StatType.Vitality : StatType.Strength);
        }
    }

    /// <summary>Plays on; whoever would have to wait for another hour or day finds it come. Who follows the kite into a shop buys there.</summary>
    private bool Go(Func<bool> isThere, double seconds)
    {
        TimeManager clock = Wanderer.Game.The<TimeManager>();
        return Wanderer.Go(() =>
        {
            if (Quest.status == QuestStatus.Active && Quest.GetCurrentObjective(clock.CurrentTimeOfDay) is { type: ObjectiveType.PurchaseItem } step
                && !Quest.HasOwnMarker(step.objectiveId) && Wanderer.Game.Registry is { IsLoading: false, CurrentScene: { } here } && here.sceneName == step.locationName)
            {
                Wanderer.Quests.OnItemPurchased(step.targetType);
            }

            for (int hours = 0; hours < 24 * 7 && Quest.status == QuestStatus.Active && Wanderer.Quests.GetTimeRequirementGateText(Quest) != null; hours++)
            {
                Wait((clock.CurrentTime + 1f) % 24f);
            }

            // Whoever is to get something may be nowhere at this hour.
            const int Patience = 1200;
            _lost = _isErrand && !Wanderer.Kite.IsFlying && !Wanderer.Game.Registry.IsInteractionLocked ? _lost + 1 : 0;
            if (_lost > Patience)
            {
                _lost = 0;
                Wait((clock.CurrentTime + 2f) % 24f);
            }

            // An errand ends with its day, and nobody is interrupted as often as here.
            const float Late = 23.5f;
            if (_isErrand && clock.CurrentTime > Late)
            {
                Wait(Noon);
            }

            return isThere();
        }, seconds);
    }

    private void Wait(float hour)
    {
        TimeManager clock = Wanderer.Game.The<TimeManager>();
        clock.SetTimeAndDay(hour, clock.CurrentDay + (!_isErrand && hour < clock.CurrentTime ? 1 : 0));
    }

    private void Come(Trouble trouble)
    {
        TimeManager clock = Wanderer.Game.The<TimeManager>();
        switch (trouble)
        {
            case Trouble.Crash:
                Wanderer.Game.Crash();
                break;
            case Trouble.Title:
                Wanderer.Game.Leave();
                Wanderer.Game.InTheStreet();
                break;
            case Trouble.Night:
                clock.SetTimeAndDay(23f, clock.CurrentDay);
                break;
            case Trouble.Language:
                Wanderer.Host.Texts.SetLanguage(1 - Wanderer.Host.Texts.Language);
                break;
            case Trouble.Defeat:
                Wanderer.Player.Get<PlayerStats>()!.Defeat();
                break;
            case Trouble.Quit:
                Wanderer.Host.Quit();
                Wanderer.Game.Frames(5);
                Wanderer.Dispose();
                Open();
                break;
        }

        Wanderer.Quests.SetTrackedQuest(_questId);
        Go(() => Wanderer.Game.Registry.IsLoading, 3.0);
        Wanderer.Game.Until(() => !Wanderer.Game.Registry.IsLoading);
        if (_isErrand && trouble == Trouble.Night)
        {
            // An errand ends with its day.
            Wait(Noon);
        }
    }
}
