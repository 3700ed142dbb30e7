using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Light;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>
/// Finds every stretch of plaster that people can see and on which nothing hangs, stands or grows for some metres, and gives
/// it what such a wall gets in a harbour town: somebody's advertisement, bricks that show, vents, meters, posters.
/// </summary>
/// <remarks>It looks at what has been built and not at how, so that no house, fence or landmark is forgotten.</remarks>
public sealed class BareWalls
{
    /// <summary>Metres between two places of a wall that are looked at.</summary>
    private const float Step = 0.25f;

    /// <summary>What stands nearer to a wall than this fills it.</summary>
    private const float Before = 0.9f;

    /// <summary>A painted field has its wall right behind it: pictures and signs are no bare places.</summary>
    private const float Behind = 0.12f;

    /// <summary>No eye that looks at a wall is farther from it.</summary>
    private const float FarthestLook = 40f;

    private const float LeastWide = 1.5f, LeastHigh = 0.9f, LeastArea = 2f, HighestEye = 9f, FarthestEye = 26f;

    /// <summary>Nothing is the middle of a long wall: it is filled from place to place.</summary>
    private const float LongestPlace = 5.5f;

    /// <summary>So many metres of a wall have one thing on each storey, besides a few.</summary>
    private const float Apart = 4.4f, Storey = 3f;

    /// <summary>Monuments, ships and houses of prayer stay as they were built, and whoever is proud of a front lets nobody advertise on it.</summary>
    private static readonly HashSet<string> s_whole = ["mosque", "minaret", "pavilion", "belltower", "sail", "ship", "wreck", "gate", "arch", "lighthouse", "stage"], s_neat = ["civic", "hospital", "school", "tower", "station", "officetower"];

    /// <summary>Windows, ledges and pictures stand out by so much: they don't hide the wall they are on.</summary>
    private const float Relief = 0.35f;

    /// <summary>So far beyond the ground that people use the camera may stand, over a fence or a hedge.</summary>
    private const float CameraBehind = 5.2f;

    /// <summary>Whatever has a ceiling so close above is a room and has its own furniture; crowns of trees are higher.</summary>
    private const float Ceiling = 2f;

    private readonly TownLayout _layout;
    private readonly TriangleTree _tree;

    private BareWalls(TownLayout layout, TriangleTree tree) => (_layout, _tree) = (layout, tree);

    /// <summary>Adds to cells that are built; their meshes have to be made afterwards.</summary>
    /// <returns>How many places were filled.</returns>
    public static int Fill(TownLayout layout, IReadOnlyCollection<TownCell> cells)
    {
        TownCell[] near = [.. cells.Where(cell => !cell.IsHorizon)];

        // As it was before anything is hung up, so that it doesn't matter which wall comes first.
        Solid[] solids = [.. near.AsParallel().AsOrdered().SelectMany(cell => cell.Near.Batches).Where(batch => !batch.Material.StartsWith("wire/", StringComparison.Ordinal)).Select(batch => new Solid(batch))];
        int filled = 0;
        foreach (IGrouping<(bool, bool), TownCell> part in near.GroupBy(cell => (cell.X < Land.Left + Land.Size / 2, cell.Z < Land.Bottom + Land.Size / 2)))
        {
            // One quarter after the other: the whole town at once takes a lot of memory.
            HashSet<MeshBuilder.Batch> own = [.. part.SelectMany(cell => cell.Near.Batches)];
            Box reach = solids.Where(solid => own.Contains(solid.Batch)).Aggregate(Box.Empty, (all, solid) => all.Grown(solid.Bounds)).Grown(FarthestLook);
            var walls = new BareWalls(layout, new TriangleTree(Corners([.. solids.Where(solid => solid.Bounds.Overlaps(reach))])));
            Parallel.ForEach(part, cell =>
            {
                foreach (Face wall in Face.Of(cell.Near))
                {
                    Interlocked.Add(ref filled, walls.Fill(cell, wall));
                }
            });
        }

        return filled;
    }

    /// <summary>Three for each face.</summary>
    private static Vector3[] Corners(Solid[] solids)
    {
        var corners = new Vector3[solids.Sum(solid => solid.Count)];
        int count = 0;
        foreach (Solid solid in solids)
        {
            for (int i = 0; i < solid.Count; i++)
            {
                corners[count++] = solid.Batch[i].Position;
            }
        }

        return corners;
    }

