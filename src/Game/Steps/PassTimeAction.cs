using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Kit;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>
/// Lets it become later while people talk or work. It never becomes earlier, but it may become tomorrow. Nobody's clock jumps
/// unseen: where hours pass, the picture tells the new one and passes over into it.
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

    private FadeUI? _fade;

    internal override bool IsRepeatable => true;

    public override string Summary => $"until {until:0.##}";

    protected override void Execute()
    {
        _fade = null;
        if (Service<TimeManager>() is not { } time || (!overnight && time.CurrentTime >= until))
        {
            EndAction();
        }
        else if ((until - time.CurrentTime + 24.0) % 24.0 >= Told && Host.World.Find<FadeUI>() is { IsFading: false } fade)
        {
            _fade = fade;
            fade.Show(TimeManager.Format(until), TellsFor, Color.Clear, Color.White, () => time.SetTime(until));
        }
        else
        {
            time.SetTime(until);
            EndAction();
        }
    }

    protected override void OnFrame()
    {
        if (_fade is not { IsFading: true })
        {
            EndAction();
        }
    }
}
