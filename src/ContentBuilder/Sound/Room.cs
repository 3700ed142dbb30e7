using Corvane.Engine.Sound;

namespace Corvane.ContentBuilder.Sound;

/// <summary>A room around a recording.</summary>
internal sealed class Room(float decay, float size, float damp)
{
    private readonly Reverb _reverb = new(decay, size, damp);

    /// <summary>What the room answers to a sound, with so many seconds after its end.</summary>
    public Wave Answer(Wave dry, float tail)
    {
        int frames = dry.Length + (int)(tail * Wave.Rate);
        Wave wet = Wave.OfLength(frames);
        for (int n = 0; n < frames; n++)
        {
            (wet.Left[n], wet.Right[n]) = n < dry.Length ? _reverb.Answer(dry.Left[n], dry.Right[n]) : _reverb.Answer(0f, 0f);
        }

        return wet;
    }
}
