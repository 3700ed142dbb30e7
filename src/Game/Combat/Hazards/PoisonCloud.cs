/*
 * Hurts at a steady beat whoever stands within its radius, until its time is up and it switches
 * itself off. OnEnable sets the clocks to zero and settles it on the ground, OnFrame counts time
 * and calls Hurt at each beat, and Hurt looks for targets and spares the thrower's side.
 * OnProjectileImpact tells it who threw it; with no attacker known, it spares nobody.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Effects;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Combat.Hazards;

/// <summary>Hangs over the ground for a while and hurts whoever stands in it, except the friends of whoever threw it.</summary>
public sealed class PoisonCloud : Component, IProjectileImpact
{
    private const int MostFound = 32;
    private const float Fading = 0.5f, NumberHeight = 1.2f;

    public float duration = 5f;
    public float radius = 2.5f;
    public float tickInterval = 0.5f;
    public int damagePerTick = 3;
    [LayerMask] public int targetMask = Layers.Fighters;
    public string spawnSfx = "PoisonCloud";

    [Inject] private AudioManager _audio = null!;
    [Inject] private CameraShakeDriver _feel = null!;

    private readonly Collider[] _found = new Collider[MostFound];
    /// <summary>
    /// Whoever was already met in this beat, since one fighter may have several colliders in the
    /// cloud.
    /// </summary>
    private readonly HashSet<IDamageable> _hurt = [];
    private Transform? _attacker;
    private bool _attackerIsEnemyTeam;
    private float _life;
    private float _tickTimer;

    public void OnProjectileImpact(HitData source)
    {
        _attacker = source.Attacker;
        _attackerIsEnemyTeam = _attacker?.Object.GetAbove<EnemyAI>() != null;
    }

    protected override void OnEnable()
    {
        _life = _tickTimer = 0f;
        Landing.Settle(this);
        if (spawnSfx.Length > 0)
        {
            _audio.PlaySFXAtPosition(spawnSfx, Transform.Position);
        }
    }

    protected override void OnFrame()
    {
        _life += Time.FrameTime;
        _tickTimer += Time.FrameTime;
        if (_tickTimer >= tickInterval)
        {
            // Subtracting keeps the surplus, so the beat doesn't drift: a frame that ends at 0.52
            // leaves 0.02 for the next. The first hurt comes one interval after the start, not at
            // once.
            _tickTimer -= tickInterval;
            Hurt();
        }

        if (_life >= duration)
        {
            Object.SetActive(false);
        }
        else if (_life >= duration - Fading)
        {
            // With a duration of 5 the emitter stops from 4.5 on, while the cloud goes on hurting
            // until the end.
            Get<EffectEmitter>()?.Stop();
        }
    }

    private void Hurt()
    {
        _hurt.Clear();
        int count = Host.Physics.OverlapSphere(Transform.Position, radius, targetMask, _found);
        for (int i = 0; i < count; i++)
        {
            // The sides must differ: an enemy's cloud hurts whoever is no EnemyAI, and any other
            // thrower's cloud hurts only those who are.
            if (_found[i].Object.GetAbove<IDamageable>() is { } target && _hurt.Add(target)
                && (_attacker == null || _attackerIsEnemyTeam != target is EnemyAI))
            {
                Hurt(target, _found[i].Transform.Position);
            }
        }
    }

    private void Hurt(IDamageable target, Vector3 place)
    {
        if (target is PlayerStats player)
        {
            // The player loses health directly, without a HitData, and the number shows whatever
            // comes of it.
            player.TakeDamage(damagePerTick, ignoreInvincibility: false);
            _audio.PlaySFXAtPosition("PlayerCough", place);
        }
        else if (!target.TakeDamage(new HitData
        {
            DamageAmount = damagePerTick, HitDirection = Vector3.UnitY, HitPoint = place, Attacker = _attacker, IsUnblockable = true, OverrideHitSound = "", OverrideHitVFX = "",
        }))
        {
            // A target that refuses the damage gets no number over its head.
            return;
        }

        _feel.ShowText(damagePerTick.ToString(CultureInfo.InvariantCulture), place + Vector3.UnitY * NumberHeight, Color.White);
    }
}
