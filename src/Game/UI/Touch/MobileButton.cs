/*
 * Keeps one pressed state for a screen button, set by the finger or by code, and tints the image
 * to match.
 */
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

    public bool IsPressed => _isPressed;

    public void SetPressed(bool pressed)
    {
        _isPressed = pressed;
        Tint();
    }

    /// <summary>
    /// A held button always goes down. A toggle takes the opposite of its state: pressed gives
    /// false, released gives true.
    /// </summary>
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
        // A button hidden under the finger might miss its release and stay pressed. A toggle keeps
        // its state.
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
}
