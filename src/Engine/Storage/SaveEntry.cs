namespace Corvane.Engine.Storage;

/// <summary>A value on its way into a save file.</summary>
public readonly record struct SaveEntry(string Key, object? Value, Type Type)
{
    public static SaveEntry Of<T>(string key, T value) => new(key, value, typeof(T));
}
