/*
 * Gathers what the lines of one clip say and turns it into a finished MotionClip. ClipReader fills
 * in the settings, marks, lags and keys, then calls Build, which finishes the keys, sorts them by
 * channel and time and wraps them in tracks. Build leaves the gathered keys untouched, so one
 * draft can give the clip itself and mirrored ones too.
 */
using System.Numerics;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Animation;

/// <summary>A clip while its lines are read.</summary>
internal sealed class ClipDraft(string name, float length, int line)
{
    /// <summary>
    /// Indexed by channel and zero where no lag was set; the size fits only while LeftFoot is the
    /// last channel.
    /// </summary>
    private readonly float[] _lags = new float[(int)Channel.LeftFoot + 1];

    public Vector2 Travel;

    public string Name { get; } = name;

    public float Length { get; } = length;

    public int Line { get; } = line;

    public bool IsLooping { get; set; }

    public bool IsHalf { get; set; }

    public string? Partner { get; set; }

    public float PartnerDistance { get; set; }

    public Eyes Eyes { get; set; }

    public Mouth Mouth { get; set; }

    public List<ClipMark> Marks { get; } = [];

    public List<ClipKey> Keys { get; } = [];

    public void SetLag(ReadOnlySpan<Channel> channels, float seconds)
    {
        foreach (Channel channel in channels)
        {
            _lags[(int)channel] = seconds;
        }
    }

    public MotionClip Build(string name, bool isMirrored, string? kept)
    {
        var keys = new List<ChannelKey>[_lags.Length];
        for (int i = 0; i < keys.Length; i++)
        {
            keys[i] = [];
        }

        Vector2 travel = isMirrored ? Travel with { X = -Travel.X } : Travel;
        foreach (ClipKey said in Keys)
        {
            (Channel channel, ChannelKey key) = said.Finish(isMirrored, kept, false);
            keys[(int)channel].Add(key);
            // A half clip gets its keys a second time with the sides exchanged, half a length
            // later: at a length of 1.2 seconds, a key at .3 comes again at .9, and floor places
            // move on by half the travel.
            if (IsHalf)
            {
                (channel, key) = said.Finish(isMirrored, kept, true);
                key.Time += Length / 2f;
                keys[(int)channel].Add(Shift(key, channel, travel * 0.5f));
            }
        }

        Track[] tracks = MotionClip.NewTracks();
        for (int i = 0; i < keys.Length; i++)
        {
            keys[i].Sort((a, b) => a.Time.CompareTo(b.Time));
            // Runs backwards, so that a removal doesn't move keys that are still to be compared.
            for (int at = keys[i].Count - 1; at > 0; at--)
            {
                // The end of a half says again what its mirror image begins with.
                if (keys[i][at].Time - keys[i][at - 1].Time < 1e-5f)
                {
                    keys[i].RemoveAt(at);
                }
            }

            if (IsLooping && keys[i].Count > 0)
            {
                GoRound(keys[i], (Channel)i, travel);
            }

            tracks[i] = new Track([.. keys[i]], _lags[i]);
        }

        return new MotionClip(name, Length, IsLooping, travel, [.. Marks.OrderBy(mark => mark.Time)], tracks)
        {
            Partner = Partner,
            PartnerDistance = PartnerDistance,
            Eyes = Eyes,
            Mouth = Mouth,
        };
    }

    /// <summary>Puts the last two keys before the first one and the first two behind the last one.</summary>
    private void GoRound(List<ChannelKey> keys, Channel channel, Vector2 travel)
    {
        // A key at the very end says again what the first one says.
        if (keys.Count > 1 && keys[^1].Time - keys[0].Time >= Length - 1e-4f)
        {
            keys.RemoveAt(keys.Count - 1);
        }

        // With a length of 1 and keys at 0 and .5, the list becomes -1, -.5, 0, .5, 1, 1.5. A
        // single key works too, because the rounded-down division counts several passes. Both
        // arrays must be made before the list grows, since Around reads it by place.
        int count = keys.Count;
        ChannelKey Around(int place)
        {
            int passes = (int)MathF.Floor(place / (float)count);
            ChannelKey key = keys[place - passes * count];
            key.Time += Length * passes;
            return Shift(key, channel, travel * passes);
        }

        ChannelKey[] before = [Around(-2), Around(-1)];
        ChannelKey[] after = [Around(count), Around(count + 1)];
        keys.InsertRange(0, before);
        keys.AddRange(after);
    }

    private static ChannelKey Shift(ChannelKey key, Channel channel, Vector2 way)
    {
        // Hands and feet are the channels from RightHand on. Only their floor places need the way
        // added, as the others are measured from a body.
        if (channel >= Channel.RightHand && key.Space == KeySpace.Floor)
        {
            key.Place += new Vector4(way.X, 0f, way.Y, 0f);
        }

        return key;
    }
}
