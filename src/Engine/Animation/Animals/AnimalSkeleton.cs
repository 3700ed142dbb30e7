namespace Corvane.Engine.Animation.Animals;

/// <summary>How the bones of an animal hang together. Where the joints are, each model says for itself.</summary>
public static class AnimalSkeleton
{
    public const int BoneCount = (int)AnimalBone.LeftToe + 1;

    private static readonly int[] s_parents =
    [
        -1, (int)AnimalBone.Hips, (int)AnimalBone.Chest, (int)AnimalBone.Neck, (int)AnimalBone.Head, (int)AnimalBone.Hips, (int)AnimalBone.Tail,
        (int)AnimalBone.Chest, (int)AnimalBone.RightFore1, (int)AnimalBone.RightFore2, (int)AnimalBone.Chest, (int)AnimalBone.LeftFore1, (int)AnimalBone.LeftFore2,
        (int)AnimalBone.Hips, (int)AnimalBone.RightHind1, (int)AnimalBone.RightHind2, (int)AnimalBone.RightHind3,
        (int)AnimalBone.Hips, (int)AnimalBone.LeftHind1, (int)AnimalBone.LeftHind2, (int)AnimalBone.LeftHind3,
    ];

    /// <summary>The number of each bone's parent; -1 for the hips.</summary>
    public static ReadOnlySpan<int> Parents => s_parents;
}
