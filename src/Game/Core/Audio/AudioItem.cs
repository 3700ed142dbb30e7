using Corvane.Engine.Content;
using Corvane.Engine.Sound;

namespace Corvane.Game.Core.Audio;

/// <summary>One named sound with its recordings.</summary>
public sealed class AudioItem
{
    public string name = "";

    /// <summary>Multiplied with the player's setting.</summary>
    public float volume = 1f;

    /// <summary>Positioned sounds of this name closer together than this, in game seconds, are dropped.</summary>
    public float MinTimeBetweenCall;

    /// <summary>
    /// How far its pitch goes up or down at random, so far that two in a row never sound alike. Bells and tunes keep theirs, and so does
    /// what has only one recording.
    /// </summary>
    public float pitchVariation = 0.08f;

    /// <summary>Metres from which on it isn't heard any more, where it has a place.</summary>
    public float reach = 10f;

    /// <summary>Positioned and exclusive sounds go on until they are stopped.</summary>
    public bool loop;

    /// <summary>One is picked at random; music uses the first.</summary>
    public SoundClip[] clip = [];

    /// <summary>The pitch at which it was last played.</summary>
    [NotAuthored] public float lastPitch = 1f;

    /// <summary>When it was last played at a place, by anybody.</summary>
    [NotAuthored] public double lastTimePlayed = double.NegativeInfinity;
}
