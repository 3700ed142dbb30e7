using System.Numerics;

namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>A single building or landmark. Its pose is the middle of its ground, its front looks along −Z.</summary>
/// <param name="Size">Width of the front and depth.</param>
/// <param name="Open">One can walk through it.</param>
/// <param name="Deck">Height of a roof one can walk on, or 0.</param>
public sealed record PlacedBuilding(string Shape, string Name, string Title, Pose Pose, Vector2 Size, float Height, bool Open, float Deck, int Seed)
{
    /// <summary>The sign of its own, or −1.</summary>
    public int Sign { get; set; } = -1;

    /// <summary>Pictures on its walls, where nobody would cut a window: their middles, and half of their widths.</summary>
    public List<(Vector3 Middle, float Half)> Painted { get; } = [];

    public bool IsPainted(Vector3 place, float room)
    {
        foreach ((Vector3 middle, float half) in Painted)
        {
            if (Vector2.Distance(new Vector2(place.X, place.Z), new Vector2(middle.X, middle.Z)) < half + room)
            {
                return true;
            }
        }

        return false;
    }
}
