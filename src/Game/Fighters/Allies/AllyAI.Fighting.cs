/*
 * Chooses an enemy for the ally and leads him through waiting, approaching and striking.
 * FindEnemyTarget keeps TargetEnemy up to date, and Fight holds him at circling distance until
 * both timers have run out and _allies grants him a turn. Approach then brings him into reach and
 * starts the attack picked for that turn. GiveBackTurn ends a turn and sets the pause before the
 * next, while StopFighting sends him back to following.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Fighters.Allies;

/// <content>Whom he takes on, and when he strikes.</content>
public sealed partial class AllyAI
{
    private const double SearchInterval = 0.5;
    private const float FarthestFoeMetres = 22f, MarginMetres = 0.6f, StepInMetres = 2.2f;
    private const float WalkMetresPerSecond = 2.4f, RunMetresPerSecond = 4.6f, StepInMetresPerSecond = 3.4f;
    private const float LongestTurnSeconds = 6f, SecondsAfterAttack = 0.2f;
    private const float StrengthFactor = 5f;

    /// <summary>Against fewer than the whole party, unless it is a leader or the story waits for it, each of them strikes so much less hard, down to this: somebody has to be left for the player.</summary>
    private const float LeastAmongMany = 0.2f;

    /// <summary>How hard all friends together strike while the player only runs or looks on: they help him, and don't win for him.</summary>
    private const float LeftAlone = 0.2f;

    /// <summary>Nearer to the player than this his man is in the middle of the picture.</summary>
    private const float InPicture = 3.5f;

    /// <summary>
    /// Picked when a turn is granted; null if there is no stance to pick from, and then Approach
    /// gives the turn back.
    /// </summary>
    private Attack? _chosenAttack;
    private double _nextSearchAt;
    private double _turnBeganAt;

    /// <summary>Whom he fights.</summary>
    [NotAuthored] public EnemyAI? TargetEnemy { get; private set; }

    public override Transform? GetCurrentTarget() => TargetEnemy?.Transform;

    /// <summary>
    /// While the player takes no part, the friends share LeftAlone between them: with three active
    /// allies each strikes with 0.2 / 3 of his strength. Math.Max keeps an empty list from dividing
    /// by zero.
    /// </summary>
    protected override float CalculateBaseDamage() =>
        StrengthFactor * (characterData?.DamageAt(characterData.initialStrength) ?? base.CalculateBaseDamage()) * (_enemies.IsPlayerTakingPart ? ShareAmongMany : LeftAlone / Math.Max(1, _enemies.GetActiveAllies().Count));

    /// <summary>
    /// Enemies standing per head of the party, the player counted as one, and squared when below 1.
    /// Two enemies against three allies and the player give 0.5, so 0.25; one enemy gives 0.0625,
    /// which is raised to 0.2.
    /// </summary>
    private float ShareAmongMany =>
        TargetEnemy is not BossAI && !_enemies.IsInStory && _enemies.Standing / (_enemies.GetActiveAllies().Count + 1f) is < 1f and var each ? MathF.Max(LeastAmongMany, each * each) : 1f;

    /// <summary>Somebody whom neither the player nor another friend has, and of those the nearest.</summary>
    private void FindEnemyTarget()
    {
        // A target that no longer counts as an opponent is replaced at once, without waiting for
        // the interval or the end of a strike.
        bool isGone = TargetEnemy != null && !IsOpponent(TargetEnemy);
        if ((Time.Now < _nextSearchAt && !isGone) || (Doing == Task.Strike && !isGone))
        {
            return;
        }

        _nextSearchAt = Time.Now + SearchInterval;
        EnemyAI? best = null;
        float least = float.MaxValue;
        IReadOnlyList<EnemyAI> enemies = _enemies.GetActiveEnemies();
        for (int i = 0; i < enemies.Count; i++)
        {
            EnemyAI enemy = enemies[i];
            float distance = Vector3.Distance(enemy.Transform.Position, Transform.Position);
            if (!IsOpponent(enemy) || distance > FarthestFoeMetres)
            {
                continue;
            }

            // The cost is in metres, so the penalties outweigh distance: a free enemy 10 m away
            // beats one at 3 m that a friend already has, which costs 103. The player's own man is
            // usually a last resort. The present target gets 2.4 m off, so that he doesn't waver
            // between two at like distance.
            float cost = distance + (LeadsThrough(enemy.Transform.Position) ? ThroughMetres : 0f) + 100f * _allies.CountOn(enemy, this) + (IsPlayersOwn(enemy) ? 1000f : 0f) - (enemy == TargetEnemy ? MarginMetres * 4f : 0f);
            if (cost < least)
            {
                (best, least) = (enemy, cost);
            }
        }

        // Also reached with null when nobody suits. The turn is given back first, so its pause
        // still goes by the old target.
        if (best != TargetEnemy)
        {
            GiveBackTurn();
            TargetEnemy = best;
        }
    }

    private static bool IsOpponent(EnemyAI enemy) => enemy is { IsDead: false, IsOneToOne: false } && enemy.IsAlive() && enemy.CanPerformCombatActions() && enemy is not BossAI { IsHoldingCeremony: true };

    internal bool IsPlayersOwn(EnemyAI enemy) => _players.PlayerManager?.Combat?.Opponent == enemy.Transform;

    private void Fight(float frame)
    {
        if (!Body.IsFree || TargetEnemy is not { } enemy)
        {
            return;
        }

        // Coming from Follow, he waits at least half a second before he first asks for a turn.
        if (Doing == Task.Follow)
        {
            Doing = Task.Wait;
            _attackRequestTimer = Host.Chance.Between(0.5f, attackRequestInterval.X);
        }

        Vector3 way = Maths.Level(enemy.Transform.Position - Transform.Position);
        float distance = way.Length();
        // Far off and moving faster than 1 m/s he looks where he runs; otherwise he faces his
        // enemy.
        TurnTo(distance > 7f && PlanarVelocity.LengthSquared() > 1f ? PlanarVelocity : way);
        if (Doing == Task.Approach)
        {
            Approach(enemy, distance);
            return;
        }

        _attackCooldownTimer -= frame;
        _attackRequestTimer -= frame;
        // The timers have already counted down for this frame, so leaving a corner doesn't
        // lengthen his pause.
        if (LeavesCorner(enemy.Transform))
        {
            return;
        }

        KeepPlace(enemy, -Maths.Normalize(way), distance);
        if (_attackCooldownTimer <= 0f && _attackRequestTimer <= 0f && distance < circlingDistance * 2f)
        {
            // Set before asking, so that a refusal is followed by another try after 0.3 seconds
            // and not on the next frame.
            _attackRequestTimer = 0.3f;
            if (_allies.RequestAttackToken(this))
            {
                (Doing, _turnBeganAt, _chosenAttack) = (Task.Approach, Time.Now, CurrentStance?.GetRandomEnemyAttack(Host.Chance));
            }
        }
    }

    /// <summary>At arm's length and a half, on the side that is free.</summary>
    private void KeepPlace(EnemyAI enemy, Vector3 back, float distance)
    {
        Vector3 side = SideOf(enemy);
        // Between circlingDistance and MarginMetres beyond it, a well-placed ally gets no new
        // order, which keeps him from shuffling to and fro.
        if (distance > circlingDistance + MarginMetres || !IsWellPlaced(enemy))
        {
            GoTo(enemy.Transform.Position + side * circlingDistance, distance > circlingDistance * 2f ? RunMetresPerSecond : WalkMetresPerSecond);
        }
        else if (distance < circlingDistance - MarginMetres && IsWayClear(back, 1f))
        {
            GoTo(Transform.Position + back * MarginMetres, WalkMetresPerSecond * 0.6f);
        }
        else if (distance < circlingDistance)
        {
            // Also catches him when he is too near but the way back is blocked.
            StandStill();
        }
    }

    private void Approach(EnemyAI enemy, float distance)
    {
        // A turn that hasn't led to a blow within six seconds is given up, so that an unreachable
        // enemy doesn't keep it taken.
        if (_chosenAttack == null || Time.Now - _turnBeganAt > LongestTurnSeconds)
        {
            GiveBackTurn();
            return;
        }

        SideOf(enemy);
        if (distance > EnemyAI.ReachOf(_chosenAttack) || !IsWellPlaced(enemy) || !HasClearAttackLine(enemy.Transform))
        {
            GoTo(enemy.Transform.Position + _side * attackStopDistance, distance > StepInMetres ? RunMetresPerSecond : StepInMetresPerSecond);
            return;
        }

        StandStill();
        // Has to come before TryAttack: GiveBackTurn is its callback and sets Wait, which a later
        // assignment would overwrite.
        Doing = Task.Strike;
        TryAttack(_chosenAttack, enemy.Transform, GiveBackTurn);
        BroadcastCombatAction(CombatActionType.Attack, enemy.Transform);
    }

    /// <summary>His turn is over, however it ended.</summary>
    private void GiveBackTurn()
    {
        // While he follows, only the token goes; task and timers stay as they are.
        HasAttackToken = false;
        if (Doing != Task.Follow)
        {
            Doing = Task.Wait;
            _attackCooldownTimer = SecondsAfterAttack;
            _attackRequestTimer = Host.Chance.Between(attackRequestInterval.X, attackRequestInterval.Y) * (TargetEnemy is BossAI ? pauseWithLeaders : 1f);
        }
    }

    private void StopFighting()
    {
        // Does nothing while the body is busy, so it takes a later call to end the fight. The
        // token is cleared here directly, because GiveBackTurn would set Wait and new pauses.
        // TargetEnemy stays.
        if (Doing != Task.Follow && Body.IsFree)
        {
            HasAttackToken = false;
            Doing = Task.Follow;
            StandStill();
        }
    }
}
