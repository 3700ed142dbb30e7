using Corvane.Engine.Content;

namespace Corvane.Engine.Graphics;

/// <summary>Draws a mesh in up to three levels of detail, chosen by how high it stands in the picture.</summary>
public sealed class MeshRenderer : Renderer
{
    /// <summary>Below these shares of the picture's height the next coarser level is drawn.</summary>
    private static readonly float[] s_heights = [0.25f, 0.08f];

    private string[]? _measured;
    private Box _bounds;

    /// <summary>Files below the built content without ending, the finest first.</summary>
    public string[] Meshes { get; set; } = [];

    /// <summary>Whether one sees through it as through a ladder: it hides nobody, and makes way for nobody.</summary>
    public bool IsOpenwork { get; set; }

    /// <summary>Exactly those of the finest mesh; one metre where there is none.</summary>
    public override Box LocalBounds
    {
        get
        {
            if (_measured != Meshes)
            {
                _measured = Meshes;
                _bounds = Host.Picture.BoundsOf(Meshes.Length == 0 ? "" : Meshes[0]);
            }

            return _bounds;
        }
    }

    /// <summary>The level that fits what the main camera sees.</summary>
    [NotAuthored]
    public int Level { get; private set; }

    public string Mesh => Meshes.Length == 0 ? "" : Meshes[Math.Min(Level, Meshes.Length - 1)];

    internal void ChooseLevel(float shareOfHeight)
    {
        Level = 0;
        while (Level < s_heights.Length && shareOfHeight < s_heights[Level])
        {
            Level++;
        }
    }
}
