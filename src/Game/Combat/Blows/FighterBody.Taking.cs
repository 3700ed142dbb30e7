using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Combat.Blows;

/// <content>The rule for blows: who is met, who defends himself how, and what it costs.</content>
public sealed partial class FighterBody
{
    /// <summary>Somebody who takes so many blows within so many seconds may break out.</summary>
    private const int RainOfBlows = 5;
    private const double RainSeconds = 2.0;

    private readonly double[] _blows = [-99.0, -99.0, -99.0, -99.0, -99.0];
    private int _oldestBlow;
    private HitData? _owedDeath;

    /// <summary>A guard covers blows from so many degrees to either side of where the fighter looks.</summary>
    public float GuardHalfAngle { get; set; } = 180f;

    /// <summary>Whether blows rain on him so that he should think of something else than taking them.</summary>
    public bool IsHammered => Time.Now - _blows[_oldestBlow] < RainSeconds;

    /// <summary>What a blow costs before anybody defends himself.</summary>
    public static float DamageOf(float strength, float move, bool isCritical) => strength * move * (isCritical ? 2f : 1f);

    /// <summary>100 points of defence halve the damage.</summary>
    public static float AfterDefense(float damage, float defense) => damage * 100f / MathF.Max(1f, defense + 100f);

    /// <summary>What becomes of a blow, for everybody.</summary>
    /// <returns>Whether it landed. Dodged, blocked and parried ones didn't.</returns>
    public bool Take(HitData hit)
    {
        if (Fighter is not { IsUntouchable: false } fighter || State == FighterState.Dead)
        {
            return false;
        }

        if (Pair is { } pair)
        {
            // Nobody comes between the two; what the move itself does needs no answer of the body.
            if (!pair.IsLedBy(hit.Attacker))
            {
                return false;
            }

            // Whoever dies of it does so when it is over.
            if (_owedDeath == null && !fighter.Suffer(fighter.Resist(hit.DamageAmount, hit)))
            {
                _owedDeath = hit;
            }

            return true;
        }

        if (State == FighterState.Dodging)
        {
            fighter.Evade(hit);
            return false;
        }

        if (State == FighterState.Guarding && fighter.HoldsGuard && Covers(hit))
        {
            if (!fighter.Parry(hit))
            {
                Hurt(fighter, hit, fighter.Guard(hit));
            }

            return false;
        }

        _blows[_oldestBlow] = Time.Now;
        _oldestBlow = (_oldestBlow + 1) % RainOfBlows;
        ApplyGroundHitImpulse(hit);
        if (Hurt(fighter, hit, hit.DamageAmount) && !IsDown)
        {
            fighter.TakeHit(hit);
        }

        return true;
    }

    /// <summary>He has broken out, and the next rain has to begin anew.</summary>
    public void ForgetBlows() => Array.Fill(_blows, -99.0);

    private bool Covers(in HitData hit)
    {
        Vector3 from = Maths.Level(hit.Attacker == null ? hit.HitDirection : hit.Attacker.Position - Transform.Position);
        return !hit.IsUnblockable && (from.LengthSquared() < 1e-4f || Maths.Angle(Maths.Level(Transform.Forward), from) <= GuardHalfAngle);
    }

    /// <returns>Whether he lives on.</returns>
    private static bool Hurt(IFighter fighter, in HitData hit, float damage)
    {
        bool lives = fighter.Suffer(fighter.Resist(damage, hit));
        if (!lives)
        {
            fighter.Die(hit);
        }

        return lives;
    }
}
