using Corvane.Engine;
using Corvane.Engine.Localisation;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Quests;

/// <summary>A quest in play: what its author wrote, and how far the player has come.</summary>
public sealed class RuntimeQuest
{
    /// <summary>What the second and the third time have to say stands in a block of its own.</summary>
    public const string MoreTalk = "_more";

    private readonly QuestSO _definition;

    private RuntimeQuest(QuestSO definition)
    {
        _definition = definition;
        Turn = 1;
        reward = definition.reward?.Clone();
        objectives = [.. definition.objectiveConfigs.Where(config => config?.template != null).Select(config => new QuestObjective(config, definition.timeRequirement))];
    }

    public string questId => _definition.questId;

    public string title { get; private set; } = "";

    public string description { get; private set; } = "";

    public QuestType questType => _definition.questType;

    public QuestStatus status { get; set; }

    public List<QuestObjective> objectives { get; }

    public QuestReward? reward { get; }

    public bool isNewChapter => _definition.isNewChapter;

    public string chapNumber => _definition.chapNumber;

    public string chapTitle => _definition.chapTitle;

    /// <summary>Whose faces stand beside what happened before it.</summary>
    public IReadOnlyList<string> about => _definition.about;

    public IReadOnlyList<string> company => _definition.company;

    /// <summary>Whether the story has come to the chapter's title.</summary>
    public bool IsChapterTitleDue => isNewChapter
        && (_definition.chapTitleAfterObjectiveId.Length == 0 || GetObjective(_definition.chapTitleAfterObjectiveId) is { isCompleted: true });

    /// <summary>He has just lost, and whoever waits for him here lets him go by while he is after something else.</summary>
    public bool LetsPass { get; set; }

    /// <summary>What somebody writes about it: for a daily one, who asks for it.</summary>
    public string message => _definition.message.Length == 0 && questType == QuestType.Daily ? $"{TurnTalk}/{WhenInTurn("ask")}" : _definition.message;

    public bool staysDry => _definition.staysDry;

    /// <summary>Where the lines of this turn stand, and the moment under which each of them does.</summary>
    public string TurnTalk => Turn > 1 ? questId + MoreTalk : questId;

    public string WhenInTurn(string moment) => Turn > 1 ? moment + Turn : moment;

    public bool openingCutscene => _definition.openingCutscene;

    public string cutsceneOpeningName => _definition.cutsceneOpeningName;

    public bool startQuestAfterCutscene => _definition.startQuestAfterCutscene;

    public bool endingCutscene => _definition.endingCutscene;

    public string cutsceneEndingName => _definition.cutsceneEndingName;

    public string cutsceneEndingLater => _definition.cutsceneEndingLater;

    public bool endsQuietly => _definition.endsQuietly;

    public float silentSeconds => _definition.silentSeconds;

    public SpawnArea questLocation => _definition.questLocation;

    public string near => _definition.near;

    public string nextQuestId => _definition.GetNextQuestId();

    public AdditionalQuestSpawn? questObject => _definition.questObject;

    /// <summary>For a daily one: which of its three ways it is played. The first of them until somebody says otherwise.</summary>
    public int Turn
    {
        get;
        set
        {
            field = value;
            additionalSpawns = _definition.additionalSpawns.Exists(static spawn => spawn.turn > 0)
                ? _definition.additionalSpawns.FindAll(spawn => spawn.turn == 0 || spawn.turn == value) : _definition.additionalSpawns;
        }
    }

    public List<AdditionalQuestSpawn> additionalSpawns { get; private set; } = [];

    public List<AdditionalQuestSpawn> leavesBehind => _definition.leavesBehind;

    public bool autoTeleport => _definition.autoTeleport;

    public bool autoTeleportFromAnywhere => _definition.autoTeleportFromAnywhere;

    public SpawnArea autoTeleportFromArea => _definition.autoTeleportFromArea;

    public SceneSO? autoTeleportTargetScene => _definition.autoTeleportTargetScene;

    public int autoTeleportSpawnIndex => _definition.autoTeleportSpawnIndex;

    public bool forceCombatMode => _definition.forceCombatMode;

