/*
 * Turns the meshes of a room into faces with three or four corners, gives them rectangles in one
 * picture and works out place, direction and colour for the texels there. The constructor does
 * this in a fixed order: collect the faces, let coplanar wall quads share a rectangle, give the
 * remaining inner faces their own, pack the rectangles, fill the texel arrays. Until the packing,
 * a face's texels count from the corner of its rectangle; afterwards they count from the corner of
 * the picture. Later, Meshes rebuilds the room with those places stored at its corners, and
 * Triangles supplies the obstacles for the ray tracing.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>
/// Gives every four-sided face of a room a rectangle of its own in one picture. A wall with its windows is one rectangle
/// shared by its pieces, so that no seams show.
/// </summary>
public sealed class LightSheet
{
    /// <summary>Faces with fewer texels along a side get more rays for each, and no averaging.</summary>
    public const int LargeSide = 4;

    /// <summary>
    /// Corner numbers are stored as ushort, so a mesh must stay below 65536 corners; LargestMesh
    /// keeps it there.
    /// </summary>
    private const int PictureWidth = 1024, LargestMesh = 65000;
    /// <summary>
    /// The texel sizes are lengths in the room: a smaller number means a finer picture and more
    /// rays to trace. Inset is a length too, while Picture is a factor on colour.
    /// </summary>
    private const float FloorTexel = 0.04f, WallTexel = 0.05f, CeilingTexel = 0.07f, ThingTexel = 0.09f, Inset = 0.015f, Picture = 0.6f / 0.75f, SmallestArea = 1e-7f;

    /// <summary>
    /// Opposite corners of the room's box. Floor, ceiling and the clamping of shell texels are
    /// judged against them.
    /// </summary>
    private readonly Vector3 _low, _high;
    /// <summary>
    /// Stays in the order of creation, shared walls first. Arrange sorts only a view of it, so a
    /// patch's number in this list does not change with its place in the picture.
    /// </summary>
    private readonly List<Patch> _patches = [];
    private readonly List<Face> _faces = [];

    /// <summary>
    /// The order of the calls matters. Own takes only faces that ShareWalls left without a patch,
    /// Arrange needs the sizes of all patches, and FillTexels needs their final places and the
    /// Height that Arrange sets.
    /// </summary>
    public LightSheet(IEnumerable<(int Wall, MeshData Mesh)> built, Vector3 corner, Vector3 size)
    {
        (_low, _high) = (corner, corner + size);
        foreach ((int wall, MeshData mesh) in built)
        {
            foreach (MeshPart part in mesh.Parts)
            {
                Collect(mesh, part, wall);
            }
        }

        ShareWalls();
        foreach (Face face in _faces.Where(face => face.Patch == null && !face.IsOutside))
        {
            face.Patch = Own(face);
        }

        Arrange();
        FillTexels();
    }

    /// <summary>
    /// A quad counts as 4 - 2 = 2 triangles, a lone triangle as 1. Outside and painted faces are
    /// counted here, although Triangles leaves them out.
    /// </summary>
    public int TriangleCount => _faces.Sum(face => face.Count - 2);

    public int Width => PictureWidth;

    /// <summary>
    /// Follows from the packing and is 0 until Arrange has run; it is not rounded to any convenient
    /// size.
    /// </summary>
    public int Height { get; private set; }

    public IReadOnlyList<Patch> Patches => _patches;

    /// <summary>
    /// Indexed by y * Width + x, like Normals and Colors. Texels that no patch covers stay zero.
    /// </summary>
    public Vector3[] Positions { get; private set; } = [];

    public Vector3[] Normals { get; private set; } = [];

    /// <summary>The linear colour that each texel throws back.</summary>
    public Vector3[] Colors { get; private set; } = [];

    /// <summary>The same room again. Instead of light each corner has its place in the picture and its wall.</summary>
    public List<MeshData> Meshes()
    {
        var meshes = new List<MeshData>();
        List<Corner> corners = [];
        List<uint> places = [], walls = [];
        List<ushort> indices = [];
        List<MeshPart> parts = [];
        // One part for each material within a mesh. The ordinal sort makes the order of the parts
        // independent of the order in which materials turned up and of the machine's language.
        foreach (IGrouping<string, Face> material in _faces.GroupBy(face => face.Material).OrderBy(group => group.Key, StringComparer.Ordinal))
        {
            int start = indices.Count;
            foreach (Face face in material)
            {
                // Room for four corners is demanded even for a triangle, which keeps the test
                // simple. When the mesh is full, the material's part is closed, and the same
                // material goes on in a new mesh from index 0.
                if (corners.Count + 4 > LargestMesh)
                {
                    parts.Add(new MeshPart(material.Key, start, indices.Count - start));
                    Finish();
                    start = 0;
                }

                int first = corners.Count;
                for (int i = 0; i < face.Count; i++)
                {
                    corners.Add(face.Corners[i]);
                    // Aims at the middle of the texel and stretches the picture to the range of 16
                    // bits. At a width of 1024, texel 0 becomes 0.5 / 1024 * 65535, rounded 32,
                    // and texel 1023 becomes 65503. Faces without a patch get 0.
                    Vector2 at = face.Patch == null ? Vector2.Zero : (face.Texels[i] + new Vector2(0.5f)) / new Vector2(Width, Height) * ushort.MaxValue;
                    // x goes into the lower 16 bits, y into the upper 16.
                    places.Add((uint)MathF.Round(at.X) | ((uint)MathF.Round(at.Y) << 16));
                    walls.Add((uint)face.Wall);
                }

                // A fan around the first corner: 0 1 2, then 0 2 3. Collect recognises quads by
                // just this order.
                indices.AddRange([(ushort)first, (ushort)(first + 1), (ushort)(first + 2)]);
                if (face.Count == 4)
                {
                    indices.AddRange([(ushort)first, (ushort)(first + 2), (ushort)(first + 3)]);
                }
            }

            parts.Add(new MeshPart(material.Key, start, indices.Count - start));
        }

        // Closes the mesh still being filled; without this call its corners would be lost.
        Finish();
        return meshes;

        // Copies the lists into a mesh and empties them for the next one. It does not touch the
        // caller's start, which must go back to 0 if more faces follow.
        void Finish()
        {
            var mesh = new MeshData
            {
                Positions = [.. corners.Select(c => c.Position)],
                Normals = [.. corners.Select(c => c.Normal)],
                TexCoords = [.. corners.Select(c => c.TexCoord)],
                Colors = [.. corners.Select(c => c.Color)],
                Light = [[.. places], [.. walls]],
                Indices = [.. indices],
                Parts = [.. parts],
            };
            mesh.RecalculateBounds();
            meshes.Add(mesh);
            corners.Clear();
            places.Clear();
            walls.Clear();
            indices.Clear();
            parts.Clear();
        }
    }

    /// <summary>All triangles that stand in the light's way, with the texels at their corners.</summary>
    public (List<Vector3> Corners, List<Vector2> Texels) Triangles()
    {
        // Both lists run side by side, three entries for a triangle, so triangle n begins at n * 3
        // in either. LightTracer leads from a hit back to its texels by this rule.
        List<Vector3> corners = [];
        List<Vector2> texels = [];
        foreach (Face face in _faces.Where(face => !face.IsOutside && !face.IsPainted))
        {
            for (int i = 2; i < face.Count; i++)
            {
                corners.AddRange([face.Corners[0].Position, face.Corners[i - 1].Position, face.Corners[i].Position]);
                texels.AddRange([face.Texels[0], face.Texels[i - 1], face.Texels[i]]);
            }
        }

        return (corners, texels);
    }

    /// <summary>
    /// Splits a part into faces. Expects a plain triangle list, and joins two neighbouring
    /// triangles where they form a fan.
    /// </summary>
    private void Collect(MeshData mesh, MeshPart part, int wall)
    {
        ReadOnlySpan<ushort> all = mesh.Indices.AsSpan(part.FirstIndex, part.IndexCount);
        for (int i = 0; i < all.Length; i += 3)
        {
            // Indices 0 1 2 0 2 3 are a quad: the second triangle starts at the same corner and
            // goes on from the third. In a fan 0 1 2 0 2 3 0 3 4 the first two triangles become a
            // quad and the last stays alone.
            bool isQuad = i + 5 < all.Length && all[i + 3] == all[i] && all[i + 4] == all[i + 2];
            var face = new Face(part.Material, isQuad ? 4 : 3, wall);
            for (int corner = 0; corner < face.Count; corner++)
            {
                // The quad's fourth corner is the last index of its second triangle.
                int index = all[corner < 3 ? i + corner : i + 5];
                face.Corners[corner] = new Corner(mesh.Positions[index], mesh.Normals[index], mesh.TexCoords[index], mesh.Colors[index]);
            }

            // Steps over the second triangle. This must come before the area test, or a dropped
            // quad would have its second half read again as a face.
            i += isQuad ? 3 : 0;
            // Faces with next to no area are dropped for good, so they are missing from Meshes as
            // well.
            if (face.Area < SmallestArea)
            {
                continue;
            }

            // A single broken one would spread over the whole room with the light it throws back.
            if (face.Corners.Any(corner => !(corner.Normal.Length() is > 0.9f and < 1.1f)))
            {
                // The test above is written as a negated range so that a normal of NaN, for which
                // every comparison is false, ends up here too. The place is given relative to the
                // room's low corner.
                throw new InvalidDataException($"A face of '{part.Material}' at {face.Corners[0].Position - _low} has no direction.");
            }

            _faces.Add(face);
        }
    }

    /// <summary>
    /// Wall quads belong together if their rounded normals agree in X and Z and their planes lie at
    /// the same distance from the low corner, rounded to hundredths. A wall at x = 5 that faces -x
    /// has the key (-1, 0, -500).
    /// </summary>
    private void ShareWalls()
    {
        foreach (IGrouping<(int, int, int), Face> wall in _faces.Where(face => face.Count == 4 && face.Material.StartsWith("wall/", StringComparison.Ordinal))
            .GroupBy(face => ((int)MathF.Round(face.Normal.X), (int)MathF.Round(face.Normal.Z), (int)MathF.Round(Vector3.Dot(face.Normal, face.Corners[0].Position - _low) * 100f))))
        {
            // along runs level within the wall: for a normal of +z it is +x. Places are measured
            // from the first face's first corner, so min may well be negative.
            Vector3 normal = wall.First().Normal, along = Vector3.Cross(Vector3.UnitY, normal), from = wall.First().Corners[0].Position;
            Vector2 min = new(float.MaxValue), max = new(float.MinValue);
            foreach (Corner corner in wall.SelectMany(face => face.Corners))
            {
                Vector2 at = On(corner.Position);
                (min, max) = (Vector2.Min(min, at), Vector2.Max(max, at));
            }

            Vector2 size = max - min;
            // The lower corner of the rectangle around the wall's pieces, from which the patch's
            // four corners are built.
            Vector3 origin = from + along * min.X + Vector3.UnitY * min.Y;
            var patch = new Patch(origin, origin + along * size.X, origin + along * size.X + Vector3.UnitY * size.Y, origin + Vector3.UnitY * size.Y, normal, normal, normal, normal, Side(size.X, WallTexel), Side(size.Y, WallTexel), true);
            _patches.Add(patch);
            foreach (Face face in wall)
            {
                face.Patch = patch;
                for (int i = 0; i < 4; i++)
                {
                    // Spreads the piece over 0 to Width - 1 and 0 to Height - 1, so the wall's
                    // edges fall on the middles of the outermost texels.
                    face.Texels[i] = (On(face.Corners[i].Position) - min) / size * new Vector2(patch.Width - 1, patch.Height - 1);
                }
            }

            Vector2 On(Vector3 place) => new(Vector3.Dot(place - from, along), place.Y - from.Y);
        }
    }

    /// <summary>
    /// Maps the corners of a face to the corners of a new rectangle in their own order: 0 to 1 is
    /// its width, 1 to 2 its height.
    /// </summary>
    private Patch Own(Face face)
    {
        Corner[] c = face.Corners;

        // A lone triangle borrows a fourth corner from its longest way across.
        Corner last = face.Count == 4 ? c[3] : c[0] with { Position = (c[0].Position + c[2].Position) / 2f, Normal = Maths.Normalize(c[0].Normal + c[2].Normal) };
        // The longer of two opposite sides decides, so a face that narrows still gets enough
        // texels at its wide end.
        float across = MathF.Max((c[1].Position - c[0].Position).Length(), (c[2].Position - last.Position).Length());
        float up = MathF.Max((last.Position - c[0].Position).Length(), (c[2].Position - c[1].Position).Length());
        // Only the first corner's height is tested, with 0.05 of tolerance. A table top points up
        // too, but lies too high for a floor and gets ThingTexel.
        bool isFloor = face.Normal.Y > 0.9f && c[0].Position.Y < _low.Y + 0.05f, isCeiling = face.Normal.Y < -0.9f && c[0].Position.Y > _high.Y - 0.05f;
        float texel = isFloor ? FloorTexel : isCeiling ? CeilingTexel : ThingTexel;
        // Floor and ceiling pieces count as shell only above 1.5 in area; smaller ones are neither
        // clamped to the room nor measured for the exposure.
        var patch = new Patch(c[0].Position, c[1].Position, c[2].Position, last.Position, c[0].Normal, c[1].Normal, c[2].Normal, last.Normal, Side(across, texel), Side(up, texel), across * up > 1.5f && (isFloor || isCeiling));
        face.Texels[0] = Vector2.Zero;
        face.Texels[1] = new Vector2(patch.Width - 1, 0f);
        face.Texels[2] = new Vector2(patch.Width - 1, patch.Height - 1);
        face.Texels[3] = new Vector2(0f, patch.Height - 1);
        _patches.Add(patch);
        return patch;
    }

    /// <summary>
    /// One texel more than there are gaps, as both ends carry one: 1.02 at 0.05 makes 21 gaps and
    /// 22 texels. Two is the least, because FillTexels divides by the side less one; the upper
    /// limit keeps a patch within a row.
    /// </summary>
    private static int Side(float length, float texel) => Math.Clamp((int)MathF.Ceiling(length / texel) + 1, 2, PictureWidth);

    /// <summary>
    /// Packs the patches in rows from left to right. With the tallest first, patches in a row have
    /// similar heights and little is wasted below them.
    /// </summary>
    private void Arrange()
    {
        int left = 0, top = 0, row = 0;
        foreach (Patch patch in _patches.OrderByDescending(p => p.Height).ThenByDescending(p => p.Width))
        {
            // With 600 texels taken, a patch 500 wide no longer fits into 1024 and opens a row
            // below the tallest patch of the current one.
            if (left + patch.Width > PictureWidth)
            {
                (left, top, row) = (0, top + row, 0);
            }

            (patch.Left, patch.Top) = (left, top);
            left += patch.Width;
            row = Math.Max(row, patch.Height);
        }

        Height = top + row;
        // Moves the texels from patch to picture coordinates. A second run would shift them twice.
        foreach (Face face in _faces.Where(face => face.Patch != null))
        {
            for (int i = 0; i < 4; i++)
            {
                face.Texels[i] += new Vector2(face.Patch!.Left, face.Patch.Top);
            }
        }
    }

    private void FillTexels()
    {
        Positions = new Vector3[Width * Height];
        Normals = new Vector3[Width * Height];
        Colors = new Vector3[Width * Height];
        foreach (Patch patch in _patches)
        {
            float across = (patch.B - patch.A).Length(), up = (patch.D - patch.A).Length();
            // On flat patches the outermost samples move in from the edge, by Inset but at most by
            // a quarter of the side, so that the limits of the clamps below cannot cross. Round
            // things keep their edges, where neighbours must sample the same points.
            Vector2 inset = patch.IsFlat ? new(MathF.Min(0.25f, Inset / MathF.Max(across, 0.001f)), MathF.Min(0.25f, Inset / MathF.Max(up, 0.001f))) : Vector2.Zero;
            for (int y = 0; y < patch.Height; y++)
            {
                float t = Math.Clamp(y / (patch.Height - 1f), inset.Y, 1f - inset.Y);
                for (int x = 0; x < patch.Width; x++)
                {
                    float s = Math.Clamp(x / (patch.Width - 1f), inset.X, 1f - inset.X);
                    Vector3 at = Vector3.Lerp(Vector3.Lerp(patch.A, patch.B, s), Vector3.Lerp(patch.D, patch.C, s), t);
                    Vector3 normal = Vector3.Lerp(Vector3.Lerp(patch.NormalA, patch.NormalB, s), Vector3.Lerp(patch.NormalD, patch.NormalC, s), t);
                    if (patch.IsShell)
                    {
                        // The shell's faces reach beyond the room's corners, and behind the strips along floor and ceiling;
                        // what lies there must not darken the corner.
                        Vector3 gap = new Vector3(Inset) * (Vector3.One - Vector3.Abs(normal));
                        // A wall gives up the cornice's height at its top, a ceiling the cornice's
                        // depth on its four sides, and a floor nothing but the gap.
                        Vector3 strips = MathF.Abs(normal.Y) < 0.5f ? new(0f, RoomShell.CorniceHeight, 0f) : new(RoomShell.CorniceDepth, 0f, RoomShell.CorniceDepth);
                        Vector3 inside = Vector3.Clamp(at, _low + gap + (normal.Y < -0.5f ? strips : Vector3.Zero), _high - gap - (normal.Y < 0.5f ? strips : Vector3.Zero));
                        // Puts back the distance along the normal that the clamp may have changed,
                        // so the point slides within its plane and does not leave the surface.
                        at = inside + normal * Vector3.Dot(at - inside, normal);
                    }

                    int texel = (patch.Top + y) * Width + patch.Left + x;
                    (Positions[texel], Normals[texel]) = (at, Maths.Normalize(normal));
                }
            }
        }

        foreach (Face face in _faces.Where(face => face.Patch != null))
        {
            Vector2 min = new(float.MaxValue), max = new(float.MinValue);
            Vector3 color = Vector3.Zero;
            for (int i = 0; i < 4; i++)
            {
                (min, max) = (Vector2.Min(min, face.Texels[i]), Vector2.Max(max, face.Texels[i]));
                // A triangle's last corner stands in for the missing fourth, so the weights are
                // 1/4, 1/4 and 1/2.
                color += Color.FromPacked(face.Corners[Math.Min(i, face.Count - 1)].Color).Rgb / 4f;
            }

            color *= face.Material == "surface/rooms" ? Picture : 1f;
            for (int y = (int)MathF.Floor(min.Y); y <= (int)MathF.Ceiling(max.Y) && y < Height; y++)
            {
                for (int x = (int)MathF.Floor(min.X); x <= (int)MathF.Ceiling(max.X) && x < Width; x++)
                {
                    // Squaring brings the stored colour to linear light: 0.8 becomes 0.64. The
                    // limit of 0.9 makes a surface swallow some light at each bounce, so the sums
                    // cannot grow without end. Where pieces of a wall touch, the later face wins.
                    Colors[y * Width + x] = Vector3.Min(color * color, new Vector3(0.9f));
                }
            }
        }
    }

    /// <summary>A rectangle in the picture and the four-sided face that it covers.</summary>
    /// <param name="IsShell">Floor, wall or ceiling.</param>
    public sealed record Patch(Vector3 A, Vector3 B, Vector3 C, Vector3 D, Vector3 NormalA, Vector3 NormalB, Vector3 NormalC, Vector3 NormalD, int Width, int Height, bool IsShell)
    {
        public int Left { get; set; }

        public int Top { get; set; }

        /// <summary>
        /// Compares the normals at opposite corners; 0.999 allows them to differ by about 2.5
        /// degrees.
        /// </summary>
        public bool IsFlat { get; } = Vector3.Dot(NormalA, NormalC) > 0.999f && Vector3.Dot(NormalB, NormalD) > 0.999f;

        /// <summary>Neighbours on round things must see the same, or their seams show.</summary>
        public bool IsLarge => IsFlat && Width >= LargeSide && Height >= LargeSide;

        /// <summary>Square metres for each texel.</summary>
        public float TexelArea => Vector3.Cross(B - A, D - A).Length() / (Width * Height);
    }

    private readonly record struct Corner(Vector3 Position, Vector3 Normal, Vector2 TexCoord, uint Color);

    private sealed class Face(string material, int count, int wall)
    {
        public string Material => material;

        public int Count => count;

        /// <summary>The wall that it vanishes with, or 0.</summary>
        public int Wall => wall;

        /// <summary>Sky and roofs behind the windows have their own light.</summary>
        public bool IsOutside { get; } = material.StartsWith("far/", StringComparison.Ordinal);

        /// <summary>Paint lies on its ground and throws no shade there.</summary>
        public bool IsPainted { get; } = material.StartsWith("painted/", StringComparison.Ordinal);

        public Corner[] Corners { get; } = new Corner[count];

        /// <summary>
        /// Has four entries even for a triangle, since Arrange and FillTexels run over four.
        /// </summary>
        public Vector2[] Texels { get; } = new Vector2[4];

        /// <summary>
        /// Stays null for outside faces; Meshes then writes place 0 for their corners.
        /// </summary>
        public Patch? Patch { get; set; }

        public Vector3 Normal => Corners[0].Normal;

        /// <summary>
        /// Half the cross products of the fan's two triangles. For a triangle the last corner is
        /// also the third, so the second term is zero.
        /// </summary>
        public float Area => (Vector3.Cross(Corners[1].Position - Corners[0].Position, Corners[2].Position - Corners[0].Position).Length()
            + Vector3.Cross(Corners[2].Position - Corners[0].Position, Corners[^1].Position - Corners[0].Position).Length()) / 2f;
    }
}
