using Corvane.Engine.Content;

namespace Corvane.Game.Fighters.Bosses;

/// <summary>Blows in a row, and when a leader thinks of them.</summary>
public sealed class ComboStringSO : Asset
{
    public string comboId = "";
    public string displayName = "";
    public List<BossAttackSO> attacks = [];

    /// <summary>All of them must hold.</summary>
    public List<ComboTrigger> triggerConditions = [];

    /// <summary>Begins without a word to those around.</summary>
    public bool bypassAttackToken;
    public bool isUninterruptible;

    /// <summary>Something special, with a pause of its own.</summary>
    public bool countsAsSpecialMechanic;

    /// <summary>Calls his people instead of striking.</summary>
    public bool isSummon;
    public float cooldownAfterFire;
    public string cooldownId = "";

    /// <summary>Of a group, the one whose order has its turn: 0, then 1, then 0.</summary>
    public string alternationGroupId = "";
    public int alternationOrder;
    public BossOverlayState postExecutionOverlay;

    /// <summary>Above 0: how likely each next blow follows the one before.</summary>
    public float comboChainProbabilityOverride;

    /// <summary>At 0 he never thinks of it himself.</summary>
    public float selectionWeight = 1f;

    public string EffectiveCooldownId => cooldownId.Length > 0 ? cooldownId : comboId;

    public bool UsesSharedCooldown => cooldownId.Length > 0;

    public bool UsesAlternation => alternationGroupId.Length > 0;

    public bool EvaluateAllTriggers(BossAI? boss, BossPatternController? controller)
    {
        foreach (ComboTrigger condition in triggerConditions)
        {
            if (!condition.Evaluate(boss, controller))
            {
                return false;
            }
        }

        return true;
    }
}
