using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Enemies;

/// <content>Whoever is pushed or thrown into his friends takes them along.</content>
public partial class EnemyAI
{
    /// <summary>A push or throw of this strength carries somebody, and may be turned by so many degrees towards a friend of his who stands so near.</summary>
    private const float CarryingPush = 3f, CarryingThrow = 15f, MostTurned = 50f, FriendWithin = 5f;

    /// <summary>Who stands in the way is met from so near, by somebody who is pushed or thrown, and how long he flies.</summary>
    private const float PushedInto = 1.1f, ThrownInto = 1.4f, LongestThrow = 0.9f, AfterPush = 0.1f;
    private const int MostTaken = 2;

    /// <summary>What they feel of the blow, and how it moves them.</summary>
    private const float ShareTaken = 0.4f, StumblePush = 2.5f, StumbleTime = 0.2f, LyingWhenTaken = 0.5f;

    private readonly EnemyAI?[] _taken = new EnemyAI?[MostTaken];
    private double _sweepsUntil = -999.0;
    private HitData _sweep;
    private bool _isThrown;
    private int _takenCount;

    private static bool Carries(in HitData hit) => hit.KnockbackForce.Length() >= CarryingPush || hit.KnockdownForwardForce >= CarryingThrow;

    /// <summary>A strong push sends him to where his friends stand, if that isn't far beside its way.</summary>
    private void AimAtFriends(ref HitData hit)
    {
        if (!IsOrdinary || hit.Attacker == null || hit.Attacker != _players.PlayerTransform || !Carries(hit))
        {
            return;
        }

        float least = MostTurned, turn = 0f, push = Maths.Yaw(hit.KnockbackForce);
        IReadOnlyList<EnemyAI> all = _enemies.GetActiveEnemies();
        for (int i = 0; i < all.Count; i++)
        {
            if (!MayTake(all[i]) || Maths.Level(all[i].Transform.Position - Transform.Position) is var way && way.Length() > FriendWithin)
            {
                continue;
            }

            float aside = Maths.DeltaAngle(push, Maths.Yaw(way));
            if (MathF.Abs(aside) < least)
            {
                (least, turn) = (MathF.Abs(aside), aside);
            }
        }

        hit.KnockbackForce = Vector3.Transform(hit.KnockbackForce, Maths.Turn(turn));
    }

    /// <param name="damage">What the blow did to him.</param>
    private void BeginSweep(in HitData hit, float damage)
    {
        if (!IsOrdinary || hit.Attacker == null || hit.Attacker != _players.PlayerTransform || !Carries(hit) || !(Body.IsDown || Body.State == FighterState.Hit))
        {
            return;
        }

        _isThrown = Body.IsDown;
        _sweep = hit with { DamageAmount = damage * ShareTaken };
        _sweepsUntil = Time.Now + (_isThrown ? LongestThrow : hit.KnockbackDuration + AfterPush);
        _takenCount = 0;
    }

    private void Sweep()
    {
        if (Time.Now >= _sweepsUntil || _takenCount >= MostTaken)
        {
            return;
        }

        Vector3 place = RagdollCenterPosition, push = Maths.Level(_sweep.KnockbackForce);
        float reach = _isThrown ? ThrownInto : PushedInto;
        IReadOnlyList<EnemyAI> all = _enemies.GetActiveEnemies();
        for (int i = 0; i < all.Count && _takenCount < MostTaken; i++)
        {
            EnemyAI other = all[i];
            Vector3 way = Maths.Level(other.Transform.Position - place);
            if (MayTake(other) && way.Length() < reach && Vector3.Dot(way, push) > 0f && Array.IndexOf(_taken, other, 0, _takenCount) < 0)
            {
                _taken[_takenCount++] = other;
                other.BeTaken(_sweep, push, _isThrown);
            }
        }
    }

    private bool MayTake(EnemyAI other) => other != this && other is { IsOrdinary: true, IsInCombat: true, IsLookingOn: false } && other.Body is { IsDown: false, State: not FighterState.Paired };

    /// <summary>A friend falls over him. It hurts, but nobody is beaten by that.</summary>
    private void BeTaken(in HitData hit, Vector3 push, bool falls)
    {
        CurrentHealth = Math.Max(1, CurrentHealth - (int)hit.DamageAmount);
        healthBar?.UpdateHealth(CurrentHealth);
        _audio.PlaySFXAtPosition("Drop", Transform.Position);
        Feel(HitPower.Medium);
        Vector3 way = Maths.Normalize(push);
        HitData bump = hit with
        {
            HitDirection = -way,
            KnockbackForce = way * StumblePush,
            KnockbackDuration = StumbleTime,
            Power = HitPower.Medium,
            Position = HitPosition.Mid,
            Kind = BlowKind.Other,
            HitPoint = default,
        };
        if (falls)
        {
            ApplyKnockdown(bump, true, LyingWhenTaken);
        }

        if (!Body.IsDown)
        {
            Body.Reel(bump);
        }
    }
}
