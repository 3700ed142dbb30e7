using System.Numerics;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Town;

namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>The ground of the town: a cloth stretched between the heights the plan names, and who may use which part of it.</summary>
public sealed class Land
{
    public const int Left = -256, Bottom = -208, Size = 512;
    public const float WaterLevel = TownPlaces.WaterLevel;

    /// <summary>Roadways get round corners of about this radius.</summary>
    private const float Corner = 4f;

    private const int FirstRounds = 700, LastRounds = 500, ExactRounds = 30, Smoothing = 12;
    private const float Stretch = 1.92f;

    private readonly TownPlan _plan;

    /// <summary>Distance to the edge of the nearest floor, negative below it.</summary>
    private readonly Field _floors;
    private readonly Dictionary<Street, float[]> _profiles = [];

    public Land(TownPlan plan)
    {
        _plan = plan;
        Heights = New();
        Road = New();
        Pavement = New();
        Open = New();
        Water = New();
        Surface = New();
        _floors = New();
        Array.Fill(_floors.Values, 1e3f);
        Stretched();
        Layers = MakeLayers();
        Mesher = new GroundMesher(Heights, Layers);
    }

    public Field Heights { get; }

    /// <summary>Distance to the edge of the nearest roadway.</summary>
    public Field Road { get; }

    public Field Pavement { get; }

    /// <summary>Distance to the edge of the ground that people may use.</summary>
    public Field Open { get; }

    public Field Water { get; }

    /// <summary>Distance to the edge of the water one sees: bridges and piers hide some of it.</summary>
    public Field Surface { get; }

    public IReadOnlyList<GroundLayer> Layers { get; }

    public GroundMesher Mesher { get; }

    /// <summary>Digs the land out below a house, or grass would stand in its shop.</summary>
    public void Dig(Pose house, float width, float depth)
    {
        const float Rim = 0.55f, Deep = 0.6f;
        float reach = width + depth;
        for (int z = (int)(house.Origin.Z - reach); z <= house.Origin.Z + reach; z++)
        {
            for (int x = (int)(house.Origin.X - reach); x <= house.Origin.X + reach; x++)
            {
                Vector3 gap = new(x - house.Origin.X, 0f, z - house.Origin.Z);
                float across = Vector3.Dot(gap, house.Direction(Vector3.UnitX)), deep = Vector3.Dot(gap, house.Direction(Vector3.UnitZ));
                if (across > Rim && deep > Rim && across < width - Rim && deep < depth - Rim)
                {
                    Heights[x, z] = MathF.Min(Heights[x, z], house.Origin.Y - Deep);
                }
            }
        }
    }

    /// <summary>Keeps the ground below a floor, or a lawn that rises towards a wall would come up through it.</summary>
    /// <param name="corner">From there the floor reaches to the right and back.</param>
    public void LayFloor(Pose corner, float width, float depth)
    {
        const float Under = 0.02f;
        float reach = width + depth + 2f;
        for (int z = (int)(corner.Origin.Z - reach); z <= corner.Origin.Z + reach; z++)
        {
            for (int x = (int)(corner.Origin.X - reach); x <= corner.Origin.X + reach; x++)
            {
                Vector3 gap = new(x - corner.Origin.X, 0f, z - corner.Origin.Z);
                float across = Vector3.Dot(gap, corner.Direction(Vector3.UnitX)), deep = Vector3.Dot(gap, corner.Direction(Vector3.UnitZ));
                float outside = MathF.Max(MathF.Max(-across, across - width), MathF.Max(-deep, deep - depth));
                _floors[x, z] = MathF.Min(_floors[x, z], outside + Under);
            }
        }
    }

    /// <summary>Height of the ground one stands on.</summary>
    public float At(Vector2 p) => Mesher.HeightAt(p);

    public Vector3 On(Vector2 p) => new(p.X, At(p), p.Y);

    /// <summary>Height of a street's middle.</summary>
    public float Profile(Street street, float passed)
    {
        float[] heights = _profiles[street];
        passed = Math.Clamp(passed, 0f, heights.Length - 1.001f);
        int at = (int)passed;
        return heights[at] + (heights[at + 1] - heights[at]) * (passed - at);
    }

    private static Field New() => new(Left, Bottom, Size + 1, Size + 1);

