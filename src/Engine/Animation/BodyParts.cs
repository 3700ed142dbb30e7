namespace Corvane.Engine.Animation;

/// <summary>The parts of a body that a layer of clips can move by itself.</summary>
[Flags]
public enum BodyParts
{
    None = 0,
    Hips = 1,
    Chest = 2,
    Head = 4,
    RightArm = 8,
    LeftArm = 16,
    RightLeg = 32,
    LeftLeg = 64,
    Arms = RightArm | LeftArm,
    Legs = RightLeg | LeftLeg,
    UpperBody = Chest | Head | Arms,
    All = Hips | Legs | UpperBody,
}
