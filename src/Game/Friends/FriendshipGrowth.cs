using Corvane.Engine.Content;

namespace Corvane.Game.Friends;

/// <summary>
/// What makes two people closer and what parts them, in points of a hundred. The numbers are in <c>content/friends/growth.json</c>;
/// only an answer in a talk says itself how much it is liked.
/// </summary>
public sealed class FriendshipGrowth : Asset
{
    public const string SharedKey = "friends/growth";

    public int favoriteGift;

    /// <summary>Before so many days have passed, his favourite is a present like others.</summary>
    public int daysBetweenFavorites;
    public int otherGift;
    public int dislikedGift;

    /// <summary>Added for each time that somebody has got the same thing running.</summary>
    public int sameGiftAgain;

    /// <summary>For an hour of talk, when no answer in it was worth anything by itself.</summary>
    public int smallTalk;

    public int sparring;
    public int date;
    public int refusedConfession;

    public int coolReply;
    public int warmReply;

    /// <summary>For an invitation that nobody answered.</summary>
    public int forgottenInvitation;

    /// <summary>How much one point of charm adds to everything that makes friends.</summary>
    public float charmRelationshipBonusPerPoint;
}
