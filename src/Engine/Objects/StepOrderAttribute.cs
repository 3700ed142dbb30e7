namespace Corvane.Engine;

/// <summary>When a component steps among the others: lower numbers first, equal ones in order of creation.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class StepOrderAttribute : Attribute
{
    public int Fixed { get; set; }

    public int Frame { get; set; }

    public int Late { get; set; }
}
