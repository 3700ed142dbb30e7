using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Hazards;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests.World;

namespace Corvane.Play;

/// <content>He strikes until nobody stands, and learns to answer what he sees coming.</content>
public sealed partial class Wanderer
{
    private const float TurnsFromMetres = 2.4f, GuardsWithinMetres = 3f, StrikesWithinMetres = 2.6f, AheadDegrees = 80f;
    private const double StrikesEverySeconds = 0.3;

    /// <summary>So long before a blow touches he rolls at the earliest.</summary>
    private const double RollsBefore = 0.5;

    /// <summary>So long he goes on striking somebody who has stopped, until he has understood what is called to him.</summary>
    private const double ToldInSeconds = 2.2;

    private readonly List<EnemyAI> _enemies = [];
    private int _signs, _ceremonies, _rounds;
    private double _signAt = double.NaN, _answersAfter, _struckAt, _pause = StrikesEverySeconds;
    private double _ceremonySince = double.NaN, _coughsSince = double.NaN, _walledSince = double.NaN, _roundUntil;

    /// <summary>How likely he answers the sign that he sees now, with all that he has learned from those before.</summary>
    internal double KnowsNextSign() => Skill.Knows(++_signs);

    private bool Fight(double now)
    {
        EnemyAI? nearest = null;
        _enemies.Clear();
        Host.World.FindAll(_enemies);
        foreach (EnemyAI enemy in _enemies)
        {
            if (enemy.CanPerformCombatActions() && enemy.CurrentState != EnemyAI.State.Dead && (nearest == null || Away(enemy) < Away(nearest)))
            {
                nearest = enemy;
            }
        }

        if (nearest == null)
        {
            return false;
        }

        // Whoever stands and strikes isn't stuck.
        _lookedAt = now;
        if (Away(nearest) > TurnsFromMetres)
        {
            // Nearer the camera finds the better side by itself.
            Turn(nearest.Transform.Position);
        }

        if (nearest is BossAI { IsHoldingCeremony: true })
        {
            // Somebody has to tell him first; the next time he remembers, a little late.
            _ceremonySince = double.IsNaN(_ceremonySince) ? now : _ceremonySince;
            if (now - _ceremonySince > (_ceremonies == 0 ? ToldInSeconds : Skill.Reaction * 2.0))
            {
                Stand();
                return true;
            }
        }
        else if (!double.IsNaN(_ceremonySince))
        {
            (_ceremonySince, _ceremonies) = (double.NaN, _ceremonies + 1);
        }

        if (LeaveCloud(now) || GoRound(now, nearest))
        {
            return true;
        }

        // Near a wall the camera keeps its own side; straight on might lead away, or over a border.
        Grip.Set(Key.W, Away(nearest) > 1.6f && MathF.Abs(Aside(nearest.Transform.Position)) < AheadDegrees);
        if (nearest is not BossAI && Host.World.Find<LessonsUI>()?.Shown is "dodge" or "parry" or "guard")
        {
            Practise(now, nearest);
        }
        else if (nearest is BossAI || Skill != FightingSkill.Steady)
        {
            // Guarding alone beats no leader.
            FightingSkill skill = Skill == FightingSkill.Steady ? FightingSkill.Able : Skill;
            Answer(now, nearest, skill);
            if (now - _struckAt > _pause && Away(nearest) < StrikesWithinMetres)
            {
                (_struckAt, _pause) = (now, skill.StrikesEvery * (1.0 + _chance.NextDouble()));
                Grip.Set(MouseButton.Left, true);
            }
        }
        else if (_enemies.Exists(enemy => enemy is { ComingBlow.IsBeyondGuard: true, SecondsToContact: > 0f and < 0.3f } && Away(enemy) < GuardsWithinMetres))
        {
            Hold(Key.LeftShift, TapSeconds);
        }
        else if (_enemies.Exists(enemy => enemy is { CurrentState: EnemyAI.State.Attacking, ComingBlow: not { IsBeyondGuard: true } } && Away(enemy) < GuardsWithinMetres))
        {
            Hold(Key.Q, 0.35);
        }
        else if (now - _struckAt > StrikesEverySeconds && Away(nearest) < StrikesWithinMetres)
        {
            _struckAt = now;
            Grip.Set(MouseButton.Left, true);
        }

        return true;

        float Away(EnemyAI enemy) => Vector3.Distance(enemy.Transform.Position, Body!.Transform.Position);
    }

