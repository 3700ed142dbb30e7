namespace Corvane.Engine.Content;

/// <summary>The content check refuses records that give a smaller number here; a default may be smaller.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class AtLeastAttribute(double least) : Attribute
{
    public double Least { get; } = least;
}
