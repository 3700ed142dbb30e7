namespace Corvane.Game.Save.Records;

public sealed class SaveModule_Quests
{
    public int currentQuestID;
    public List<int> completedQuestsInt = [];
    public List<SerializableQuestData> activeQuests = [];
    public List<SerializableQuestData> completedQuestsList = [];
    public List<QuestProgressData> modularActiveQuests = [];
    public List<QuestProgressData> modularCompletedQuests = [];
    public List<ActiveQuestSaveData> activeQuestsProgress = [];
    public List<string> completedQuestIds = [];
    public List<ActiveQuestSaveData> failedQuestsProgress = [];
    public List<string> completedTutorials = [];

    public List<BeatenOpponent> beatenOpponents = [];

    /// <summary>Quests that are done, but whose last scene hasn't been seen to its end.</summary>
    public List<string> endingsToCome = [];

    /// <summary>Side quests that the player has been offered, and the last day that brought one.</summary>
    public List<string> offeredQuestIds = [];
    public int lastOfferDay;

    /// <summary>The quest that the player has chosen to follow; empty while the game chooses.</summary>
    public string followedQuestId = "";

    /// <summary>What the player has in his hands, and for which quest.</summary>
    public string heldThing = "";
    public string heldThingQuestId = "";

    /// <summary>How full it still is what the player carries, from 0 to 1.</summary>
    public float leftInHands = 1f;
}
