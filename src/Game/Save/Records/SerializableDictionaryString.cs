/*
 * Fixes the list of pairs to string, for gameStringValues and equippedItems.
 */
namespace Corvane.Game.Save.Records;

public sealed class SerializableDictionaryString : SerializableDictionary<string>
{
    public SerializableDictionaryString() { }

    public SerializableDictionaryString(Dictionary<string, string>? map) : base(map) { }
}