    private void Stretched()
    {
        var known = new bool[Heights.Values.Length];
        foreach (PlanLine line in _plan.All("level"))
        {
            Vector3[] points = [.. line.Words.Skip(1).Select(text => text.Split(',')).Select(p => p.Length == 3 ? new Vector3(line.Parse(p[0]), line.Parse(p[2]), line.Parse(p[1])) : throw line.Fault("a level needs x,z,height."))];
            for (int i = 1; i < points.Length; i++)
            {
                float length = (points[i] - points[i - 1]).Length();
                for (float t = 0f; t <= length; t += 0.5f)
                {
                    Vector3 p = Vector3.Lerp(points[i - 1], points[i], t / length);
                    Set((int)MathF.Round(p.X), (int)MathF.Round(p.Z), p.Y);
                }
            }
        }

        const float Ramp = 3.5f;
        foreach (OpenGround ground in _plan.Grounds.Where(g => g.Height != null))
        {
            Each((p, at) =>
            {
                // A street beside it has its own height; between the two the cloth may hang freely.
                if (ground.Distance(p) < 0f && !_plan.Streets.Values.Any(street => street.Kind.Drive && street.Line.Nearest(p).Distance < street.HalfWidth + Ramp))
                {
                    (Heights.Values[at], known[at]) = (ground.Height!.Value, true);
                }
            });
        }

        foreach (Street street in _plan.Streets.Values.Where(s => s.Heights.All(h => h != null)))
        {
            _profiles[street] = [.. Enumerable.Range(0, (int)street.Line.Length + 2).Select(passed => street.HeightAt(passed))];
        }

        Flatten(known);
        Relax(known, FirstRounds);
        foreach (Street street in _plan.Streets.Values.Where(s => !_profiles.ContainsKey(s)))
        {
            float[] heights = [.. Enumerable.Range(0, (int)street.Line.Length + 2).Select(passed => Heights.Sample(street.Line.At(passed)))];
            for (int round = 0; round < Smoothing; round++)
            {
                for (int i = 1; i < heights.Length - 1; i++)
                {
                    heights[i] = (heights[i - 1] + 2f * heights[i] + heights[i + 1]) / 4f;
                }
            }

            _profiles[street] = heights;
        }

        Flatten(known);
        Relax(known, LastRounds);

        void Set(int x, int z, float height)
        {
            if (x >= Left && z >= Bottom && x <= Left + Size && z <= Bottom + Size)
            {
                Heights[x, z] = height;
                known[(z - Bottom) * (Size + 1) + x - Left] = true;
            }
        }
    }

    /// <summary>Makes every street level from side to side; where streets meet, the nearer middle counts more.</summary>
    private void Flatten(bool[] known) => Each((p, at) =>
    {
        float sum = 0f, weights = 0f;
        foreach ((Street street, float[] _) in _profiles)
        {
            float half = street.HalfWidth + 0.8f;
            (float passed, float distance) = street.Line.Nearest(p);
            if (distance < half)
            {
                float weight = (1f - distance / half) * (1f - distance / half) * (street.Kind.Name == "main" ? 3f : 1f) + 1e-4f;
                sum += Profile(street, passed) * weight;
                weights += weight;
            }
        }

        if (weights > 0f)
        {
            (Heights.Values[at], known[at]) = (sum / weights, true);
        }
    });

    private void Relax(bool[] known, int rounds)
    {
        const int Row = Size + 1;
        float[] heights = Heights.Values;
        for (int round = 0; round < rounds; round++)
        {
            float step = round < rounds - ExactRounds ? Stretch : 1f;

            // Like the squares of a chess board: neighbours of one colour never wait for each other.
            for (int colour = 0; colour < 2; colour++)
            {
                Parallel.For(0, 16, band =>
                {
                    for (int z = band * Row / 16; z < (band + 1) * Row / 16; z++)
                    {
                        for (int x = (z + colour) & 1; x < Row; x += 2)
                        {
                            int at = z * Row + x;
                            if (known[at])
                            {
                                continue;
                            }

                            float mean = (heights[x > 0 ? at - 1 : at + 1] + heights[x < Size ? at + 1 : at - 1] + heights[z > 0 ? at - Row : at + Row] + heights[z < Size ? at + Row : at - Row]) / 4f;
                            heights[at] += step * (mean - heights[at]);
                        }
                    }
                });
            }
        }
    }

