namespace Corvane.Engine.Interface;

/// <summary>How a control appears. Every look has all states: normal, hover, pressed, chosen, off, locked, new.</summary>
public enum Look
{
    /// <summary>The one thing a sheet is there for: crimson.</summary>
    Main,
    /// <summary>Any other button: paper.</summary>
    Plain,
    /// <summary>A word on the upper edge of a board.</summary>
    Tab,
    /// <summary>A line of a list.</summary>
    Row,
    /// <summary>A square with a thing in it.</summary>
    Slot,
    /// <summary>One of several answers.</summary>
    Answer,
    /// <summary>A line of lettering on nothing, painted over when it is chosen.</summary>
    Lettering,
    Switch,
    Slider,
    Field,
    /// <summary>One of several words of which one holds.</summary>
    Choice,
    /// <summary>A round button with an icon.</summary>
    Round,
    /// <summary>A small square on paper with a sign on it.</summary>
    Step,
    /// <summary>An icon on a coloured square.</summary>
    App,
    /// <summary>A cover with room for a title and a picture.</summary>
    Book,
    /// <summary>Nothing but the frame around the focus.</summary>
    Bare,
}
