namespace Corvane.Game.Save.Records;

/// <summary>A map as saved files hold it: a list of pairs, of which the later one wins.</summary>
public abstract class SerializableDictionary<T>
{
    public List<SerializableKeyValuePair<T>> items = [];

    protected SerializableDictionary() { }

    protected SerializableDictionary(Dictionary<string, T>? map)
    {
        foreach ((string key, T value) in map ?? [])
        {
            items.Add(new SerializableKeyValuePair<T> { key = key, value = value });
        }
    }

    public Dictionary<string, T> ToDictionary()
    {
        var map = new Dictionary<string, T>();
        foreach (SerializableKeyValuePair<T> pair in items)
        {
            map[pair.key] = pair.value;
        }

        return map;
    }
}
