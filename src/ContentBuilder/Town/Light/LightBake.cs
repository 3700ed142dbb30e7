using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.Town.Light;

/// <summary>
/// Works out how much sky every corner sees, how much sunlight its surroundings throw at it, and what the lamps give.
/// All corners look in the same directions, so neighbours never differ by chance.
/// </summary>
public sealed class LightBake
{
    private const int Directions = 160;
    private const float Reach = 40f, Start = 0.025f, FarSky = 0.3f, Strength = 0.85f, SmallLeaf = 0.07f, OffTheSheet = 2f, LampCell = 12f, Share = 0.2f, LeafShare = 0.7f, Grazing = 0.15f;
    private const int Batch = 4096;

    private readonly TriangleTree _tree;
    private readonly Vector3[] _directions = new Vector3[Directions];

    /// <summary>Sunlight that every triangle throws back, for each period; the seen side only.</summary>
    private readonly Vector3[] _thrown;
    private readonly Vector3[] _normals;
    private readonly Dictionary<(int, int), List<Lamp>> _lamps = [];

    public LightBake(IEnumerable<MeshData> solids, IEnumerable<Lamp> lamps)
    {
        MeshData[] all = [.. solids];
        int most = all.Sum(mesh => mesh.TriangleCount);
        var corners = new List<Vector3>(most * 3);
        var colors = new List<Vector3>(most);
        foreach (MeshData mesh in all)
        {
            foreach (MeshPart part in mesh.Parts)
            {
                // Cables are too thin, and what closes at night is open by day.
                if (part.Material.StartsWith("wire/", StringComparison.Ordinal) || part.Material == Paint.Closing)
                {
                    continue;
                }

                int twigs = 0;
                bool leaves = part.Material.StartsWith("leaf/", StringComparison.Ordinal);
                for (int i = part.FirstIndex; i < part.FirstIndex + part.IndexCount; i += 3)
                {
                    Vector3 a = mesh.Positions[mesh.Indices[i]], b = mesh.Positions[mesh.Indices[i + 1]], c = mesh.Positions[mesh.Indices[i + 2]];
                    float size = Vector3.Cross(b - a, c - a).Length();
                    if (!float.IsFinite(size))
                    {
                        // A single one would let all light through everything.
                        throw new InvalidDataException($"Something made of '{part.Material}' has a corner that is nowhere: {a}, {b}, {c}.");
                    }

                    // Half of the twigs throw about as much shade as all of them with their gaps.
                    bool isTwig = mesh.TexCoords[mesh.Indices[i]].X > OffTheSheet;
                    if (leaves && (size < SmallLeaf || (isTwig && (twigs++ / 2 & 1) == 1)))
                    {
                        continue;
                    }

                    corners.Add(a);
                    corners.Add(b);
                    corners.Add(c);
                    Vector3 tint = Color.FromPacked(mesh.Colors[mesh.Indices[i]]).Rgb;
                    colors.Add(tint * tint);
                }
            }
        }

        for (int i = 0; i < Directions; i++)
        {
            // Points that wind round the ball lie evenly.
            float y = 1f - 2f * (i + 0.5f) / Directions, r = MathF.Sqrt(1f - y * y);
            (float sin, float cos) = MathF.SinCos(i * 2.399963f);
            _directions[i] = new Vector3(r * cos, y, r * sin);
        }

        _tree = new TriangleTree(System.Runtime.InteropServices.CollectionsMarshal.AsSpan(corners));

        // What the tree was sorted with is as large as itself, and many work beside it now.
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, true, true);
        int periods = Sun.Periods.Count, triangles = _tree.Count;
        _thrown = new Vector3[triangles * periods];
        _normals = new Vector3[triangles];
        Parallel.For(0, triangles, i =>
        {
            Vector3 a = corners[i * 3], b = corners[i * 3 + 1], c = corners[i * 3 + 2];
            Vector3 normal = _normals[i] = Maths.Normalize(Vector3.Cross(c - a, b - a)), middle = (a + b + c) / 3f + normal * Start;
            for (int period = 0; period < periods; period++)
            {
                Sun sun = Sun.Periods[period];
                float facing = Vector3.Dot(normal, sun.Direction);
                if (facing > 0f && !_tree.Blocked(middle, sun.Direction, 150f))
                {
                    _thrown[i * periods + period] = colors[i] * sun.Light * facing;
                }
            }
        });

