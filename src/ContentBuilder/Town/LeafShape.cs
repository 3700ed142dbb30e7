namespace Corvane.ContentBuilder.Town;

/// <summary>What the shader cuts out of a small face. The numbers say how far off the sheet such a face has its place.</summary>
public enum LeafShape
{
    /// <summary>The face itself.</summary>
    Whole = 0,

    /// <summary>Leaves in pairs and one at the tip; it grows from the first edge to the opposite one.</summary>
    Twig = 4,

    /// <summary>Five petals round a heart.</summary>
    Blossom = 8,
}
