/*
 * Computes the light at the corners of a room's meshes, one value per layer, by tracing rays
 * against the room's triangles. The constructor does the shared work once: it notes what each
 * triangle sees in a fixed set of directions, passes light from triangle to triangle into _shine,
 * and derives an exposure for each layer. Light then adds up, for each corner, the direct light
 * and what Gather collects from _shine. A triangle has the same number in the tree, in _normals
 * and in _shine. Wires stay out of the tree and get fixed daylight.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Light;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>
/// Light that comes from somewhere: through the windows, from the lamps, and then from wall to wall. The sun's own patch
/// on the floor is left to the renderer; here it only brightens what surrounds it.
/// </summary>
public sealed class RoomLight
{
    private const int Directions = 160, Rounds = 3, Layers = MeshData.LightLayers;
    /// <summary>
    /// Start lifts the origin of a ray off its surface, which the ray would otherwise hit at once.
    /// </summary>
    private const float Start = 0.012f, FarthestSun = 40f, SunBounce = 2.4f;

    /// <summary>What the mean of all large faces is brought to, so that no room burns out and none stays grey.</summary>
    private static readonly float[] s_means = [0.19f, 0.24f, 0.115f, 0.016f, 0.055f];

    /// <summary>
    /// Sky and land are indexed by period, and a period's number is also its layer in the light, so
    /// their order must match Sun.Periods.
    /// </summary>
    private static readonly Vector3[] s_sky = [new(0.53f, 0.66f, 0.90f), new(0.50f, 0.56f, 0.62f), new(0.50f, 0.44f, 0.72f), new(0.07f, 0.10f, 0.24f)];
    private static readonly Vector3[] s_land = [new(0.46f, 0.42f, 0.34f), new(0.50f, 0.46f, 0.38f), new(0.46f, 0.30f, 0.22f), new(0.03f, 0.04f, 0.08f)];

    private readonly List<(Vector3 Middle, Vector3 Outward, Vector2 Size)> _windows;
    private readonly List<RoomLamp> _lamps;
    private readonly TriangleTree _tree;
    private readonly Vector3[] _directions = new Vector3[Directions];
    private readonly Vector3[] _normals;

    /// <summary>Colour times light of every triangle, for each layer.</summary>
    private readonly Vector3[] _shine;

    public RoomLight(IReadOnlyList<MeshData> meshes, List<(Vector3 Middle, Vector3 Outward, Vector2 Size)> windows, List<RoomLamp> lamps)
    {
        (_windows, _lamps) = (windows, lamps);
        var corners = new List<Vector3>();
        var colors = new List<Vector3>();
        foreach (MeshData mesh in meshes)
        {
            foreach (MeshPart part in mesh.Parts.Where(p => !p.Material.StartsWith("wire/", StringComparison.Ordinal)))
            {
                for (int i = part.FirstIndex; i < part.FirstIndex + part.IndexCount; i += 3)
                {
                    corners.Add(mesh.Positions[mesh.Indices[i]]);
                    corners.Add(mesh.Positions[mesh.Indices[i + 1]]);
                    corners.Add(mesh.Positions[mesh.Indices[i + 2]]);
                    // The first corner's colour stands for the whole triangle. Squaring takes it
                    // to a roughly linear scale, on which light can be multiplied and added; Light
                    // goes back with a square root.
                    Vector3 tint = Color.FromPacked(mesh.Colors[mesh.Indices[i]]).Rgb;
                    colors.Add(tint * tint);
                }
            }
        }

        for (int i = 0; i < Directions; i++)
        {
            // Equal steps in height, from 0.99375 down to -0.99375, each turned on by the golden
            // angle, spread the directions evenly over the sphere.
            float y = 1f - 2f * (i + 0.5f) / Directions, r = MathF.Sqrt(1f - y * y);
            (float sin, float cos) = MathF.SinCos(i * 2.399963f);
            _directions[i] = new Vector3(r * cos, y, r * sin);
        }

        _tree = new TriangleTree(System.Runtime.InteropServices.CollectionsMarshal.AsSpan(corners));
        int count = _tree.Count;
        _normals = new Vector3[count];
        _shine = new Vector3[count * Layers];
        var own = new Vector3[count * Layers];
        var seen = new int[count * Directions];
        var areas = new float[count];
        Parallel.For(0, count, i =>
        {
            Vector3 a = corners[i * 3], b = corners[i * 3 + 1], c = corners[i * 3 + 2], cross = Vector3.Cross(c - a, b - a);
            Vector3 normal = _normals[i] = Maths.Normalize(cross), middle = (a + b + c) / 3f + normal * Start;
            areas[i] = cross.Length() / 2f;
            Direct(middle, normal, own.AsSpan(i * Layers, Layers), true);
            for (int d = 0; d < Directions; d++)
            {
                float distance = 60f;
                // The room doesn't change between rounds, so each ray is traced once and its hit
                // kept. Directions behind the face, or too flat to it, get -1.
                seen[i * Directions + d] = Vector3.Dot(_directions[d], normal) > 0.02f ? _tree.Nearest(middle, _directions[d], ref distance) : -1;
            }
        });
        for (int round = 0; round < Rounds; round++)
        {
            // Each round reads the finished _shine of the one before and writes elsewhere, so the
            // threads don't disturb each other. Where all colours are 0.5 after squaring and all
            // direct light is 1, a closed room gives 0.5, then 0.75, then 0.875.
            var next = new Vector3[_shine.Length];
            Parallel.For(0, count, i =>
            {
                Span<Vector3> sum = next.AsSpan(i * Layers, Layers);
                Gather(_normals[i], seen.AsSpan(i * Directions, Directions), sum);
                for (int layer = 0; layer < Layers; layer++)
                {
                    sum[layer] = colors[i] * (own[i * Layers + layer] + sum[layer]);
                }
            });
            next.CopyTo(_shine, 0);
        }

        Expose(areas);
    }

    /// <summary>
    /// Initializers run before the constructor's body, so these ones are in place first and Expose
    /// then overwrites them.
    /// </summary>
    private readonly float[] _exposure = [1f, 1f, 1f, 1f, 1f];

    public void Light(MeshData mesh)
    {
        int count = mesh.Positions.Length;
        mesh.Light = [.. Enumerable.Range(0, Layers).Select(_ => new uint[count])];
        var outside = new bool[count];
        foreach (MeshPart part in mesh.Parts.Where(p => p.Material.StartsWith("wire/", StringComparison.Ordinal)))
        {
            for (int i = part.FirstIndex; i < part.FirstIndex + part.IndexCount; i++)
            {
                outside[mesh.Indices[i]] = true;
            }
        }

        // One brightness per layer for wires, which skip the rays and the exposure.
        ReadOnlyMemory<float> day = new[] { 1.3f, 1.5f, 0.75f, 0.05f, 0f };
        Parallel.For(0, count, i =>
        {
            Span<Vector3> light = stackalloc Vector3[Layers];
            light.Clear();
            if (outside[i])
            {
                for (int layer = 0; layer < Layers; layer++)
                {
                    light[layer] = new Vector3(day.Span[layer]) * (layer == MeshData.Evening ? new Vector3(1.2f, 0.8f, 0.7f) : Vector3.One);
                }
            }
            else
            {
                At(mesh.Positions[i] + mesh.Normals[i] * Start, mesh.Normals[i], light);
            }

            for (int layer = 0; layer < Layers; layer++)
            {
                // Stores the root of a quarter of the light, which leaves room for values up to 4
                // and finer steps in the dark: 1 becomes 0.5, and 4 becomes 1. Whoever reads it
                // has to square it and multiply by 4.
                Vector3 l = light[layer] / 4f;
                mesh.Light[layer][i] = new Color(MathF.Sqrt(l.X), MathF.Sqrt(l.Y), MathF.Sqrt(l.Z), 0f).Packed;
            }
        });
    }

    private void At(Vector3 place, Vector3 normal, Span<Vector3> light)
    {
        // Direct and Gather only add to what they are given, so both spans must come in cleared.
        Direct(place, normal, light, false);
        Span<int> seen = stackalloc int[Directions];
        for (int d = 0; d < Directions; d++)
        {
            float distance = 60f;
            seen[d] = Vector3.Dot(_directions[d], normal) > 0.02f ? _tree.Nearest(place, _directions[d], ref distance) : -1;
        }

        Span<Vector3> bounced = stackalloc Vector3[Layers];
        bounced.Clear();
        Gather(normal, seen, bounced);
        for (int layer = 0; layer < Layers; layer++)
        {
            light[layer] = (light[layer] + bounced[layer]) * _exposure[layer];
        }
    }

    private void Direct(Vector3 place, Vector3 normal, Span<Vector3> light, bool withSun)
    {
        foreach ((Vector3 middle, Vector3 outward, Vector2 size) in _windows)
        {
            Vector3 across = Vector3.Cross(Vector3.UnitY, outward) * size.X * 0.25f, up = Vector3.UnitY * size.Y * 0.25f;
            float area = size.X * size.Y;
            for (int i = 0; i < 4; i++)
            {
                // The window is sampled at the middles of its four quarters, so that furniture can
                // hide a part of it and shadows get softer edges.
                Vector3 gap = middle + across * (i % 2 * 2 - 1) + up * (i / 2 * 2 - 1) - place;
                float squared = gap.LengthSquared(), distance = MathF.Sqrt(squared);
                Vector3 way = gap / MathF.Max(distance, 0.01f);
                float share = Vector3.Dot(way, normal) * Vector3.Dot(way, outward);
                // Two negative cosines would give a positive share, hence the second test. The ray
                // ends 0.06 short, so that what lies in the window's own plane doesn't block it.
                if (share <= 0f || Vector3.Dot(way, normal) <= 0f || _tree.Blocked(place, way, distance - 0.06f))
                {
                    continue;
                }

                // Far away this falls off with the square of the distance; half the area in the
                // divisor keeps a quarter's share at 0.5 or less, however near the window is.
                share *= area / 4f / (MathF.PI * squared + area / 2f);
                for (int period = 0; period < s_sky.Length; period++)
                {
                    // A place below the window looks up through it and gets sky, a place above it
                    // gets land; they mix evenly at way.Y = 0.05.
                    light[period] += Vector3.Lerp(s_land[period], s_sky[period], Maths.SmoothStep(-0.15f, 0.25f, way.Y)) * share;
                }
            }
        }

        for (int period = 0; withSun && period < Sun.Periods.Count; period++)
        {
            Sun sun = Sun.Periods[period];
            float facing = Vector3.Dot(sun.Direction, normal);
            if (facing > 0f && !_tree.Blocked(place, sun.Direction, FarthestSun))
            {
                light[period] += sun.Light * facing * SunBounce * 0.1f;
            }
        }

        foreach (RoomLamp lamp in _lamps)
        {
            Vector3 gap = lamp.Position - place;
            float squared = gap.LengthSquared(), reach = lamp.Reach * lamp.Reach;
            Vector3 way = Maths.Normalize(gap);
            float facing = Vector3.Dot(way, normal);
            if (squared >= reach || facing <= 0f || _tree.Blocked(place, way, MathF.Sqrt(squared) - 0.12f))
            {
                continue;
            }

            // Fades to nothing at the lamp's reach, without an edge there: with a reach of 4 and a
            // distance of 2, fade is 0.75 and enters squared, as 0.5625.
            float fade = 1f - squared / reach;
            Vector3 shine = lamp.Light * (facing * fade * fade / (0.35f + 0.5f * squared));
            light[MeshData.Lamps] += shine;
            if (lamp.ByDay)
            {
                light[MeshData.Morning] += shine * 0.1f;
                light[MeshData.Afternoon] += shine * 0.1f;
            }
        }
    }

    private void Gather(Vector3 normal, ReadOnlySpan<int> seen, Span<Vector3> sum)
    {
        float weights = 0f;
        for (int d = 0; d < Directions; d++)
        {
            // This limit has to equal the one used when seen was filled, or untraced directions
            // would count as dark.
            float weight = Vector3.Dot(_directions[d], normal);
            if (weight <= 0.02f)
            {
                continue;
            }

            weights += weight;
            int hit = seen[d];
            // Misses and triangles hit from behind add no light, but their weight still counts and
            // darkens the mean.
            if (hit >= 0 && Vector3.Dot(_normals[hit], _directions[d]) < 0f)
            {
                for (int layer = 0; layer < Layers; layer++)
                {
                    sum[layer] += _shine[hit * Layers + layer] * weight;
                }
            }
        }

        for (int layer = 0; layer < Layers; layer++)
        {
            sum[layer] /= MathF.Max(weights, 0.001f);
        }
    }

    private void Expose(float[] areas)
    {
        for (int layer = 0; layer < Layers; layer++)
        {
            float sum = 0f, area = 0f;
            for (int i = 0; i < areas.Length; i++)
            {
                Vector3 shine = _shine[i * Layers + layer];
                sum += (shine.X + shine.Y + shine.Z) / 3f * areas[i];
                area += areas[i];
            }

            // Each triangle counts by its area: 0.1 on an area of 1 and 0.3 on an area of 3 have a
            // mean of 0.25, so a target of 0.19 gives 0.76. A layer without light keeps 1, which
            // avoids dividing by zero.
            _exposure[layer] = sum > 0f ? s_means[layer] * area / sum : 1f;
        }
    }
}
