using Corvane.Engine.Content;
using Corvane.Game.Core;
using static Corvane.Game.Quests.ObjectiveType;

namespace Corvane.Game.Quests;

/// <summary>One step of a quest: a kind of objective, and what is special about it here.</summary>
public sealed class ObjectiveConfig
{
    [MustBeSet] public ObjectiveSO? template;
    public string objectiveIdOverride = "";

    /// <summary>Replaces the whole text of the step: a key of table "Quest".</summary>
    [TextKey("Quest")] public string descriptionOverride = "";

    /// <summary>Steps of the same quest that come first; where a file says nothing, the one before.</summary>
    public List<string>? unlockAfterObjectiveIds;

    /// <summary>Who and what is there while the step is open.</summary>
    public List<AdditionalQuestSpawn> spawns = [];

    /// <summary>Where they stand, if not where the quest says.</summary>
    public string near = "";
    public bool overrideTimeRequirement;
    public QuestSO.QuestTimeRequirement timeRequirementOverride;
    public string targetIdOverride = "";
    [AtLeast(1)] public int requiredCountOverride = -1;
    public string npcIdOverride = "";
    public string targetNameOverride = "";
    public string locationNameOverride = "";
    public bool overrideHintLocation;
    public SpawnArea hintLocationOverride;

    /// <summary>The scene to which somebody would take him here: whoever has got there by himself needs no lift any more.</summary>
    public string ridesTo = "";

    /// <summary>What one has to arrive on.</summary>
    public VehicleKind requiredVehicleKind;

    /// <summary>Whoever walks along goes home before this step, and comes back after it.</summary>
    public bool isAlone;

    /// <summary>No ambushes while this step is next.</summary>
    public bool suppressEnemyEncounters;
    public bool hideDirectionIndicator;
    public string cutsceneIdOverride = "";
    public string cutsceneNameOverride = "";
    public string itemIdOverride = "";
    public string brawlIdOverride = "";
    public string hiddenObjectIdOverride = "";
    [AtLeast(1)] public float timeLimitOverride = -1f;
    [AtLeast(0)] public float survivalRadiusOverride = -1f;
    public bool completeEvenIfWrong;

    /// <summary>For work that is counted in so many parts, however it ends: the display says which share is done.</summary>
    [AtLeast(0)] public int parts;

    /// <summary>Whether one can count those parts: then it says how many.</summary>
    public bool countsParts;

    public ObjectiveType Kind => template?.objectiveType ?? ComingSoon;

    public string GetEffectiveObjectiveId() => Either(objectiveIdOverride, template?.objectiveId);

    /// <summary>What an event has to name to count: an enemy's kind, a person, an item, a scene, a thing, a brawl.</summary>
    public string GetEffectiveTargetId() => template == null ? "" : Kind switch
    {
        KillEnemies => Either(targetIdOverride, template.enemyType),
        TalkToNPC or EscortNPC or RaiseRelationship or ProtectAlly or ProtectNPC => GetEffectiveNpcId(),
        CollectItems or GiftNPC or PurchaseItem or EquipCostume => Either(itemIdOverride, template.itemId),
        WatchCutscene => GetEffectiveCutsceneId(),
        FindHiddenObject => Either(hiddenObjectIdOverride, template.hiddenObjectId),
        WinBrawl => Either(brawlIdOverride, template.brawlId),
        _ => "",
    };

    public string GetEffectiveTargetName() => Either(targetNameOverride, Kind switch
    {
        TalkToNPC or EscortNPC or GiftNPC or RaiseRelationship or ProtectAlly or ProtectNPC => template?.npcName,
        WatchCutscene => GetEffectiveCutsceneName(),
        _ => "",
    });

    public int GetEffectiveRequiredCount() => requiredCountOverride > 0 ? requiredCountOverride : template == null ? 1 : Kind switch
    {
        KillEnemies => Math.Max(1, template.requiredKills),
        CollectItems => Math.Max(1, template.requiredCount),
        DefendLocation => template.requiredWaves > 0 ? template.requiredWaves : 3,
        RaiseRelationship => template.requiredRelationshipLevel > 0 ? template.requiredRelationshipLevel : 50,
        _ => 1,
    };

    public string GetEffectiveLocationName() => Either(locationNameOverride, template?.locationName);

    public string GetEffectiveHintLocationName() => overrideHintLocation ? hintLocationOverride.ToString() : GetEffectiveLocationName();

    public VehicleKind GetEffectiveRequiredVehicleKind() => Kind is ReachLocation or ReachWithTimeLimit or CollectItems ? requiredVehicleKind : VehicleKind.None;

    public string GetEffectiveCutsceneId() => Either(cutsceneIdOverride, template?.cutsceneId);

    public string GetEffectiveCutsceneName() => Either(cutsceneNameOverride, template?.cutsceneName);

    public string GetEffectiveNpcId() => Either(npcIdOverride, template?.npcId);

    public float GetEffectiveTimeLimit() => timeLimitOverride > 0f ? timeLimitOverride : template?.timeLimitSeconds ?? 30f;

    public QuestSO.QuestTimeRequirement GetEffectiveTimeRequirement(QuestSO.QuestTimeRequirement questDefault) =>
        overrideTimeRequirement ? timeRequirementOverride : questDefault;

    public float GetEffectiveSurvivalRadius() => survivalRadiusOverride >= 0f ? survivalRadiusOverride : template?.survivalRadius ?? 10f;

    public bool GetEffectiveCompleteEvenIfWrong() => completeEvenIfWrong || template?.completeEvenIfWrong == true;

    private static string Either(string own, string? general) => own.Length > 0 ? own : general ?? "";
}
