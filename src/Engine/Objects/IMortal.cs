namespace Corvane.Engine;

/// <summary>Things of the scenes, which can be destroyed while somebody still holds them.</summary>
public interface IMortal
{
    bool IsDestroyed { get; }
}
