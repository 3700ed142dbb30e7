using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>A channel's numbers as they stand in the text, before loops and mirrors are worked out.</summary>
internal sealed class ClipKey
{
    public ClipKey(Channel channel, float time, bool isStop, ClipKey? before)
    {
        Channel = channel;
        Time = time;
        IsStop = isStop;
        Numbers = new float[CountOf(channel)];
        before?.Numbers.CopyTo(Numbers, 0);
    }

    public Channel Channel { get; }

    public float Time { get; }

    public bool IsStop { get; }

    public KeySpace Space { get; init; }

    /// <summary>The named pose that it came with.</summary>
    public string? Pose { get; init; }

    /// <summary>Root x, z and yaw on which a pose stands.</summary>
    public Vector3 Origin { get; set; }

    public float[] Numbers { get; }

    private bool IsFoot => Channel is Channel.RightFoot or Channel.LeftFoot;

    private bool IsLimb => Channel >= Channel.RightHand;

    public static int CountOf(Channel channel) => channel switch
    {
        Channel.Grip or Channel.Tumble => 2,
        >= Channel.RightHand => 6,
        _ => 3,
    };

    public static bool IsLength(Channel channel, int number) => channel switch
    {
        Channel.Root => number < 2,
        Channel.Hips => true,
        >= Channel.RightHand => number < 3,
        _ => false,
    };

    /// <param name="isMirrored">Right and left are exchanged.</param>
    /// <param name="kept">The pose that stays the same on both sides of a mirror, because other clips begin with it.</param>
    /// <param name="isOtherHalf">The second half of a cycle, which mirrors the first one completely.</param>
    public (Channel Channel, ChannelKey Key) Finish(bool isMirrored, string? kept, bool isOtherHalf)
    {
        Channel channel = Channel;
        Span<float> numbers = stackalloc float[6];
        Numbers.CopyTo(numbers);
        Vector3 origin = isMirrored ? new Vector3(-Origin.X, Origin.Y, -Origin.Z) : Origin;

        if ((isMirrored && (Pose == null || Pose != kept)) != isOtherHalf)
        {
            channel = Mirror(numbers);
        }

        if (Pose != null && IsFoot && Space == KeySpace.Floor && origin != Vector3.Zero)
        {
            Vector3 place = Vector3.Transform(new Vector3(numbers[0], numbers[1], numbers[2]), Maths.Turn(origin.Z));
            (numbers[0], numbers[2]) = (place.X + origin.X, place.Z + origin.Y);
            numbers[3] += origin.Z;
        }

        float aloft = !IsFoot ? 0f : Space == KeySpace.Hips ? 1f : Maths.SmoothStep(0.16f, 0.42f, numbers[1]);
        return (channel, new ChannelKey
        {
            Time = Time,
            Place = new Vector4(numbers[0], numbers[1], numbers[2], aloft),
            Turns = new Vector4(numbers[3], numbers[4], numbers[5], 0f),
            Space = Space,
            IsStop = IsStop,
        });
    }

    private Channel Mirror(Span<float> numbers)
    {
        if (IsLimb)
        {
            numbers[0] = -numbers[0];
            if (IsFoot)
            {
                numbers[3] = -numbers[3];
            }

            return Channel switch
            {
                Channel.RightHand => Channel.LeftHand,
                Channel.LeftHand => Channel.RightHand,
                Channel.RightFoot => Channel.LeftFoot,
                _ => Channel.RightFoot,
            };
        }

        switch (Channel)
        {
            case Channel.Grip:
                (numbers[0], numbers[1]) = (numbers[1], numbers[0]);
                break;
            case Channel.Tumble:
                numbers[1] = -numbers[1];
                break;
            case Channel.Hips:
                numbers[0] = -numbers[0];
                break;
            default:
                // Root x and yaw, or yaw and roll.
                numbers[0] = -numbers[0];
                numbers[2] = -numbers[2];
                break;
        }

        return Channel;
    }
}
