using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>
/// Lets a room go on behind its walls. A camera that stands back through one of them sees floor, ceiling and the walls beside
/// it come up to the eye, instead of where they end. Each piece is there only while the wall before it has vanished.
/// </summary>
public sealed class RoomEnds
{
    /// <summary>How far it goes on, and how near to the shell's own planes its strips and battens lie.</summary>
    public const float Beyond = 5f;
    private const float Strips = 0.055f, Touching = 0.002f;

    /// <summary>Of the pictures that are cut out, only what was rolled along a wall reaches its end.</summary>
    private const string Border = "painted/rooms";

    private static readonly uint s_paper = new Color(0.75f, 0.75f, 0.75f).Packed;
    private static readonly Vector3[] s_outward = [Vector3.UnitZ, Vector3.UnitX, -Vector3.UnitZ, -Vector3.UnitX];

    /// <summary>Pictures hang here, too: before the lens the longest stretch of a wall would be bare.</summary>
    private const float FirstPicture = 0.45f, Between = 0.4f, Eyes = 1.78f, Uneven = 0.05f, OffPaint = 0.012f;

    private readonly Vector3 _low, _high;
    private readonly RoomPictures _pictures;
    private readonly IReadOnlyList<(string Name, float Width)> _spare;
    private readonly List<Triangle> _shell = [];
    private readonly List<(Triangle One, Triangle Two)> _made = [];

    private int _hung;

    private RoomEnds(IEnumerable<MeshData> meshes, Vector3 corner, Vector3 size, RoomPictures pictures, IReadOnlyList<(string Name, float Width)> spare)
    {
        (_low, _high, _pictures, _spare) = (corner, corner + size, pictures, spare);
        foreach (MeshData mesh in meshes)
        {
            foreach (MeshPart part in mesh.Parts.Where(static part => part.Material is "surface/sheet" or Border || part.Material.StartsWith("wall/", StringComparison.Ordinal) || part.Material.StartsWith("ground/", StringComparison.Ordinal)))
            {
                for (int i = part.FirstIndex; i < part.FirstIndex + part.IndexCount; i += 3)
                {
                    var triangle = new Triangle(part.Material, Read(mesh, i), Read(mesh, i + 1), Read(mesh, i + 2), mesh.Light[1][mesh.Indices[i]]);
                    if (IsShell(triangle))
                    {
                        _shell.Add(triangle);
                    }
                }
            }
        }

        for (int wall = 0; wall < s_outward.Length; wall++)
        {
            Extend(wall);
        }
    }

    /// <param name="meshes">The room as it was built, with its places in the picture of its light.</param>
    /// <param name="spare">Pictures that hang nowhere in the room, and how wide they are.</param>
    public static MeshData Build(IEnumerable<MeshData> meshes, Vector3 corner, Vector3 size, RoomPictures pictures, IReadOnlyList<(string Name, float Width)> spare)
    {
        var ends = new RoomEnds(meshes, corner, size, pictures, spare);
        List<Corner> corners = [];
        List<uint> walls = [];
        List<ushort> indices = [];
        List<MeshPart> parts = [];
        foreach (IGrouping<string, (Triangle One, Triangle Two)> material in ends._made.GroupBy(static made => made.One.Material).OrderBy(static group => group.Key, StringComparer.Ordinal))
        {
            int first = indices.Count;
            foreach ((Triangle one, Triangle two) in material)
            {
                foreach (Triangle triangle in (ReadOnlySpan<Triangle>)[one, two])
                {
                    indices.AddRange([(ushort)corners.Count, (ushort)(corners.Count + 1), (ushort)(corners.Count + 2)]);
                    corners.AddRange([triangle.A, triangle.B, triangle.C]);
                    walls.AddRange([triangle.Walls, triangle.Walls, triangle.Walls]);
                }
            }

            parts.Add(new MeshPart(material.Key, first, indices.Count - first));
        }

        var mesh = new MeshData
        {
            Positions = [.. corners.Select(static corner => corner.Position)],
            Normals = [.. corners.Select(static corner => corner.Normal)],
            TexCoords = [.. corners.Select(static corner => corner.TexCoord)],
            Colors = [.. corners.Select(static corner => corner.Color)],
            Light = [[.. corners.Select(static corner => corner.Light)], [.. walls]],
            Indices = [.. indices],
            Parts = [.. parts],
        };
        mesh.RecalculateBounds();
        return mesh;
    }

