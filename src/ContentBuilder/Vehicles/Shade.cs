/*
 * Estimates how open the surroundings of a surface point are, by means of a coarse grid of cells.
 * The constructor fits the grid around the facets and has Fill mark cells along them; At then
 * sends rays out from a point, and Open follows each through the grid with IsFilled. The ground is
 * the plane y = 0.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Vehicles;

/// <summary>How much light reaches a point of a vehicle past the vehicle itself and the ground under it.</summary>
internal sealed class Shade
{
    private const float Reach = 0.45f, Start = 0.032f;
    private const int Rays = 48;

    private readonly float _cell;
    private readonly Vector3 _origin;
    private readonly int _wide, _high, _deep;
    private readonly bool[] _isFilled;

    public Shade(IReadOnlyList<SolidBuilder.Facet> facets)
    {
        Box bounds = Box.Of([.. facets.SelectMany(facet => new[] { facet.A, facet.B, facet.C })]).Grown(0.05f);
        _cell = bounds.Size.Length() > 3f ? 0.04f : 0.02f;
        _origin = bounds.Min;
        (_wide, _high, _deep) = ((int)(bounds.Size.X / _cell) + 1, (int)(bounds.Size.Y / _cell) + 1, (int)(bounds.Size.Z / _cell) + 1);
        _isFilled = new bool[_wide * _high * _deep];
        foreach (SolidBuilder.Facet facet in facets)
        {
            Fill(facet);
        }
    }

    /// <summary>The share of the sky and of the surroundings that a surface sees, 0 to 1.</summary>
    public float At(Vector3 place, Vector3 normal)
    {
        // Lifts the start by 1.6 cells, 0.032 m for cells of 0.02 and 0.064 for 0.04, to get away
        // from the surface's own cells. normal must have length 1 for that.
        Vector3 from = place + normal * (Start * _cell / 0.02f);
        float open = 0f, all = 0f;
        for (int i = 0; i < Rays; i++)
        {
            // Evenly over the sphere, on a spiral.
            float height = 1f - (2f * i + 1f) / Rays, radius = MathF.Sqrt(1f - height * height);
            (float sine, float cosine) = MathF.SinCos(i * 2.399963f);
            var way = new Vector3(radius * cosine, height, radius * sine);
            float weight = Vector3.Dot(way, normal);
            if (weight > 0.05f)
            {
                all += weight;
                open += weight * Open(from, way);
            }
        }

        return all > 0f ? open / all : 1f;
    }

    private float Open(Vector3 from, Vector3 way)
    {
        const float GroundLight = 0.45f;
        for (float passed = 0f; passed < Reach; passed += _cell)
        {
            Vector3 at = from + way * passed;
            if (at.Y < 0f)
            {
                return GroundLight;
            }

            if (IsFilled(at))
            {
                // The nearer the obstacle, the darker: 0 at the start, about 0.22 after 0.2 m, and
                // below 0.5 up to Reach.
                return passed / Reach * 0.5f;
            }
        }

        return 1f;
    }

    private bool IsFilled(Vector3 at)
    {
        Vector3 cell = (at - _origin) / _cell;
        (int x, int y, int z) = ((int)cell.X, (int)cell.Y, (int)cell.Z);
        // The signs are read from the uncut numbers, since (int)-0.4 is 0 and would pass for the
        // first cell.
        return cell is { X: >= 0f, Y: >= 0f, Z: >= 0f } && x < _wide && y < _high && z < _deep && _isFilled[(z * _high + y) * _wide + x];
    }

    private void Fill(in SolidBuilder.Facet facet)
    {
        int steps = Math.Max(1, (int)(MathF.Max((facet.B - facet.A).Length(), (facet.C - facet.A).Length()) / (_cell * 0.7f)));
        for (int i = 0; i <= steps; i++)
        {
            // Ending at steps - i keeps the two shares at a sum of 1 or less, so the samples stay
            // within the triangle.
            for (int j = 0; j <= steps - i; j++)
            {
                Vector3 cell = (facet.A + (facet.B - facet.A) * (i / (float)steps) + (facet.C - facet.A) * (j / (float)steps) - _origin) / _cell;
                // No range is checked here: the facet must be one of those that the bounds were
                // taken from.
                _isFilled[((int)cell.Z * _high + (int)cell.Y) * _wide + (int)cell.X] = true;
            }
        }
    }
}
