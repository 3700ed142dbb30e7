using Corvane.Engine.Content;
using Corvane.Game.Characters;

namespace Corvane.Game.Fighters.Bosses;

/// <summary>
/// How a leader fights: three phases, their strings, and what he knows about his opponent.
/// The numbers that count are in <c>content/combat/leaders.json</c>.
/// </summary>
public sealed class BossPatternSO : Asset
{
    public float phase2HpThreshold = 0.65f;
    public float phase3HpThreshold = 0.35f;
    public BossPhaseConfig phase1 = new();
    public BossPhaseConfig phase2 = new();
    public BossPhaseConfig phase3 = new();

    /// <summary>Who comes when he calls.</summary>
    public CharacterBaseStats? summonMinionStats;

    /// <summary>Mixes blows and throws. Without it he comes close for everything but a run-up.</summary>
    public bool enableHybridTactics;
    public float meleeCommitDistance = 3.5f;

    /// <summary>From how far he throws, and how near he comes to somebody who is farther away.</summary>
    public float maxTacticalRangedDistance = 9f;
    public float rangedApproachStopDistance = 6.5f;
    public int maxConsecutiveRangedCombos = 2;
    public string prioritizedReadyComboId = "";

    /// <summary>The same attack so many times in a row, and he has an answer to it.</summary>
    public bool hasPatternCounter;
    public int patternMemoryPhase1 = 3;
    public int patternMemoryPhase2 = 3;
    public int patternMemoryPhase3 = 2;
    public float patternMemoryClearWindow = 4f;
    public float counterPunchCooldown = 8f;
    public string patternCounterComboId = "CounterPunch";

    /// <summary>What he does instead to somebody who is within his arms' reach: no guard helps against it.</summary>
    public string patternCounterGrappleComboId = "";
    public float patternCounterGrappleRange = 1.2f;

    /// <summary>When the answer itself has to rest, to this and to blows into the air.</summary>
    public string patternCounterFallbackComboId = "";

    /// <summary>He watches what the player does, and has the answers below.</summary>
    public bool enableAntiCheeseTactics;

    /// <summary>To somebody who keeps so far away for so long, from the second phase on. It ends at the first wall.</summary>
    public float antiKiteDistance = 5f;
    public float antiKiteDuration = 3f;
    public float antiKiteCooldown = 8f;
    public string antiKiteComboId = "";

    /// <summary>To a blow into the air, near him and within his arms' reach.</summary>
    public float whiffPunishDelay = 0.15f;
    public string whiffPunishComboId = "";
    public string whiffPunishGrappleComboId = "";
    public float whiffPunishGrappleRange = 1.2f;

    /// <summary>To getting up.</summary>
    public float wakeUpPunishDelay = 0.15f;
    public string wakeUpPunishComboId = "";

    /// <summary>He is open at least so long after each blow, however many are at him.</summary>
    public float minimumAttackRecoverySeconds;

    /// <summary>The blow of which nobody knows how long he waits, in frames from and to.</summary>
    public string variableTellAttackId = "";
    public int variableTellFramesMin;
    public int variableTellFramesMax;

    /// <summary>The blow that is sometimes only meant to be dodged, and the string that follows then.</summary>
    public string feintAttackId = "";
    public float feintChance;
    public string feintFollowupComboId = "";
    public float feintCooldown;
    public float feintDelay = 0.25f;

    /// <summary>In the last phase, and once more when he is nearly beaten, the string "RageRoar" comes, and then a frenzy.</summary>
    public bool hasRageRoar;
    public float rageFrenzyDuration = 5f;
    public float rageExhaustionDuration = 1.5f;
    public float rageRoarCooldown = 45f;
    public float rageSecondTriggerHpFraction = 0.2f;

    /// <summary>In the last phase these begin so quickly that no blow stops him at first.</summary>
    public bool hasSpeedBurst;
    public int speedBurstFramesP3 = 6;
    public string[] speedBurstAttackIds = [];

    public List<ComboStringSO> phase1Combos = [];
    public List<ComboStringSO> phase2Combos = [];
    public List<ComboStringSO> phase3Combos = [];

    public BossPhaseConfig GetPhaseConfig(int phase) => phase switch { 3 => phase3, 2 => phase2, _ => phase1 };

    /// <summary>A later phase keeps the strings of those before it.</summary>
    public List<ComboStringSO> GetCombosForPhase(int phase) => [.. phase1Combos, .. phase > 1 ? phase2Combos : [], .. phase > 2 ? phase3Combos : []];

    public int GetPatternMemoryForPhase(int phase) => phase switch { 1 => patternMemoryPhase1, 2 => patternMemoryPhase2, _ => patternMemoryPhase3 };
}

/// <summary>How quick, how steady and how careful a leader is in one phase.</summary>
public sealed class BossPhaseConfig
{
    public float blockCooldown = 8f;
    public float blockChancePostCooldown = 0.15f;
    public float postureMax = 100f;
    public float postureRegen = 8f;
    public float postureBreakStagger = 2f;
    public float techRollChance;
    public float speedMultiplier = 1f;
    public float attackRequestIntervalMin = 0.5f;
    public float attackRequestIntervalMax = 1f;
    public float attackCooldown = 0.4f;
    public float finisherParryEscapeChance;
}

/// <summary>What holds a leader besides his ordinary doings.</summary>
public enum BossOverlayState
{
    None = 0,
    PlayingComboString = 1,
    PhaseTransition = 2,
    RageRoarActive = 3,
    Frenzy = 4,
    Exhaustion = 5,
    PostureBreakStagger = 6,
}
