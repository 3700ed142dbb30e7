using System.Text.Json;

namespace Corvane.Engine.Storage;

/// <summary>What one save file held when it was read.</summary>
public sealed class SaveContent
{
    private readonly string _file;
    private readonly Dictionary<string, byte[]> _entries;
    private readonly Serializer _serializer;

    /// <summary>Raises <see cref="SaveFileException"/> for anything but a record.</summary>
    internal SaveContent(string file, ReadOnlyMemory<byte> content, Serializer serializer)
    {
        _file = file;
        _serializer = serializer;
        try
        {
            using JsonDocument document = JsonDocument.Parse(content);
            _entries = document.RootElement.EnumerateObject().ToDictionary(entry => entry.Name, entry => JsonSerializer.SerializeToUtf8Bytes(entry.Value));
        }
        catch (Exception failure) when (failure is JsonException or InvalidOperationException or ArgumentException)
        {
            throw new SaveFileException(file, "is no saved game of this kind, or it is damaged.", failure);
        }
    }

    internal Dictionary<string, byte[]> Entries => _entries;

    public bool Has(string key) => _entries.ContainsKey(key);

    /// <summary>A new object with the stored values; raises when the name is missing or the value can't be read.</summary>
    public T? Load<T>(string key) => (T?)Load(key, typeof(T));

    public object? Load(string key, Type type)
    {
        if (!_entries.TryGetValue(key, out byte[]? value))
        {
            throw new SaveFileException(_file, $"holds no '{key}'.");
        }

        try
        {
            return _serializer.FromBytes(value, type);
        }
        catch (JsonException failure)
        {
            throw new SaveFileException(_file, $"holds a '{key}' that can't be read.", failure);
        }
    }
}
