/*
 * Holds one key with its value; the key starts out empty.
 */
namespace Corvane.Game.Save;

public sealed class SerializableKeyValuePair<T>
{
    public string key = "";
    public T value = default!;
}
