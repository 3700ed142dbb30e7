using Corvane.Engine.Content;

namespace Corvane.Game.Fighters.Enemies;

/// <summary>How stubbornly an enemy follows somebody, and how long he looks for him afterwards.</summary>
public sealed class EnemyPathfindingConfig : Asset, IChecked
{
    private const int Rings = 3, LeastGoals = 6;

    /// <summary>Seconds between two plans.</summary>
    public float ReplanInterval = 0.4f;

    /// <summary>Places tried around somebody who can't be reached, a third of them on each ring.</summary>
    public int AltGoalCount = 9;
    public float AltGoalRadiusNear = 2f;
    public float AltGoalRadiusMid = 4f;
    public float AltGoalRadiusFar = 6f;
    public float SampleSnapRadius = 1.5f;

    /// <summary>Failed plans in a row before he searches, and up to how many more for each enemy.</summary>
    public int GiveUpThreshold = 3;
    public int GiveUpJitter = 2;
    public float SearchDuration = 6f;
    public float HearingRadius = 4f;
    public float GuardMargin = 0.3f;

    public int GoalsOnEachRing => Math.Max(1, AltGoalCount / Rings);

    public void Check(IContentCheck check)
    {
        if (AltGoalCount % Rings != 0 || AltGoalCount < LeastGoals)
        {
            check.Mistake($"altGoalCount must be divisible by {Rings} and at least {LeastGoals}");
        }
    }
}
