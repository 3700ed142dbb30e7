/*
 * Turns maps into lists of key and value pairs and back again, for saved files. The constructor of
 * the base class copies a map into the list, and ToDictionary builds a map from it. The sealed
 * classes fix the value type and pass their map on to the base.
 */
namespace Corvane.Game.Save;

public sealed class SerializableKeyValuePair<T>
{
    public string key = "";
    public T value = default!;
}

/// <summary>A map as saved files hold it: a list of pairs, of which the later one wins.</summary>
public abstract class SerializableDictionary<T>
{
    public List<SerializableKeyValuePair<T>>? items = [];

    protected SerializableDictionary() { }

    protected SerializableDictionary(Dictionary<string, T>? map)
    {
        // A null map leaves the list empty. The field's initializer has run before this body, so
        // the list is there to add to.
        foreach ((string key, T value) in map ?? [])
        {
            items!.Add(new SerializableKeyValuePair<T> { key = key, value = value });
        }
    }

    public Dictionary<string, T> ToDictionary()
    {
        var map = new Dictionary<string, T>();
        foreach (SerializableKeyValuePair<T> pair in items ?? [])
        {
            // Assigning instead of adding lets a repeated key pass: from a=1 and then a=2 comes
            // a=2, where Add would throw.
            map[pair.key] = pair.value;
        }

        return map;
    }
}

public sealed class SerializableDictionaryBool : SerializableDictionary<bool>
{
    public SerializableDictionaryBool() { }

    public SerializableDictionaryBool(Dictionary<string, bool>? map) : base(map) { }
}

public sealed class SerializableDictionaryInt : SerializableDictionary<int>
{
    public SerializableDictionaryInt() { }

    public SerializableDictionaryInt(Dictionary<string, int>? map) : base(map) { }
}

public sealed class SerializableDictionaryFloat : SerializableDictionary<float>
{
    public SerializableDictionaryFloat() { }

    public SerializableDictionaryFloat(Dictionary<string, float>? map) : base(map) { }
}

public sealed class SerializableDictionaryString : SerializableDictionary<string>
{
    public SerializableDictionaryString() { }

    public SerializableDictionaryString(Dictionary<string, string>? map) : base(map) { }
}
