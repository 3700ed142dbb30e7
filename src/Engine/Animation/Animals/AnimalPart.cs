namespace Corvane.Engine.Animation.Animals;

/// <summary>What a line of an animal's clip can move.</summary>
internal enum AnimalPart
{
    Root, Body, Turn, Chest, Neck, Head, Jaw, Tail, Tip, RightFore, LeftFore, RightHind, LeftHind, RightWing, LeftWing,
}