    private int Fill(TownCell cell, Face wall)
    {
        int columns = (int)(wall.Width / Step), rows = (int)(wall.Height / Step);
        Vector3 middle = wall.Pose.Point(new Vector3(wall.Width / 2f, 0f, 0f));
        string shape = _layout.Buildings.FirstOrDefault(building => Holds(building, middle))?.Shape ?? "";
        if (columns * Step < LeastWide || rows * Step < LeastHigh || s_whole.Contains(shape) || IsPainted(wall) || IsQuay(wall) || !IsSeen(wall))
        {
            return 0;
        }

        var free = new bool[columns, rows];
        for (int x = 0; x < columns; x++)
        {
            for (int y = 0; y < rows; y++)
            {
                free[x, y] = IsFree(wall, new Vector2((x + 0.5f) * Step, (y + 0.5f) * Step));
            }
        }

        Random random = new(wall.Seed);
        HashSet<int> named = [];
        int count = 0, most = 3 + (int)(wall.Width * MathF.Max(1f, wall.Height / Storey) / Apart);
        while (count < most && Largest(free) is { Area: > 0 } room)
        {
            int longest = (int)(LongestPlace / Step);
            if (room.Wide > longest)
            {
                room = room with { X = room.X + random.Next(room.Wide - longest), Wide = longest };
            }

            float left = room.X * Step + 0.15f, low = room.Y * Step + 0.12f, width = room.Wide * Step - 0.3f, height = room.High * Step - 0.24f;
            Vector3 corner = wall.Pose.Point(new Vector3(left, low, 0f));
            float ground = _layout.Land.At(new Vector2(corner.X, corner.Z) - new Vector2(wall.Into.X, wall.Into.Z) * 0.4f);
            Vector2 used = WallDressing.Build([cell.Near, cell.Mid], new Pose(corner, wall.Pose.Yaw), new Vector2(width, height), corner.Y - ground, wall.Color, s_neat.Contains(shape) ? null : SignNear(corner, random, named), Palette.GardenAt(_layout.Plan.ChunkAt(new Vector2(corner.X, corner.Z))?.Gang ?? "", corner), random, count);
            count++;

            // Something beside it stays free: a wall is no shop window.
            int from = Math.Max(0, room.X + (int)((room.Wide - used.X / Step) / 2f) - 3), to = Math.Min(columns, from + (int)(used.X / Step) + 7);
            for (int x = from; x < to; x++)
            {
                for (int y = Math.Max(0, room.Y - 1); y < Math.Min(rows, room.Y + room.High + 1); y++)
                {
                    free[x, y] = false;
                }
            }
        }

        return count;
    }

    /// <summary>Whether nothing hangs there, not even a ledge that is much thinner than a step.</summary>
    private bool IsFree(Face wall, Vector2 middle)
    {
        foreach (float up in (ReadOnlySpan<float>)[0f, -0.33f, 0.33f])
        {
            Vector2 at = middle + new Vector2(up, up) * Step;
            if (!wall.Covers(at) || _tree.Blocked(wall.Pose.Point(new Vector3(at, -0.006f)), -wall.Into, Before))
            {
                return false;
            }
        }

        return true;
    }

    private static bool Holds(PlacedBuilding building, Vector3 place)
    {
        const float Rim = 1f;
        Vector3 inside = Vector3.Abs(building.Pose.Local(place));
        return inside.X < building.Size.X / 2f + Rim && inside.Z < building.Size.Y / 2f + Rim;
    }

    private static bool Holds(PlacedHouse house, Vector3 place)
    {
        const float Rim = 0.3f;
        Vector3 inside = house.Pose.Local(place);
        return inside.X > -Rim && inside.X < house.House.Width + Rim && inside.Z > -Rim && inside.Z < house.House.Depth + Rim;
    }

