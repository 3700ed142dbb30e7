/*
 * Holds whole numbers by key, copied into pairs by the base constructor.
 */
namespace Corvane.Game.Save;

public sealed class SerializableDictionaryInt : SerializableDictionary<int>
{
    public SerializableDictionaryInt() { }

    public SerializableDictionaryInt(Dictionary<string, int>? map) : base(map) { }
}
