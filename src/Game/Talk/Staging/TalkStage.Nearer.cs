using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Talk.Staging;

/// <content>A scene shows once where it is: its first picture begins two steps farther back and comes nearer.</content>
public sealed partial class TalkStage
{
    private const float StepsBack = 1.8f, NearerSeconds = 2.8f;

    private bool _hasSeenPlace;
    private Vector3 _farther, _nearer;
    private float _nearerFor = NearerSeconds;

    /// <param name="comes">Whether this picture does; every other one stands.</param>
    private void ComeNearer(bool comes)
    {
        _nearerFor = NearerSeconds;
        if (!comes)
        {
            return;
        }

        _nearer = _camera.Transform.Position;
        _farther = _finder.StepBack(_nearer, Middle() with { Y = _shown[0].Eyes.Y }, _shown, StepsBack);
        if (_farther != _nearer)
        {
            _nearerFor = 0f;
            _camera.Transform.Position = _farther;
        }
    }

    private void GoNearer()
    {
        if (!IsOn || _nearerFor >= NearerSeconds)
        {
            return;
        }

        _nearerFor += Time.FrameTime;
        _camera.Transform.Position = Vector3.Lerp(_farther, _nearer, Maths.SmoothStep(0f, 1f, Math.Clamp(_nearerFor / NearerSeconds, 0f, 1f)));
    }
}
