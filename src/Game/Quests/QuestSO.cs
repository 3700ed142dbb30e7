using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Quests;

/// <summary>A quest as it is written: what to do, where, what it pays, and what else happens at its start and end.</summary>
public sealed partial class QuestSO : Asset, IChecked
{
    /// <summary>Its name everywhere; without one the file's. Title and page stand in table "Quest", behind it with _TITLE and _DESC.</summary>
    [MustBeSet, Unique] public string questId = "";
    public QuestType questType;
    public bool disableHint;

    /// <summary>Not to be played yet: never offered.</summary>
    public bool comingSoon;
    public bool isNewChapter;
    public string chapNumber = "";
    [TextKey("Quest")] public string chapTitle = "";

    /// <summary>The step after which the chapter's title comes; without one it comes as soon as the quest runs.</summary>
    public string chapTitleAfterObjectiveId = "";

    /// <summary>Whoever was away reads before a quest of the story in two lines who wants what (_BEFORE), beside the faces of these.</summary>
    public List<string> about = [];

    /// <summary>Who is in its scenes anyway: while it runs the player can't send them home.</summary>
    public List<string> company = [];
    [MustBeSet] public List<ObjectiveConfig> objectiveConfigs = [];
    public QuestReward? reward;

    /// <summary>The quest's home: where its object stands, where a fight or a character is forced.</summary>
    public SpawnArea questLocation;

    /// <summary>Where everything of the quest stands that names no place of its own.</summary>
    public string near = "";

    /// <summary>Whoever or whatever offers a side quest.</summary>
    public AdditionalQuestSpawn? questObject;

    /// <summary>Who and what is there all the time. What belongs to a step stands in the step, and comes in here behind it.</summary>
    public List<AdditionalQuestSpawn> additionalSpawns = [];

    /// <summary>What the quest leaves behind in the town for good.</summary>
    public List<AdditionalQuestSpawn> leavesBehind = [];
    public QuestTimeRequirement timeRequirement;

    /// <summary>Its people speak of the sun, or do what nobody does in the rain.</summary>
    public bool staysDry;
    public DayFlags dayRequirement = DayFlags.AllDays;

    /// <summary>Who is played while the quest is active: in one area, or in all of them.</summary>
    public CharacterBaseStats? requiredCharacter;
    public SpawnArea requiredCharacterArea;
    public bool requiresCharacterEverywhere;

    /// <summary>He is played from the end of this step on; without one from the beginning.</summary>
    public string requiredCharacterAfterObjectiveId = "";

    public bool autoTeleport;
    public bool autoTeleportFromAnywhere = true;
    public SpawnArea autoTeleportFromArea;
    public SceneSO? autoTeleportTargetScene;
    public int autoTeleportSpawnIndex;
    public bool forceCombatMode;

    /// <summary>How hard the others fight at the quest's home while it is active.</summary>
    public DifficultySettings? overrideDifficulty;

    /// <summary>What somebody writes to the player's phone as long as the first step waits: calls and their moment, "phone06/wake".</summary>
    public string message = "";

    public bool openingCutscene;
    public string cutsceneOpeningName = "";

    /// <summary>Its fight begins as soon as the opening or ending scene is over, and doesn't wait for the player to come nearer.</summary>
    public bool startQuestAfterCutscene;
    public bool endingCutscene;
    public string cutsceneEndingName = "";

    /// <summary>What is shown in its place once the conditions above that talk don't hold any more.</summary>
    public string cutsceneEndingLater = "";

    /// <summary>Nobody cheers before its last scene is over: what it paid is told afterwards.</summary>
    public bool endsQuietly;

    /// <summary>After a quiet ending the player stands there for so many seconds before anybody tells him anything.</summary>
    public float silentSeconds = 5f;

