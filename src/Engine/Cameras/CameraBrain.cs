using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Engine.Cameras;

/// <summary>Brings the camera on its object to the shot that is on, smoothly from whatever is seen at that moment.</summary>
public sealed class CameraBrain : Component
{
    /// <summary>A longer way than this isn't flown but cut.</summary>
    public const float LongestBlend = 15f;

    private readonly HashSet<object> _resting = [];
    private SceneCamera _camera = null!;
    private VirtualCamera? _before;
    private Vector3 _fromPlace;
    private Quaternion _fromRotation;
    private float _fromField, _blended, _blendTime;

    /// <summary>The shot that is seen, or that the picture goes over to.</summary>
    [NotAuthored]
    public VirtualCamera? Shot { get; private set; }

    public bool IsBlending => _blended < _blendTime;

    /// <summary>While anybody rests the brain, the camera is theirs; afterwards the brain goes on from where they left it.</summary>
    public bool IsResting => _resting.Count > 0;

    public void Rest(object owner) => _resting.Add(owner);

    public void Wake(object owner)
    {
        if (_resting.Remove(owner) && _resting.Count == 0)
        {
            Shot = null;
        }
    }

    /// <summary>Ends a running blend at once.</summary>
    public void Cut() => _blended = _blendTime;

    protected internal override void OnWake() => _camera = Get<SceneCamera>() ?? Object.Add<SceneCamera>();

    protected internal override void OnEnable() => Host.Cameras.Add(this);

    protected internal override void OnDisable() => Host.Cameras.Remove(this);

    internal void Place(Vector3 push, float roll)
    {
        (_camera.Push, _camera.Roll) = (push, roll);
        if (IsResting || Host.Cameras.Winner() is not { } winner)
        {
            return;
        }

        if (winner != Shot)
        {
            GoOver(winner);
        }

        _blended += Time.UnscaledFrameTime;
        float t = IsBlending ? Maths.SmoothStep(0f, _blendTime, _blended) : 1f;
        Transform to = winner.Transform;
        if (t < 1f)
        {
            Transform.Place(Vector3.Lerp(_fromPlace, to.Position, t), Quaternion.Slerp(_fromRotation, to.Rotation, t));
        }
        else
        {
            Transform.Place(to.Position, to.Rotation);
            SetLive(_before, false);
            _before = null;
        }

        _camera.FieldOfView = Maths.Lerp(_fromField, winner.FieldOfView, t);
        (_camera.Near, _camera.Far) = (winner.Near, winner.Far);
        winner.IsLive = true;
        _camera.HiddenLayers = winner.ExcludedLayers | (_before is { IsLive: true } ? _before.ExcludedLayers : 0);
    }

    private void GoOver(VirtualCamera winner)
    {
        bool isFirst = Shot == null && _blendTime == 0f && _blended == 0f;
        SetLive(_before, false);
        _before = Shot;
        Shot = winner;
        (_fromPlace, _fromRotation, _fromField) = (Transform.Position, Transform.Rotation, _camera.FieldOfView);
        _blended = 0f;
        _blendTime = isFirst || _before is { CutsAway: true } || Vector3.Distance(_fromPlace, winner.Transform.Position) > LongestBlend ? 0f : MathF.Max(0f, winner.BlendTime);
    }

    private static void SetLive(VirtualCamera? shot, bool isLive)
    {
        if (shot != null)
        {
            shot.IsLive = isLive;
        }
    }
}
