using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI.Touch;

/// <summary>A button on the screen that is held like a key, or flips with each press.</summary>
public sealed class MobileButton : Component, IPointerDown, IPointerUp
{
    public bool isToggle;
    public bool startState;
    public Image? buttonImage;
    public Color normalColor = Color.White;
    public Color pressedColor = new(0.5f, 0.5f, 0.5f, 1f);

    private bool _isPressed;

    /// <summary>While set, every button counts as free, whoever holds it.</summary>
    public static bool BlockAllInput { get; set; }

    public bool IsPressed => _isPressed && !BlockAllInput;

    /// <summary>Whether a finger holds it, blocked or not.</summary>
    public bool IsRawPressed => _isPressed;

    public void SetPressed(bool pressed)
    {
        _isPressed = pressed;
        Tint();
    }

    public void OnPointerDown(PointerEvent pointer) => SetPressed(!isToggle || !_isPressed);

    public void OnPointerUp(PointerEvent pointer)
    {
        if (!isToggle)
        {
            SetPressed(false);
        }
    }

    protected override void OnStart() => SetPressed(startState);

    protected override void OnDisable()
    {
        if (!isToggle)
        {
            SetPressed(false);
        }
    }

    private void Tint()
    {
        if (buttonImage != null)
        {
            buttonImage.Color = _isPressed ? pressedColor : normalColor;
        }
    }

    [ResetAtStart]
    private static void Reset() => BlockAllInput = false;
}
