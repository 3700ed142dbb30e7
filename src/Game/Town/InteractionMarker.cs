using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;

namespace Corvane.Game.Town;

/// <summary>
/// A small sign over something one can use. It breathes, faces the camera, and stays away from fights and conversations.
/// The numbers that count are in <c>content/people/friend-talk.json</c>, <c>content/places/door-marker.json</c> and <c>content/quests/world/thing.json</c>.
/// </summary>
public sealed class InteractionMarker : Component
{
    /// <summary>A camera as good as straight above has no direction to turn to.</summary>
    private const float LeastDistance = 0.001f;

    /// <summary>A camera that passes this close would have it fill the picture.</summary>
    private const float NearestMetres = 2.4f;

    /// <summary>From here on it grows no more in the picture, however near one comes.</summary>
    private const float LargestFromMetres = 8f;

    /// <summary>In metres, where it is largest; and how long it takes to make way.</summary>
    private const float Radius = 0.3f, LeavesSeconds = 0.15f;

    /// <summary>For a flat plane that lies down by itself.</summary>
    public bool fixPlaneOrientation;

    /// <summary>The largest size, as a factor of the first.</summary>
    public float scaleMultiplier = 1.25f;

    /// <summary>Seconds from the smallest size to the largest.</summary>
    public float scaleDuration = 0.35f;
    public EaseKind pulseEase = EaseKind.OutBack;

    /// <summary>It turns only every so many frames, each marker in another one.</summary>
    public int billboardInterval = 3;

    private readonly List<Renderer> _renderers = [];
    private readonly List<Canvas> _canvases = [];
    private readonly List<(Transform Part, Vector3 Scale)> _parts = [];

    [Inject] private DialogueNotices _notices = null!;
    [Inject] private CombatModeRegistry _fights = null!;
    [Inject] private HeadsInView _heads = null!;

    private Vector3 _initialScale;
    private Tween? _pulse;
    private bool _hiddenBySystem, _isTooNear;

    /// <summary>How much of it is left: before somebody's face or back it shrinks away.</summary>
    private float _left = 1f;

    public void Hide()
    {
        _hiddenBySystem = true;
        _pulse?.Kill();
        ShowAll(false);
    }

    /// <summary>Whoever talks or fights still isn't disturbed, even when the other of the two has ended.</summary>
    public void Show()
    {
        if (_fights.IsCombatModeEnabled || _notices.Running != null)
        {
            return;
        }

        (_hiddenBySystem, _isTooNear) = (false, false);
        ShowAll(true);
        StartPulse();
    }

    protected override void OnStart()
    {
        _initialScale = Transform.LocalScale;
        _parts.AddRange(Transform.Children.Select(static part => (part, part.LocalScale)));
        _notices.Started += Hide;
        _notices.Finished += Show;

        _fights.OnCombatEnabled += Hide;
        _fights.OnCombatDisabled += Show;
        if (_fights.IsCombatModeEnabled || _notices.Running != null)
        {
            Hide();
        }

        StartPulse();
    }

    protected override void OnEnable()
    {
        if (_initialScale != Vector3.Zero)
        {
            StartPulse();
        }
    }

    protected override void OnDisable()
    {
        _pulse?.Kill();
        if (_initialScale != Vector3.Zero)
        {
            Transform.LocalScale = _initialScale;
        }
    }

    protected override void OnDestroy()
    {
        _notices.Started -= Hide;
        _notices.Finished -= Show;

        _fights.OnCombatEnabled -= Hide;
        _fights.OnCombatDisabled -= Show;
    }

    protected override void OnLateFrame()
    {
        if (_hiddenBySystem || (billboardInterval > 1 && (Time.FrameNumber + Id) % billboardInterval != 0) || Host.Cameras.Main is not { } camera)
        {
            return;
        }

        Vector3 toCamera = Maths.Level(camera.View.Position - Transform.Position);
        bool isTooNear = toCamera.LengthSquared() < NearestMetres * NearestMetres;
        if (isTooNear != _isTooNear)
        {
            _isTooNear = isTooNear;
            ShowAll(!isTooNear);
        }

        float share = MathF.Min(1f, toCamera.Length() / LargestFromMetres);
        _left = Maths.Clamp01(_left + Time.FrameTime * billboardInterval / LeavesSeconds * (_heads.IsHiddenBy(Transform.Position, Radius * share) ? -1f : 1f));
        share *= _left;
        for (int i = 0; i < _parts.Count; i++)
        {
            _parts[i].Part.LocalScale = _parts[i].Scale * share;
        }

        if (toCamera.LengthSquared() >= LeastDistance)
        {
            Quaternion turn = Maths.Turn(Maths.Yaw(toCamera));
            Transform.Rotation = fixPlaneOrientation ? turn * Maths.Turn(0f, 90f) : turn;
        }
    }

    private void StartPulse()
    {
        if (_hiddenBySystem)
        {
            return;
        }

        _pulse?.Kill();
        Transform.LocalScale = _initialScale;
        _pulse = Transform.ScaleTo(_initialScale * scaleMultiplier, scaleDuration).WithEase(pulseEase).Repeat(-1, true);
    }

    private void ShowAll(bool shown)
    {
        _renderers.Clear();
        _canvases.Clear();
        Object.GetAllBelow(_renderers, true);
        Object.GetAllBelow(_canvases, true);
        foreach (Renderer renderer in _renderers)
        {
            renderer.Enabled = shown;
        }

        foreach (Canvas canvas in _canvases)
        {
            canvas.Enabled = shown;
        }
    }
}
