/*
 * Turns a vehicle's facets into meshes. The constructor records which faces meet at each corner;
 * both the smooth normals and the ink line are worked out from that record. Build picks facets by
 * group, moves them into the space given by origin and turn, and welds equal corners, while Skin
 * yields all facets where they stand. The tables are indexed by a facet's position in the list, so
 * the list must not change once the mesher exists.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.Vehicles;

/// <summary>Gives a built vehicle its rounded edges, its own shade and its ink line, and puts each group into the space in which it moves.</summary>
public sealed class VehicleMesher
{
    /// <summary>Faces that meet at a flatter angle than this look like one surface.</summary>
    private static readonly float s_smooth = MathF.Cos(42f * Maths.DegreesToRadians);

    private const float DarkestShade = 0.42f, Line = 0.0042f;

    private static readonly Color s_ink = Color.Parse("1B1720");

    private readonly IReadOnlyList<SolidBuilder.Facet> _facets;
    private readonly Shade _shade;
    /// <summary>
    /// Faces that touch each corner, by solid and rounded position. The solid is part of the key,
    /// so two solids that touch do not smooth into each other.
    /// </summary>
    private readonly Dictionary<(int, Vector3), List<int>> _around = [];
    private readonly Vector3[] _normals;

    public VehicleMesher(IReadOnlyList<SolidBuilder.Facet> facets)
    {
        _facets = facets;
        _shade = new Shade(facets);
        _normals = [.. facets.Select(facet => facet.Normal)];
        for (int i = 0; i < facets.Count; i++)
        {
            foreach (Vector3 corner in (ReadOnlySpan<Vector3>)[facets[i].A, facets[i].B, facets[i].C])
            {
                (int, Vector3) key = KeyOf(i, corner);
                if (!_around.TryGetValue(key, out List<int>? faces))
                {
                    _around.Add(key, faces = []);
                }

                faces.Add(i);
            }
        }
    }

    /// <param name="hasLine">Whether it gets an ink line: the same skin once more, a little larger and seen from within.</param>
    public MeshData? Build(Func<VehicleGroup, bool> groups, Vector3 origin, Quaternion turn, bool hasLine)
    {
        var mesh = new MeshBuilder { Step = 50f };
        // The conjugate undoes a unit quaternion's turn; with origin subtracted first, the pivot
        // comes to lie at zero.
        Quaternion back = Quaternion.Conjugate(turn);
        for (int i = 0; i < _facets.Count; i++)
        {
            SolidBuilder.Facet facet = _facets[i];
            if (!groups(facet.Group))
            {
                continue;
            }

            Paint paint = facet.Paint.ToPaint();
            mesh.Face(paint, Corner(paint, facet.A), Corner(paint, facet.B), Corner(paint, facet.C));
            if (hasLine)
            {
                Paint ink = Paint.Plain(s_ink);
                // B and C change places, which reverses the winding and makes this skin face
                // inwards.
                mesh.Face(ink, Outer(ink, facet.A), Outer(ink, facet.C), Outer(ink, facet.B));
            }

            int Corner(Paint paint, Vector3 at)
            {
                Vector3 normal = NormalAt(i, at);
                // The light is asked for at the untransformed place, because the shade was built
                // from the facets as they stand in the vehicle.
                return mesh.Corner(paint, Vector3.Transform(at - origin, back), Vector3.Transform(normal, back), LightAt(at, normal));
            }

            int Outer(Paint paint, Vector3 at)
            {
                Vector3 mean = Vector3.Zero;
                // Takes every face at the corner, without the angle test of NormalAt: at a hard
                // edge all faces must push the corner to one place, or the outer skin would split
                // open there.
                foreach (int face in _around[KeyOf(i, at)])
                {
                    mean += _normals[face];
                }

                mean = Maths.Normalize(mean);
                return mesh.Corner(paint, Vector3.Transform(at + mean * Line - origin, back), Vector3.Transform(mean, back));
            }
        }

        return mesh.IsEmpty ? null : Weld(mesh.Meshes()[0]);
    }

    /// <summary>The whole vehicle in one piece, for whoever paints and places it himself: three corners for each face.</summary>
    public IEnumerable<SkinCorner> Skin()
    {
        for (int i = 0; i < _facets.Count; i++)
        {
            foreach (Vector3 at in (Vector3[])[_facets[i].A, _facets[i].B, _facets[i].C])
            {
                Vector3 normal = NormalAt(i, at);
                yield return new SkinCorner(at, normal, _facets[i].Paint, LightAt(at, normal));
            }
        }
    }

    /// <summary>
    /// A shade of 0 gives 0.42, 0.5 gives 0.71 and 1 gives 1.
    /// </summary>
    private float LightAt(Vector3 at, Vector3 normal) => DarkestShade + (1f - DarkestShade) * _shade.At(at, normal);

    private Vector3 NormalAt(int facet, Vector3 at)
    {
        Vector3 own = _normals[facet], sum = Vector3.Zero;
        foreach (int other in _around[KeyOf(facet, at)])
        {
            // The dot product of unit normals is the cosine of their angle, and that of 42 degrees
            // is about 0.743: faces 30 degrees apart (0.866) blend, those 90 degrees apart (0)
            // keep a hard edge.
            if (Vector3.Dot(_normals[other], own) > s_smooth)
            {
                // Weighted by area, so a sliver hardly tilts the normal of a large face beside it.
                sum += _normals[other] * _facets[other].Area;
            }
        }

        return Maths.Normalize(sum) is var normal && normal != Vector3.Zero ? normal : own;
    }

    /// <summary>
    /// Rounds to steps of 1/5000, so that tiny float differences rarely part a corner: 0.12341 and
    /// 0.12344 both become 617.
    /// </summary>
    private (int, Vector3) KeyOf(int facet, Vector3 at) => (_facets[facet].Solid, new Vector3(MathF.Round(at.X * 5000f), MathF.Round(at.Y * 5000f), MathF.Round(at.Z * 5000f)));

    /// <summary>Corners that are equal in everything are one.</summary>
    private static MeshData Weld(MeshData mesh)
    {
        // The position must match exactly, the normal only to a hundredth. The part is in the key,
        // so no corner is shared between parts.
        var places = new Dictionary<(Vector3, Vector3, uint, int), ushort>();
        List<int> kept = [];
        var indices = new ushort[mesh.Indices.Length];
        for (int part = 0; part < mesh.Parts.Length; part++)
        {
            for (int i = mesh.Parts[part].FirstIndex, end = i + mesh.Parts[part].IndexCount; i < end; i++)
            {
                int corner = mesh.Indices[i];
                Vector3 normal = mesh.Normals[corner];
                (Vector3, Vector3, uint, int) key = (mesh.Positions[corner], new Vector3(MathF.Round(normal.X * 100f), MathF.Round(normal.Y * 100f), MathF.Round(normal.Z * 100f)), mesh.Colors[corner], part);
                if (!places.TryGetValue(key, out ushort place))
                {
                    places.Add(key, place = (ushort)kept.Count);
                    kept.Add(corner);
                }

                // Each index stays at its old position in the array, so the part ranges still fit
                // and are passed on unchanged.
                indices[i] = place;
            }
        }

        var welded = new MeshData
        {
            Positions = [.. kept.Select(i => mesh.Positions[i])], Normals = [.. kept.Select(i => mesh.Normals[i])],
            TexCoords = [.. kept.Select(i => mesh.TexCoords[i])], Colors = [.. kept.Select(i => mesh.Colors[i])], Indices = indices, Parts = mesh.Parts,
        };
        welded.RecalculateBounds();
        return welded;
    }
}

/// <summary>A corner of a vehicle's skin, and the share of light that the vehicle itself lets through to it.</summary>
public readonly record struct SkinCorner(Vector3 At, Vector3 Normal, VehiclePaint Paint, float Light);
