using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Kit;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>
/// Lets it become later while people talk or work. It never becomes earlier, but it may become tomorrow. Nobody's clock jumps
/// unseen: where hours pass, the picture goes dark and tells the new one.
/// </summary>
public sealed class PassTimeAction : ActionTask
{
    /// <summary>From so many hours on it is told.</summary>
    private const double Told = 1.5;

    private const float TellsFor = 1.1f;

    /// <summary>The hour of the same day, with a share of the next.</summary>
    public float until;

    /// <summary>Whether an hour that is over already means the next day's.</summary>
    public bool overnight;

    private FadeUI? _dark;

    internal override bool IsRepeatable => true;

    public override string Summary => $"until {until:0.##}";

    protected override void Execute()
    {
        _dark = null;
        if (Service<TimeManager>() is not { } time || (!overnight && time.CurrentTime >= until))
        {
            EndAction();
        }
        else if ((until - time.CurrentTime + 24.0) % 24.0 >= Told && Host.World.Find<FadeUI>() is { IsFading: false } dark)
        {
            _dark = dark;
            dark.Show(TimeManager.Format(until), TellsFor, Color.Black, Color.White, () => time.SetTime(until));
        }
        else
        {
            time.SetTime(until);
            EndAction();
        }
    }

    protected override void OnFrame()
    {
        if (_dark is not { IsFading: true })
        {
            EndAction();
        }
    }
}
