using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Engine.Sound;

namespace Corvane.Game.Town;

/// <summary>What is heard where: the sea along the shore, voices on the market, a ship in the harbour.</summary>
public sealed class TownSounds : Asset
{
    public List<Place> places = [];

    public sealed class Place
    {
        /// <summary>One of them at a time, by chance.</summary>
        public SoundClip[] clips = [];

        /// <summary>A point, or a line along which it sounds everywhere.</summary>
        [MustBeSet] public Vector3[] line = [];

        /// <summary>From so many metres on it is not heard at all.</summary>
        public float reach = 40f;
        public float volume = 1f;

        /// <summary>The hours of the day between which it is heard; the same hour twice means always.</summary>
        public float from, to;

        /// <summary>Seconds from one call to the next, more or less; 0 for a sound that goes on and on.</summary>
        public float every;
    }
}
