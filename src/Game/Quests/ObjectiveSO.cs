/*
 * Holds the shared settings of a quest step and turns them into the text that the player reads.
 * ObjectiveConfig lays a step's own values over these fields and uses them where the step says
 * nothing. For a description, the kind selects a text key from s_texts, and the target comes from
 * the caller or from DefaultTarget; it is then named as a place or as a person or thing. Kinds
 * without a key of their own show the asset's description instead, and Check reports an asset that
 * has neither.
 */
using Corvane.Engine.Content;
using Corvane.Engine.Localisation;
using Corvane.Game.Core;
using Corvane.Game.Town;
using static Corvane.Game.Quests.ObjectiveType;

namespace Corvane.Game.Quests;

/// <summary>A kind of step that many quests share.</summary>
public sealed class ObjectiveSO : Asset, IChecked
{
    /// <summary>The texts of each kind: what to do, and how one does it. Kinds without the first say it in their own description.</summary>
    private static readonly IReadOnlyDictionary<ObjectiveType, (string Description, string Hint)> s_texts = new Dictionary<ObjectiveType, (string, string)>
    {
        // An empty first text sends GetLocalizedDescription to the asset's own description.
        // ComingSoon is the one kind without an entry: it has no hint, and Check passes over it.
        [KillEnemies] = ("QUEST_DESC_KILL", "QUEST_HINT_KILL"),
        [TalkToNPC] = ("QUEST_DESC_TALK", "QUEST_HINT_TALK"),
        [ReachLocation] = ("QUEST_DESC_REACH", "QUEST_HINT_REACH"),
        [CollectItems] = ("QUEST_DESC_COLLECT", "QUEST_HINT_COLLECT"),
        [EscortNPC] = ("QUEST_DESC_ESCORT", "QUEST_HINT_ESCORT"),
        [DefendLocation] = ("QUEST_DESC_DEFEND", "QUEST_HINT_DEFEND"),
        [WatchCutscene] = ("QUEST_DESC_WATCH", "QUEST_HINT_CUTSCENE"),
        [WinRunningRace] = ("QUEST_DESC_WIN_RACE", "QUEST_HINT_RACE"),
        [SurviveTime] = ("QUEST_DESC_SURVIVE", "QUEST_HINT_SURVIVE"),
        [ReachWithTimeLimit] = ("QUEST_DESC_REACH_TIMED", "QUEST_HINT_REACH_TIMED"),
        [FindHiddenObject] = ("QUEST_DESC_FIND", "QUEST_HINT_FIND"),
        [GiftNPC] = ("QUEST_DESC_GIFT", "QUEST_HINT_GIFT"),
        [WinBrawl] = ("QUEST_DESC_WIN_BRAWL", "QUEST_HINT_BRAWL"),
        [RaiseRelationship] = ("QUEST_DESC_RELATIONSHIP", "QUEST_HINT_RELATIONSHIP"),
        [ProtectAlly] = ("QUEST_DESC_PROTECT", "QUEST_HINT_PROTECT"),
        [CompleteExam] = ("QUEST_DESC_EXAM", "QUEST_HINT_EXAM"),
        [WinBoxing] = ("QUEST_DESC_WIN_BOXING", "QUEST_HINT_BOXING"),
        [WinBoxingTournament] = ("QUEST_DESC_WIN_BOXING_TOURNAMENT", "QUEST_HINT_BOXING_TOURNAMENT"),
        [WinMusic] = ("QUEST_DESC_WIN_MUSIC", "QUEST_HINT_MUSIC"),
        [WinSparring] = ("QUEST_DESC_WIN_SPARRING", "QUEST_HINT_SPARRING"),
        [CompleteJob] = ("", "QUEST_HINT_JOB"),
        [PurchaseItem] = ("QUEST_DESC_PURCHASE_ITEM", "QUEST_HINT_PURCHASE"),
        [WinGangFight] = ("QUEST_DESC_WIN_GANG_FIGHT", "QUEST_HINT_GANG_FIGHT"),
        [RecruitAlly] = ("", "QUEST_HINT_RECRUIT"),
        [ReachRelationshipStage] = ("", "QUEST_HINT_RELATIONSHIP_STAGE"),
        [ProtectNPC] = ("QUEST_DESC_PROTECT_NPC", "QUEST_HINT_ESCORT"),
        [EquipCostume] = ("QUEST_DESC_EQUIP_COSTUME", "QUEST_HINT_COSTUME"),
    };