        foreach (Lamp lamp in lamps)
        {
            int reach = (int)MathF.Ceiling(lamp.Reach / LampCell);
            (int x, int z) = Cell(lamp.Position);
            for (int dz = -reach; dz <= reach; dz++)
            {
                for (int dx = -reach; dx <= reach; dx++)
                {
                    if (!_lamps.TryGetValue((x + dx, z + dz), out List<Lamp>? near))
                    {
                        _lamps[(x + dx, z + dz)] = near = [];
                    }

                    near.Add(lamp);
                }
            }
        }
    }

    /// <param name="care">1 looks in all directions, 2 in half of them: enough for what is seen from afar.</param>
    public void Light(MeshData mesh, int care = 1)
    {
        int count = mesh.Positions.Length;
        mesh.Light = new uint[MeshData.LightLayers][];
        for (int layer = 0; layer < MeshData.LightLayers; layer++)
        {
            mesh.Light[layer] = new uint[count];
        }

        // How far apart two corners that face the same way may share one measurement.
        var shared = new float[count];
        foreach (MeshPart part in mesh.Parts)
        {
            float reach = part.Material.StartsWith("wire/", StringComparison.Ordinal) ? -1f : part.Material.StartsWith("leaf/", StringComparison.Ordinal) ? LeafShare : Share;
            for (int i = part.FirstIndex; i < part.FirstIndex + part.IndexCount; i++)
            {
                shared[mesh.Indices[i]] = reach;
            }
        }

        Parallel.For(0, (count + Batch - 1) / Batch, batch =>
        {
            Span<uint> light = stackalloc uint[MeshData.LightLayers];
            var measured = new Dictionary<(int, int, int, int), int>();
            for (int i = batch * Batch; i < Math.Min(count, (batch + 1) * Batch); i++)
            {
                if (shared[i] < 0f)
                {
                    light[..MeshData.Lamps].Fill(0xFF00_0000u);
                    light[MeshData.Lamps] = 0u;
                }
                else if (!measured.TryAdd(Mark(mesh.Positions[i], mesh.Normals[i], shared[i]), i))
                {
                    int like = measured[Mark(mesh.Positions[i], mesh.Normals[i], shared[i])];
                    for (int layer = 0; layer < light.Length; layer++)
                    {
                        light[layer] = mesh.Light[layer][like];
                    }
                }
                else
                {
                    At(mesh.Positions[i], mesh.Normals[i], light, shared[i] == LeafShare ? care * 2 : care);
                }

                for (int layer = 0; layer < light.Length; layer++)
                {
                    mesh.Light[layer][i] = light[layer];
                }
            }
        });
    }

    /// <summary>The same for corners so close together, and so alike in the way they face, that one measurement does for them.</summary>
    private static (int, int, int, int) Mark(Vector3 place, Vector3 normal, float grain)
    {
        float turns = grain == LeafShare ? 3f : 12f;
        Vector3 n = normal * turns, p = place / grain;
        return ((int)MathF.Floor(p.X), (int)MathF.Floor(p.Y), (int)MathF.Floor(p.Z), ((int)MathF.Round(n.X) * 64 + (int)MathF.Round(n.Y)) * 64 + (int)MathF.Round(n.Z));
    }

    /// <summary>The light of all layers at a place that faces a direction, packed as meshes store it.</summary>
    public void At(Vector3 place, Vector3 normal, Span<uint> layers, int care = 1)
    {
        Vector3 from = place + normal * Start;
        float sky = 0f, sum = 0f;
        int periods = Sun.Periods.Count;
        Span<Vector3> bounced = stackalloc Vector3[periods];
        bounced.Clear();
        for (int i = 0; i < Directions; i += care)
        {
            Vector3 direction = _directions[i];
            float weight = Vector3.Dot(direction, normal);
            if (weight <= Grazing)
            {
                continue;
            }

            sum += weight;
            float distance = Reach;
            int hit = _tree.Nearest(from, direction, ref distance);
            if (hit < 0)
            {
                sky += weight;
                continue;
            }

            sky += weight * FarSky * distance / Reach;
            if (Vector3.Dot(_normals[hit], direction) < 0f)
            {
                for (int period = 0; period < periods; period++)
                {
                    bounced[period] += _thrown[hit * periods + period] * weight;
                }
            }
        }

        float share = sum > 0f ? sky / sum : 0f;
        for (int period = 0; period < periods; period++)
        {
            bounced[period] *= Strength / MathF.Max(sum, 0.001f);
        }

        layers[MeshData.Lamps] = Pack(Lamps(from, normal, bounced), 0f);
        for (int period = 0; period < periods; period++)
        {
            layers[period] = Pack(bounced[period], share);
        }
    }

    /// <param name="byDay">Gets what lamps add that burn by day.</param>
    private Vector3 Lamps(Vector3 place, Vector3 normal, Span<Vector3> byDay)
    {
        Vector3 sum = Vector3.Zero;
        if (!_lamps.TryGetValue(Cell(place), out List<Lamp>? near))
        {
            return sum;
        }

        foreach (Lamp lamp in near)
        {
            Vector3 gap = lamp.Position - place;
            float squared = gap.LengthSquared(), reach = lamp.Reach;
            if (squared >= reach * reach || (lamp.ShinesDown && gap.Y < 0.3f))
            {
                continue;
            }

            float distance = MathF.Sqrt(squared);
            Vector3 direction = gap / MathF.Max(distance, 0.01f);
            float facing = Vector3.Dot(normal, direction);
            if (facing <= -0.1f || _tree.Blocked(place, direction, distance - lamp.Body))
            {
                continue;
            }

            // A hood gathers the light: below it lies a pool, and little is left for what stands far aside.
            float gathered = lamp.ShinesDown ? 0.4f + 1.7f * Maths.SmoothStep(0.6f, 0.95f, direction.Y) : 1f, fade = 1f - squared / (reach * reach);
            Vector3 light = lamp.Light * ((0.15f + 0.85f * MathF.Max(0f, facing)) * gathered * fade * fade / (0.6f + 0.22f * squared));
            sum += lamp.BurnsAtNight ? light : Vector3.Zero;
            for (int period = 0; period < byDay.Length; period++)
            {
                byDay[period] += light * lamp.ShareAt(period);
            }
        }

        return sum;
    }

    private static (int, int) Cell(Vector3 place) => ((int)MathF.Floor(place.X / LampCell), (int)MathF.Floor(place.Z / LampCell));

    private static uint Pack(Vector3 light, float sky) =>
        new Color(MathF.Sqrt(light.X / 4f), MathF.Sqrt(light.Y / 4f), MathF.Sqrt(light.Z / 4f), sky).Packed;
}
