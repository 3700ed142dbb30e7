namespace Corvane.Game.Quests.Washing;

/// <summary>Somebody who comes by while the player works, and has something to say about it.</summary>
public sealed class WorkVisit
{
    public string talk = "";

    /// <summary>He comes when so much is done.</summary>
    public float after = 0.5f;

    /// <summary>How much he does himself, unless the player has answered what sets the flag: then these fight him on the wet ground.</summary>
    public float helps;
    public string flag = "";
    public string opponents = "";
}
