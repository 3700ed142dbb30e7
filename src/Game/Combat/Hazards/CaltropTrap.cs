/*
 * Hurts a player who enters it and switches itself off, then or when its lifetime is over;
 * enabling it again makes it ready anew.
 */
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Combat.Hazards;

/// <summary>Lies on the ground until the player steps on it, or until nobody thinks of it any more.</summary>
public sealed class CaltropTrap : Component, IVisited
{
    public int damage = 10;
    public float lifetime = 15f;
    public bool destroyOnTrigger = true;

    private bool _triggered;
    private Alarm? _end;

    public void OnVisitorEntered(Collider visitor)
    {
        // Stops a second collider of the same player from hurting again. With destroyOnTrigger
        // off, every entry hurts.
        if ((_triggered && destroyOnTrigger) || visitor.Object.GetAbove<PlayerStats>() is not { } player)
        {
            return;
        }

        _triggered = true;
        player.TakeDamage(damage, ignoreInvincibility: false);
        if (destroyOnTrigger)
        {
            // Only switched off, not destroyed, so it can be used again.
            Object.SetActive(false);
        }
    }

    public void OnVisitorLeft(Collider visitor) { }

    protected override void OnEnable()
    {
        _triggered = false;
        Landing.Settle(this);
        (_end ??= new Alarm(this, () => Object.SetActive(false))).Set(lifetime);
    }
}