    private static Corner Read(MeshData mesh, int index)
    {
        int at = mesh.Indices[index];
        return new Corner(mesh.Positions[at], mesh.Normals[at], mesh.TexCoords[at], mesh.Colors[at], mesh.Light[0][at]);
    }

    /// <summary>How far a place lies outside a wall.</summary>
    private float Outside(Vector3 place, int wall) => Vector3.Dot(place - (wall < 2 ? _high : _low), s_outward[wall]);

    private bool IsShell(in Triangle triangle)
    {
        Vector3 normal = triangle.A.Normal;
        float off = normal.Y > 0.9f ? triangle.A.Position.Y - _low.Y : normal.Y < -0.9f ? _high.Y - triangle.A.Position.Y : OffWall(triangle);
        return triangle.Material.StartsWith("ground/", StringComparison.Ordinal) ? MathF.Abs(off) < Touching : off > -Touching && off < Strips && normal.Y < 0.9f;
    }

    private float OffWall(in Triangle triangle)
    {
        for (int wall = 0; wall < s_outward.Length; wall++)
        {
            if (Vector3.Dot(triangle.A.Normal, s_outward[wall]) < -0.99f)
            {
                return -Outside(triangle.A.Position, wall);
            }
        }

        return float.MaxValue;
    }

    /// <summary>Draws out whatever ends at a wall, and closes it far behind.</summary>
    private void Extend(int wall)
    {
        Vector3 way = s_outward[wall];
        var next = new List<Triangle>();
        foreach (Triangle triangle in _shell)
        {
            if (MathF.Abs(Vector3.Dot(triangle.A.Normal, way)) > 0.5f)
            {
                continue;
            }

            ReadOnlySpan<Corner> corners = [triangle.A, triangle.B, triangle.C];
            for (int i = 0; i < 3; i++)
            {
                (Corner a, Corner b, Corner c) = (corners[i], corners[(i + 1) % 3], corners[(i + 2) % 3]);
                float inward = Outside(a.Position, wall) - Outside(c.Position, wall);
                if (Outside(a.Position, wall) < -Touching || Outside(b.Position, wall) < -Touching || inward < 0.01f)
                {
                    continue;
                }

                // The texture goes on as it came.
                Vector3 edge = b.Position - a.Position;
                float along = Vector3.Dot(c.Position - a.Position, edge) / edge.LengthSquared();
                Vector2 pace = (a.TexCoord + (b.TexCoord - a.TexCoord) * along - c.TexCoord) / inward;
                uint walls = triangle.With(wall);
                if (triangle.Material == Border)
                {
                    Repeat(wall, walls, a, b, pace, inward);
                    continue;
                }

                Corner farA = Move(a), farB = Move(b);
                Put(next, triangle.Material, walls, b, a, farA, farB);
                if (triangle.Material.StartsWith("wall/", StringComparison.Ordinal) && (triangle.Walls & 0xFF00) == 0)
                {
                    Hang(wall, walls, a, b);
                }

                // Only one of both side walls goes on round the corner.
                if (triangle.A.Normal.X + triangle.A.Normal.Z > 0.5f && OffWall(triangle) < Touching)
                {
                    Close(triangle.Material, wall, farA, farB, pace);
                }

                Corner Move(in Corner corner)
                {
                    float left = Beyond - Outside(corner.Position, wall);
                    return corner with { Position = corner.Position + way * left, TexCoord = corner.TexCoord + pace * left };
                }
            }
        }

        _shell.AddRange(next);
    }

    /// <summary>A border is a picture among others: it goes on in pieces, each turned round, so that all fit together.</summary>
    private void Repeat(int wall, uint walls, in Corner a, in Corner b, Vector2 pace, float length)
    {
        (Corner nearA, Corner nearB) = (a, b);
        for (float at = 0f, turn = -1f; at < Beyond; at += length, turn = -turn)
        {
            float step = MathF.Min(length, Beyond - at);
            Corner farA = Move(nearA), farB = Move(nearB);
            Put(null, Border, walls, nearB, nearA, farA, farB);
            (nearA, nearB) = (farA, farB);

            Corner Move(in Corner corner) => corner with { Position = corner.Position + s_outward[wall] * step, TexCoord = corner.TexCoord + pace * (step * turn) };
        }
    }

