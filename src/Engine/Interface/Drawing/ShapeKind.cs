namespace Corvane.Engine.Interface;

/// <summary>What a shape of the draw list is, which decides what its numbers mean.</summary>
public enum ShapeKind
{
    /// <summary>A rectangle with round corners, filled, with a line along its inner edge, or both.</summary>
    Box,
    /// <summary>A blurred box; <c>First.X</c> is the blur.</summary>
    Shadow,
    /// <summary>A picture; <c>First</c> is its part of the picture, <c>Second.X</c> how grey it is.</summary>
    Picture,
    /// <summary>A text; <c>First</c> holds the strength of its shadow, its rim and its depth, <c>Second</c> how many letters are seen, and whether all have the text's colour.</summary>
    Text,
    /// <summary>One glyph around the middle of the area; <c>Reference</c> is its number, <c>First</c> holds face and size.</summary>
    Glyph,
    /// <summary>A stroke of paint; <c>First</c> holds dryness, seed, how much is painted, and drips, <c>Second.X</c> the share under words.</summary>
    Brush,
    /// <summary>The kerb's stones along the border; <c>First.X</c> is their width. With <c>First.Y</c> they are counted along a circle.</summary>
    Kerb,
    /// <summary>A part of a ring; <c>First</c> holds where it begins, its length (both in turns) and its width.</summary>
    Ring,
    /// <summary>Printed dots that shrink; <c>First</c> holds grid, turn, and the direction in which they grow.</summary>
    Dots,
    /// <summary>The batik pattern of boards; <c>First.X</c> is the size of a flower.</summary>
    Batik,
    /// <summary>A sheet of paper; <c>First</c> holds the distance of its lines, the margin line, and how torn its edge is.</summary>
    Paper,
    /// <summary>Free triangles with a colour at each corner.</summary>
    Triangles,
    /// <summary>The game's last picture, blurred.</summary>
    Backdrop,
    /// <summary>The game's picture as it was when this one, told by <c>Reference</c>, was first seen.</summary>
    Held,
}
