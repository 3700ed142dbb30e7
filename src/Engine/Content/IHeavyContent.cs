namespace Corvane.Engine.Content;

/// <summary>An asset whose pixels, vertices or samples can be dropped and are read again when they are needed.</summary>
public interface IHeavyContent
{
    void DropContent();
}
