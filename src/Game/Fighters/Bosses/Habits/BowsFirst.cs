using Corvane.Engine.Animation;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Bosses.Habits;

/// <summary>Rafael bows before each blow. Whoever strikes at him in the bow is answered at once; he doesn't even look up.</summary>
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

        // A blow that was already on its way when he began to bow isn't rude.
        float begun = state.Time - (hit.Attacker?.Object.Get<CharacterCombat>() is { IsInCombo: true, AnimationPlayer.Current.Time: var ago } ? ago : 0f);
        foreach (ClipMark mark in clip.Marks)
        {
            if (mark.Name == "bow" && begun >= mark.Time && begun <= mark.Time + BowTime)
            {
                Boss.Answer(answer);
                return;
            }
        }
    }
}
