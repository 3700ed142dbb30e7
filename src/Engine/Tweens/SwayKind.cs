namespace Corvane.Engine;

/// <summary>What a punch or a shake does to something.</summary>
public enum SwayKind
{
    Move,
    Grow,
    Turn,
}
