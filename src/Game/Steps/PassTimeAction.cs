using Corvane.Game.Core;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>Lets it become later while people talk or work. It never becomes earlier, but it may become tomorrow.</summary>
public sealed class PassTimeAction : ActionTask
{
    /// <summary>The hour of the same day, with a share of the next.</summary>
    public float until;

    /// <summary>Whether an hour that is over already means the next day's.</summary>
    public bool overnight;

    internal override bool IsRepeatable => true;

    public override string Summary => $"until {until:0.##}";

    protected override void Execute()
    {
        if (Service<TimeManager>() is { } time && (overnight || time.CurrentTime < until))
        {
            time.SetTime(until);
        }

        EndAction();
    }
}
