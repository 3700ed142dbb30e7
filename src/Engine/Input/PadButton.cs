namespace Corvane.Engine.Input;

/// <summary>A gamepad's buttons. A, B, X and Y are the lower, right, left and upper one of the four.</summary>
public enum PadButton
{
    A,
    B,
    X,
    Y,
    Up,
    Down,
    Left,
    Right,
    LeftShoulder,
    RightShoulder,
    LeftStick,
    RightStick,
    Start,
    Select,
    Home,
}
