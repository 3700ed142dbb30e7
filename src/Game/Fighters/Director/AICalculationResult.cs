using System.Numerics;

namespace Corvane.Game.Fighters.Director;

/// <summary>Where an enemy stands to the others. Everything is 0 for somebody who isn't known yet.</summary>
public record struct AICalculationResult
{
    public float DistanceToPlayer;
    public float DistanceToNearestAlly;

    /// <summary>-1 without allies.</summary>
    public int NearestAllyIndex;

    /// <summary>How much he matters: near, before the player's eyes, on his way.</summary>
    public float PriorityScore;
    public bool IsInAttackRange;
    public bool IsInCirclingRange;
    public bool IsVisibleToCamera;
    public int RecommendedSlotIndex;
    public Vector3 RecommendedSlotPosition;
    public bool ShouldApproach;
    public bool ShouldCircle;
    public bool ShouldBackAway;
}

/// <summary>Where an ally stands to the enemies.</summary>
public record struct AllyCalculationResult
{
    public float DistanceToNearestEnemy;

    /// <summary>-1 without enemies.</summary>
    public int NearestEnemyIndex;
    public float DistanceToPlayer;
    public bool ShouldApproachEnemy;
    public bool ShouldCircleEnemy;
    public bool ShouldBackAway;
    public bool IsInAttackRange;
    public bool IsInCirclingRange;
    public bool IsVisibleToCamera;
}
