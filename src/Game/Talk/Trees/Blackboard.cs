namespace Corvane.Game.Talk.Trees;

/// <summary>What a running talk remembers, by name. A variable keeps the type of its first value.</summary>
public sealed class Blackboard
{
    private readonly Dictionary<string, object?> _values = [];

    public IReadOnlyDictionary<string, object?> Values => _values;

    public void Set<T>(string name, T value)
    {
        if (_values.TryGetValue(name, out object? known) && known is not null and not T)
        {
            throw new ArgumentException($"'{name}' holds a {known.GetType().Name}, no {typeof(T).Name}.");
        }

        _values[name] = value;
    }

    public T? Get<T>(string name, T? fallback = default) => _values.TryGetValue(name, out object? value) && value is T fitting ? fitting : fallback;

    public bool TryGet(string name, Type type, out object? value) =>
        _values.TryGetValue(name, out value) && (value == null ? !type.IsValueType : type.IsInstanceOfType(value));

    /// <summary>Puts values in the place of [names]; an unknown one loses only its brackets.</summary>
    public string Fill(string text)
    {
        for (int open = text.IndexOf('['); open >= 0; open = text.IndexOf('[', open))
        {
            int close = text.IndexOf(']', open);
            if (close < 0)
            {
                break;
            }

            string name = text[(open + 1)..close];
            string value = _values.GetValueOrDefault(name)?.ToString() ?? name;
            text = text[..open] + value + text[(close + 1)..];
            open += value.Length;
        }

        return text;
    }
}
