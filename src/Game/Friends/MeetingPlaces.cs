using Corvane.Engine.Content;

namespace Corvane.Game.Friends;

/// <summary>Where and when friends do together what they talk about. The list is in <c>content/friends/meetings.json</c>.</summary>
public sealed class MeetingPlaces : Asset
{
    public const string SharedKey = "friends/meetings";

    public List<Place> places = [];

    public sealed class Place
    {
        /// <summary>The talk that is had there.</summary>
        [MustBeSet] public string talk = "";

        /// <summary>Who asks the player to come, where the talk is no step of his own story.</summary>
        public string friend = "";

        /// <summary>Where he waits, and in which part of the day.</summary>
        public NPCScheduleEntry where = new();
    }
}
