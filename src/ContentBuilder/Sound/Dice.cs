namespace Corvane.ContentBuilder.Sound;

/// <summary>Random numbers that are the same for the same name, so that a sound comes out the same bit for bit.</summary>
internal sealed class Dice
{
    private ulong _state;

    public Dice(string name)
    {
        _state = 14695981039346656037;
        foreach (char letter in name)
        {
            _state = (_state ^ letter) * 1099511628211;
        }

        _state |= 1;
        Next();
        Next();
    }

    /// <summary>0 to 1, without 1.</summary>
    public float Next()
    {
        _state ^= _state >> 12;
        _state ^= _state << 25;
        _state ^= _state >> 27;
        return ((_state * 2685821657736338717) >> 40) * (1f / (1 << 24));
    }

    /// <summary>-1 to 1.</summary>
    public float Swing() => Next() * 2f - 1f;

    /// <summary>A factor around 1.</summary>
    public float Around(float share) => 1f + Swing() * share;
}
