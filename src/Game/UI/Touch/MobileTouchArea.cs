using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Player;
using Corvane.Game.Save.Settings;

namespace Corvane.Game.UI.Touch;

/// <summary>The part of the screen on which a finger turns the view.</summary>
public sealed class MobileTouchArea : Component, IPointerDown, IPointerDrag, IPointerUp
{
    /// <summary>The view turns by what the finger moved in a frame of this length, so a drag leads equally far at any frame rate.</summary>
    private const float FrameOfDrag = 1f / 60f;

    public bool invertX;
    public bool invertY;

    [Inject] private SettingManager _settings = null!;

    private PlayerInputs? _inputs;
    private bool _isDragging;
    private Vector2 _rotationDelta;

    public event Action<Vector2>? OnCameraRotation;

    public event Action? OnCameraRotationEnd;

    public void SetPlayerInputs(PlayerInputs? inputs) => _inputs = inputs;

    public Vector2 GetRotationDelta() => _rotationDelta;

    public bool IsDragging() => _isDragging;

    public void OnPointerDown(PointerEvent pointer)
    {
        _isDragging = true;
        _rotationDelta = Vector2.Zero;
    }

    public void OnPointerDrag(PointerEvent pointer)
    {
        if (!_isDragging)
        {
            return;
        }

        float frame = MathF.Max(0.001f, Time.UnscaledFrameTime);
        Vector2 moved = pointer.Movement * _settings.CameraSensitivity * (FrameOfDrag / frame);

        // A finger that goes up looks up, and the view's angle grows downwards.
        _rotationDelta = new Vector2(invertX ? -moved.X : moved.X, invertY ? moved.Y : -moved.Y);
        if (_inputs.IsAlive())
        {
            _inputs.look = _rotationDelta;
            OnCameraRotation?.Invoke(_rotationDelta);
        }
    }

    public void OnPointerUp(PointerEvent pointer) => ForceEndDrag();

    public void ForceEndDrag()
    {
        if (!_isDragging)
        {
            return;
        }

        _isDragging = false;
        _rotationDelta = Vector2.Zero;
        if (_inputs.IsAlive())
        {
            _inputs.look = Vector2.Zero;
        }

        OnCameraRotationEnd?.Invoke();
    }

    protected override void OnDisable() => ForceEndDrag();
}
