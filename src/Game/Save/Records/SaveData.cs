using System.Reflection;
using System.Text.Json;
using Corvane.Engine.Storage;

namespace Corvane.Game.Save.Records;

/// <summary>
/// Everything that one slot remembers. Every field here is one entry of the slot's file.
/// <b>A new saved value is a plain field</b>: one line in the module it belongs to, or a new module for a new subsystem, read and
/// written through <see cref="SaveSystemManager.GetSaveData()"/>. Never a value under a key or a text in a format of its own: only
/// flags that content names (what was said, given and seen) live by their names. Names of fields are the files' format; a value that
/// a file lacks is as in a new game.
/// </summary>
public sealed class SaveData
{
    public const int CURRENT_SAVE_VERSION = 3;
    public const int MAX_PLAYER_LEVEL = 99;
    public const int MAX_PLAYER_DIAMONDS = 1_000_000;

    /// <summary>How the time of a save is written: its text order is its time order.</summary>
    public const string TimestampFormat = "yyyy-MM-dd'T'HH:mm:ss'Z'";

    public static readonly IReadOnlyList<FieldInfo> Entries = typeof(SaveData).GetFields(BindingFlags.Public | BindingFlags.Instance);

    public SaveModule_Profile Profile = new();
    public SaveModule_Quests Quests = new();
    public SaveModule_Inventory Inventory = new();
    public SaveModule_GameState GameState = new();
    public SaveModule_Settings Settings = new();
    public SaveModule_Daily Daily = new();
    public SaveModule_Friends Friends = new();
    public SaveModule_Vehicles Vehicles = new();
    public SaveModule_Gangs Gangs = new();
    public int saveFormatVersion = CURRENT_SAVE_VERSION;

    // What the game reads and writes; the twins in the modules, whose names end in Serialized, are what goes into files.
    public Dictionary<string, bool> gameFlags { get; private set; } = [];

    public Dictionary<string, int> gameIntValues { get; private set; } = [];

    public Dictionary<string, float> gameFloatValues { get; private set; } = [];

    public Dictionary<string, string> gameStringValues { get; private set; } = [];

    public Dictionary<string, int> allyLevels { get; private set; } = [];

    public Dictionary<string, string> equippedItems { get; private set; } = [];

    public static bool IsDiamondBalanceAboveLimit(long balance) => balance > MAX_PLAYER_DIAMONDS;

    /// <summary>Reads a record from before there were modules: all values lie side by side, and each module finds its own.</summary>
    public static SaveData FromWhole(string json, Serializer serializer)
    {
        var record = new SaveData
        {
            Profile = Find<SaveModule_Profile>(),
            Quests = Find<SaveModule_Quests>(),
            Inventory = Find<SaveModule_Inventory>(),
            GameState = Find<SaveModule_GameState>(),
            Settings = Find<SaveModule_Settings>(),
            Daily = Find<SaveModule_Daily>(),
            Friends = Find<SaveModule_Friends>(),
            Vehicles = Find<SaveModule_Vehicles>(),
            Gangs = Find<SaveModule_Gangs>(),
            saveFormatVersion = Find<SaveData>().saveFormatVersion,
        };
        record.RestoreFromSerialization();
        return record;

        T Find<T>() => serializer.FromText<T>(json) ?? throw new JsonException("The record is empty.");
    }

    public void PrepareForSerialization()
    {
        GameState.gameFlagsSerialized = new SerializableDictionaryBool(gameFlags);
        GameState.gameIntValuesSerialized = new SerializableDictionaryInt(gameIntValues);
        GameState.gameFloatValuesSerialized = new SerializableDictionaryFloat(gameFloatValues);
        GameState.gameStringValuesSerialized = new SerializableDictionaryString(gameStringValues);
        Inventory.allyLevelsSerialized = new SerializableDictionaryInt(allyLevels);
        Inventory.equippedItemsSerialized = new SerializableDictionaryString(equippedItems);
    }

    public void RestoreFromSerialization()
    {
        gameFlags = GameState.gameFlagsSerialized.ToDictionary();
        gameIntValues = GameState.gameIntValuesSerialized.ToDictionary();
        gameFloatValues = GameState.gameFloatValuesSerialized.ToDictionary();
        gameStringValues = GameState.gameStringValuesSerialized.ToDictionary();
        allyLevels = Inventory.allyLevelsSerialized.ToDictionary();
        equippedItems = Inventory.equippedItemsSerialized.ToDictionary();
    }
}