    /// <summary>Whoever has a wall between himself and the other looks for its end, a little farther each time.</summary>
    private bool GoRound(double now, EnemyAI enemy)
    {
        const double Sees = 2.0, Farther = 1.5;
        if (now < _roundUntil)
        {
            return true;
        }

        if (Body!.Get<PlayerCombat>()!.IsTargetReachable(enemy.Transform))
        {
            (_walledSince, _rounds) = (double.NaN, 0);
            return false;
        }

        _walledSince = double.IsNaN(_walledSince) ? now : _walledSince;
        if (now - _walledSince < Sees)
        {
            return false;
        }

        _rounds++;
        (_walledSince, _roundUntil) = (double.NaN, now + Farther * _rounds);
        Stand();
        Hold(_rounds % 2 == 0 ? Key.A : Key.D, Farther * _rounds);
        return true;
    }

    /// <summary>Nobody stays in something red that makes him cough; whoever fights badly takes longer to see it.</summary>
    private bool LeaveCloud(double now)
    {
        Vector3 here = Body!.Transform.Position;
        PoisonCloud? cloud = Host.World.Find<PoisonCloud>();
        if (cloud == null || Maths.Level(here - cloud.Transform.Position) is var away && away.Length() > cloud.radius + 0.3f)
        {
            _coughsSince = double.NaN;
            return false;
        }

        _coughsSince = double.IsNaN(_coughsSince) ? now : _coughsSince;
        if (now - _coughsSince < Skill.Reaction * 2.0)
        {
            return false;
        }

        float side = Aside(here + (away.Length() > 0.1f ? away : Vector3.UnitX));
        Grip.Set(Key.W, MathF.Abs(side) < 60f);
        if (MathF.Abs(side) >= 60f)
        {
            Hold(MathF.Abs(side) > 120f ? Key.S : side > 0f ? Key.D : Key.A, 0.15);
        }

        return true;
    }

    /// <summary>Does what the hint says, as soon and as well as he can: the blow is seen long before it comes.</summary>
    private void Practise(double now, EnemyAI teacher)
    {
        bool isRolling = Host.World.Find<LessonsUI>()!.Shown == "dodge", isLate = Host.World.Find<LessonsUI>()!.Shown == "parry";
        if (teacher.CurrentState != EnemyAI.State.Attacking || teacher.ChosenAttack is not { } blow)
        {
            _signAt = double.NaN;
        }
        else if (double.IsNaN(_signAt))
        {
            _signAt = now;
            _signs++;
            double error = (_chance.NextDouble() - 0.5) * (Skill == FightingSkill.Clumsy ? 0.9 : 0.3);
            _answersAfter = isLate ? blow.hitEventTime - 0.1 + error : isRolling ? blow.hitEventTime - 0.3 + error : Skill.Reaction;
        }
        else if (now - _signAt >= _answersAfter)
        {
            _answersAfter = double.PositiveInfinity;
            Hold(isRolling ? Key.LeftShift : Key.Q, isRolling || isLate ? TapSeconds : 0.8);
        }
    }

    /// <summary>He sees a blow coming, and after a while he may know what to do about it.</summary>
    private void Answer(double now, EnemyAI nearest, FightingSkill skill)
    {
        float contact = nearest is BossAI boss ? boss.SecondsToContact : 0f;
        bool isThreatened = contact > 0f || _enemies.Exists(enemy => enemy is not BossAI && enemy.CurrentState == EnemyAI.State.Attacking && Vector3.Distance(enemy.Transform.Position, Body!.Transform.Position) < GuardsWithinMetres);
        if (!isThreatened)
        {
            _signAt = double.NaN;
            return;
        }

        if (double.IsNaN(_signAt))
        {
            _signAt = now;
            _signs += contact > 0f ? 1 : 0;

            // Of a long wind-up he waits for the end: whoever rolls at once stands there again when it comes.
            double end = contact - RollsBefore * (0.4 + 0.6 * _chance.NextDouble());
            _answersAfter = _chance.NextDouble() < skill.Knows(_signs) ? Math.Max(end, skill.Reaction * (0.8 + 0.6 * _chance.NextDouble())) : double.PositiveInfinity;
        }
        else if (now - _signAt >= _answersAfter)
        {
            _answersAfter = double.PositiveInfinity;
            bool isRolling = contact > 0f || _enemies.Exists(enemy => enemy is { ComingBlow.IsBeyondGuard: true } && Vector3.Distance(enemy.Transform.Position, Body!.Transform.Position) < GuardsWithinMetres);
            Hold(isRolling ? Key.LeftShift : Key.Q, isRolling ? TapSeconds : 0.4);
        }

        // Whoever waits for the right moment doesn't strike.
        _struckAt = _answersAfter < double.PositiveInfinity ? now : _struckAt;
    }
}
