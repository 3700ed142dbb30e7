using System.Numerics;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Animation;

/// <summary>A movement of the whole body, written as text. Clips never change and are shared by everybody.</summary>
public sealed class MotionClip : IMotion
{
    private const int ChannelCount = (int)Channel.LeftFoot + 1;

    private readonly Track[] _tracks;

    internal MotionClip(string name, float length, bool isLooping, Vector2 travel, ClipMark[] marks, Track[] tracks)
    {
        Name = name;
        Length = length;
        IsLooping = isLooping;
        Travel = new Vector3(travel.X, 0f, travel.Y);
        Marks = marks;
        _tracks = tracks;
    }

    public string Name { get; }

    /// <summary>In seconds.</summary>
    public float Length { get; }

    /// <summary>Clips are curves and have no frames of their own; whoever counts in frames counts in these.</summary>
    public float FrameRate => 60f;

    public bool IsLooping { get; }

    /// <summary>How far one pass of a loop carries the body.</summary>
    public Vector3 Travel { get; }

    /// <summary>Metres a second at which the feet of a loop don't slide.</summary>
    public float GroundSpeed => Length > 0f ? Travel.Length() / Length : 0f;

    public IReadOnlyList<ClipMark> Marks { get; }

    /// <summary>The clip of the other one, where two people move as one.</summary>
    public string? Partner { get; internal init; }

    /// <summary>How far ahead he starts, face to face.</summary>
    public float PartnerDistance { get; internal init; }

    /// <summary>The face that belongs to the movement; at rest it is left to its owner.</summary>
    public Eyes Eyes { get; internal init; }

    public Mouth Mouth { get; internal init; }

    public bool HasFace => Eyes != Eyes.Rest || Mouth != Mouth.Rest;

    /// <summary>The first mark of a name in seconds, or nothing.</summary>
    public float? TimeOf(string mark)
    {
        for (int i = 0; i < Marks.Count; i++)
        {
            if (Marks[i].Name == mark)
            {
                return Marks[i].Time;
            }
        }

        return null;
    }

    /// <summary>When the last step before a moment touched the ground; nothing if the feet stand all the time, or hang in the air then.</summary>
    public float? LandingBefore(float time)
    {
        const float Between = 1f / 120f, Low = 0.015f;
        (bool right, bool left) = StandsAt(time);
        if (!right && !left)
        {
            return null;
        }

        for (float at = time - Between; at > 0f; at -= Between)
        {
            (bool wasRight, bool wasLeft) = StandsAt(at);
            if ((right && !wasRight) || (left && !wasLeft))
            {
                return at + Between;
            }
        }

        return null;

        (bool Right, bool Left) StandsAt(float at)
        {
            Sample(at, out Stance stance);
            return (stance.RightFoot is { Place.Y: < Low, Aloft: < 0.1f }, stance.LeftFoot is { Place.Y: < Low, Aloft: < 0.1f });
        }
    }

    /// <summary>How the clip moves the body between two times, seen from where it stands at the first one.</summary>
    /// <param name="from">In lengths of the clip, so that loops can be counted.</param>
    public RootStep Move(double from, double to, bool isLooping)
    {
        if (Length <= 0f || from == to)
        {
            return default;
        }

        if (!isLooping)
        {
            return MoveWithin((float)Math.Clamp(from, 0.0, 1.0), (float)Math.Clamp(to, 0.0, 1.0));
        }

        double pass = Math.Floor(from);
        double last = Math.Floor(to);
        if (pass == last)
        {
            return MoveWithin((float)(from - pass), (float)(to - pass));
        }

        bool isForward = last > pass;
        RootStep step = MoveWithin((float)(from - pass), isForward ? 1f : 0f);
        for (pass += isForward ? 1 : -1; pass != last; pass += isForward ? 1 : -1)
        {
            step = step.Then(isForward ? MoveWithin(0f, 1f) : MoveWithin(1f, 0f));
        }

        return step.Then(MoveWithin(isForward ? 0f : 1f, (float)(to - last)));
    }

    /// <summary>The numbers of the body at a time in seconds. Loops go round, others hold their ends.</summary>
    public void Sample(float time, out Stance stance) => Sample(time, default, out stance);

    /// <param name="partner">The body that hands may hold on to.</param>
    public void Sample(float time, in PartnerBody partner, out Stance stance)
    {
        time = Within(time);
        stance = default;
        PathWithin(time, out stance.Root, out stance.RootYaw);
        stance.Hips = Read(Channel.Hips, time);
        stance.Turn = Read(Channel.Turn, time);
        stance.Chest = Read(Channel.Chest, time);
        stance.Head = Read(Channel.Head, time);
        if (!_tracks[(int)Channel.Tumble].IsEmpty)
        {
            Vector3 tumble = Read(Channel.Tumble, time);
            stance.Tumble = new Vector2(tumble.X, tumble.Y);
        }

        var trunk = new Trunk(stance);
        var frames = new ClipFrames(trunk, stance, partner);
        Vector3 grip = Read(Channel.Grip, time);
        ReadHand(Channel.RightHand, time, frames, Trunk.RightShoulder, out stance.RightHand);
        ReadHand(Channel.LeftHand, time, frames, Trunk.LeftShoulder, out stance.LeftHand);
        stance.RightHand.Grip = grip.X;
        stance.LeftHand.Grip = grip.Y;
        ReadFoot(Channel.RightFoot, time, frames, out stance.RightFoot);
        ReadFoot(Channel.LeftFoot, time, frames, out stance.LeftFoot);
    }

