/*
 * Turns what happens to the enemy who carries the chain into the two switches of SwungChain,
 * IsHeld and IsSwung. On waking it looks up the rope and the enemy above it and subscribes: an
 * attack's start swings the chain, a knockdown drops it, and standing up or the end of a swing
 * lets it hang again. Handlers and outside callers alike go through Switch.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Combat.ChainWeapon;

/// <summary>Lets a chain hang, fly, or lie where it was dropped, as its wielder fares.</summary>
public sealed class RopeLifecycleController : Component
{
    private SwungChain? _rope;
    private EnemyAI? _subscribedEnemy;

    [NotAuthored]
    public SimulationMode CurrentMode { get; private set; } = SimulationMode.IdleDrape;

    /// <summary>Loose in the hand.</summary>
    public void EnableIdleDrape() => Switch(SimulationMode.IdleDrape);

    /// <summary>Through the air, with a stroke behind its tip.</summary>
    public void EnableActiveSwing() => Switch(SimulationMode.ActiveSwing);

    /// <summary>Nobody leads it: it falls.</summary>
    public void DisableSimulation() => Switch(SimulationMode.Disabled);

    protected override void OnWake()
    {
        _rope = Get<SwungChain>();
        _subscribedEnemy = Object.GetAbove<EnemyAI>();
        if (_subscribedEnemy != null)
        {
            _subscribedEnemy.OnAttackStart += EnableActiveSwing;
            _subscribedEnemy.OnKnockdownInvoked += DisableSimulation;
            _subscribedEnemy.OnStandUpComplete += EnableIdleDrape;
            _subscribedEnemy.OnChainSwingFinished += EnableIdleDrape;
        }
    }

    protected override void OnDestroy()
    {
        // Takes the handlers off the same enemy they were put on; otherwise his events would still
        // call this component after its end.
        if (_subscribedEnemy != null)
        {
            _subscribedEnemy.OnAttackStart -= EnableActiveSwing;
            _subscribedEnemy.OnKnockdownInvoked -= DisableSimulation;
            _subscribedEnemy.OnStandUpComplete -= EnableIdleDrape;
            _subscribedEnemy.OnChainSwingFinished -= EnableIdleDrape;
        }
    }

    private void Switch(SimulationMode mode)
    {
        // Without a rope CurrentMode stays as it was, so it doesn't report a mode that nothing
        // carries out.
        if (_rope != null)
        {
            CurrentMode = mode;
            // IdleDrape is held without a stroke, ActiveSwing held with one, Disabled neither.
            _rope.IsHeld = mode != SimulationMode.Disabled;
            _rope.IsSwung = mode == SimulationMode.ActiveSwing;
        }
    }
}

/// <summary>What a chain does.</summary>
public enum SimulationMode
{
    Disabled = 0,
    IdleDrape = 1,
    ActiveSwing = 2,
}
