using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Engine.Animation;

/// <summary>
/// Clips that flow into each other by direction and speed. They stand on rings about rest; a speed between two rings
/// takes from both, and on each ring a direction takes from its two neighbours.
/// </summary>
public sealed class Mixer : Asset, IMotion
{
    private const float RingWidth = 0.01f;

    public List<MixerClip> Clips = [];

    public bool IsLooping => true;

    /// <summary>A mixer of clips in a row: idle at 0, and each moving clip at its own ground speed / full speed.</summary>
    public static Mixer BySpeed(float fullSpeed, params ReadOnlySpan<MotionClip> clips)
    {
        var mixer = new Mixer();
        foreach (MotionClip clip in clips)
        {
            mixer.Clips.Add(new MixerClip { Clip = clip, At = new Vector2(clip.Travel.X, clip.Travel.Z) / clip.Length / fullSpeed });
        }

        return mixer;
    }

    /// <summary>The share of each clip; together 1.</summary>
    /// <param name="asked">The speed that was asked for, before it was made the body's own.</param>
    /// <returns>How much faster the clips have to play, where even the fastest is too slow for a small body.</returns>
    internal float Weigh(Vector2 direction, float asked, Span<float> weights)
    {
        weights.Clear();
        float length = direction.Length();
        float inner = -1f, outer = float.MaxValue;
        float smallest = float.MaxValue, largest = -1f;
        foreach (MixerClip clip in Clips)
        {
            float ring = clip.At.Length();
            smallest = MathF.Min(smallest, ring);
            largest = MathF.Max(largest, ring);
            if (ring <= length + 1e-5f)
            {
                inner = MathF.Max(inner, ring);
            }
            else
            {
                outer = MathF.Min(outer, ring);
            }
        }

        if (inner < 0f)
        {
            inner = smallest;
        }

        float share = outer > largest || length <= inner ? 0f : (length - inner) / (outer - inner);
        float yaw = MathF.Atan2(direction.X, direction.Y) * Maths.RadiansToDegrees;
        WeighRing(inner, yaw, 1f - share, weights);
        if (share > 0f)
        {
            WeighRing(outer, yaw, share, weights);
        }

        return length > largest && largest > 0f && asked > 0f ? length / MathF.Max(asked, largest) : 1f;
    }

    private void WeighRing(float ring, float yaw, float share, Span<float> weights)
    {
        int left = -1, right = -1;
        float toLeft = 360f, toRight = 360f;
        for (int i = 0; i < Clips.Count; i++)
        {
            Vector2 at = Clips[i].At;
            if (MathF.Abs(at.Length() - ring) > RingWidth)
            {
                continue;
            }

            float delta = Maths.DeltaAngle(yaw, MathF.Atan2(at.X, at.Y) * Maths.RadiansToDegrees);
            float clockwise = delta >= 0f ? delta : delta + 360f;
            float counter = delta <= 0f ? -delta : 360f - delta;
            if (clockwise < toRight)
            {
                (right, toRight) = (i, clockwise);
            }

            if (counter < toLeft)
            {
                (left, toLeft) = (i, counter);
            }
        }

        if (left < 0)
        {
            return;
        }

        float between = toLeft + toRight;
        float ofRight = left == right || between <= 0f ? 0f : toLeft / between;
        weights[left] += share * (1f - ofRight);
        weights[right] += share * ofRight;
    }
}