    /// <summary>The story goes on with this quest, and not with the next of its list.</summary>
    public string nextQuestId = "";
    public bool triggerFadeOnComplete;
    [TextKey("Quest")] public string fadeText = "";
    [AtLeast(0)] public float fadeDuration = 2f;
    public Color fadeColor = new(0f, 0f, 0f);
    public Color fadeTextColor = Color.White;
    public bool switchSceneAfterComplete;
    public SceneSO? targetScene;

    /// <summary>Where a defeat in this quest starts again.</summary>
    public SceneSO? gameOverScene;

    /// <summary>A side quest is offered after the one quest and until the other, and again after the last; a daily one comes after the first.</summary>
    public string unlockAfterQuestId = "";
    public string lockAfterQuestId = "";
    public string openAgainAfterQuestId = "";

    /// <summary>Where a side quest is offered; nothing for everywhere.</summary>
    public SpawnArea[] availableInAreas = [];
    [AtLeast(0)] public int minPlayerLevel;

    /// <summary>The place that the player, or his gang, must have on the town's board before it can go on; 0 for any.</summary>
    [AtLeast(0)] public int requiredIndividualRank;
    [AtLeast(0)] public int requiredGangRank;

    /// <summary>The quest that stands behind this one in the story's list.</summary>
    internal string FollowedBy { get; set; } = "";

    public string GetNextQuestId() => nextQuestId.Length > 0 ? nextQuestId : FollowedBy;

    public enum QuestTimeRequirement
    {
        AllTime = 0,
        Morning = 1,
        Afternoon = 2,
        Evening = 3,
        Night = 4,
    }

    public static bool IsTimeIn(QuestTimeRequirement window, TimeOfDay now) =>
        window == QuestTimeRequirement.AllTime || (int)window == (int)now + 1;

    /// <summary>What is wrong with how the steps wait for each other; nothing for sound ones.</summary>
    public static List<string> ValidateObjectiveGraph(IReadOnlyList<ObjectiveConfig?>? configs)
    {
        var messages = new List<string>();
        var needs = new Dictionary<string, List<string>>();
        foreach (ObjectiveConfig? config in configs ?? [])
        {
            if (config?.GetEffectiveObjectiveId() is { Length: > 0 } id && !needs.TryAdd(id, []))
            {
                messages.Add($"duplicate objective id '{id}' — prerequisites can't resolve it unambiguously.");
            }
        }

        foreach (ObjectiveConfig? config in configs ?? [])
        {
            string id = config?.GetEffectiveObjectiveId() ?? "";
            foreach (string needed in config?.unlockAfterObjectiveIds ?? [])
            {
                if (needed.Length == 0)
                {
                    continue;
                }

                if (!needs.ContainsKey(needed))
                {
                    messages.Add($"objective '{id}' has unknown prerequisite id '{needed}'.");
                }
                else if (needed == id)
                {
                    messages.Add($"objective '{id}' depends on itself.");
                }
                else if (id.Length > 0)
                {
                    needs[id].Add(needed);
                }
            }
        }

        var done = new Dictionary<string, bool>();
        if (needs.Keys.FirstOrDefault(LeadsInCircle) is { } start)
        {
            messages.Add($"cyclic prerequisite dependency detected involving objective '{start}'.");
        }

        return messages;

        bool LeadsInCircle(string id)
        {
            if (done.TryGetValue(id, out bool isDone))
            {
                return !isDone;
            }

            done[id] = false;
            bool found = needs[id].Exists(LeadsInCircle);
            done[id] = true;
            return found;
        }
    }

    public void Check(IContentCheck check)
    {
        check.NeedText(questId + "_TITLE", "Quest");
        check.NeedText(questId + "_DESC", "Quest");
        if (about.Count > 0)
        {
            check.NeedText(questId + "_BEFORE", "Quest");
        }
    }
}

public enum QuestStatus
{
    NotStarted = 0,
    Available = 1,
    Active = 2,
    Completed = 3,
    Failed = 4,
}

public enum QuestType
{
    Main = 0,
    Side = 1,
    Daily = 2,
    Achievement = 3,
}

