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

    /// <summary>A belly stands out so much farther than hips grow wide.</summary>
    private const float BeforeBelly = 1.6f;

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

    /// <summary>Keeps hands off a heavy body: hanging ones beside it, folded ones before its belly.</summary>
    public static void KeepOff(float girth, ref Stance stance)
    {
        KeepOff(girth, ref stance.RightHand, 1f);
        KeepOff(girth, ref stance.LeftHand, -1f);
    }

    private static void KeepOff(float girth, ref HandStance hand, float side)
    {
        Vector3 at = hand.Place;
        float isBefore = Maths.SmoothStep(0.06f, 0.14f, at.Z) * Maths.SmoothStep(-0.08f, -0.2f, at.Y) * (1f - Maths.SmoothStep(0.16f, 0.26f, MathF.Abs(at.X)));
        hand.Place += girth * new Vector3(side * Hangs(hand) * (1f - isBefore), 0f, BeforeBelly * isBefore);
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
