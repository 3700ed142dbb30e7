namespace Corvane.ContentBuilder.People;

/// <summary>A stretch of a person's surface that is laid flat in one piece.</summary>
internal enum Chart
{
    Face, Back, Neck, Trunk, Collar, RightArm, LeftArm, RightLeg, LeftLeg, RightFoot, LeftFoot, Hair, Skirt,
}
