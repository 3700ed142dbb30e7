using System.Numerics;

namespace Corvane.Engine.Cameras;

/// <summary>All cameras of the game, and the size of the window they are shown in.</summary>
public sealed class CameraRoom
{
    public const string MainTag = "MainCamera";

    private readonly List<SceneCamera> _cameras = [];
    private readonly List<VirtualCamera> _shots = [];
    private readonly List<CameraBrain> _brains = [];
    private readonly List<CameraImpulse> _impulses = [];

    internal CameraRoom(Host host)
    {
        Host = host;
        host.On(FrameStep.Cameras, Place);
    }

    /// <summary>Raised after a brain has placed its camera: whoever follows the picture moves now.</summary>
    public event Action<CameraBrain>? Updated;

    /// <summary>In pixels. The window sets it.</summary>
    public Vector2 WindowSize { get; set; } = new(1280f, 720f);

    /// <summary>The camera whose picture fills the window.</summary>
    public SceneCamera? Main
    {
        get
        {
            // Asked several times a frame, so among the cameras and not among all objects.
            _cameras.Clear();
            Host.World.FindAll(_cameras);
            foreach (SceneCamera camera in _cameras)
            {
                if (camera.Object.Tag == MainTag)
                {
                    return camera;
                }
            }

            return null;
        }
    }

    internal Host Host { get; }

    /// <summary>How much of every push the player wants to see.</summary>
    public float Shaking { get; set; } = 1f;

    /// <summary>Shakes every picture that a brain places.</summary>
    /// <param name="push">The first and largest push, in metres, in the camera's own axes.</param>
    public void Shake(Vector3 push, float seconds, float swingsPerSecond = 18f, float turn = 0f)
    {
        if (seconds > 0f && Shaking > 0f)
        {
            _impulses.Add(new CameraImpulse(push * Shaking, turn * Shaking, seconds, swingsPerSecond, Host.Time.UnscaledNow));
        }
    }

    internal void Add(VirtualCamera shot) => _shots.Add(shot);

    internal void Remove(VirtualCamera shot) => _shots.Remove(shot);

    internal void Add(CameraBrain brain) => _brains.Add(brain);

    internal void Remove(CameraBrain brain) => _brains.Remove(brain);

    /// <summary>The highest priority wins, among equals the one switched on last.</summary>
    internal VirtualCamera? Winner()
    {
        VirtualCamera? best = null;
        foreach (VirtualCamera shot in _shots)
        {
            if (best == null || shot.Priority >= best.Priority)
            {
                best = shot;
            }
        }

        return best;
    }

    private void Place()
    {
        foreach (VirtualCamera shot in _shots)
        {
            shot.Place();
        }

        double now = Host.Time.UnscaledNow;
        Vector3 push = Vector3.Zero;
        float roll = 0f;
        for (int i = _impulses.Count - 1; i >= 0; i--)
        {
            if (_impulses[i].IsOver(now))
            {
                _impulses.RemoveAt(i);
                continue;
            }

            float swing = _impulses[i].SwingAt(now);
            push += _impulses[i].Push * swing;
            roll += _impulses[i].Turn * swing;
        }

        for (int i = 0; i < _brains.Count; i++)
        {
            _brains[i].Place(push, roll);
            Host.Tell(Updated, _brains[i]);
        }
    }
}
