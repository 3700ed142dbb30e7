/*
 * Decides whether a leader's string may begin. ComboStringSO.EvaluateAllTriggers asks its
 * conditions in order and stops at the first that says no, so a string needs all of them. The
 * conditions keep only their settings and read the boss and the controller afresh on each call. A
 * missing boss, controller or target that a condition needs means no, not an error.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Bosses;

/// <summary>Something that must hold before a string may begin.</summary>
public abstract class ComboTrigger
{
    public abstract bool Evaluate(BossAI? boss, BossPatternController? controller);
}

/// <summary>So near and so far, both ends included.</summary>
public sealed class DistanceCondition : ComboTrigger
{
    /// <summary>
    /// Stands for no upper end: HasEnd is false from here on, though Evaluate still compares
    /// against the number.
    /// </summary>
    private const float Unbounded = 999f;

    public float minDistance;
    public float maxDistance = Unbounded;

    /// <summary>To the player, whomever he fights.</summary>
    public bool measurePlayer;

    public bool HasEnd => maxDistance < Unbounded;

    public override bool Evaluate(BossAI? boss, BossPatternController? controller)
    {
        // Without a known player, even a player measurement falls back to whomever he fights.
        Transform? target = measurePlayer ? boss?.PlayerTarget ?? boss?.CombatTarget : boss?.CombatTarget;
        return target != null && Vector3.Distance(boss!.Transform.Position, target.Position) is var distance && minDistance <= distance && distance <= maxDistance;
    }
}

/// <summary>Opponents on more than one side, or a wall behind him.</summary>
public sealed class CorneredOrSurroundedCondition : ComboTrigger
{
    public int minSurroundingAttackers = 2;
    public float surroundRadius = 3.5f;
    public float minArcSeparation = 90f;
    public bool alsoFireWhenWallCornered = true;

    /// <summary>
    /// Either reason is enough; the wall is asked about only when the flag is set.
    /// </summary>
    public override bool Evaluate(BossAI? boss, BossPatternController? controller) =>
        boss != null && (boss.IsSurroundedByAttackers(surroundRadius, minSurroundingAttackers, minArcSeparation) || (alsoFireWhenWallCornered && boss.IsAtWall()));
}

public sealed class CooldownCondition : ComboTrigger
{
    public string cooldownId = "";

    public override bool Evaluate(BossAI? boss, BossPatternController? controller) => controller != null && controller.GetCooldownRemaining(cooldownId) <= 0f;
}

public sealed class MinPhaseCondition : ComboTrigger
{
    public int minPhase = 1;

    /// <summary>
    /// Together with MaxPhaseCondition this makes a range with both ends included: a minimum of 2
    /// and a maximum of 2 leave only phase 2.
    /// </summary>
    public override bool Evaluate(BossAI? boss, BossPatternController? controller) => controller != null && controller.CurrentPhase >= minPhase;
}

public sealed class MaxPhaseCondition : ComboTrigger
{
    public int maxPhase = 3;

    public override bool Evaluate(BossAI? boss, BossPatternController? controller) => controller != null && controller.CurrentPhase <= maxPhase;
}

public sealed class PlayerStateCondition : ComboTrigger
{
    public bool requiresPlayerNotKnocked;
    public bool requiresPlayerGrounded;

    public override bool Evaluate(BossAI? boss, BossPatternController? controller)
    {
        if (boss?.PlayerTarget?.Object is not { } player)
        {
            return false;
        }

        // A demand that isn't set is skipped. One that is set also fails when the player lacks the
        // component it reads.
        return (!requiresPlayerNotKnocked || player.Get<FighterBody>() is { IsDown: false }) && (!requiresPlayerGrounded || player.Get<CharacterBody>() is { IsGrounded: true });
    }
}

/// <summary>Somebody near who isn't before him.</summary>
public sealed class FlankedCondition : ComboTrigger
{
    public float maxDistance = 3f;
    public float minAngleFromForward = 100f;

    /// <summary>
    /// Height is left out of both distance and angle. Closer than 1 cm (1e-4 squared) there is no
    /// usable direction, so the answer is no. With the default of 100 degrees, somebody exactly at
    /// his side (90) doesn't count, but somebody at 120 does.
    /// </summary>
    public override bool Evaluate(BossAI? boss, BossPatternController? controller) =>
        boss?.CombatTarget is { } target && Maths.Level(target.Position - boss.Transform.Position) is var way && way.Length() <= maxDistance
        && way.LengthSquared() > 1e-4f && Maths.Angle(Maths.Level(boss.Transform.Forward), way) >= minAngleFromForward;
}
