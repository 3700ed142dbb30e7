using System.Numerics;

namespace Corvane.Game.Town;

/// <summary>
/// Everything in a room that is a place and no furniture, written by the content build. Positions are those of the world:
/// every room lies far from the town and from all others.
/// </summary>
public sealed class RoomPlaces
{
    /// <summary>Its file in the room's own folder; a room's folder is named after its scene.</summary>
    public const string File = "places.json", Folder = "rooms";

    public string scene = "", title = "";

    /// <summary>The south-western corner of the floor, and the size inside the walls.</summary>
    public Vector3 corner, size;
    public List<Spot> spawns = [];
    public List<Exit> exits = [];
    public List<Use> uses = [];

    /// <summary>Who is found here.</summary>
    public List<Spot> people = [];

    /// <summary>Who spends certain hours here, and doing what.</summary>
    public List<Resident> residents = [];

    /// <summary>Effects that belong to the room: what rises from a fire.</summary>
    public List<Spot> airs = [];

    /// <summary>Where boxers begin.</summary>
    public List<Spot> corners = [];

    /// <summary>Ground that is kept free for a fight.</summary>
    public List<Circle> free = [];
    public List<Queue> queues = [];

    public sealed class Spot
    {
        public string name = "";
        public Vector3 position;
        public float yaw;
    }

    public sealed class Resident
    {
        /// <summary>Whose model it is, and the clip he plays.</summary>
        public string who = "", does = "";

        /// <summary>What he has in his hand.</summary>
        public string holds = "";
        public Vector3 position;
        public float yaw;

        /// <summary>Hours of the day; both 0 for always.</summary>
        public int comes, goes;

        /// <summary>What he sells here, and where his customers stand; nothing for whoever sells nothing.</summary>
        public string trade = "";
        public Vector3 counter;
    }

    public sealed class Exit
    {
        /// <summary>The scene behind the door.</summary>
        public string to = "";
        /// <summary>The door's foot in the wall.</summary>
        public Vector3 position;

        /// <summary>The direction in which one leaves.</summary>
        public float yaw;
        public float width;
    }

    /// <summary>Something to do with the interact key.</summary>
    public sealed class Use
    {
        public string what = "";
        public Vector3 position;
        public float yaw;

        /// <summary>Where the body goes, for whoever sits or lies down.</summary>
        public Vector3 seat;
        public bool sits;

        /// <summary>On which side the head is of whoever lies there.</summary>
        public float head;
    }

    public sealed class Circle
    {
        public string what = "";
        public Vector3 middle;
        public float radius;

        /// <summary>West to east and south to north, where a whole floor is kept free around it.</summary>
        public float width, depth;
    }

    /// <summary>Where customers stop, come from and leave to.</summary>
    public sealed class Queue
    {
        public Vector3 position, from, away;
    }
}
