using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>How somebody carries himself when he walks and stands about: the same clips look like him.</summary>
/// <param name="Stoop">Degrees that the chest hangs forward.</param>
/// <param name="Swing">How far the arms swing, 1 as the clips have it.</param>
/// <param name="Sway">How much the hips go from side to side, 1 as the clips have it.</param>
/// <param name="Toes">Degrees that the feet point outward.</param>
/// <param name="Spread">Metres that each foot stands further out.</param>
public readonly record struct Manner(float Stoop, float Swing, float Sway, float Toes, float Spread)
{
    /// <summary>As the clips are written.</summary>
    public static readonly Manner Plain = new(0f, 1f, 1f, 0f, 0f);

    /// <summary>Hands lower than this hang beside the body, measured from the shoulders.</summary>
    private const float Hanging = -0.3f;

    /// <summary>No foot is lifted higher than this under a long skirt.</summary>
    private const float UnderHem = 0.08f;

    /// <summary>Somebody's own manner; the same name always gives the same one.</summary>
    public static Manner Of(string name)
    {
        uint seed = 2166136261;
        foreach (char letter in name)
        {
            seed = (seed ^ letter) * 16777619;
        }

        float Next(float least, float most)
        {
            seed = seed * 1664525 + 1013904223;
            return least + (most - least) * ((seed >> 8) / 16777216f);
        }

        return new Manner(Next(-3f, 6f), Next(0.6f, 1.25f), Next(0.6f, 1.7f), Next(-5f, 10f), Next(-0.008f, 0.022f));
    }

    internal void Apply(ref Stance stance, float share)
    {
        stance.Turn.Y += Stoop * 0.25f * share;
        stance.Chest.Y += Stoop * share;
        stance.Head.Y += Stoop * 0.3f * share;
        float sway = 1f + (Sway - 1f) * share;
        stance.Hips.X *= sway;
        stance.Turn.Z *= sway;
        stance.Chest.Z *= sway;
        Apply(ref stance.RightHand, ref stance.RightFoot, 1f, share);
        Apply(ref stance.LeftHand, ref stance.LeftFoot, -1f, share);
    }

    /// <summary>Keeps hanging hands off a heavy body.</summary>
    internal static void KeepOff(float girth, ref Stance stance)
    {
        stance.RightHand.Place.X += girth * Hangs(stance.RightHand);
        stance.LeftHand.Place.X -= girth * Hangs(stance.LeftHand);
    }

    /// <summary>Keeps lifted feet low, so that no shin pokes through the skirt.</summary>
    internal static void KeepUnderHem(ref Stance stance, float share)
    {
        Lower(ref stance.RightFoot, share);
        Lower(ref stance.LeftFoot, share);
    }

    private static void Lower(ref FootStance foot, float share)
    {
        float lift = MathF.Max(0f, foot.Place.Y);
        foot.Place.Y -= share * (1f - foot.Aloft) * lift * lift / (lift + UnderHem);
    }

    private static float Hangs(in HandStance hand) => 1f - Maths.SmoothStep(Hanging, Hanging + 0.15f, hand.Place.Y);

    private void Apply(ref HandStance hand, ref FootStance foot, float side, float share)
    {
        hand.Place.Z *= 1f + (Swing - 1f) * share * Hangs(hand);
        foot.Yaw += Toes * side * share;
        foot.Place += new Vector3(Spread * side * share, 0f, 0f);
    }
}
