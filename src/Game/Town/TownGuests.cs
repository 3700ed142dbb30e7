using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Game.Town;

/// <summary>Who stands where in the streets, beside those who walk.</summary>
public sealed class TownGuests : Asset
{
    public List<Guest> guests = [];

    public sealed class Guest
    {
        /// <summary>The arrival point near which he stands: whoever moves that moves him.</summary>
        public string near = "";
        public Template? template;

        /// <summary>As one sees it who arrives there.</summary>
        public Vector3 at;
        public float yaw;
    }
}
