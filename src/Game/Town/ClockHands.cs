using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;

namespace Corvane.Game.Town;

/// <summary>The hands of a clock. They stand still as long as time does; then they catch up with it, once: whoever has slept finds them right.</summary>
public sealed class ClockHands : Component
{
    /// <summary>The fastest that they turn, in hours a second.</summary>
    private const float Pace = 2.4f;

    public SceneObject? hour;
    public SceneObject? minute;

    [Inject] private TimeManager _time = null!;

    private bool _runs, _catchesUp;
    private float _shown;

    [Callable]
    public void Run() => _runs = _catchesUp = true;

    protected override void OnStart()
    {
        _runs |= _time.IsTimeEnabled;
        _shown = _time.CurrentTime;
        Turn();
    }

    protected override void OnFrame()
    {
        if (_runs && _shown != _time.CurrentTime)
        {
            // Hands know no evening, and no way back.
            float behind = (_time.CurrentTime - _shown + 24f) % 12f;
            _catchesUp &= behind > Pace * Time.FrameTime;
            _shown = _catchesUp ? _shown + Pace * Time.FrameTime : _time.CurrentTime;
            Turn();
        }
    }

    private void Turn()
    {
        hour!.Transform.LocalRotation = Maths.Turn(0f, 0f, -_shown * 30f);
        minute!.Transform.LocalRotation = Maths.Turn(0f, 0f, -_shown * 360f % 360f);
    }
}
