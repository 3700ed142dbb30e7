namespace Corvane.Engine.Animation.Animals;

/// <summary>The bones of dogs, cats, goats and birds; parents come before their children. A bird's wings are its fore legs.</summary>
public enum AnimalBone
{
    Hips, Chest, Neck, Head, Jaw, Tail, Tip,
    RightFore1, RightFore2, RightFore3, LeftFore1, LeftFore2, LeftFore3,
    RightHind1, RightHind2, RightHind3, RightToe, LeftHind1, LeftHind2, LeftHind3, LeftToe,
}