    public CharacterBaseStats? requiredCharacter => _definition.requiredCharacter;

    public SpawnArea requiredCharacterArea => _definition.requiredCharacterArea;

    public bool requiresCharacterEverywhere => _definition.requiresCharacterEverywhere;

    /// <summary>Whether somebody else's turn has come to be played.</summary>
    public bool AsksForCharacter => requiredCharacter != null
        && (_definition.requiredCharacterAfterObjectiveId.Length == 0 || GetObjective(_definition.requiredCharacterAfterObjectiveId) is { isCompleted: true });

    public bool switchSceneAfterComplete => _definition.switchSceneAfterComplete;

    public SceneSO? targetScene => _definition.targetScene;

    public SceneSO? gameOverScene => _definition.gameOverScene;

    public QuestSO.QuestTimeRequirement timeRequirement => _definition.timeRequirement;

    public DayFlags dayRequirement => _definition.dayRequirement;

    public bool triggerFadeOnComplete => _definition.triggerFadeOnComplete;

    public string fadeText => _definition.fadeText;

    public float fadeDuration => _definition.fadeDuration;

    public Color fadeColor => _definition.fadeColor;

    public Color fadeTextColor => _definition.fadeTextColor;

    public int requiredIndividualRank => _definition.requiredIndividualRank;

    public int requiredGangRank => _definition.requiredGangRank;

    public bool HasLeaderboardRankGate => requiredIndividualRank > 0 || requiredGangRank > 0;

    /// <summary>Whether a friend waits somewhere, and nothing more.</summary>
    public bool IsAppointment { get; private init; }

    /// <summary>Daily quests say everything in their title.</summary>
    public bool DisableHint => _definition.disableHint || questType == QuestType.Daily || IsAppointment;

    public static RuntimeQuest FromDefinition(QuestSO definition, Texts texts)
    {
        var quest = new RuntimeQuest(definition);
        quest.UpdateLocalization(texts);
        return quest;
    }

    /// <summary>What somebody has agreed on in passing, in words that hold as they are.</summary>
    public static RuntimeQuest FromAgreement(QuestSO definition, string title, string description, Texts texts)
    {
        var quest = new RuntimeQuest(definition) { IsAppointment = true, title = title, description = description, status = QuestStatus.Active };
        quest.objectives.ForEach(step => step.UpdateLocalization(texts));
        return quest;
    }

    public void UpdateLocalization(Texts texts)
    {
        title = texts.Get(questId + "_TITLE", "Quest", fallback: questId);
        description = texts.Get(questId + "_DESC", "Quest", fallback: "");
        foreach (QuestObjective objective in objectives)
        {
            objective.UpdateLocalization(texts);
        }
    }

    public QuestObjective? GetObjective(string objectiveId)
    {
        foreach (QuestObjective objective in objectives)
        {
            if (objective.objectiveId == objectiveId)
            {
                return objective;
            }
        }

        return null;
    }

    public bool CheckObjectives()
    {
        foreach (QuestObjective objective in objectives)
        {
            if (!objective.isCompleted)
            {
                return false;
            }
        }

        return true;
    }

    /// <summary>Whether all steps before this one are done.</summary>
    public bool IsObjectiveActive(QuestObjective objective)
    {
        for (int i = 0; i < objective.unlockAfterObjectiveIds.Count; i++)
        {
            if (GetObjective(objective.unlockAfterObjectiveIds[i]) is not { isCompleted: true })
            {
                return false;
            }
        }

        return true;
    }

    public static bool IsObjectiveTimeRequirementMet(QuestObjective objective, TimeOfDay now) => QuestSO.IsTimeIn(objective.timeRequirement, now);

    /// <summary>Whether what happens now can count for the step.</summary>
    public bool IsObjectiveActionable(QuestObjective objective, TimeOfDay now) => IsObjectiveActive(objective) && IsObjectiveTimeRequirementMet(objective, now);

    public static bool IsObjectiveTimeLocked(QuestObjective objective, TimeOfDay now) => !objective.isCompleted && !IsObjectiveTimeRequirementMet(objective, now);