    /// <summary>Puts a row of pictures on a wall that goes on from an edge at a corner, if the edge is as high as eyes.</summary>
    private void Hang(int wall, uint walls, in Corner a, in Corner b)
    {
        (Corner low, Corner high) = a.Position.Y < b.Position.Y ? (a, b) : (b, a);
        float share = (_low.Y + Eyes - low.Position.Y) / (high.Position.Y - low.Position.Y);
        if (share is not (> 0f and < 1f) || _spare.Count == 0)
        {
            return;
        }

        uint light = Mix(low.Light & 0xFFFF, high.Light & 0xFFFF) | (Mix(low.Light >> 16, high.Light >> 16) << 16);
        Vector3 normal = a.Normal, right = Vector3.Cross(normal, Vector3.UnitY);
        Corner plain = low with { Light = light, Color = s_paper };
        for (float at = FirstPicture; ; _hung++)
        {
            (string name, float width) = _spare[_hung % _spare.Count];
            if (at + width > Beyond)
            {
                break;
            }

            Vector3 middle = low.Position + s_outward[wall] * (at + width / 2f - Outside(low.Position, wall)) + normal * OffPaint;
            middle.Y = _low.Y + Eyes + Uneven * (_hung % 3);
            Put(null, "surface/rooms", walls, At(-1f, -1f), At(1f, -1f), At(1f, 1f), At(-1f, 1f));
            at += width + Between;

            Corner At(float x, float y) => plain with
            {
                Position = middle + (right * x + Vector3.UnitY * (y * _pictures.Shape(name))) * (width / 2f), TexCoord = _pictures.At(name, (x + 1f) / 2f, (1f - y) / 2f),
            };
        }

        uint Mix(uint from, uint to) => (uint)MathF.Round(from + ((float)to - from) * share);
    }

    private void Close(string material, int wall, in Corner a, in Corner b, Vector2 pace)
    {
        Vector3 inward = -s_outward[wall], across = Vector3.Abs(Vector3.Cross(Vector3.UnitY, inward));
        float from = Vector3.Dot(_low, across) - Beyond, to = Vector3.Dot(_high, across) + Beyond;
        (Corner low, Corner high) = a.Position.Y < b.Position.Y ? (a, b) : (b, a);
        Corner lowLeft = At(low, from), lowRight = At(low, to), highRight = At(high, to), highLeft = At(high, from);
        bool isTurned = Vector3.Dot(Vector3.Cross(lowRight.Position - lowLeft.Position, highLeft.Position - lowLeft.Position), inward) > 0f;
        uint walls = (uint)(wall + 1) << 8;
        if (isTurned)
        {
            Put(null, material, walls, lowRight, lowLeft, highLeft, highRight);
        }
        else
        {
            Put(null, material, walls, lowLeft, lowRight, highRight, highLeft);
        }

        Corner At(in Corner corner, float place) => corner with
        {
            Position = corner.Position + across * (place - Vector3.Dot(corner.Position, across)),
            Normal = inward,
            TexCoord = corner.TexCoord + pace * (place - from),
        };
    }

    private void Put(List<Triangle>? next, string material, uint walls, in Corner a, in Corner b, in Corner c, in Corner d)
    {
        Triangle one = new(material, a, b, c, walls), two = new(material, a, c, d, walls);
        _made.Add((one, two));
        next?.AddRange([one, two]);
    }

    private readonly record struct Corner(Vector3 Position, Vector3 Normal, Vector2 TexCoord, uint Color, uint Light);

    /// <param name="Walls">The wall with which it vanishes, and in the next bytes those that have to be gone before it shows.</param>
    private readonly record struct Triangle(string Material, Corner A, Corner B, Corner C, uint Walls)
    {
        public uint With(int wall) => Walls | ((uint)(wall + 1) << ((Walls & 0xFF00) == 0 ? 8 : 16));
    }
}
