using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Game.Town;

/// <summary>Who stands where in the streets, beside those who walk.</summary>
public sealed class TownGuests : Asset
{
    public List<Guest> guests = [];

    public sealed class Guest
    {
        /// <summary>The part of the town.</summary>
        public string scene = "";
        public Template? template;
        public Vector3 at;
        public float yaw;
    }
}