    /// <summary>The step to do next: the first that can be done now, else the first that waits for its time of day.</summary>
    public QuestObjective? GetCurrentObjective(TimeOfDay now)
    {
        QuestObjective? waiting = null;
        foreach (QuestObjective objective in objectives)
        {
            if (objective.isCompleted || !IsObjectiveActive(objective))
            {
                continue;
            }

            if (IsObjectiveTimeRequirementMet(objective, now))
            {
                return objective;
            }

            waiting ??= objective;
        }

        return waiting;
    }

    public static string ResolveTimeLabel(QuestSO.QuestTimeRequirement window, Texts texts) =>
        texts.Get("TIME_" + window.ToString().ToUpperInvariant(), fallback: window.ToString());

    public static string BuildTimeGateText(string label, Texts texts) => texts.Get("QUEST_TIME_GATE", values: [label]);

    /// <summary>Whether something in the world belongs to a step.</summary>
    public bool HasOwnMarker(string objectiveId) => GetSpawnOf(objectiveId) != null;

    /// <summary>Where a step is done now. What has to be collected lies in several places, one after the other.</summary>
    public AdditionalQuestSpawn? GetSpawnOf(string objectiveId)
    {
        AdditionalQuestSpawn? last = null;
        int turn = GetObjective(objectiveId) is { type: ObjectiveType.CollectItems } step ? step.current : 0;
        for (int i = 0; i < additionalSpawns.Count; i++)
        {
            if (objectiveId.Length > 0 && additionalSpawns[i].tiedToObjectiveId == objectiveId && additionalSpawns[i].IsGoal)
            {
                last = additionalSpawns[i];
                if (turn-- == 0)
                {
                    return last;
                }
            }
        }

        return last;
    }

    /// <summary>Whether a step that can be done now, or later today, takes place in this room.</summary>
    public bool LeadsInto(string room)
    {
        for (int i = 0; i < objectives.Count; i++)
        {
            QuestObjective step = objectives[i];
            if (!step.isCompleted && IsObjectiveActive(step) && (step.locationName == room || IsIn(GetSpawnOf(step.objectiveId)?.near, room)))
            {
                return true;
            }
        }

        return false;

        static bool IsIn(string? place, string room) => place?.Length > room.Length && place[room.Length] == '/' && place.StartsWith(room, StringComparison.Ordinal);
    }

    /// <summary>Where the player should go first: a quest that fetches him from one area begins there.</summary>
    public SpawnArea GetRoutingLocation(SpawnArea current) =>
        autoTeleport && !autoTeleportFromAnywhere && autoTeleportTargetScene != null
            && current != autoTeleportFromArea && current != autoTeleportTargetScene.sceneArea
            ? autoTeleportFromArea
            : questLocation;

    /// <summary>
    /// After a defeat only the fight itself begins again, and before a race against time the step that led into it; a ride begins
    /// wherever one gets on. Who was beaten somewhere in the town stays beaten.
    /// </summary>
    public void ResetProgress()
    {
        int first = objectives.FindIndex(static step => !step.isCompleted);
        if (first > 0 && objectives[first] is { type: ObjectiveType.ReachWithTimeLimit, requiredVehicleKind: VehicleKind.None })
        {
            objectives[first - 1].Reset();
        }

        foreach (QuestObjective step in objectives)
        {
            if (step is { isCompleted: false, IsFight: true } && HasOwnMarker(step.objectiveId))
            {
                step.Reset();
            }
        }
    }

    /// <summary>Whoever had come further before a quest got a new step in between isn't sent back for it.</summary>
    public void PassNewSteps()
    {
        for (int i = objectives.Count - 1; i >= 0; i--)
        {
            foreach (string before in objectives[i].isCompleted ? objectives[i].unlockAfterObjectiveIds : [])
            {
                if (GetObjective(before) is { isCompleted: false } passed)
                {
                    passed.Complete();
                }
            }
        }
    }

    public ActiveQuestSaveData ToSave() => new() { questId = questId, objectiveProgress = [.. objectives.Select(objective => objective.ToSave())] };
}
