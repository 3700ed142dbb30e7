namespace Corvane.Game.Economy.Advertising;

public enum AdKind
{
    /// <summary>Comes by itself, between two places.</summary>
    Interstitial,

    /// <summary>Watched for a reward.</summary>
    Rewarded,
}

/// <summary>Whoever sends advertisements. All answers come on the main thread.</summary>
public interface IAdNetwork
{
    bool IsLoaded(AdKind kind);

    /// <param name="ended">Hears whether there is one now.</param>
    void Load(AdKind kind, Action<bool> ended);

    /// <param name="closed">Hears whether the player has earned its reward.</param>
    void Show(AdKind kind, Action<bool> closed);
}
