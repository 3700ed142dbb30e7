/*
 * Foretells when the running attack touches next, with which hitbox and whom. The answers count
 * only while a combo runs and the attack's clip state is current; otherwise they are false or 0.
 * NextHitOf finds the moment in clip seconds, and its callers turn the time until then into real
 * seconds by dividing by a playing speed.
 */
using System.Diagnostics.CodeAnalysis;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Combat.Attacks;

public abstract partial class CharacterCombat
{
    internal Attack? CurrentAttack => _currentAttack;

    /// <summary>What will strike next in the running attack, whom, and in how many seconds.</summary>
    internal bool TryGetNextContact(out HitboxId hitbox, [NotNullWhen(true)] out FighterBody? victim, out float seconds)
    {
        (hitbox, victim, seconds) = (HitboxId.None, null, float.MaxValue);
        if (_currentAttack is not { ActiveHitboxes.Length: > 0 } attack || !IsInCombo || _hitState is not { IsCurrent: true } state || !_currentTarget.IsHere())
        {
            return false;
        }

        float next = NextHitOf(attack, state.Time, out hitbox);
        // The speed is held at 0.01 or more, so a halted clip gives a long wait and no division by
        // zero.
        seconds = (next - state.Time) / MathF.Max(0.01f, state.Speed);
        victim = seconds > 0f ? _currentTarget.Object.GetAbove<FighterBody>() : null;
        return victim != null;
    }

    /// <summary>Until the next blow of the running attack touches, however slowly it is loaded; 0 once nothing more comes of it.</summary>
    public float SecondsToTouch
    {
        get
        {
            if (_currentAttack is not { } attack || !IsInCombo || _hitState is not { IsCurrent: true } state)
            {
                return 0f;
            }

            // The loaded stretch plays at its own speed, the rest at the attack's. At 0.1 with the
            // blow at 0.5, loading until 0.3 at half speed: 0.2 / 1 + 0.2 / 0.5 = 0.6 seconds.
            float next = NextHitOf(attack, state.Time, out _), loaded = Math.Clamp(_loading.Until - state.Time, 0f, MathF.Max(0f, next - state.Time));
            return MathF.Max(0f, next - state.Time - loaded) / attack.Speed + (loaded > 0f ? loaded / _loading.Speed : 0f);
        }
    }

    private static float NextHitOf(Attack attack, float now, out HitboxId hitbox)
    {
        hitbox = attack.ActiveHitboxes.Length > 0 ? attack.ActiveHitboxes[0] : HitboxId.None;
        if (!attack.HasSeveralHits)
        {
            return attack.hitEventTime;
        }

        // Stays -1 when no hit is left, which both callers take for a moment already past.
        float next = -1f;
        foreach (MultipleHitEvent hit in attack.MultipleHits)
        {
            if (hit.HitTime > now && (next < 0f || hit.HitTime < next))
            {
                (next, hitbox) = (hit.HitTime, hit.ActiveHitboxes.Length > 0 ? hit.ActiveHitboxes[0] : hitbox);
            }
        }

        return next;
    }
}
