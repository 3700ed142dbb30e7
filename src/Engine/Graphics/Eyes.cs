namespace Corvane.Engine.Graphics;

/// <summary>What the eyes can do besides resting; each is a cell of the person's picture.</summary>
public enum Eyes : byte
{
    Rest, Blink, Half, Happy, Rage, Surprise, Sad,
}
