namespace Corvane.Engine.Input;

/// <summary>With what the player plays.</summary>
public enum InputScheme
{
    KeyboardMouse,
    Gamepad,
}
