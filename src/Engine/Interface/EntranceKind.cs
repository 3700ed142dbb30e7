namespace Corvane.Engine.Interface;

/// <summary>How a part comes in when its screen opens.</summary>
public enum EntranceKind
{
    /// <summary>Appears out of nothing: darkness.</summary>
    Fade,
    /// <summary>Rises a little: boards and lists.</summary>
    Rise,
    /// <summary>Is laid down from the right: sheets.</summary>
    Slide,
    /// <summary>Grows to its size, one after the other: slots and cards.</summary>
    Pop,
}
