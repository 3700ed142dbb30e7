using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Engine.Animation;

/// <summary>
/// Clips that flow into each other by direction and speed. They stand on rings about rest; a speed between two rings
/// takes from both, and on each ring a direction takes from its two neighbours.
/// </summary>
public sealed class Mixer : Asset, IMotion
{
    /// <summary>Slower than this is rest.</summary>
    private const float RestWidth = 0.01f;

    /// <summary>Degrees within which two clips go the same way.</summary>
    private const float SameDirection = 15f;

    private int[] _rings = [];
    private int _outermost;

    public List<MixerClip> Clips = [];

    /// <summary>Whether the clips play faster for a body that goes faster than any of them: its feet keep to the ground.</summary>
    public bool KeepsUp;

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
        if (_rings.Length != Clips.Count)
        {
            FindRings();
        }

        float length = direction.Length();
        float yaw = YawOf(direction);
        Between inner = default, outer = default;
        for (int ring = 0; ring <= _outermost; ring++)
        {
            Between here = On(ring, yaw);
            if (!here.IsThere)
            {
                continue;
            }

            if (here.Speed <= length + 1e-5f || !inner.IsThere)
            {
                (inner, outer) = (here, default);
            }
            else
            {
                outer = here;
                break;
            }
        }

        if (!inner.IsThere)
        {
            return 1f;
        }

        float share = outer.IsThere && length > inner.Speed ? (length - inner.Speed) / (outer.Speed - inner.Speed) : 0f;
        inner.Weigh(1f - share, weights);
        if (share > 0f)
        {
            outer.Weigh(share, weights);
        }

        bool isTooSlow = !outer.IsThere && inner.Speed > 0f && length > inner.Speed;
        return isTooSlow && asked > 0f ? length / (KeepsUp ? inner.Speed : MathF.Max(asked, inner.Speed)) : 1f;
    }

    private static float YawOf(Vector2 direction) => MathF.Atan2(direction.X, direction.Y) * Maths.RadiansToDegrees;

    /// <summary>
    /// A ring is one gait in all directions: nobody walks sideways as fast as ahead. The direction with the most clips says
    /// how many rings there are. Another one with as many has one on each, however slow; with fewer they join the nearest.
    /// </summary>
    private void FindRings()
    {
        _rings = new int[Clips.Count];
        List<float> gaits = [];
        foreach (MixerClip candidate in Clips)
        {
            List<float> same = SpeedsAlong(candidate);
            gaits = same.Count > gaits.Count ? same : gaits;
        }

        _outermost = gaits.Count;
        for (int i = 0; i < _rings.Length; i++)
        {
            float speed = Clips[i].At.Length();
            List<float> same = SpeedsAlong(Clips[i]);
            _rings[i] = speed <= RestWidth ? 0 : 1 + (same.Count == gaits.Count ? same.IndexOf(speed) : gaits.IndexOf(gaits.MinBy(gait => MathF.Abs(MathF.Log(gait / speed)))));
        }
    }

    private List<float> SpeedsAlong(MixerClip way) => [.. Clips.Where(clip => clip.At.Length() > RestWidth && way.At.Length() > RestWidth
        && MathF.Abs(Maths.DeltaAngle(YawOf(clip.At), YawOf(way.At))) < SameDirection).Select(static clip => clip.At.Length()).Order()];

    private Between On(int ring, float yaw)
    {
        int left = -1, right = -1;
        float toLeft = 361f, toRight = 361f;
        for (int i = 0; i < _rings.Length; i++)
        {
            if (_rings[i] != ring)
            {
                continue;
            }

            float delta = Maths.DeltaAngle(yaw, YawOf(Clips[i].At));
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
            return default;
        }

        float ofRight = left == right ? 0f : toLeft / (toLeft + toRight);
        return new Between(true, left, right, ofRight, Maths.Lerp(Clips[left].At.Length(), Clips[right].At.Length(), ofRight));
    }

    /// <summary>A direction on one ring, between its two neighbours there.</summary>
    private readonly record struct Between(bool IsThere, int Left, int Right, float OfRight, float Speed)
    {
        public void Weigh(float share, Span<float> weights)
        {
            weights[Left] += share * (1f - OfRight);
            weights[Right] += share * OfRight;
        }
    }
}