    /// <summary>Behind the key of what one does with nobody in particular.</summary>
    private const string Anybody = "_ANY";

    public string objectiveId = "";

    /// <summary>What to do, for kinds that have no text of their own.</summary>
    [TextKey("UI")] public string description = "";
    /// <summary>
    /// An asset that leaves this out is a KillEnemies step, as that is the value zero.
    /// </summary>
    public ObjectiveType objectiveType;
    public string enemyType = "";
    /// <summary>
    /// ObjectiveConfig raises this to at least one, so zero still asks for one kill.
    /// </summary>
    public int requiredKills;
    public string npcId = "";
    public string npcName = "";

    /// <summary>A place of the catalogue, by its scene.</summary>
    public string locationName = "";
    public string cutsceneId = "";
    public string cutsceneName = "";
    public string itemId = "";
    public int requiredCount = 1;
    public float timeLimitSeconds = 30f;
    /// <summary>
    /// Used when the step's override is negative; an override of zero counts as a real radius.
    /// </summary>
    public float survivalRadius = 10f;
    public string brawlId = "";
    public string hiddenObjectId = "";
    /// <summary>
    /// ObjectiveConfig reads zero or less as 50 here, and as 3 for the waves below.
    /// </summary>
    public int requiredRelationshipLevel = 50;
    public int requiredWaves = 3;
    /// <summary>
    /// A step can switch this on for itself but can't switch it off, since ObjectiveConfig joins
    /// both values with "or".
    /// </summary>
    public bool completeEvenIfWrong;

    /// <summary>
    /// These are the kinds for which DefaultTarget gives locationName. Both lists have to agree, or
    /// a scene would be looked up as if it were a person or an item.
    /// </summary>
    private bool IsAboutPlace => objectiveType is ReachLocation or DefendLocation or ReachWithTimeLimit;

    public static string GetTypeHint(ObjectiveType objectiveType, Texts texts) =>
        s_texts.TryGetValue(objectiveType, out (string, string Hint) entry) ? texts.Get(entry.Hint, fallback: "") : "";

    /// <summary>The key of an area's name: FRONT_SCHOOL is called what Front_School is.</summary>
    public static string ConvertSpawnAreaToSceneKey(string spawnAreaName) => !Enum.TryParse(spawnAreaName, out SpawnArea _)
        ? spawnAreaName
        : string.Join('_', spawnAreaName.Split('_').Select(word => word[..1] + word[1..].ToLowerInvariant()));

    public string GetLocalizedDescription(Texts texts, string targetName = "")
    {
        if (!s_texts.TryGetValue(objectiveType, out (string Key, string) entry) || entry.Key.Length == 0)
        {
            // The description serves as key and as fallback, so a text that isn't in the table is
            // shown as it is written.
            return texts.Get(description, fallback: description);
        }

        string target = targetName.Length > 0 ? targetName : DefaultTarget();
        // With nobody named, a sentence made for that case is preferred: a GiftNPC step without
        // npcName and npcId tries QUEST_DESC_GIFT_ANY. If there is no such text, the usual
        // sentence is filled with an empty target.
        if (target.Length == 0 && texts.Has(entry.Key + Anybody))
        {
            return texts.Get(entry.Key + Anybody);
        }

        // A place may be given as area or as scene: FRONT_SCHOOL becomes Front_School if SpawnArea
        // knows it, and any name that it doesn't know goes on unchanged.
        return texts.Get(entry.Key, values: [IsAboutPlace ? PlaceNames.Of(ConvertSpawnAreaToSceneKey(target), texts) : NameOf(target, texts)]);
    }

