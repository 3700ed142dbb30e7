using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Director;

namespace Corvane.Game.Quests;

/// <summary>A quest as it is written: what to do, where, what it pays, and what else happens at its start and end.</summary>
public sealed class QuestSO : Asset, IChecked
{
    /// <summary>Its name everywhere. Title and page stand in table "Quest", behind it with _TITLE and _DESC.</summary>
    [MustBeSet, Unique] public string questId = "";
    public QuestType questType;
    public bool disableHint;

    /// <summary>Not to be played yet: never offered.</summary>
    public bool comingSoon;
    public bool isNewChapter;
    public string chapNumber = "";
    [TextKey("Quest")] public string chapTitle = "";
    [MustBeSet] public List<ObjectiveConfig> objectiveConfigs = [];
    public QuestReward? reward;

    /// <summary>The quest's home: where its object stands, where a fight or a character is forced.</summary>
    public SpawnArea questLocation;

    /// <summary>What stands in the world for the quest.</summary>
    public AssetKey<Template> questObject;

    /// <summary>The part of the town that the object stands in; none leaves it to the area.</summary>
    public QuestPhysicalScene primaryQuestObjectPhysicalScene;

    /// <summary>Lets the object be there only while this step is open.</summary>
    public string questObjectTiedToObjectiveId = "";
    public bool destroyQuestObjectOnComplete = true;
    public bool spawnAdditionalObjects;
    public List<AdditionalQuestSpawn> additionalSpawns = [];
    public List<QuestEnemySpawnEntry> enemySpawnList = [];

    /// <summary>How many enemies are kept up while somebody is escorted; 0 for as many as there are.</summary>
    public int protectNpcEnemyAliveCount;
    public List<QuestAllySpawnEntry> allySpawnList = [];

    public QuestTimeRequirement timeRequirement;
    public DayFlags dayRequirement = DayFlags.AllDays;

    /// <summary>Who is played in one area while the quest is active.</summary>
    public CharacterBaseStats? requiredCharacter;
    public SpawnArea requiredCharacterArea;

    public bool autoTeleport;
    public bool autoTeleportFromAnywhere = true;
    public SpawnArea autoTeleportFromArea;
    public SceneSO? autoTeleportTargetScene;
    public int autoTeleportSpawnIndex;
    public bool forceCombatMode;

    /// <summary>How hard the others fight at the quest's home while it is active.</summary>
    public DifficultySettings? overrideDifficulty;

    public bool openingCutscene;
    public string cutsceneOpeningName = "";
    public bool startQuestAfterCutscene;
    public bool endingCutscene;
    public string cutsceneEndingName = "";

    /// <summary>The story goes on with this quest.</summary>
    public string nextQuestId = "";
    public bool triggerFadeOnComplete;
    [TextKey("Quest")] public string fadeText = "";
    public float fadeDuration = 2f;
    public Color fadeColor = new(0f, 0f, 0f);
    public Color fadeTextColor = Color.White;
    public bool switchSceneAfterComplete;
    public SceneSO? targetScene;

    /// <summary>Where a defeat in this quest starts again.</summary>
    public SceneSO? gameOverScene;

    /// <summary>A side quest is offered after the one quest and until the other.</summary>
    public string unlockAfterQuestId = "";
    public string lockAfterQuestId = "";

    /// <summary>Where a side quest is offered; nothing for everywhere.</summary>
    public SpawnArea[] availableInAreas = [];
    public int minPlayerLevel;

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
        foreach (string message in ValidateObjectiveGraph(objectiveConfigs))
        {
            check.Mistake(message);
        }

        var steps = objectiveConfigs.Select(config => config?.GetEffectiveObjectiveId()).ToHashSet();
        foreach (string tied in additionalSpawns.Select(spawn => spawn.tiedToObjectiveId).Append(questObjectTiedToObjectiveId))
        {
            if (tied.Length > 0 && !steps.Contains(tied))
            {
                check.Mistake($"something is tied to '{tied}', which is no step of {questId}");
            }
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

/// <summary>The parts of the town that come and go while one walks.</summary>
public enum QuestPhysicalScene
{
    None = 0,
    City = 1,
    City_West = 2,
    City_Central = 3,
    City_Central_West_South = 4,
    City_Central_Mid_South = 5,
    City_Central_East = 6,
    City_Central_Mid = 7,
    City_Central_East_South = 8,
}

/// <summary>One more thing in the world for a quest, in an area of its own.</summary>
public sealed class AdditionalQuestSpawn
{
    [MustBeSet] public AssetKey<Template> questObject;
    public SpawnArea targetLocation;
    public QuestPhysicalScene physicalScene;
    public bool destroyOnComplete = true;

    /// <summary>The thing shows the way to itself.</summary>
    public bool ownsQuestIndicator;

    /// <summary>The step it belongs to, which is then done in its area.</summary>
    public string tiedToObjectiveId = "";
}

/// <summary>One enemy of a quest's encounter.</summary>
public sealed class QuestEnemySpawnEntry
{
    /// <summary>A named place in the scene; empty for the position below.</summary>
    public string spawnPointName = "";
    public Vector3 spawnPosition;
    public Vector3 spawnRotation;
    public CharacterBaseStats? characterStats;
    public float spawnDelay;
    public int hpOverride;
    public float damageMultiplier;
}

/// <summary>An ally of a quest's encounter, or somebody who has to be brought to safety.</summary>
public sealed class QuestAllySpawnEntry
{
    public string spawnPointName = "";
    public Vector3 spawnPosition;
    public Vector3 spawnRotation;
    public AssetKey<Template> allyTemplate;
    public string protectNpcId = "";
    public Vector3 protectNpcDestination;
    public float spawnDelay;
}
