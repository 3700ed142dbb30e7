using Corvane.Engine.Animation;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Bosses.Habits;

/// <summary>Rafael bows before each blow. Whoever hits him in the bow is answered at once; he doesn't even look up.</summary>
public sealed class BowsFirst : LeaderHabit
{
    /// <summary>So long he looks at the floor.</summary>
    private const float BowTime = 0.32f;

    /// <summary>The string that answers it.</summary>
    public string answer = "";

    internal override void OnStruck(in HitData hit)
    {
        if (!Boss.IsInCombo || Boss.AnimationPlayer?.Current is not { Clip: { } clip } state)
        {
            return;
        }

        foreach (ClipMark mark in clip.Marks)
        {
            if (mark.Name == "bow" && state.Time >= mark.Time && state.Time <= mark.Time + BowTime)
            {
                Boss.Answer(answer);
                return;
            }
        }
    }
}