    private List<GroundLayer> MakeLayers()
    {
        List<Street> drives = [.. _plan.Streets.Values.Where(s => s.Kind.Drive)];
        Road.Fill(p =>
        {
            float first = 1e3f, second = 1e3f;
            foreach (Street street in drives)
            {
                float distance = street.Line.Nearest(p).Distance - street.HalfLanes;
                if (distance < first)
                {
                    (first, second) = (distance, first);
                }
                else if (distance < second)
                {
                    second = distance;
                }
            }

            float near = MathF.Max(Corner - (second - first), 0f) / Corner;
            return first - near * near * Corner / 4f;
        });
        Pavement.Fill(p => drives.Select(street => street.Line.Nearest(p).Distance - street.HalfWidth).DefaultIfEmpty(1e3f).Min());
        Water.Fill(p => _plan.Waters.Select(water => water.Distance(p)).DefaultIfEmpty(1e3f).Min());

        Field steps = Of("steps"), paving = Of("paving"), stone = Of("stone"), planks = Of("planks");
        Field squares = On("square"), yards = On("yard"), greens = On("green"), beaches = On("beach");
        Field wet = Water;
        Open.Fill(p =>
        {
            float dry = MathF.Min(MathF.Min(MathF.Min(Pavement.Sample(p), Road.Sample(p)), MathF.Min(steps.Sample(p), paving.Sample(p))), MathF.Min(stone.Sample(p), planks.Sample(p)));
            Surface[(int)p.X, (int)p.Y] = MathF.Max(wet.Sample(p), -dry);
            float ground = MathF.Min(MathF.Min(squares.Sample(p), yards.Sample(p)), MathF.Min(greens.Sample(p), beaches.Sample(p)));
            // Squares that touch are one: a hair more than their outlines is open.
            return MathF.Min(dry, MathF.Max(ground - 0.2f, -wet.Sample(p)));
        });

        return
        [
            new("road", Paint.Asphalt(Color.Parse("636A80")), GroundKind.Asphalt, 0f, Road) { Wear = RoadWear },
            new("pavement", Paint.Paving(Color.Parse("AD9F8B")), GroundKind.Paving, Kerb.Height, Under(Pavement)) { Wear = edge => 0.94f + 0.06f * Maths.SmoothStep(0f, 1.2f, -edge) },
            new("steps", Paint.Paving(Color.Parse("B9AC96")), GroundKind.Tiles, Kerb.Height, steps) { Covered = 0.13f },
            new("alley", Paint.Paving(Color.Parse("B59C82")), GroundKind.Paving, Kerb.Height, Under(paving)) { Wear = edge => 0.88f + 0.12f * Maths.SmoothStep(0f, 0.9f, -edge) },
            new("quay", Paint.Paving(Color.Parse("A8A097")), GroundKind.Paving, Kerb.Height, stone) { Wear = edge => 0.9f + 0.1f * Maths.SmoothStep(0f, 1f, -edge) },
            new("pier", Paint.Planks(Color.Parse("A98560")), GroundKind.Wood, Kerb.Height, planks),
            new("water", new Paint("water/plain", Color.Parse("3F8FA6")), GroundKind.Grass, 0f, Water) { Open = false, Level = WaterLevel },
            new("floor", Paint.Paving(Color.Parse("AD9F8B")), GroundKind.Tiles, Kerb.Height, _floors) { Open = false, Buried = 0.6f },
            new("square", Paint.Paving(Color.Parse("BFA582")), GroundKind.Tiles, Kerb.Height, squares),
            new("yard", Paint.Asphalt(Color.Parse("B79C7C")), GroundKind.Asphalt, Kerb.Height, yards),
            new("green", Paint.Grass(Color.Parse("8DB45C")), GroundKind.Grass, Kerb.Height, greens),
            new("beach", Paint.Sand(Color.Parse("E6D2A4")), GroundKind.Grass, Kerb.Height, beaches),
            new("garden", Paint.Grass(Color.Parse("86A957")), GroundKind.Grass, Kerb.Height, null) { Open = false },
        ];

        // Pavements reach a little below the houses, so that no grass grows along a front.
        Field Under(Field edge)
        {
            Field wider = New();
            for (int i = 0; i < wider.Values.Length; i++)
            {
                wider.Values[i] = edge.Values[i] - 0.4f;
            }

            return wider;
        }

        Field Of(string surface)
        {
            List<Street> streets = [.. _plan.Streets.Values.Where(s => !s.Kind.Drive && s.Kind.Surface == surface)];
            Field field = New();
            field.Fill(p => streets.Count == 0 ? 1e3f : streets.Min(street => street.Line.Nearest(p).Distance - street.HalfLanes));
            return field;
        }

        Field On(string kind)
        {
            List<OpenGround> grounds = [.. _plan.Grounds.Where(g => g.Kind == kind)];
            Field field = New();
            field.Fill(p => grounds.Count == 0 ? 1e3f : grounds.Min(ground => ground.Distance(p)));
            return field;
        }
    }

    /// <summary>Wheels polish two tracks a lane; dust gathers at the kerb.</summary>
    private static float RoadWear(float edge)
    {
        float track = MathF.Exp(-(edge + 0.95f) * (edge + 0.95f) * 5f) + MathF.Exp(-(edge + 2.5f) * (edge + 2.5f) * 5f);
        return 0.97f + 0.09f * track + 0.07f * Maths.SmoothStep(-0.5f, 0f, edge);
    }

    private static void Each(Action<Vector2, int> visit) => Parallel.For(0, Size + 1, row =>
    {
        for (int column = 0; column <= Size; column++)
        {
            visit(new Vector2(Left + column, Bottom + row), row * (Size + 1) + column);
        }
    });
}
