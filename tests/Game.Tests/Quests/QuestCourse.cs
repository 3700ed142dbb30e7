/*
 * Builds a small quest world for other tests: a saving game, one tracker for each kind of report,
 * and a quest manager fed with the caller's quests. Tests make quests with the static helpers,
 * pass them to the constructor, report events through the trackers and read the outcome from the
 * progress text and the list of ended quests. The trackers share the game's quest manager and
 * clock, so the game has to exist before them. The new game starts last, when all of them are
 * listening.
 */
using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Kit;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Tests.Save;

namespace Corvane.Game.Tests.Quests;

/// <summary>Quests with everything that reports to them and that they pay into, in a game without scenes.</summary>
internal sealed class QuestCourse : IDisposable
{
    public QuestCourse(string folder, QuestSO[] story, params QuestSO[] beside)
    {
        Game = new SavingGame(folder);
        TimeManager time = Game.Host.Services.Resolve<TimeManager>()!;
        Kills = new KillObjectiveTracker(Quests, time, Game.Host.Services.Resolve<BrawlManager>()!);
        Talks = new DialogueObjectiveTracker(Quests, time);
        Items = new CollectItemsObjectiveTracker(Quests, time);
        Gifts = new GiftObjectiveTracker(Quests, time);
        Brawls = new BrawlObjectiveTracker(Quests, time);
        Friendships = new RelationshipObjectiveTracker(Quests, time);
        Hidden = new FindHiddenObjectTracker(Quests, time);
        Survivals = new SurviveTimeObjectiveTracker(Quests, time);
        Exams = new ExamObjectiveTracker(Quests, time);
        Escorts = new EscortObjectiveTracker(Quests, time, new LostQuests(Game.Host.Services.Resolve<UIRegistry>()!, Game.Host.Services.Resolve<ICombatModeService>()!));
        // Subscribed before StartNextQuest, so a quest is on the list before its successor starts,
        // and the list keeps the order of completion.
        Quests.QuestCompleted += quest => Ended.Add(quest.questId);
        Quests.QuestCompleted += Quests.StartNextQuest;
        // Created inactive so that the manager has its first quest and both databases before its
        // object is switched on.
        SceneObject home = Game.Host.World.Create("Quests", scene: Game.Host.World.Persistent, active: false);
        Manager = home.Add<QuestManager>();
        // The story needs at least one quest; an empty array fails here.
        Manager.firstQuest = story[0];
        Manager.questDatabase = new QuestDatabaseSO { allQuests = [.. story] };
        Manager.sideQuestDatabase = new QuestDatabaseSO { allQuests = [.. beside] };
        home.SetActive(true);
        Game.StartNew(1);
    }

    public SavingGame Game { get; }

    public QuestManager Quests => Game.Quests;

    public QuestManager Manager { get; }

    public KillObjectiveTracker Kills { get; }

    public DialogueObjectiveTracker Talks { get; }

    public CollectItemsObjectiveTracker Items { get; }

    public GiftObjectiveTracker Gifts { get; }

    public BrawlObjectiveTracker Brawls { get; }

    public RelationshipObjectiveTracker Friendships { get; }

    public FindHiddenObjectTracker Hidden { get; }

    public SurviveTimeObjectiveTracker Survivals { get; }

    public ExamObjectiveTracker Exams { get; }

    public EscortObjectiveTracker Escorts { get; }

    public List<string> Ended { get; } = [];

    public int Defeats => Game.Dialogs.Defeats;

    /// <summary>
    /// The id is the type's name followed by the target, so a gift step for "intan" is
    /// "GiftNPCintan", and that is what a later step must name in its after list. Two steps of the
    /// same type and target in one quest would share an id. The target fills each kind of id at
    /// once, except that a gift step leaves the item empty, as its target is the receiver.
    /// </summary>
    public static ObjectiveConfig Step(ObjectiveType type, string target = "", int count = 1, params string[] after) => new()
    {
        template = new ObjectiveSO { objectiveType = type, objectiveId = type + target },
        targetIdOverride = target,
        npcIdOverride = target,
        itemIdOverride = type == ObjectiveType.GiftNPC ? "" : target,
        hiddenObjectIdOverride = target,
        cutsceneIdOverride = target,
        requiredCountOverride = count,
        unlockAfterObjectiveIds = [.. after],
    };

    public static QuestSO Quest(string id, QuestType type, params ObjectiveConfig[] steps) =>
        new() { questId = id, questType = type, objectiveConfigs = [.. steps], reward = new QuestReward { gold = 10 } };

    /// <summary>How far a running quest is, step by step; nothing once it is over.</summary>
    public string ProgressOf(string questId) => Quests.GetActiveQuests().FirstOrDefault(quest => quest.questId == questId) is { } quest
        ? string.Join(" ", quest.objectives.Select(step => step.isCompleted ? "done" : $"{step.current}/{step.required}"))
        : "";

    public void Dispose() => Game.Dispose();
}
