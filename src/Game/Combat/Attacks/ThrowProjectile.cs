/*
 * Carries a thrown thing from the hand to its landing. Initialize takes the path from Launch and
 * sets IsFlying; then OnFrame bends the path by gravity, sweeps a sphere along each step and gives
 * what it finds to Meet. Meet lets it pass, hurts whoever was struck, or calls Break, as OnFrame
 * does when the lifetime is over. Each of these landings ends in Rest, which stops the flight
 * until the next Initialize and switches the object off or destroys it.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Hazards;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Combat.Attacks;

/// <summary>Something that was thrown: it flies in an arc, and breaks on the first thing that it meets.</summary>
public sealed class ThrowProjectile : Component
{
    private const float Radius = 0.09f;

    /// <summary>Degrees a second head over heels.</summary>
    public float tumbling = 540f;

    [Inject] private VFXEffectPooler _effects = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private CameraShakeDriver _feel = null!;
    [Inject] private LandedThrows _landed = null!;

    private readonly Hit[] _met = new Hit[8];
    private Remains? _remains;
    private HitData _hit;
    private Vector3 _velocity;
    private float _gravity;
    private float _lifetime;
    private float _elapsed;
    private int _hurtboxMask;
    private int _obstacleMask;
    private (bool Applies, float Duration) _knockdown;

    /// <summary>The speed with which something gets from one place to the other, and how hard it falls meanwhile.</summary>
    public static (Vector3 Velocity, float Gravity, float Time) Launch(ThrowProjectileConfig config, Vector3 start, Vector3 target)
    {
        // The clamp keeps the time above zero for a goal right beside the start, because gravity
        // and rise are divided by it.
        Vector3 way = Maths.Level(target - start);
        float distance = MathF.Max(way.Length(), config.MinDistanceClamp), time = distance / config.ProjectileHorizontalSpeed;
        // On level ground the peak is gravity * time² / 8, so this puts it at ArcHeightFactor *
        // distance. For 8 m at 8 m/s and a factor of 0.12: time 1 s, gravity 7.68, rise 3.84, peak
        // 0.96 m.
        float gravity = config.ArcHeightFactor * distance * 8f / (time * time);

        // What stands lower or higher than the hand is met all the same.
        float rise = (gravity * time / 2f) + ((target.Y - start.Y) / time);
        return (Maths.Normalize(way) * config.ProjectileHorizontalSpeed + Vector3.UnitY * rise, gravity, time);
    }

    public bool IsFlying { get; private set; }

    /// <summary>What it was thrown as the last time.</summary>
    [NotAuthored]
    public ThrowProjectileConfig? Config { get; private set; }

    /// <summary>
    /// Replaces what the last flight left, so that one object can be thrown repeatedly, but doesn't
    /// switch it on. Layers in ExtraImpactMask end the flight as obstacles do.
    /// </summary>
    public void Initialize(ThrowProjectileConfig config, HitData hit, int hurtboxMask, int obstacleMask, Vector3 start, Vector3 target, float knockdownDuration, bool appliesKnockdown)
    {
        (Config, _hit, _hurtboxMask, _obstacleMask) = (config, hit, hurtboxMask, obstacleMask | config.ExtraImpactMask);
        (IsFlying, _elapsed) = (true, 0f);
        (_velocity, _gravity, float time) = Launch(config, start, target);
        // With a multiplier of 2, a throw timed for 1 s may fly past its goal for another second
        // before it breaks in the air.
        _lifetime = time * config.MaxFlightTimeMultiplier;
        _knockdown = (appliesKnockdown, knockdownDuration);
        Transform.Position = start;
    }

    protected override void OnDestroy() => _remains?.Clear();

    protected override void OnFrame()
    {
        if (!IsFlying)
        {
            return;
        }

        float frame = Time.FrameTime;
        _elapsed += frame;
        if (_elapsed >= _lifetime)
        {
            Break(Transform.Position);
            return;
        }

        _velocity -= Vector3.UnitY * (_gravity * frame);
        Vector3 step = _velocity * frame, from = Transform.Position;
        // Covers the whole step and not just its end, or a fast throw would skip thin things in a
        // long frame. The buffer takes eight hits at most.
        int count = Host.Physics.SweepSphere(from, Radius, Maths.Normalize(step), step.Length(), _obstacleMask | _hurtboxMask, _met);
        for (int i = 0; i < count; i++)
        {
            if (Meet(_met[i]))
            {
                return;
            }
        }

        Transform.Place(from + step, Maths.Turn(Maths.Yaw(_velocity), tumbling * _elapsed));
    }

    /// <returns>Whether that was the end of it.</returns>
    private bool Meet(in Hit met)
    {
        if (_hit.Attacker != null && met.Root == _hit.Attacker.Root.Object)
        {
            return false;
        }

        // A layer that is in both masks counts as a body, not as an obstacle.
        bool isBody = (_hurtboxMask & (1 << met.Object.Layer)) != 0;
        if (!isBody)
        {
            Break(met.Point);
            return true;
        }

        if (CharacterCombat.GetCachedDamageable(met.Collider) is not { } receiver)
        {
            return false;
        }

        _hit.HitPoint = met.Point;
        bool isWhole = IsKept(met.Point);
        Play(isWhole ? "" : Config!.ImpactSFX, met.Point);
        // If the damage is refused, effect, shake and knockdown are left out, but the flight ends
        // all the same.
        if (receiver.TakeDamage(_hit))
        {
            _effects.Spawn(_hit.OverrideHitVFX.Length > 0 ? _hit.OverrideHitVFX : "HitEffect", met.Point, Quaternion.Identity, _audio);
            _feel.Shake(met.Collider.Transform, _hit.DamageAmount, met.Point, false, _hit.Power);
            if (_knockdown.Applies)
            {
                receiver.ApplyKnockdown(_hit, true, _knockdown.Duration);
            }
        }

        if (isWhole)
        {
            Rest();
        }
        else
        {
            // Break would ask IsKept a second time and add the environment sound.
            Leave(met.Point);
        }

        return true;
    }

    /// <summary>What leaves something behind is used up.</summary>
    private bool IsKept(Vector3 place) => Config!.ImpactPrefab == null && _landed.IsKept(Config, place);

    private void Break(Vector3 place)
    {
        if (IsKept(place))
        {
            Rest();
            return;
        }

        Play(Config!.ImpactSFX, place);
        Play(Config.EnvironmentImpactSFX, place);
        // Where a prefab is left behind, it takes the place of the effect.
        if (Config.ImpactPrefab == null)
        {
            _effects.Spawn(Config.ExplosionVFXKey.Length > 0 ? Config.ExplosionVFXKey : "HitEffect", place, Quaternion.Identity, _audio);
        }

        Leave(place);
    }

    private void Leave(Vector3 place)
    {
        if (Config!.ImpactPrefab is { } rest)
        {
            (_remains ??= new Remains(this)).Leave(rest, place).Get<IProjectileImpact>()?.OnProjectileImpact(_hit);
        }

        Rest();
    }

    private void Rest()
    {
        IsFlying = false;
        if (_hit.Attacker is { Object.IsDestroyed: false })
        {
            // Whoever threw it may throw it again.
            Object.SetActive(false);
        }
        else
        {
            Object.Destroy();
        }
    }

    private void Play(string sound, Vector3 place)
    {
        if (sound.Length > 0)
        {
            _audio.PlaySFXAtPosition(sound, place);
        }
    }
}

/// <summary>What is left where something thrown has landed, and wants to know by whom.</summary>
public interface IProjectileImpact
{
    /// <summary>
    /// Called once the remains are placed. The hit point is that of the landing only if a body was
    /// struck; otherwise it is as Initialize received it.
    /// </summary>
    void OnProjectileImpact(HitData source);
}
