using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Core;

namespace Corvane.Game.Town;

/// <summary>The hands of a clock. They stand still as long as time does; then they catch up with it.</summary>
public sealed class ClockHands : Component
{
    /// <summary>The fastest that they turn, in hours a second.</summary>
    private const float Pace = 2.4f;

    public SceneObject? hour;
    public SceneObject? minute;

    [Inject] private TimeManager _time = null!;

    private bool _runs;
    private float _shown;
    private bool _isTurnedAway;

    [Callable]
    public void Run() => _runs = true;

    protected override void OnStart()
    {
        _runs |= _time.IsTimeEnabled;
        _shown = _time.CurrentTime;
        Turn();
    }

    protected override void OnFrame()
    {
        HideBack();
        if (_runs && _shown != _time.CurrentTime)
        {
            // Hands know no evening, and no way back.
            float behind = (_time.CurrentTime - _shown + 24f) % 12f;
            _shown = behind > Pace * Time.FrameTime ? _shown + Pace * Time.FrameTime : _time.CurrentTime;
            Turn();
        }
    }

    /// <summary>Whoever looks into a room through its wall doesn't see the backs of what hangs on it.</summary>
    private void HideBack()
    {
        bool isTurnedAway = Host.Cameras.Main is { } camera && Vector3.Dot(camera.View.Position - Transform.Position, Transform.Forward) > 0f;
        if (isTurnedAway != _isTurnedAway)
        {
            _isTurnedAway = isTurnedAway;
            Get<MeshRenderer>()?.Enabled = !isTurnedAway;
            hour!.Get<MeshRenderer>()?.Enabled = !isTurnedAway;
            minute!.Get<MeshRenderer>()?.Enabled = !isTurnedAway;
        }
    }

    private void Turn()
    {
        hour!.Transform.LocalRotation = Maths.Turn(0f, 0f, -_shown * 30f);
        minute!.Transform.LocalRotation = Maths.Turn(0f, 0f, -_shown * 360f % 360f);
    }
}
