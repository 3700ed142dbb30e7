using System.Globalization;
using Corvane.Game.Things;

namespace Corvane.Game.Friends;

/// <summary>How well the player and one person know each other.</summary>
public sealed class RelationshipData
{
    /// <summary>Nobody can know anybody better.</summary>
    public const int Full = 100;

    private const int KnownFrom = 20, FriendFrom = 40;

    public RelationshipData(string id, string name)
    {
        characterId = id;
        characterName = name;
        UpdateStage();
    }

    public string characterId;
    public string characterName;

    /// <summary>0 to 100.</summary>
    public int relationshipLevel;
    public string lastInteraction = DateTime.MinValue.ToString(CultureInfo.InvariantCulture);
    public List<ItemSO> receivedGifts = [];
    public string lastGiftItemId = "";
    public int sameGiftStreak;

    /// <summary>When the thing that he likes best was last a joy; 0 for never.</summary>
    public int favoriteGiftDay;
    public bool isDateable = true;
    public bool isPartner;
    public bool isCurrentGirlfriend;
    public bool hasBeenGirlfriend;

    /// <summary>She was replaced and doesn't know it yet.</summary>
    public bool pendingCheatDiscovery;
    public RelationshipStage currentStage;
    public bool canBeDated = true;
    public int datingThreshold = 50;
    public int partnerThreshold = 75;
    public int loverThreshold = 90;
    public int bestFriendThreshold = 50;

    public string GetStageAsString() => isCurrentGirlfriend ? "Girlfriend" : currentStage.ToString();

    /// <summary>Works out what the two are to each other from how well they know each other.</summary>
    public void UpdateStage()
    {
        bool wasPartner = isPartner;
        if (canBeDated && relationshipLevel >= datingThreshold)
        {
            currentStage = relationshipLevel >= loverThreshold ? RelationshipStage.Lover
                : relationshipLevel >= partnerThreshold ? RelationshipStage.Partner : RelationshipStage.Dating;
            isPartner = currentStage != RelationshipStage.Dating;
            isDateable = !wasPartner;
            return;
        }

        currentStage = !canBeDated && relationshipLevel >= bestFriendThreshold ? RelationshipStage.BestFriend
            : relationshipLevel >= FriendFrom ? RelationshipStage.Friend
            : relationshipLevel >= KnownFrom ? RelationshipStage.Acquaintance : RelationshipStage.Stranger;
        isDateable = isPartner = false;
    }

    /// <summary>Changes the level, up to the highest there is, and says by how much it really changed.</summary>
    public int Change(int amount, DateTime now, int most = Full)
    {
        int before = relationshipLevel;
        relationshipLevel = (int)Math.Clamp((long)before + amount, 0, Math.Max(before, most));
        lastInteraction = now.ToString(CultureInfo.InvariantCulture);
        UpdateStage();
        return relationshipLevel - before;
    }
}

/// <summary>What two people are to each other.</summary>
public enum RelationshipStage
{
    Stranger = 0,
    Acquaintance = 1,
    Friend = 2,
    Dating = 3,
    Partner = 4,
    Lover = 5,
    BestFriend = 6,
}