    public void Check(IContentCheck check)
    {
        if (!s_texts.TryGetValue(objectiveType, out (string Description, string Hint) entry))
        {
            return;
        }

        check.NeedText(entry.Hint);
        check.NeedText(entry.Description);
        // Concerns CompleteJob, RecruitAlly and ReachRelationshipStage, whose entries have a hint
        // only.
        if (entry.Description.Length == 0 && description.Length == 0)
        {
            check.Mistake($"{objectiveType} needs a 'description': it has no text of its own");
        }
    }

    /// <summary>
    /// Tries three names in turn: "Running Race" is looked up as RUNNING_RACE, then as
    /// "ITEM_Running Race", and is shown as it stands if neither exists. The item key keeps the
    /// case of the target.
    /// </summary>
    private string NameOf(string target, Texts texts)
    {
        string key = target.ToUpperInvariant().Replace(' ', '_');
        return texts.Has(key) ? texts.Get(key) : texts.Get("ITEM_" + target, fallback: target);
    }

    /// <summary>
    /// What the sentence names when the caller gives no target. Fixed words such as "School Exam"
    /// still pass through NameOf, so they can be translated under SCHOOL_EXAM. SurviveTime gives
    /// its limit, 30 seconds as "30s". The result may be empty, for example for WinBoxing without
    /// npcName, and that is what leads to the "_ANY" text.
    /// </summary>
    private string DefaultTarget() => objectiveType switch
    {
        KillEnemies => FirstOf(enemyType, objectiveId),
        ReachLocation or DefendLocation or ReachWithTimeLimit => locationName,
        CollectItems or PurchaseItem or EquipCostume => FirstOf(itemId, objectiveId),
        WatchCutscene => FirstOf(cutsceneName, cutsceneId),
        WinRunningRace => "Running Race",
        SurviveTime => $"{timeLimitSeconds}s",
        FindHiddenObject => FirstOf(hiddenObjectId, objectiveId),
        WinBrawl => FirstOf(brawlId, "Brawl"),
        CompleteExam => "School Exam",
        WinBoxing => npcName,
        WinBoxingTournament => "Boxing Tournament",
        WinMusic => FirstOf(npcName, "them"),
        WinSparring => "Sparring Match",
        WinGangFight => "Gang Challenge",
        _ => FirstOf(npcName, npcId),
    };

    /// <summary>
    /// The second may be empty as well; then so is the result.
    /// </summary>
    private static string FirstOf(string first, string second) => first.Length > 0 ? first : second;
}

/// <summary>
/// The numbers are written out, so a kind put in between doesn't shift the others. A new kind also
/// needs an entry in s_texts, or it is treated like ComingSoon there, and cases in ObjectiveConfig,
/// where it otherwise has an empty target id and a count of one.
/// </summary>
public enum ObjectiveType
{
    KillEnemies = 0,
    TalkToNPC = 1,
    ReachLocation = 2,
    CollectItems = 3,
    EscortNPC = 4,
    DefendLocation = 5,
    WatchCutscene = 6,
    WinRunningRace = 7,
    SurviveTime = 8,
    ReachWithTimeLimit = 9,
    FindHiddenObject = 10,
    GiftNPC = 11,
    WinBrawl = 12,
    RaiseRelationship = 13,
    ProtectAlly = 14,
    /// <summary>
    /// Also what ObjectiveConfig takes for a step that has no template.
    /// </summary>
    ComingSoon = 15,
    CompleteExam = 16,
    WinBoxing = 17,
    WinBoxingTournament = 18,
    WinMusic = 19,
    WinSparring = 20,
    CompleteJob = 21,
    PurchaseItem = 22,
    WinGangFight = 23,
    RecruitAlly = 24,
    ReachRelationshipStage = 25,
    ProtectNPC = 26,
    EquipCostume = 27,
}
