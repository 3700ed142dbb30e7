/*
 * Sends projectiles off, either one at the current target or a ring of them around the fighter.
 * Throw picks the case and works out start, goal and direction; Launch then plays the sound, gets
 * a projectile from TakeThing and hands it the finished hit data. Projectiles are reused: an
 * inactive one in the list is free for the next throw with the same config, and a new one is
 * copied only when none is free. DropThings clears away the idle ones when the fighter is
 * destroyed.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Combat.Attacks;

public abstract partial class CharacterCombat
{
    /// <summary>
    /// Holds the flying and the landed alike; whether the object is active tells them apart.
    /// </summary>
    private readonly List<ThrowProjectile> _thrown = [];

    /// <summary>One of a ring of directions, clockwise from where somebody looks.</summary>
    public static bool TryGetRadialProjectileDirection(Vector3 forward, int projectileCount, int projectileIndex, out Vector3 direction)
    {
        direction = Vector3.Zero;
        // Fails for a ring of fewer than two, for an index outside it and for a look so steep that
        // hardly anything level is left to normalize. The direction is then zero.
        if (projectileIndex < 0 || projectileCount <= 1 || projectileIndex >= projectileCount || Maths.Level(forward).LengthSquared() <= 1e-4f)
        {
            return false;
        }

        // Index 0 goes straight ahead; in a ring of four, index 1 is turned by 90 degrees and
        // index 3 by 270.
        direction = Vector3.Transform(Maths.Normalize(Maths.Level(forward)), Maths.Turn(360f / projectileCount * projectileIndex));
        return true;
    }

    /// <summary>Called when something has left the hand.</summary>
    protected virtual void OnThrown(Attack attack) { }

    private void Throw(Attack attack)
    {
        if (attack.ThrowProjectileConfig is not { ProjectilePrefab: not null } config)
        {
            return;
        }

        OnThrown(attack);
        if (attack.RadialProjectileCount < 2)
        {
            if (_currentTarget.IsHere())
            {
                // Without an animation player the hand is taken to be 1.5 above the fighter's
                // position and 0.3 in front of it.
                Vector3 hand = _animationPlayer?.SocketOf(Bone.RightHand).Transform.Position ?? Transform.Position + Vector3.UnitY * 1.5f + Transform.Forward * 0.3f;
                Launch(attack, config, hand, GetTargetPosition(_currentTarget) + Vector3.UnitY, Maths.Level(Maths.Normalize(_currentTarget.Position - Transform.Position)));
            }

            return;
        }

        Vector3 center = Transform.Position + Vector3.UnitY * attack.RadialProjectileSpawnHeight;
        // The loop has no count of its own: it ends when the index reaches RadialProjectileCount
        // and the method returns false, or at once if the look has no level part.
        for (int i = 0; TryGetRadialProjectileDirection(Transform.Forward, attack.RadialProjectileCount, i, out Vector3 way); i++)
        {
            Vector3 start = center + way * attack.RadialProjectileSpawnRadius;
            Launch(attack, config, start, start + way * attack.RadialProjectileTravelDistance, way);
        }
    }

    /// <summary>What he has thrown before serves again once it has landed.</summary>
    private ThrowProjectile? TakeThing(ThrowProjectileConfig config, Vector3 start)
    {
        // Destroyed ones must go first, since the loop below reads the config and object of each
        // that remains.
        _thrown.RemoveAll(static thing => thing.IsDestroyed);
        foreach (ThrowProjectile landed in _thrown)
        {
            // The config must be the very same, because the copy was made from that config's
            // prefab.
            if (landed.Config == config && !landed.Object.IsActive)
            {
                landed.Transform.Place(start, Quaternion.Identity);
                landed.Object.SetActive(true);
                return landed;
            }
        }

        SceneObject made = World.Copy(config.ProjectilePrefab!, null, start, Quaternion.Identity);
        if (made.Get<ThrowProjectile>() is { } thing)
        {
            _thrown.Add(thing);
            return thing;
        }

        Log.Error("[CharacterCombat] ProjectilePrefab missing ThrowProjectile component!");
        made.Destroy();
        return null;
    }

    /// <summary>Takes along what he would have thrown again; what still flies goes by itself.</summary>
    private void DropThings()
    {
        foreach (ThrowProjectile thing in _thrown)
        {
            // An active projectile is left alone, so a throw already in the air outlives its
            // thrower.
            if (thing is { IsDestroyed: false, Object.IsActive: false })
            {
                thing.Object.Destroy();
            }
        }
    }

    private void Launch(Attack attack, ThrowProjectileConfig config, Vector3 start, Vector3 goal, Vector3 way)
    {
        if (config.ThrowSFX.Length > 0)
        {
            _audio.PlaySFXAtPosition(config.ThrowSFX, start);
        }

        if (TakeThing(config, start) is not { } flight)
        {
            return;
        }

        // The damage is worked out at the moment of the throw, so what changes in the fighter's
        // stats during the flight does not alter it. HitDirection points against the knockback, as
        // in GetHitDirectionFromKnockback.
        var hit = new HitData
        {
            DamageAmount = FighterBody.DamageOf(CalculateBaseDamage(), DamageMultiplierFor(attack), false),
            KnockbackForce = way * attack.KnockbackStrength,
            KnockbackDuration = attack.KnockbackDuration,
            HitDirection = -way,
            Position = attack.Position,
            Power = attack.Power,
            OverrideHitSound = attack.OverrideHitSound,
            OverrideHitVFX = attack.OverrideHitVFX,
            Attacker = Transform,
            IsUnblockable = true,
            IsFair = IsFair,
            KnockdownForwardForce = attack.KnockdownForwardForce,
            KnockdownUpwardForce = attack.KnockdownUpwardForce,
        };
        flight.Initialize(config, hit, HurtboxLayer, ObstacleLayer, start, goal, attack.KnockdownDuration, attack.IsKnockdownAttack);
    }
}
