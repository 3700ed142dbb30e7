using Corvane.Engine.Content;
using Corvane.Game.Characters;

namespace Corvane.Game.Fighters.Bosses;

/// <summary>How a leader fights: three phases, their strings, and what he knows about his opponent.</summary>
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
    public float rangedApproachStopDistance = 6.5f;
    public float maxTacticalRangedDistance = 9f;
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