    private bool IsPainted(Face wall)
    {
        foreach (Vector2 part in (ReadOnlySpan<Vector2>)[new(0.5f, 0.5f), new(0.3f, 0.4f), new(0.7f, 0.4f)])
        {
            Vector2 at = new(wall.Width * part.X, wall.Height * part.Y);
            if (wall.Covers(at) && _tree.Blocked(wall.Pose.Point(new Vector3(at, 0.004f)), wall.Into, Behind))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Whether it only holds the land back from the water.</summary>
    private bool IsQuay(Face wall)
    {
        Vector3 before = wall.Pose.Point(new Vector3(wall.Width / 2f, 0f, -0.6f));
        return _layout.Land.Surface.Sample(new Vector2(before.X, before.Z)) < 0f;
    }

    /// <summary>Whether somebody who walks where people may walk can see, with the camera behind him, some of it, and no ceiling lies right above it.</summary>
    private bool IsSeen(Face wall)
    {
        ReadOnlySpan<Vector2> parts = [new(0.5f, 0.5f), new(0.2f, 0.75f), new(0.8f, 0.75f), new(0.5f, 0.9f)];
        foreach (Vector2 part in parts)
        {
            Vector3 seen = wall.Pose.Point(new Vector3(wall.Width * part.X, wall.Height * part.Y, -0.05f));
            if (_tree.Blocked(seen - wall.Into * 0.8f, Vector3.UnitY, Ceiling))
            {
                continue;
            }

            for (float away = 1.6f; away < FarthestEye; away *= 1.35f)
            {
                foreach (float aside in (ReadOnlySpan<float>)[0f, -0.45f, 0.45f, -1.1f, 1.1f])
                {
                    Vector3 place = wall.Pose.Point(new Vector3(wall.Width * part.X + aside * away, 0f, -away));
                    Vector2 on = new(place.X, place.Z);
                    if (_layout.Land.Open.Sample(on) > CameraBehind)
                    {
                        continue;
                    }

                    Vector3 eye = _layout.Land.On(on) + Vector3.UnitY * 2f, way = seen - eye;
                    if (seen.Y - eye.Y < HighestEye && !_tree.Blocked(eye, Maths.Normalize(way), way.Length() - Relief))
                    {
                        return true;
                    }
                }
            }
        }

        return false;
    }

    /// <summary>Who advertises: a shop that one could walk to, once on each wall, and nobody whose name is on the house already.</summary>
    private (int Sign, int Goods, Color Ground)? SignNear(Vector3 place, Random random, HashSet<int> named)
    {
        const float Walk = 220f;
        int own = _layout.Houses.FirstOrDefault(h => Holds(h, place))?.House.Sign ?? -1;
        List<House> shops = [.. _layout.Houses.Where(h => h.House is { Sign: >= 0, Trade: not null } && h.House.Sign != own && !named.Contains(h.House.Sign) && Vector3.DistanceSquared(h.Pose.Origin, place) < Walk * Walk).Select(h => h.House)];
        if (shops.Count == 0)
        {
            return (-1, 0, default);
        }

        House shop = shops[random.Next(shops.Count)];
        named.Add(shop.Sign);
        return (shop.Sign, shop.Trade!.AnyStrip(random), shop.Accent);
    }

    /// <summary>The largest free rectangle that is worth anything.</summary>
    private static (int X, int Y, int Wide, int High, int Area) Largest(bool[,] free)
    {
        int columns = free.GetLength(0), rows = free.GetLength(1);
        var above = new int[columns];
        (int X, int Y, int Wide, int High, int Area) best = default;
        for (int y = 0; y < rows; y++)
        {
            for (int x = 0; x < columns; x++)
            {
                above[x] = free[x, y] ? above[x] + 1 : 0;
            }

            for (int x = 0; x < columns; x++)
            {
                int high = above[x];
                for (int to = x; to < columns && high > 0; to++)
                {
                    high = Math.Min(high, above[to]);
                    int wide = to - x + 1, area = wide * high;
                    if (area > best.Area && wide * Step >= LeastWide && high * Step >= LeastHigh && area * Step * Step >= LeastArea)
                    {
                        best = (x, y - high + 1, wide, high, area);
                    }
                }
            }
        }

        return best;
    }

    /// <summary>All plaster, bricks or plain paint of one colour in one plane, seen from its front: x to the right from its lower left corner, y up.</summary>
    private sealed class Face
    {
        private readonly List<(Vector2 A, Vector2 B, Vector2 C)> _triangles = [];
        private readonly Vector3 _origin;
        private readonly Pose _plane;
        private Vector2 _min = new(float.MaxValue), _max = new(float.MinValue);

        private Face(Vector3 origin, Vector3 normal, Color color) => (_origin, _plane, Into, Color) = (origin, new Pose(origin, Maths.Yaw(-normal)), -normal, color);

        /// <summary>Into the wall.</summary>
        public Vector3 Into { get; }

        /// <summary>As it was painted, before dirt made it darker towards the ground.</summary>
        public Color Color { get; private set; }

        public float Width => _max.X - _min.X;

        public float Height => _max.Y - _min.Y;

        public Pose Pose => _plane with { Origin = _plane.Point(new Vector3(_min, 0f)) };

        /// <summary>The same for the same wall, whatever else is built.</summary>
        public int Seed => (int)MathF.Round(Pose.Origin.X * 2f) * 7919 + (int)MathF.Round(Pose.Origin.Z * 2f) * 104729 + (int)MathF.Round(_plane.Yaw);

        public static List<Face> Of(MeshBuilder mesh)
        {
            const float Flat = 0.02f, SameWay = 0.9995f, SamePlane = 0.006f, LeastPiece = 0.3f;
            var faces = new List<Face>();
            foreach (MeshBuilder.Batch batch in mesh.Batches.Where(batch => batch.Material is "surface/plaster" or "surface/paving" or Paint.Surface))
            {
                for (int i = 0; i < batch.Indices.Count; i += 3)
                {
                    MeshBuilder.BuiltCorner first = batch[i];
                    Vector3 a = first.Position, b = batch[i + 1].Position, c = batch[i + 2].Position, normal = first.Normal;
                    if (MathF.Abs(normal.Y) > Flat || (batch.Material == Paint.Surface && (first.TexCoord != Sheet.Plain || Vector3.Cross(b - a, c - a).Length() < LeastPiece)))
                    {
                        // No wall: ground, a picture, or a small thing.
                        continue;
                    }

                    Color color = Color.FromPacked(first.Color);
                    Face? face = faces.Find(f => Vector3.Dot(f.Into, normal) < -SameWay && MathF.Abs(Vector3.Dot(a - f._origin, normal)) < SamePlane && IsLike(f.Color, color));
                    if (face == null)
                    {
                        faces.Add(face = new Face(a, normal, color));
                    }

                    face.Color = color.G > face.Color.G ? color : face.Color;
                    face.Add(a, b, c);
                }
            }

            return faces;
        }

        public bool Covers(Vector2 at)
        {
            Vector2 p = at + _min;
            foreach ((Vector2 a, Vector2 b, Vector2 c) in _triangles)
            {
                float x = Cross(a, b, p), y = Cross(b, c, p), z = Cross(c, a, p);
                if ((x >= 0f && y >= 0f && z >= 0f) || (x <= 0f && y <= 0f && z <= 0f))
                {
                    return true;
                }
            }

            return false;
        }

        /// <summary>The same paint: light and dirt change how bright it is, and not its tone.</summary>
        private static bool IsLike(Color a, Color b)
        {
            const float Near = 0.02f;
            float sumA = a.R + a.G + a.B + 0.001f, sumB = b.R + b.G + b.B + 0.001f;
            return MathF.Abs(a.R / sumA - b.R / sumB) < Near && MathF.Abs(a.B / sumA - b.B / sumB) < Near && sumA / sumB is > 0.6f and < 1.67f;
        }

        private static float Cross(Vector2 a, Vector2 b, Vector2 p) => (b.X - a.X) * (p.Y - a.Y) - (b.Y - a.Y) * (p.X - a.X);

        private void Add(Vector3 a, Vector3 b, Vector3 c)
        {
            Vector2 p = On(a), q = On(b), r = On(c);
            _triangles.Add((p, q, r));
            _min = Vector2.Min(_min, Vector2.Min(p, Vector2.Min(q, r)));
            _max = Vector2.Max(_max, Vector2.Max(p, Vector2.Max(q, r)));
        }

        private Vector2 On(Vector3 place)
        {
            Vector3 local = _plane.Local(place);
            return new Vector2(local.X, local.Y);
        }
    }

    /// <summary>All faces of one material in a cell, as long as nothing hangs there.</summary>
    private sealed class Solid(MeshBuilder.Batch batch)
    {
        public MeshBuilder.Batch Batch => batch;

        /// <summary>Three corners for each face.</summary>
        public int Count { get; } = batch.Indices.Count;

        public Box Bounds { get; } = batch.Vertices.Aggregate(Box.Empty, (all, corner) => all.Grown(corner.Position));
    }
}
