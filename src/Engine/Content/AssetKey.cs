namespace Corvane.Engine.Content;

/// <summary>Names an asset without loading it. It stays a key until somebody loads it.</summary>
public readonly record struct AssetKey<T>(string? Key) : IAssetKey where T : class
{
    public bool IsSet => !string.IsNullOrEmpty(Key);

    Type IAssetKey.Type => typeof(T);

    public override string ToString() => Key ?? "";
}
