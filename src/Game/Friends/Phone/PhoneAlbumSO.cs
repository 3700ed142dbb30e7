using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Friends.Phone;

/// <summary>What the player has photographed with whoever was his girlfriend.</summary>
public sealed class PhoneAlbumSO : Asset
{
    public List<Album> albums = [];

    public sealed class Album
    {
        public string characterId = "";
        public List<Photo> photos = [];
    }

    /// <summary>Two people before a piece of the town. How they stand are names from interface/stills.txt without the person.</summary>
    public sealed class Photo
    {
        [TextKey("UI")] public string caption = "";
        public string she = "smiling";
        public string he = "beside";

        /// <summary>The sky above and at the horizon, and which street is below it.</summary>
        public Color sky = Color.Parse("43233F");
        public Color horizon = Color.Parse("D8674A");
        public int street = 1;
    }
}
