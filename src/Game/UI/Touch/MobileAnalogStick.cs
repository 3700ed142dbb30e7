using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI.Touch;

/// <summary>A stick on the screen: the handle follows the finger on its disc. The numbers that count are in <c>content/ui/touch.json</c>.</summary>
public sealed class MobileAnalogStick : Component, IPointerDown, IPointerDrag, IPointerUp
{
    /// <summary>How far the handle may leave the middle, as a share of the disc's half.</summary>
    public float handleLimit = 1f;
    public bool clampMovement = true;
    public Graphic? background;
    public Graphic? handle;

    /// <summary>Where it is pushed, never longer than 1.</summary>
    public Vector2 InputVector { get; private set; }

    public void OnPointerDown(PointerEvent pointer) => OnPointerDrag(pointer);

    public void OnPointerDrag(PointerEvent pointer)
    {
        if (background != null)
        {
            Area disc = background.Rectangle.Area;
            Vector2 push = (background.Rectangle.FromScreen(pointer.Point) - disc.Center) / (disc.Width * 0.5f);
            Push(push.Length() > 1f ? Vector2.Normalize(push) : push);
        }
    }

    public void OnPointerUp(PointerEvent pointer) => Push(Vector2.Zero);

    protected override void OnStart() => Push(Vector2.Zero);

    protected override void OnDisable() => Push(Vector2.Zero);

    private void Push(Vector2 value)
    {
        InputVector = value;
        if (handle != null && background != null)
        {
            float length = value.Length();
            Vector2 shown = clampMovement && length > handleLimit ? value * (handleLimit / length) : value;
            handle.Rectangle.Offset = shown * background.Rectangle.Width * 0.5f;
        }
    }
}
