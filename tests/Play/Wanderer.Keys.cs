using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;

namespace Corvane.Play;

/// <content>His hands: keys, mouse and gamepad at the pace of somebody who looks first.</content>
public sealed partial class Wanderer
{
    internal const float DegreesForCount = 0.1f;

    private const double TapSeconds = 0.06;

    private readonly Dictionary<Key, double> _releases = [];
    private double _pressedAt;
    private bool _isPointing;

    internal Grip Grip { get; }

    /// <summary>Lets go of everything.</summary>
    public void Rest()
    {
        foreach (Key key in _releases.Keys.Append(Key.W).Append(Key.A).Append(Key.D).Append(Key.Q).Append(Key.LeftControl))
        {
            Grip.Set(key, false);
        }

        _releases.Clear();
        Grip.Begin();
    }

    /// <summary>Walks no farther.</summary>
    internal void Stand() => Grip.Set(Key.W, false);

    internal void Press(Key key, double pause)
    {
        if (HasPaused(pause))
        {
            Tap(key);
        }
    }

    internal void Press(MouseButton button, double pause)
    {
        if (HasPaused(pause))
        {
            Grip.Set(button, true);
        }
    }

    internal void Tap(Key key) => Hold(key, TapSeconds);

    internal void Hold(Key key, double seconds)
    {
        Grip.Set(key, true);
        _releases[key] = Host.Time.RealNow + seconds;
    }

    /// <summary>Holds a key for as long as something is so, whatever he did with it before.</summary>
    internal void Keep(Key key, bool isDown)
    {
        _releases.Remove(key);
        Grip.Set(key, isDown);
    }

    /// <summary>Steps against whatever leans.</summary>
    internal void Balance(float lean)
    {
        const float Leaning = 0.12f;
        Grip.Set(Key.A, lean > Leaning);
        Grip.Set(Key.D, lean < -Leaning);
    }

    /// <summary>First the mouse goes there, then it is pressed. Where there is nothing to press he goes away again.</summary>
    internal void Point(Button? button)
    {
        Stand();
        if (button is not { Object.IsActive: true })
        {
            Press(Key.Escape, Reads);
        }
        else if (_isPointing)
        {
            _isPointing = false;
            Host.Devices.Set(MouseButton.Left, true);
        }
        else if (HasPaused(Reads))
        {
            _isPointing = true;
            Host.Devices.Pointer = button.Rectangle.ScreenArea.Center;
        }
    }

    internal static List<Button> ButtonsBelow(Rectangle? sheet)
    {
        var buttons = new List<Button>();
        sheet?.Object.GetAllBelow(buttons);
        return buttons;
    }

    internal void Turn(Vector3 to) => Grip.MoveMouse(new Vector2(Math.Clamp(Aside(to), -12f, 12f) / DegreesForCount, 0f));

    /// <summary>The same up and down, from wherever the camera is.</summary>
    internal void LookAt(Vector3 place)
    {
        var view = Host.Cameras.Main!.View;
        Vector3 way = place - view.Position;
        float aside = Maths.DeltaAngle(Maths.Yaw(Maths.Level(view.Forward)), Maths.Yaw(Maths.Level(way)));
        float down = Steepness(way) - Steepness(view.Forward);
        Grip.MoveMouse(new Vector2(Math.Clamp(aside, -4f, 4f), Math.Clamp(-down, -4f, 4f)) / DegreesForCount);

        static float Steepness(Vector3 way) => MathF.Atan2(-way.Y, Maths.Level(way).Length()) * Maths.RadiansToDegrees;
    }

    /// <summary>By how much he would have to turn to look there.</summary>
    internal float Aside(Vector3 to) =>
        Maths.DeltaAngle(Maths.Yaw(Maths.Level(Host.Cameras.Main!.View.Forward)), Maths.Yaw(Maths.Level(to - Body!.Transform.Position)));

    private void Release(double now)
    {
        foreach ((Key key, double release) in _releases)
        {
            if (now >= release)
            {
                Grip.Set(key, false);
                _releases.Remove(key);
            }
        }

        Grip.Begin();
        Grip.Set(MouseButton.Left, false);
    }

    private bool HasPaused(double seconds)
    {
        if (Host.Time.RealNow - _pressedAt <= seconds)
        {
            return false;
        }

        _pressedAt = Host.Time.RealNow;
        return true;
    }
}
