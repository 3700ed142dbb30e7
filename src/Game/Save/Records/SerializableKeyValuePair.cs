/*
 * Holds one entry of a SerializableDictionary, which may repeat a key.
 */
namespace Corvane.Game.Save.Records;

public sealed class SerializableKeyValuePair<T>
{
    public string key = "";
    public T value = default!;
}
