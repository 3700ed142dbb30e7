namespace Corvane.Game.Save.Records;

public sealed class SaveModule_GameState
{
    public SerializableDictionaryBool gameFlagsSerialized = new();
    public SerializableDictionaryInt gameIntValuesSerialized = new();
    public SerializableDictionaryFloat gameFloatValuesSerialized = new();
    public SerializableDictionaryString gameStringValuesSerialized = new();

    /// <summary>The questions of the school exam that were asked already.</summary>
    public List<string> examsAsked = [];

    /// <summary>The talk in whose middle the game ended, if it did.</summary>
    public TalkBookmark bookmark = new();
}
