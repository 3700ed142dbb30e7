namespace Corvane.Engine.Graphics;

/// <summary>What the mouth can do besides resting. Talking runs through the first three.</summary>
public enum Mouth : byte
{
    Rest, Ajar, Open, Round, Laugh, Rage, Sad, Smile,
}
