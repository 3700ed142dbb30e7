/*
 * Fixes the list of pairs to int, for gameIntValues and allyLevels.
 */
namespace Corvane.Game.Save.Records;

public sealed class SerializableDictionaryInt : SerializableDictionary<int>
{
    public SerializableDictionaryInt() { }

    public SerializableDictionaryInt(Dictionary<string, int>? map) : base(map) { }
}
