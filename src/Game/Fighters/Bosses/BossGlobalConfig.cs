using Corvane.Engine.Content;

namespace Corvane.Game.Fighters.Bosses;

/// <summary>What all leaders have in common. The numbers that count are in <c>content/combat/leaders.json</c>.</summary>
public sealed class BossGlobalConfig : Asset
{
    public const string SharedKey = "BossGlobalConfig";

    /// <summary>Posture that a point of damage costs, and what a guard leaves of it.</summary>
    public float postureDamageRatio = 0.4f;
    public float guardedPostureDamageScalar = 0.5f;
    public float comboChainProbability = 0.7f;
    public float frenzyChainProbability = 0.9f;
    public float frenzySpeedScalar = 1.4f;
    public int maxComboLength = 3;

    /// <summary>The most seconds between two turns against one target.</summary>
    public float phase1AttackTokenCooldownCap = 1f;
    public float phase2AttackTokenCooldownCap = 0.6f;
    public float phase3AttackTokenCooldownCap = 0.4f;

    /// <summary>He backs off less and less.</summary>
    public float phase2ResetSpacingChanceMultiplier = 0.35f;
    public float phase2ResetSpacingDurationMultiplier = 0.7f;
    public float phase3ResetSpacingChanceMultiplier = 0.2f;
    public float phase3ResetSpacingDurationMultiplier = 0.55f;
    public string postureBreakVFXKey = "PostureBreak";
    public string phaseTransitionVFXKey = "BossPhase";

    /// <summary>For the last phase; without it the same as before.</summary>
    public string phase3TransitionVFXKey = "";
    public float globalMinBlockCooldown = 0.5f;

    /// <summary>So many leaps at him within so long, and he knows the trick.</summary>
    public float lungeRetreatWindow = 5f;
    public int lungeRetreatRequiredCount = 2;

    /// <summary>How long somebody near him may keep his arms up, or how many blows he may take on them, before he goes for the guard itself.</summary>
    public float guardPressureHoldDuration = 0.75f;
    public float guardPressureRange = 4f;
    public float guardPressureHitWindow = 2.5f;
    public int guardPressureRequiredHits = 2;
    public float guardPressureCooldown = 4f;

    /// <summary>Long enough for whoever leaves the ring once he has seen it, on foot or with a roll; the effect ShockwaveWarn shows both numbers.</summary>
    public float shockwaveWarningDuration = 1.6f;
    public float shockwaveKnockbackRadius = 2.6f;
    public float shockwaveDamage = 20f;
    public float shockwaveKnockbackForce = 10f;
    public float postKnockdownInvulnerabilityDuration = 1f;
    public float knockdownImmunityWindow = 2f;

    public string GetPhaseTransitionVFXKey(int phase) => phase > 2 && phase3TransitionVFXKey.Length > 0 ? phase3TransitionVFXKey : phaseTransitionVFXKey;

    public float GetAttackTokenCooldownCap(int phase) => phase switch { 2 => phase2AttackTokenCooldownCap, 3 => phase3AttackTokenCooldownCap, _ => phase1AttackTokenCooldownCap };

    public float GetResetSpacingChanceMultiplier(int phase) => phase switch { 2 => phase2ResetSpacingChanceMultiplier, 3 => phase3ResetSpacingChanceMultiplier, _ => 1f };

    public float GetResetSpacingDurationMultiplier(int phase) => phase switch { 2 => phase2ResetSpacingDurationMultiplier, 3 => phase3ResetSpacingDurationMultiplier, _ => 1f };
}