    internal bool Says(Channel channel) => !_tracks[(int)channel].IsEmpty;

    internal static Track[] NewTracks() => new Track[ChannelCount];

    private RootStep MoveWithin(float from, float to)
    {
        PathWithin(from * Length, out Vector3 start, out float startYaw);
        PathWithin(to * Length, out Vector3 end, out float endYaw);
        Vector3 move = end - start;
        return new RootStep(startYaw == 0f ? move : Vector3.Transform(move, Maths.Turn(-startYaw)), endYaw - startYaw);
    }

    private float Within(float time)
    {
        if (!IsLooping || Length <= 0f)
        {
            return Math.Clamp(time, 0f, Length);
        }

        float rest = time % Length;
        return rest < 0f ? rest + Length : rest;
    }

    private void PathWithin(float time, out Vector3 place, out float yaw)
    {
        place = Length > 0f ? Travel * (time / Length) : Vector3.Zero;
        yaw = 0f;
        if (!_tracks[(int)Channel.Root].IsEmpty)
        {
            Vector3 root = Read(Channel.Root, time);
            place += new Vector3(root.X, 0f, root.Y);
            yaw = root.Z;
        }
    }

    private Vector3 Read(Channel channel, float time)
    {
        Track track = _tracks[(int)channel];
        time = Lagged(track, time);
        track.Around(time, out int k0, out int k1, out int k2, out int k3);
        ChannelKey[] keys = track.Keys;
        if (k1 == k2)
        {
            return keys[k1].Place.AsVector3();
        }

        var span = new Easing.Span(keys[k0], keys[k1], keys[k2], keys[k3], time);
        return Easing.Between(span, keys[k0].Place, keys[k1].Place, keys[k2].Place, keys[k3].Place).AsVector3();
    }

    private float Lagged(Track track, float time) => track.Lag == 0f ? time : Within(time - track.Lag);

    private void ReadHand(Channel channel, float time, in ClipFrames frames, Vector3 shoulder, out HandStance hand)
    {
        Track track = _tracks[(int)channel];
        time = Lagged(track, time);
        track.Around(time, out int k0, out int k1, out int k2, out int k3);
        ChannelKey[] keys = track.Keys;
        Vector4 turns = keys[k1].Turns;
        Vector3 place;
        if (k1 == k2)
        {
            place = frames.HandInChest(keys[k1]);
        }
        else
        {
            var span = new Easing.Span(keys[k0], keys[k1], keys[k2], keys[k3], time);
            turns = Easing.Between(span, keys[k0].Turns, turns, keys[k2].Turns, keys[k3].Turns);
            if (keys[k1].Space == KeySpace.Chest && keys[k2].Space == KeySpace.Chest)
            {
                Vector4 between = Easing.Between(span, WithReach(frames.HandInChest(keys[k0]), shoulder), WithReach(keys[k1].Place.AsVector3(), shoulder),
                    WithReach(keys[k2].Place.AsVector3(), shoulder), WithReach(frames.HandInChest(keys[k3]), shoulder));
                place = Trunk.AtReach(between.AsVector3(), shoulder, between.W);
            }
            else
            {
                Vector4 between = Easing.Between(span, frames.HandOnGround(keys[k0]), frames.HandOnGround(keys[k1]), frames.HandOnGround(keys[k2]), frames.HandOnGround(keys[k3]));
                place = frames.Trunk.ToChest(between.AsVector3());
            }
        }

        hand = new HandStance { Place = place, Elbow = turns.X, Palm = turns.Y, Wrist = turns.Z };
    }

    private static Vector4 WithReach(Vector3 place, Vector3 shoulder) => new(place, Vector3.Distance(place, shoulder));

    private void ReadFoot(Channel channel, float time, in ClipFrames frames, out FootStance foot)
    {
        Track track = _tracks[(int)channel];
        time = Lagged(track, time);
        track.Around(time, out int k0, out int k1, out int k2, out int k3);
        ChannelKey[] keys = track.Keys;
        frames.Foot(keys[k1], out Vector4 place, out Vector4 turns);
        if (k1 != k2)
        {
            var span = new Easing.Span(keys[k0], keys[k1], keys[k2], keys[k3], time);
            frames.Foot(keys[k0], out Vector4 place0, out Vector4 turns0);
            frames.Foot(keys[k2], out Vector4 place2, out Vector4 turns2);
            frames.Foot(keys[k3], out Vector4 place3, out Vector4 turns3);
            place = Easing.Between(span, place0, place, place2, place3);
            turns = Easing.Between(span, turns0, turns, turns2, turns3);
        }

        foot = new FootStance { Place = place.AsVector3(), Aloft = place.W, Yaw = turns.X, Pitch = turns.Y, Knee = turns.Z };
    }
}
