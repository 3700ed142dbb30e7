using Corvane.Engine;
using Corvane.Game.Combat.Mode;

namespace Corvane.Game.Town.Crowd;

/// <summary>Somebody who belongs to one part of the town and is always found walking there, on another path each time.</summary>
public sealed class NPCPathFollower : Component
{
    public AmbientFigurantConfigSO? config;

    [Inject] private NPCSpawnRegistry _registry = null!;
    [Inject] private ICombatModeService _combat = null!;
    [Inject] private Sight _sight = null!;

    private AmbientNPC? _walker;
    private bool _isLooking;

    public bool IsActivated { get; private set; }

    public void Activate()
    {
        if (!_combat.IsCombatModeEnabled)
        {
            IsActivated = _isLooking = true;
        }
    }

    public void Deactivate()
    {
        IsActivated = _isLooking = false;
        _walker?.Despawn();
    }

    public void SetScared()
    {
        IsActivated = _isLooking = false;
        _walker?.SetScared();
    }

    protected override void OnWake() => _walker = Get<AmbientNPC>();

    /// <summary>Until he has found a start that nobody sees, he asks again every frame.</summary>
    protected override void OnFrame()
    {
        if (!_isLooking || _walker == null || config == null)
        {
            return;
        }

        // The paths of his own part first: those of others may be far away, or gone tomorrow.
        INPCSpawnService? owner = (INPCSpawnService?)GetAbove<NPCSpawnManager>() ?? _registry;
        if (owner?.RequestPathAndSpawnPoint(out Transform?[]? path, out bool forward) is { } start && path != null && !_sight.Sees(start.Position))
        {
            _isLooking = false;
            _walker.Spawn(start.Position, path, forward, config);
        }
    }

    protected override void OnDisable() => IsActivated = _isLooking = false;
}
