/*
 * Turns an animal's shapes into one skinned mesh for each detail level. Build puts the fixed
 * shapes into a body skin and groups the loose ones by joint, then Reduce meshes each skin's
 * distance field once and thins it to the skin's budgets. Finish joins the surfaces of one level
 * into shared vertex lists, asking the picture for texture places and the rig for bone weights,
 * and the rig stretches the result. Shapes describe only the right half or the middle, so Skin
 * mirrors each query.
 */
using System.Numerics;
using Corvane.ContentBuilder.People;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.Animals;

/// <summary>Melts the lines of an animal into one skin, with skins of their own for wings and jaws.</summary>
internal sealed class AnimalSculptor(Animal animal)
{
    /// <summary>
    /// One triangle budget per level, finest first; both arrays need at least
    /// PersonModel.LevelCount entries, because Build reads a surface for each level.
    /// </summary>
    private static readonly int[] s_budgets = [4200, 2000, 620], s_looseBudgets = [900, 300, 90];

    private readonly AnimalRig _rig = new(animal);
    private readonly AnimalPicture _picture = new(animal);
    /// <summary>
    /// Grid spacing follows the hip height: hips at 310 give 5, while anything above 434 stays at
    /// 7.
    /// </summary>
    private readonly float _cell = Math.Clamp(animal.Joints["hips"].Y / 62f, 2.2f, 7f);

    public PersonModel Build()
    {
        AnimalShape[] shapes = [.. animal.Shapes];
        // The body needs at least one shape that isn't loose, since Skin.Distance starts from the
        // first.
        List<Skin> skins = [new Skin([.. shapes.Where(shape => !shape.IsLoose)], false, s_budgets)];
        // The first three letters of the joint decide which loose shapes melt together, so joint
        // names can't be shorter.
        skins.AddRange(shapes.Where(shape => shape.IsLoose).GroupBy(shape => shape.Joint[..3]).Select(group => new Skin([.. group], group.Key == "jaw", s_looseBudgets)));
        Surface[][] surfaces = [.. skins.Select(Reduce)];
        var meshes = new MeshData[PersonModel.LevelCount];
        for (int level = 0; level < meshes.Length; level++)
        {
            meshes[level] = Finish(skins, [.. surfaces.Select(surface => surface[level])]);
            _rig.Stretch(meshes[level]);
        }

        return new PersonModel
        {
            Id = animal.Id, Name = animal.Name, Height = Skeleton.Height * animal.Size, SkinColor = animal.ColorOf(shapes[0]), Joints = _rig.Joints, Levels = meshes,
            HeadTop = meshes[0].Bounds.Max.Y, EyeHeight = meshes[0].Bounds.Max.Y * 0.9f, Picture = _picture.Paint(), PictureSize = FaceCells.PictureSize,
        };
    }

    private Surface[] Reduce(Skin skin)
    {
        Box box = Box.Empty;
        foreach (AnimalShape shape in skin.Shapes)
        {
            // The box takes in the mirrored twin too, or the left half would lie outside the
            // meshed space.
            box = box.Grown(Box.Around(shape.Middle, shape.Reach * 2f)).Grown(Box.Around(shape.Middle with { X = -shape.Middle.X }, shape.Reach * 2f));
        }

        var simplifier = new Simplifier(Mesher.Mesh(skin.Distance, box.Grown(_cell * 1.5f), _cell), p => skin.IsHead(p) ? 2.2f : 1f);
        return [.. skin.Budgets.Select((budget, level) =>
        {
            Surface reduced = simplifier.Reduce(budget);
            for (int i = 0; i < reduced.Points.Length; i++)
            {
                reduced.Points[i] = Mesher.Settle(skin.Distance, reduced.Points[i], 3, level == 0 ? 2f : 5f);
            }

            return reduced;
        })];
    }

