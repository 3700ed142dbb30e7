using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Town;

/// <summary>
/// Everything in the town that is a place and no mesh: doors, crowds, gang grounds, traffic. The content build writes
/// it from the town's plan. Yaws are degrees clockwise from north; every height is the ground one stands on.
/// </summary>
public sealed class TownPlaces
{
    /// <summary>Its file below the built content.</summary>
    public const string File = "town/world/places.json";

    /// <summary>The height of the canal and of the sea.</summary>
    public const float WaterLevel = -0.4f;

    public List<Chunk> chunks = [];
    public List<Street> streets = [];
    public List<Door> doors = [];
    public List<Spawn> spawns = [];
    public List<Link> links = [];
    public List<Ground> gangs = [];
    public List<Arena> arenas = [];
    public List<Zone> zones = [];
    public List<Named> questPlaces = [];
    public List<Walk> walks = [];
    public List<Rest> rests = [];
    public List<Seat> seats = [];
    public List<Lamp> lamps = [];
    public List<Breath> breaths = [];
    public List<Lane> lanes = [];
    public List<Lane> laps = [];
    public List<Lane> chases = [];

    /// <summary>A part of the town that loads as one piece, from its south-western to its north-eastern corner.</summary>
    public sealed class Chunk
    {
        public string name = "", area = "", gang = "", title = "";
        public Vector3 min, max;

        /// <summary>A scene of its own that lies at its true place beside the town.</summary>
        public bool apart;
    }

    public sealed class Street
    {
        public string name = "", title = "";
        public float width;
        public bool drive, closed;
        public Vector3[] points = [];
    }

    public sealed class Door
    {
        public string scene = "", title = "", chunk = "";
        public Vector3 place, arrival;

        /// <summary>The direction one looks in when coming out.</summary>
        public float yaw;

        /// <summary>Names of the arrival points behind the door and before it.</summary>
        public string inside = "", outside = "";

        /// <summary>Opening hours; both 0 where it is always open.</summary>
        public int opens, closes;

        /// <summary>The quest that opens it for good; nothing for whatever was never shut.</summary>
        public string quest = "";
    }

    /// <summary>An arrival point, before a door or anywhere else.</summary>
    public sealed class Spawn
    {
        public string name = "", chunk = "";
        public Vector3 position;
        public float yaw;
    }

    public sealed class Link
    {
        public string from = "", to = "", way = "";
    }

    /// <summary>Where a gang is to be found.</summary>
    public sealed class Ground
    {
        public string gang = "", title = "", chunk = "";

        /// <summary>What its corner goes by; empty where none was built.</summary>
        public string id = "";

        /// <summary>hq, hangout or turf.</summary>
        public string kind = "";
        public Vector3 position;
        public float radius;
        public string[] when = [];
    }

    public sealed class Arena
    {
        public string name = "", title = "", chunk = "";
        public Vector3 middle;

        /// <summary>West to east and south to north.</summary>
        public float width, depth;

        /// <summary>What stands along the rim and breaks.</summary>
        public Thing[] things = [];
    }

    public sealed class Thing
    {
        public string kind = "";
        public Vector3 position;
        public float yaw;
    }

    /// <summary>Where something may happen to the player.</summary>
    public sealed class Zone
    {
        /// <summary>What is said about it afterwards goes by this; empty for places without a story.</summary>
        public string name = "", chunk = "";

        /// <summary>What happens here: ambush, rescue, find. None for all of them.</summary>
        public string[] kinds = [];
        public Vector3 position;
        public float radius;
        public bool isPublic;
    }

    public sealed class Named
    {
        public string name = "", title = "", chunk = "";
        public Vector3 position;
    }

    /// <summary>A way that people walk up and down.</summary>
    public sealed class Walk
    {
        public string chunk = "";
        public Vector3[] points = [];
    }

    /// <summary>A bench: where the feet of whoever sits on it stand, and where he looks.</summary>
    public sealed class Seat
    {
        public string chunk = "";
        public Vector3 position;
        public float yaw;
    }

    public sealed class Rest
    {
        /// <summary>sit, stool, chat, shopfront, sell, buy or pose.</summary>
        public string kind = "", chunk = "";
        public Vector3 position;
        public float yaw;

        /// <summary>What somebody does here, by its name in crowd.json; nothing leaves it to chance.</summary>
        public string clip = "";

        /// <summary>Of who sells: his trade, the name of his shop, and where his customers stand.</summary>
        public string trade = "", title = "";
        public Vector3 counter;

        /// <summary>A shutter comes down before it late in the evening.</summary>
        public bool closesAtNight;
    }

    public sealed class Lamp
    {
        public string chunk = "";
        public Vector3 position, color;
        public float reach;
    }

    /// <summary>An effect that belongs to a place: what falls from a tree, what rises from a grill.</summary>
    public sealed class Breath
    {
        public string effect = "";
        public Vector3 position;

        /// <summary>The hours in which it is seen; from may lie after until.</summary>
        public float from, until = 24f;
    }

    /// <summary>A line for wheels or for running feet.</summary>
    public sealed class Lane
    {
        public string name = "", title = "";
        public bool closed;
        public Vector3[] points = [];

        /// <summary>Where one is after so many metres, and which way it goes on there.</summary>
        public (Vector3 Place, Vector3 Along) At(float far)
        {
            int i = 1;
            for (; i < points.Length - 1 && far > Vector3.Distance(points[i - 1], points[i]); i++)
            {
                far -= Vector3.Distance(points[i - 1], points[i]);
            }

            Vector3 along = Maths.Normalize(points[i] - points[i - 1]);
            return (points[i - 1] + along * far, along);
        }
    }
}
