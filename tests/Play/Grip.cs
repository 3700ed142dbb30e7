using System.Numerics;
using Corvane.Engine.Input;

namespace Corvane.Play;

/// <summary>What somebody at the keys does, and with a gamepad in his hands the same on that: nothing else is touched then.</summary>
internal sealed class Grip(Devices devices)
{
    /// <summary>So far a stick is tilted where a mouse would be moved by one count: twelve degrees are as far as it goes.</summary>
    private const float TiltForCount = 1f / 120f, LeastTilt = 0.2f;

    private readonly HashSet<Key> _held = [];

    /// <summary>Whether he holds a gamepad.</summary>
    public bool IsPad { get; set; }

    public void Set(Key key, bool isDown)
    {
        if (!IsPad)
        {
            devices.Set(key, isDown);
            return;
        }

        devices.SetPad(0, true);
        if (key is Key.W or Key.A or Key.S or Key.D or Key.LeftControl)
        {
            _ = isDown ? _held.Add(key) : _held.Remove(key);
            Vector2 way = new(Side(Key.D, Key.A), Side(Key.W, Key.S));
            way *= (_held.Contains(Key.LeftControl) ? 0.55f : 1f) / MathF.Max(1f, way.Length());
            Tilt(PadAxis.LeftX, way);
        }
        else if (key == Key.Q)
        {
            devices.Set(0, PadAxis.LeftTrigger, isDown ? 1f : 0f);
        }
        else
        {
            devices.Set(0, Button(key), isDown);
        }
    }

    public void Set(MouseButton button, bool isDown)
    {
        if (IsPad)
        {
            devices.Set(0, button == MouseButton.Left ? PadButton.X : PadButton.Y, isDown);
        }
        else
        {
            devices.Set(button, isDown);
        }
    }

    public void MoveMouse(Vector2 counts)
    {
        if (!IsPad)
        {
            devices.MoveMouse(counts);
            return;
        }

        Vector2 tilt = Vector2.Clamp(counts * TiltForCount, -Vector2.One, Vector2.One);
        Tilt(PadAxis.RightX, tilt.Length() is > 0.01f and var length ? tilt / length * MathF.Max(length, LeastTilt) : Vector2.Zero);
    }

    /// <summary>Whoever doesn't move his mouse in a frame lets go of the stick.</summary>
    public void Begin()
    {
        if (IsPad)
        {
            Tilt(PadAxis.RightX, Vector2.Zero);
        }
    }

    private float Side(Key more, Key less) => (_held.Contains(more) ? 1f : 0f) - (_held.Contains(less) ? 1f : 0f);

    private void Tilt(PadAxis stick, Vector2 way)
    {
        devices.Set(0, stick, way.X);
        devices.Set(0, stick + 1, way.Y);
    }

    private static PadButton Button(Key key) => key switch
    {
        Key.E or Key.Enter or Key.Space => PadButton.A,
        Key.LeftShift or Key.Escape => PadButton.B,
        Key.R or Key.K => PadButton.Y,
        Key.J => PadButton.X,
        Key.U => PadButton.LeftShoulder,
        Key.I => PadButton.RightShoulder,
        Key.Tab => PadButton.RightStick,
        Key.Up => PadButton.Up,
        Key.Left => PadButton.Left,
        Key.Down => PadButton.Down,
        Key.Right => PadButton.Right,
        _ => throw new ArgumentException($"a gamepad has nothing for the key {key}"),
    };
}
