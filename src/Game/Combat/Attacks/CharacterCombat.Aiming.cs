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

        hitbox = attack.ActiveHitboxes[0];
        float next = attack.hitEventTime;
        if (attack.HasSeveralHits)
        {
            next = -1f;
            foreach (MultipleHitEvent hit in attack.MultipleHits)
            {
                if (hit.HitTime > state.Time && (next < 0f || hit.HitTime < next))
                {
                    (next, hitbox) = (hit.HitTime, hit.ActiveHitboxes.Length > 0 ? hit.ActiveHitboxes[0] : hitbox);
                }
            }
        }

        seconds = (next - state.Time) / MathF.Max(0.01f, state.Speed);
        victim = seconds > 0f ? _currentTarget.Object.GetAbove<FighterBody>() : null;
        return victim != null;
    }
}
