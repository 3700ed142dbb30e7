namespace Corvane.Engine.Input;

/// <summary>What a gamepad measures: sticks from -1 to 1 with up and right above 0, triggers from 0 to 1.</summary>
public enum PadAxis
{
    LeftX,
    LeftY,
    RightX,
    RightY,
    LeftTrigger,
    RightTrigger,
}
