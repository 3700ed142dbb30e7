/*
 * Fixes the list of pairs to float, for SaveData's gameFloatValues.
 */
namespace Corvane.Game.Save.Records;

public sealed class SerializableDictionaryFloat : SerializableDictionary<float>
{
    public SerializableDictionaryFloat() { }

    public SerializableDictionaryFloat(Dictionary<string, float>? map) : base(map) { }
}
