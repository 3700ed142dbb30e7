namespace Corvane.Engine.Interface;

/// <summary>Something that knows how much room it needs.</summary>
public interface IMeasured
{
    float ContentWidth { get; }

    float ContentHeight(float width);
}
