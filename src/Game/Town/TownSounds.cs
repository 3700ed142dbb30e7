using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Engine.Sound;

namespace Corvane.Game.Town;

/// <summary>What can be heard where in the town: water along its shore, a market, a ship's horn.</summary>
public sealed class TownSounds : Asset
{
    public List<Place> places = [];

    /// <summary>Nobody changes it while playing, and reading it again would hold up the start of a new game.</summary>
    protected override bool KeepsChanges => true;

    public sealed class Place
    {
        /// <summary>Recordings of the same thing, one of which plays at a time.</summary>
        public SoundClip?[] clip = [];

        /// <summary>The line along which it sounds: it comes from wherever that is nearest. Without one it is everywhere.</summary>
        public Vector3[] along = [];

        public float volume = 1f;

        /// <summary>Metres within which it is heard in full, and from which on not at all.</summary>
        public float fullTo = 8f, until = 60f;

        /// <summary>Hours of the day; both 0 for always.</summary>
        public float opens, closes;

        /// <summary>Rooms in which it is heard; without any it belongs to the street.</summary>
        public List<string> scenes = [];

        /// <summary>Whether it takes the place of the music that belongs to the whole part of the town.</summary>
        public bool isMusic;

        /// <summary>Heard only while it rains.</summary>
        public bool isRain;

        /// <summary>The least and the greatest number of seconds before it comes again; 0 for what never ends.</summary>
        public Vector2 pause;

        public bool IsLoop => pause == Vector2.Zero;

        /// <summary>The point of its line that is nearest to a listener.</summary>
        public Vector3 NearestTo(Vector3 listener)
        {
            Vector3 nearest = along.Length > 0 ? along[0] : listener;
            for (int i = 1; i < along.Length; i++)
            {
                Vector3 way = along[i] - along[i - 1];
                float share = Vector3.Dot(listener - along[i - 1], way) / MathF.Max(1e-6f, way.LengthSquared());
                Vector3 point = along[i - 1] + way * Math.Clamp(share, 0f, 1f);
                nearest = Vector3.DistanceSquared(point, listener) < Vector3.DistanceSquared(nearest, listener) ? point : nearest;
            }

            return nearest;
        }
    }
}