/// <summary>Somebody or something that is in the world for a quest.</summary>
public sealed class AdditionalQuestSpawn : IChecked
{
    /// <summary>What is copied there; where it isn't said, a person, a fight, a thing to take or one to look at, as the rest tells.</summary>
    [MustBeSet] public AssetKey<Template> questObject;

    /// <summary>A spot or arrival point of the town's plan, or somebody's place in a room: "Classroom/busari".</summary>
    [MustBeSet] public string near = "";

    /// <summary>From there, as one sees it who arrives there.</summary>
    public Vector3 at;
    public float yaw;

    /// <summary>Who stands there, and the talk that begins with him.</summary>
    public string person = "";
    public string talk = "";

    /// <summary>
    /// What has to hold after the talk, as in talks: "flag_horse". Whoever has answered otherwise may come again. What stays in
    /// the town, or is there beside a step, is there only where it holds. Whoever only calls something out says it only where it holds: "carries_bowl".
    /// </summary>
    public string needs = "";

    /// <summary>
    /// Whether the friend who stands there fights a friendly match after his talk. A win does the step; whoever loses may try
    /// again. What he says afterwards is called like his talk, with "_won" and "_lost", or as always where there is no such talk.
    /// </summary>
    public bool spars;

    /// <summary>
    /// A thing for hands that the player takes here, and carries until he gives it to whoever wants it. Without a person it
    /// stands exactly where it is written, and the prompt names it: "TAKE_COFFEE".
    /// </summary>
    public string gives = "";

    /// <summary>
    /// Whether what he takes here spills: whoever runs or rolls arrives with less, and whoever has nothing left takes it here
    /// again. Whoever wants it then says what ends in _spilt, if there is such a line.
    /// </summary>
    public bool spills;

    /// <summary>
    /// The thing for hands that somebody here wants. What he says with "call" ends in _right for that, in _wrong_coffee for a
    /// coffee that somebody else wants, which tells whose it looks like, and in _wrong for anything else. Beside the step
    /// (isOnTheWay) his talk waits for it as well.
    /// </summary>
    public string wants = "";

    /// <summary>What he calls to whoever passes, "pelajar/30m"; for a fight the block that holds its calls, or "fourfight/bondan_hits" for those alone that go with blows.</summary>
    public string call = "";

    /// <summary>Who fights there; places are seen from the spot.</summary>
    public List<QuestEnemySpawnEntry> enemies = [];

    /// <summary>
    /// In place of those: of whom some come, others each day and as many as the step asks for, on free places so many metres
    /// around and so far apart.
    /// </summary>
    public List<CharacterBaseStats?> dynamicEnemyTypes = [];
    [AtLeast(1)] public float spawnRadius = 10f;
    [AtLeast(0)] public float minSpawnSpacing = 2f;

    /// <summary>They stroll about there, and the fight begins when one of them notices the player.</summary>
    public bool patrols;

    /// <summary>So many seconds they stand there before the fight begins, where somebody else has the word.</summary>
    [AtLeast(0)] public float secondsBeforeFight;

    /// <summary>Whether somebody fights there.</summary>
    public bool IsFight => enemies.Count > 0 || dynamicEnemyTypes.Count > 0;

    /// <summary>
    /// How many of them stand there at a time, while somebody is brought through or time has to pass: others come for those
    /// who have fallen. 0 for all of them, once.
    /// </summary>
    [AtLeast(0)] public int protectNpcEnemyAliveCount;

    /// <summary>Where somebody wants to go whom the player brings there, named as "near" is.</summary>
    public string protectNpcDestination = "";

    /// <summary>
    /// For a daily one: it is there only the first (1), the second (2) or the third time (3) that the day brings this quest;
    /// then 2 and 3 take turns. 0 for always.
    /// </summary>
    public int turn;

    /// <summary>The step it belongs to; it is there while that is open.</summary>
    public string tiedToObjectiveId = "";

    /// <summary>It is there from the quest's beginning, and waits for its step.</summary>
    public bool comesEarly;

