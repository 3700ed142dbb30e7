namespace Corvane.Game.Combat;

/// <summary>How a combo goes on: by the quick button or the delayed one.</summary>
public enum ComboTiming
{
    Any = 0,
    Quick = 1,
    Delayed = 2,
}
