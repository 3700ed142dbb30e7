namespace Corvane.Engine.Navigation;

public enum PathStatus
{
    /// <summary>There is no ground at one of its ends.</summary>
    Invalid,

    /// <summary>It leads as near as one can come.</summary>
    Partial,
    Complete,
}