    /// <summary>The later step until whose end it stays: a trolley stands where it was left.</summary>
    public string staysUntil = "";

    /// <summary>Somebody who has just lost a fight stays where he sits, instead of waiting here.</summary>
    public bool staysWhereHeFell;

    /// <summary>Whether he drives the player home: whoever has to sleep until the next step is led to him first.</summary>
    public bool drivesHome;
    public bool destroyOnComplete = true;

    /// <summary>Something that happens beside the step, while it is open: nothing is done with it, and the kite leads past it.</summary>
    public bool isOnTheWay;

    /// <summary>
    /// Something on the way that brings the player nearer to finding the step's goal himself: the kite leads to all that he
    /// hasn't heard yet, and leaves him alone with the rest for a while.
    /// </summary>
    public bool isClue;

    /// <summary>For a clue: what the step says as long as the kite leads there, instead of its own text. For the goal: what it says once every clue was heard. For a thing to take: what it says until he has it in his hands.</summary>
    [TextKey("Quest")] public string task = "";

    /// <summary>
    /// Whether it is there together with the others that its step counts, instead of one after the other. Its "call" tells it from them.
    /// With isOnTheWay it only looks like one of them, and counts nothing.
    /// </summary>
    public bool isOneOfMany;

    /// <summary>Where finding it is what there is to do: from so many metres on one looks for it oneself, and the kite hangs over it only after a while.</summary>
    public float searchWithin;

    /// <summary>What is only said while somebody walks on is never what a step is done with.</summary>
    private const string Remarks = "quests/world/ontheway";

    private const string Person = "quests/world/person";

    /// <summary>Whether he only calls something out.</summary>
    public bool IsPasserBy => person.Length > 0 && call.Contains('/') && talk.Length == 0 && wants.Length == 0;

    /// <summary>Whether he has nothing else to do there: then he has time for the player, and for what they have agreed on.</summary>
    public bool IsIdle => IsPasserBy && gives.Length == 0 && questObject.Key == Person;

    /// <summary>Whether it is a thing that is taken into the hands.</summary>
    public bool IsToTake => person.Length == 0 && talk.Length == 0 && gives.Length > 0;

    /// <summary>Whether it is somebody who has been brought somewhere once he is counted: there he stays with the others.</summary>
    public bool IsBrought => person.Length > 0 && protectNpcDestination.Length > 0;

    /// <summary>Whether the step is done with it.</summary>
    public bool IsGoal => !IsBeside && !IsPasserBy;

    public bool IsBeside => isOnTheWay || isClue || questObject.Key == Remarks;

    public void Check(IContentCheck check)
    {
        if (IsToTake)
        {
            check.NeedText(World.QuestThing.PromptOf(gives));
        }
    }
}

/// <summary>One enemy of a quest's fight.</summary>
public sealed class QuestEnemySpawnEntry
{
    [MustBeSet] public CharacterBaseStats? characterStats;
    public Vector3 at;
    public float yaw;

    /// <summary>He isn't there yet when the fight begins, and comes after so many seconds, or when nobody else stands any more.</summary>
    [AtLeast(0)] public float spawnDelay;

    /// <summary>Health of his own, and how much harder he hits; 0 for what the table of opponents says.</summary>
    [AtLeast(0)] public int hpOverride;
    [AtLeast(0)] public float damageMultiplier;

    /// <summary>Until all before him have fallen he looks on.</summary>
    [AtLeast(0)] public int round;

    /// <summary>The flag with which he has lost his place: he sits down when it is his turn.</summary>
    public string sitsOutAfter = "";

    /// <summary>How far whoever has watched until now comes forward before he fights, in metres.</summary>
    public float stepsForward;

    /// <summary>A leader with whom the player doesn't begin anew after a defeat: he still has the wounds that changed him.</summary>
    public bool goesOn;

    /// <summary>What he shows the player before all fight together. Each lesson is given alone, in the order of their kinds.</summary>
    public List<FightLesson> teaches = [];
}
