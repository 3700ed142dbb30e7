using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core.Audio;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Fighters.Enemies;

/// <content>The end: once, whoever deals it.</content>
public partial class EnemyAI
{
    private const float SittingSeconds = 4f, LyingSeconds = 2f;

    /// <summary>How long he rests once the fight is over, and at most while it goes on.</summary>
    private const float LeastRest = 1.5f, MostRest = 5f, LongestRest = 40f;

    /// <summary>So often he looks whether anybody would miss him, and so long he takes at most to get up and to walk off.</summary>
    private const float LookSeconds = 0.25f, LongestRise = 4f, LongestWalk = 14f, LimpMetresPerSecond = 1.5f, Away = 12f;

    private const float FlashingSeconds = 2f, FlashSeconds = 0.1f, DissolvingSeconds = 0.8f, HeldUntil = 0.6f;

    private static readonly Color s_flash = new(1f, 1f, 1f, 1f);

    [Inject] private protected DialogueNotices _notices = null!;
    [Inject] private Sight _sight = null!;

    private bool _hasDied;

    /// <summary>Also when he has got up and goes home.</summary>
    public override bool IsDead => _hasDied;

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
        _enemies.ReportDeath(this, HasPaid ? 0f : RankFactors.Experience(rank) * xpReward, IsFriends(hit));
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
        Body.SitDown(Host.Animation.ClipOf("sit_ground"));
        Lie(SittingSeconds);
    }

    /// <summary>Where the last blow came from, as the fall shall show it.</summary>
    private protected virtual Vector3 LastFall(HitData hit) => hit.HitDirection;

    /// <summary>What becomes of him on the ground.</summary>
    private protected virtual void StayBehind(float fall) => Run(GoHome(fall));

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

    /// <summary>He lies until the others are through with it, gets up and goes. Nobody sees him vanish: that happens behind the player's back, or in the cut to a talk.</summary>
    private IEnumerator GoHome(float fall)
    {
        yield return Wait.Seconds(fall + LyingSeconds);
        _enemies.UnregisterEnemy(this);
        float rest = Host.ShowChance.Between(LeastRest, MostRest);
        for (float lain = 0f; lain < rest || (_fights.IsCombatModeEnabled && lain < LongestRest); lain += LookSeconds)
        {
            if (IsMissedByNobody)
            {
                Object.Destroy();
                yield break;
            }

            yield return Wait.Seconds(LookSeconds);
        }

        Body.GetUpAfter(0f, 0f, -Transform.Forward);
        for (float waited = 0f; !Body.IsFree && waited < LongestRise; waited += Time.FrameTime)
        {
            yield return null;
        }

        _characterController?.Enabled = true;
        _agent?.Enabled = true;
        TakeGait(false);
        Vector3 home = _sight.FindHidden(Transform.Position) ?? Transform.Position - Transform.Forward * Away;
        for (float walked = 0f; walked < LongestWalk; walked += LookSeconds)
        {
            if (IsMissedByNobody)
            {
                Object.Destroy();
                yield break;
            }

            GoTo(home, LimpMetresPerSecond);
            yield return Wait.Seconds(LookSeconds);
        }

        yield return Run(Vanish());
        Object.Destroy();
    }

    private bool IsMissedByNobody => _notices.Running != null || !_sight.Sees(Transform.Position);

    /// <summary>Whoever finds no way out of the picture dissolves where he stands.</summary>
    private IEnumerator Vanish()
    {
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
