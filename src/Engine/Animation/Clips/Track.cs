using System.Runtime.CompilerServices;

namespace Corvane.Engine.Animation;

/// <summary>All keys of one channel, in order. The keys of a loop stand once more before and after it.</summary>
internal sealed class Track(ChannelKey[] keys, float lag)
{
    public ChannelKey[] Keys { get; } = keys;

    /// <summary>This part of the body plays so many seconds later than the hips.</summary>
    public float Lag { get; } = lag;

    public bool IsEmpty => Keys.Length == 0;

    /// <summary>The number of the last key that lies at or before a time.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public int Find(float time)
    {
        ChannelKey[] keys = Keys;
        int at = 0;
        while (at + 1 < keys.Length && keys[at + 1].Time <= time)
        {
            at++;
        }

        return at;
    }

    /// <summary>The four keys around a time; at the ends the outermost one counts twice.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public void Around(float time, out int k0, out int k1, out int k2, out int k3)
    {
        k1 = Find(time);
        k2 = Math.Min(k1 + 1, Keys.Length - 1);
        k0 = Math.Max(k1 - 1, 0);
        k3 = Math.Min(k2 + 1, Keys.Length - 1);
    }
}
