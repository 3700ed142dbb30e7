using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>What a pointer does: the mouse, a finger, or a key that presses the control in focus.</summary>
public sealed class PointerEvent
{
    /// <summary>Which pointer it is; fingers have numbers of their own.</summary>
    public int Id { get; internal set; }

    /// <summary>Where it is on the screen.</summary>
    public Vector2 Point { get; internal set; }

    /// <summary>Where it went down.</summary>
    public Vector2 PressPoint { get; internal set; }

    /// <summary>How far it moved since the last event.</summary>
    public Vector2 Movement { get; internal set; }

    public float Wheel { get; internal set; }

    /// <summary>Whether a key or a gamepad pressed the control instead of a pointer.</summary>
    public bool IsFromKey { get; internal set; }
}
