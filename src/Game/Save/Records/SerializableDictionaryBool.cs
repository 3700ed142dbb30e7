/*
 * Fixes the list of pairs to bool, for SaveData's gameFlags.
 */
namespace Corvane.Game.Save.Records;

public sealed class SerializableDictionaryBool : SerializableDictionary<bool>
{
    public SerializableDictionaryBool() { }

    public SerializableDictionaryBool(Dictionary<string, bool>? map) : base(map) { }
}
