namespace Corvane.Engine.Content;

/// <summary>Components, assets and records that can be wrong in ways that no single field shows, or that build text keys while playing.</summary>
public interface IChecked
{
    void Check(IContentCheck check);
}