    private MeshData Finish(List<Skin> skins, Surface[] surfaces)
    {
        var positions = new List<Vector3>();
        var normals = new List<Vector3>();
        var places = new List<Vector2>();
        var colors = new List<uint>();
        var bones = new List<byte>();
        var weights = new List<byte>();
        var indices = new List<ushort>();
        Span<(int Bone, float Weight)> shares = stackalloc (int, float)[4];
        for (int s = 0; s < skins.Count; s++)
        {
            (Skin skin, Surface surface) = (skins[s], surfaces[s]);
            // Made anew for each skin, because corner numbers start again with each surface. A
            // corner used in two views becomes two vertices, as its texture places differ.
            var made = new Dictionary<(int, AnimalPicture.View), ushort>();
            for (int t = 0; t < surface.Triangles.Length; t += 3)
            {
                Vector3 a = surface.Points[surface.Triangles[t]], b = surface.Points[surface.Triangles[t + 1]], c = surface.Points[surface.Triangles[t + 2]];
                // The cross product is negated: corners (0,0,0), (1,0,0), (0,1,0) face towards -Z.
                Vector3 middle = (a + b + c) / 3f, face = -Maths.Normalize(Vector3.Cross(b - a, c - a));
                // Chosen once per triangle, so its three corners never lie in different views of
                // the picture.
                AnimalPicture.View view = _picture.Choose(middle, face, skin.IsHead(middle), skin.IsJaw);
                for (int k = 0; k < 3; k++)
                {
                    int corner = surface.Triangles[t + k];
                    if (!made.TryGetValue((corner, view), out ushort number))
                    {
                        // Indices have 16 bits: vertex 65,536 throws here instead of wrapping
                        // round to the first.
                        number = checked((ushort)positions.Count);
                        made[(corner, view)] = number;
                        // Taken from the distance field and not the triangle, so vertices doubled
                        // between views keep the same normal and show no crease.
                        Vector3 p = surface.Points[corner], normal = Mesher.Gradient(skin.Distance, p, 1.2f);
                        positions.Add(p / 1000f);
                        normals.Add(normal);
                        places.Add(_picture.Place(view, p) / FaceCells.PictureSize);
                        colors.Add(Color.White.WithAlpha(OpennessOf(skin, p, normal)).Packed);
                        _rig.Weigh(p, skin.Shapes[0].IsLoose, shares);
                        AddWeights(shares, bones, weights);
                    }

                    indices.Add(number);
                }
            }
        }

        return new MeshData
        {
            Positions = [.. positions], Normals = [.. normals], TexCoords = [.. places], Colors = [.. colors], Indices = [.. indices],
            BoneIndices = [.. bones], BoneWeights = [.. weights], Parts = [new MeshPart("person", 0, indices.Count)],
        };
    }

    /// <summary>How little the body itself hides a spot from the sky.</summary>
    private float OpennessOf(Skin skin, Vector3 p, Vector3 normal)
    {
        // Looks outwards at three distances and compares the free space with the step. A mean of
        // 0.5 gives 0.5 * 1.3 - 0.06 = 0.59; about 0.82 already counts as fully open.
        float open = 0f;
        foreach (float step in (ReadOnlySpan<float>)[2f, 5f, 9f])
        {
            open += Math.Clamp(skin.Distance(p + normal * (step * _cell)) / (step * _cell), 0f, 1f);
        }

        return Math.Clamp(open / 3f * 1.3f - 0.06f, 0f, 1f);
    }

    private static void AddWeights(ReadOnlySpan<(int Bone, float Weight)> shares, List<byte> bones, List<byte> weights)
    {
        // The first bone takes what rounding leaves, so the bytes sum to 255: weights 0.5, 0.25,
        // 0.25, 0 become 127, 64, 64, 0.
        int left = 255;
        Span<byte> bytes = stackalloc byte[4];
        for (int k = 3; k > 0; k--)
        {
            bytes[k] = (byte)(shares[k].Weight * 255f + 0.5f);
            left -= bytes[k];
        }

        bytes[0] = (byte)left;
        for (int k = 0; k < 4; k++)
        {
            bones.Add((byte)shares[k].Bone);
            weights.Add(bytes[k]);
        }
    }

    private sealed record Skin(AnimalShape[] Shapes, bool IsJaw, int[] Budgets)
    {
        private readonly AnimalShape[] _heads = [.. Shapes.Where(shape => shape.Joint is "head" or "jaw")], _others = [.. Shapes.Where(shape => shape.Joint is not ("head" or "jaw"))];

        public float Distance(Vector3 p)
        {
            Vector3 q = p with { X = MathF.Abs(p.X) };
            float d = Shapes[0].Distance(q);
            for (int i = 1; i < Shapes.Length; i++)
            {
                // Joined in list order with the blend of the shape being added; the first shape's
                // own blend has no effect.
                d = Solid.Join(d, Shapes[i].Distance(q), Shapes[i].Blend);
            }

            return d;
        }

        public bool IsHead(Vector3 p)
        {
            Vector3 q = p with { X = MathF.Abs(p.X) };
            // The nearest shape decides, before blending. The length checks also keep Min from
            // throwing on an empty array.
            return _heads.Length > 0 && (_others.Length == 0 || _heads.Min(shape => shape.Distance(q)) < _others.Min(shape => shape.Distance(q)));
        }
    }
}
