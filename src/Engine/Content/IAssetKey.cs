namespace Corvane.Engine.Content;

/// <summary>What all asset keys have, whatever they name.</summary>
internal interface IAssetKey
{
    string? Key { get; }

    Type Type { get; }
}
