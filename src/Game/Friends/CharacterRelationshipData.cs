using Corvane.Engine.Content;
using Corvane.Game.Things;

namespace Corvane.Game.Friends;

/// <summary>What somebody of the town is like as a friend: where he starts, what he likes, how far it can go.</summary>
public sealed class CharacterRelationshipData : Asset
{
    public string characterId = "";
    public string characterName = "";

    /// <summary>The person whose picture stands for him.</summary>
    public string characterSprite = "";

    public int startingRelationshipLevel;
    public bool startsAsDateable;
    public bool startsAsPartner;

    /// <summary>False for those who can become a best friend, and no more.</summary>
    public bool canBeDated = true;

    /// <summary>For those who put a hand on their heart where others hug.</summary>
    public bool keepsDistance;

    public List<ItemSO> favoriteGifts = [];
    public List<ItemSO> dislikedGifts = [];
    public string personalityDescription = "";

    public int datingThreshold = 50;
    public int partnerThreshold = 75;
    public int loverThreshold = 90;
    public int bestFriendThreshold = 50;
}
