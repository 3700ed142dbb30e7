using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Enemies;

/// <content>The end: once, whoever deals it.</content>
public partial class EnemyAI
{
    private const float SittingSeconds = 4f, LyingSeconds = 2f;
    private const float FlashingSeconds = 2f, FlashSeconds = 0.1f, DissolvingSeconds = 0.8f, HeldUntil = 0.6f;

    private static readonly Color s_flash = new(1f, 1f, 1f, 1f);

    private bool _hasDied;

    void IFighter.Die(HitData hit)
    {
        if (_hasDied)
        {
            return;
        }

        _hasDied = true;
        CurrentHealth = 0;
        InterruptAttack();
        _enemies.ReleaseCombatClaims(this);
        _enemies.ReportDeath(this, HasPaid ? 0f : RankFactors.Experience(rank) * xpReward);
        _effects.Spawn("CoinDrop", Transform.Position + Vector3.UnitY * 0.5f, Quaternion.Identity, _audio);
        Lie(Body.Die(hit with { HitDirection = LastFall(hit) }));
    }

    /// <summary>Has had enough without being beaten: nobody is paid for him.</summary>
    internal void GiveUp()
    {
        if (_hasDied)
        {
            return;
        }

        _hasDied = true;
        InterruptAttack();
        _enemies.ReleaseCombatClaims(this);
        Lie(Body.Die(new HitData { HitDirection = Transform.Forward }));
    }

    /// <summary>Sits down where he stands, untouched, and lets the others go on without him.</summary>
    internal void SitOut()
    {
        if (_hasDied)
        {
            return;
        }

        _hasDied = true;
        InterruptAttack();
        _enemies.ReleaseCombatClaims(this);
        Body.SitDown(Host.Animation.ClipOf("sit_floor"));
        Lie(SittingSeconds);
    }

    /// <summary>Where the last blow came from, as the fall shall show it.</summary>
    private protected virtual Vector3 LastFall(HitData hit) => hit.HitDirection;

    /// <summary>What becomes of him on the ground.</summary>
    private protected virtual void StayBehind(float fall)
    {
        Run(Vanish(fall + LyingSeconds));
        Object.DestroyAfter(fall + LyingSeconds + FlashingSeconds);
    }

    private void Lie(float fall)
    {
        HandleDeath();
        if (_characterController != null)
        {
            _characterController.Enabled = false;
        }

        if (_agent != null)
        {
            _agent.Enabled = false;
        }

        StayBehind(fall);
    }

    /// <summary>What his death does to the others.</summary>
    protected virtual void HandleDeath()
    {
        EndAura();
        if (!IsCommander || _archetype!.PanicDurationOnDeath <= 0f)
        {
            return;
        }

        if (_archetype.PanicVFX.Length > 0)
        {
            _effects.Spawn(_archetype.PanicVFX, Transform.Position + Vector3.UnitY, Quaternion.Identity, _audio);
        }

        foreach (EnemyAI other in _enemies.GetActiveEnemies())
        {
            if (other != this && Vector3.Distance(other.Transform.Position, Transform.Position) <= _archetype.CommandRadius)
            {
                other.ApplyPanic(_archetype.PanicDurationOnDeath);
            }
        }
    }

    /// <summary>His outline flashes, and then he dissolves where he lies.</summary>
    private IEnumerator Vanish(float after)
    {
        yield return Wait.Seconds(after);
        for (float elapsed = 0f; elapsed < FlashingSeconds; elapsed += Time.FrameTime)
        {
            float presence = Maths.Clamp01((FlashingSeconds - elapsed) / DissolvingSeconds);
            Glow(elapsed % (2f * FlashSeconds) < FlashSeconds ? s_flash : Color.Clear, presence);
            if (presence < HeldUntil)
            {
                LoseThings();
            }

            yield return null;
        }
    }
}
