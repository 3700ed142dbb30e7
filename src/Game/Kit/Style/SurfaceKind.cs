namespace Corvane.Game.Kit.Style;

/// <summary>What a screen is made of: things of the town to write on, choose from and read.</summary>
public enum SurfaceKind
{
    /// <summary>The game's last picture, blurred and darkened, under a menu.</summary>
    Backdrop,
    /// <summary>Darkness over everything beneath a question.</summary>
    Dim,
    /// <summary>The dark board on which one chooses.</summary>
    Board,
    /// <summary>The paper on which one reads.</summary>
    Sheet,
    /// <summary>The same with lines and a margin, from an exercise book.</summary>
    Ruled,
    /// <summary>A shop's strip of paper, torn off below.</summary>
    Receipt,
    /// <summary>A stroke of paint under a heading.</summary>
    Stroke,
    /// <summary>A dark stroke under texts in the world.</summary>
    DarkStroke,
    /// <summary>A small dark panel: a prompt, a name, a toast.</summary>
    Panel,
    /// <summary>The same with a thin yellow line: something can be done here.</summary>
    Prompt,
    /// <summary>A white label with a price or a count.</summary>
    Tag,
    /// <summary>The player's phone, with the colour of its screen.</summary>
    Phone,
    /// <summary>What somebody wrote, with a corner towards him.</summary>
    BubbleLeft,
    /// <summary>What the player wrote.</summary>
    BubbleRight,
    /// <summary>A thin line between parts.</summary>
    Line,
}
