using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.People;

/// <summary>Turns one dressed person into the meshes and the picture that the game draws.</summary>
internal sealed class Sculptor
{
    /// <summary>How many triangles body, head and skirt get in each version.</summary>
    private static readonly int[,] s_budgets = { { 9900, 6200, 2200 }, { 1890, 1150, 420 }, { 560, 330, 130 } };

    /// <summary>Those without a part in the story are never seen as close.</summary>
    private static readonly int[,] s_crowdBudgets = { { 4490, 3600, 1100 }, { 1890, 1150, 420 }, { 560, 330, 130 } };

    /// <summary>The same for the head, hair, top, bottom and shoes of a costume.</summary>
    private static readonly int[,] s_partBudgets = { { 3600, 3800, 6100, 3000, 1400 }, { 640, 620, 950, 520, 260 }, { 180, 170, 280, 150, 80 } };

    /// <summary>Into how many columns and rows each half of a collar is parted.</summary>
    private static readonly (int Columns, int Rows)[] s_collarGrids = [(14, 5), (8, 2), (4, 1)];

    /// <summary>The same for the band of a round neckline, which is only painted where it is seen from afar.</summary>
    private static readonly (int Columns, int Rows)[] s_bandGrids = [(12, 2), (8, 1), (0, 0)];

    /// <summary>Soft cloth around the face: it is lit as one form.</summary>
    private const string Scarf = "headscarf";

    /// <summary>From this height above the chin hair lies on the head, and is lit as one form.</summary>
    private const float Scalp = 40f;

    private const float LowestThroat = 1400f;

    private const float FarCell = 9f, Swelling = 5f;

    private readonly Tailor _tailor;
    private readonly bool _isCrowd;
    private readonly Atlas _atlas;
    private readonly Rig _rig;
    private readonly Drape _drape;
    private readonly Piece[][] _pieces;
    private readonly Part? _only;
    private readonly Func<Vector3, float>? _others;

    /// <param name="only">The one part of a costume that is wanted; otherwise everything as one mesh.</param>
    public Sculptor(Tailor tailor, bool isCrowd, Part? only = null)
    {
        _tailor = tailor;
        _isCrowd = isCrowd;
        _atlas = new Atlas(tailor);
        _rig = new Rig(tailor.Body);
        _drape = new Drape(tailor);
        _only = only;
        _pieces = [.. Enum.GetValues<Layer>().Select(layer => tailor.Pieces.Where(p => p.Layer == layer && (only == null || p.Piece.Part == only)).Select(p => p.Piece).ToArray())];
        Piece[] others = [.. tailor.Pieces.Where(p => only != null && p.Piece.Part != only).Select(p => p.Piece)];
        _others = others.Length == 0 ? null : Union(others);
    }

    /// <summary>The collars of one version, and how finely they are parted.</summary>
    private IEnumerable<(FoldedCollar Collar, (int Columns, int Rows) Grid)> CollarsAt(int detail) =>
        (_only is null or Part.Top ? _tailor.Collars : []).Select(collar => (collar, Grid: (collar.IsClosed ? s_bandGrids : s_collarGrids)[detail])).Where(static item => item.Grid.Columns > 0);

    public PersonModel Build()
    {
        var levels = new List<Surface>[PersonModel.LevelCount];
        for (int i = 0; i < levels.Length; i++)
        {
            levels[i] = [];
        }

        for (int layer = 0; layer < _pieces.Length; layer++)
        {
            if (_pieces[layer].Length == 0)
            {
                for (int i = 0; i < levels.Length; i++)
                {
                    levels[i].Add(new Surface([], []));
                }

                continue;
            }

            Func<Vector3, float> distance = Sunk(Union(_pieces[layer]), layer);
            Box box = Box.Empty;
            foreach (Piece piece in _pieces[layer])
            {
                box = box.Grown(piece.Bounds);
            }

            float cell = layer == (int)Layer.Head ? _isCrowd ? 6.2f : 4.8f : _isCrowd ? 9f : 5f;
            Surface fine = Mesher.Mesh(distance, box.Grown(cell * 1.5f), cell).WithoutHollows();
            Func<Vector3, float> importance = layer == (int)Layer.Head ? p => p.Z > 30f && p.Y is > 1500f and < 1700f ? 2.2f : 1f : Hands;
            var simplifier = new Simplifier(fine, importance);
            Surface? last = null;
            for (int i = 0; i < levels.Length; i++)
            {
                Func<Vector3, float> solid = distance;
                if (i == PersonModel.Far && layer == (int)Layer.Head)
                {
                    // A little swollen, so that gaps between locks close. They would take all triangles and leave none for the outline.
                    solid = p => distance(p) - Swelling;
                    simplifier = new Simplifier(Mesher.Mesh(solid, box.Grown(FarCell * 1.5f + Swelling), FarCell).WithoutHollows(), importance);
                }

                else if (i == PersonModel.Far && last != null)
                {
                    // From afar hands are no more than the rest, and would leave a heavy body without feet.
                    simplifier = new Simplifier(last, FromAfar);
                }

                int budget = _only is Part part ? s_partBudgets[i, (int)part] : (_isCrowd ? s_crowdBudgets : s_budgets)[i, layer];
                Surface reduced = simplifier.Reduce(budget - (layer == (int)Layer.Body ? CollarsAt(i).Sum(static item => FoldedCollar.CountTriangles(item.Grid)) : 0));
                for (int v = 0; v < reduced.Points.Length; v++)
                {
                    reduced.Points[v] = Mesher.Settle(solid, reduced.Points[v], 3, i == 0 ? 2f : 5f);
                }

                last = reduced;
                levels[i].Add(layer == (int)Layer.Body ? reduced.Where(OutsideNeck) : reduced);
            }
        }

        var picture = new PersonPicture(_tailor, _atlas, _pieces);
        var meshes = new MeshData[levels.Length];
        for (int i = levels.Length - 1; i >= 0; i--)
        {
            // Coarse versions first, so that the finest decides where several cover the same spot.
            meshes[i] = Finish(i, levels[i], picture);
        }

        byte[] pixels = picture.Paint();
        return new PersonModel
        {
            Id = _tailor.Person.Id, Name = _tailor.Person.Name, Height = _tailor.Person.Height, Standing = "stand_" + _tailor.Person.Pose, SkinColor = _tailor.Person.Skin,
            Girth = 0.07f * MathF.Max(0f, _tailor.Person.Heavy), Joints = [.. _rig.Joints(), .. _drape.Joints], Columns = _drape.Columns, Levels = meshes,
            HeadTop = MathF.Max(meshes[0].Bounds.Max.Y, 1.7f), EyeHeight = Head.ToBody(new Vector3(0f, 111.5f, 0f)).Y / 1000f,
            Picture = pixels, PictureSize = FaceCells.PictureSize,
        };
    }

    /// <summary>
    /// Positive but for the core of the neck. Shoulders and shirts end in there, and triangles that meet in its middle have no
    /// place in the picture, where everything around it is unrolled.
    /// </summary>
    private float OutsideNeck(Vector3 p)
    {
        const float Core = 9f, From = 1380f;
        return MathF.Max(_tailor.Body.NeckDistance(Body.Mirror(p)) + Core, From - p.Y);
    }

    /// <summary>Beyond the wrist, where shade lies only between the fingers.</summary>
    private bool IsHand(Vector3 p) => MathF.Abs(p.X) > _tailor.Body.Wrist.X + 20f;

    /// <summary>Even there one sees the shoes, and shirt, tie and jacket in front of the neck.</summary>
    private static float FromAfar(Vector3 p) => p.Y < 110f ? 4f : p.Y > 1330f && MathF.Abs(p.X) < 110f ? p.Z > 0f ? 1.2f : 0.4f : 1f;

    /// <summary>In talks somebody's own hands fill half the picture.</summary>
    private float Hands(Vector3 p)
    {
        const float Hand = 230f;
        return !_isCrowd && Vector3.Distance(Body.Mirror(p), _tailor.Body.Wrist) < Hand ? 9f : MathF.Abs(p.X) > 400f ? 1.6f : 1f;
    }

    /// <summary>
    /// Skin under what can be changed lies a little deeper, or it would show through the large triangles of a haircut, a sock or
    /// a high shoe: the top and the back of the skull, and bare legs up to the calf. What goes round an ankle is a little wider.
    /// </summary>
    private Func<Vector3, float> Sunk(Func<Vector3, float> distance, int layer)
    {
        const float Skull = 5f, Calf = 6f, Shaft = 3f;
        return _only switch
        {
            Part.Head => p =>
            {
                Vector3 q = Head.ToHead(p);
                return distance(p) + Skull * MathF.Max(Solid.Smooth(72f, 100f, q.Y) * Solid.Smooth(8f, -24f, q.Z), Solid.Smooth(202f, 214f, q.Y));
            },
            Part.Bottom when layer == (int)Layer.Body && Array.Exists(_pieces[layer], static piece => piece.Stuff == Stuff.Skin) =>
                p => distance(p) + Calf * Solid.Smooth(88f, 108f, p.Y) * Solid.Smooth(420f, 376f, p.Y),
            Part.Shoes => p => distance(p) - Shaft * Solid.Smooth(92f, 108f, p.Y),
            _ => distance,
        };
    }

    private static Func<Vector3, float> Union(Piece[] pieces) => p =>
    {
        float nearest = float.MaxValue;
        foreach (Piece piece in pieces)
        {
            Vector3 off = Vector3.Max(Vector3.Max(piece.Bounds.Min - p, p - piece.Bounds.Max), Vector3.Zero);
            float away = off.Length();
            if (away < nearest)
            {
                // Beyond its box a piece is at least as far away as the box.
                nearest = MathF.Min(nearest, away > 25f ? away + 4f : away > 0f ? MathF.Max(away, piece.Distance(p)) : piece.Distance(p));
            }
        }

        return nearest;
    };

    private MeshData Finish(int detail, List<Surface> layers, PersonPicture picture)
    {
        var positions = new List<Vector3>();
        var normals = new List<Vector3>();
        var places = new List<Vector2>();
        var colors = new List<uint>();
        var boneIndices = new List<byte>();
        var boneWeights = new List<byte>();
        var indices = new List<ushort>();
        var everything = new Func<Vector3, float>[_pieces.Length];
        for (int layer = 0; layer < _pieces.Length; layer++)
        {
            everything[layer] = _pieces[layer].Length == 0 ? _ => 1000f : Union(_pieces[layer]);
        }

        float All(Vector3 p) => MathF.Min(MathF.Min(everything[0](p), _others?.Invoke(p) ?? 1000f), MathF.Min(everything[1](p), everything[2](p)));

        Span<(int Bone, float Weight)> weights = stackalloc (int, float)[4];
        Span<int> corners = stackalloc int[3];
        Span<Vector2> flat = stackalloc Vector2[3];
        for (int layer = 0; layer < layers.Count; layer++)
        {
            Surface surface = layers[layer];
            Func<Vector3, float> own = everything[layer];
            Vector3[] smooth = new Vector3[surface.Points.Length];
            uint[] shades = new uint[surface.Points.Length];
            int[] nearest = new int[surface.Points.Length];
            for (int i = 0; i < smooth.Length; i++)
            {
                Vector3 p = surface.Points[i];
                nearest[i] = Nearest(_pieces[layer], p);
                smooth[i] = _pieces[layer][nearest[i]] is { Name: Scarf } scarf ? Mesher.Gradient(scarf.Distance, p, 18f) : Mesher.Gradient(own, p, ReachAt(layer, p));
                // Where another layer covers it, only its own shape counts, or the dark would reach out from below.
                // So it does on the neck, whose own shadow is painted: the dark between it and a collar would be streaks.
                bool isThroat = p.Y > LowestThroat && p.Y < Head.ChinHeight && MathF.Abs(p.X) < 100f && _pieces[layer][nearest[i]].Stuff == Stuff.Skin;
                Func<Vector3, float> around = layer == (int)Layer.Skirt || isThroat || Covered(p, layer, everything) ? own : All;
                float open = 0f;
                foreach (float h in IsHand(p) ? (ReadOnlySpan<float>)[4f, 8f, 14f] : [12f, 30f, 60f])
                {
                    open += Math.Clamp(around(p + smooth[i] * h) / h, 0f, 1f);
                }

                float occlusion = Math.Clamp(open / 3f * 1.3f - 0.06f, 0f, 1f);
                if (_pieces[layer][nearest[i]].Stuff == Stuff.Cloth && (layer == (int)Layer.Head || _pieces[layer][nearest[i]].Rank > 2))
                {
                    // Scarves and collars touch what is below everywhere; full creases would only be spots, and on a scarf even faint ones.
                    float least = _pieces[layer][nearest[i]].Name == Scarf ? 0.76f : 0.6f;
                    occlusion = least + (1f - least) * occlusion;
                }
                else if (layer == (int)Layer.Body && _pieces[layer][nearest[i]].Stuff == Stuff.Skin && !IsHand(p) && p.Y < LowestThroat)
                {
                    // Long triangles would draw a sleeve's shade down the arm as a fringe.
                    occlusion = MathF.Max(occlusion, 0.8f);
                }

                smooth[i] = Soften(p, smooth[i], layer, _pieces[layer][nearest[i]].Stuff);
                shades[i] = Color.White.WithAlpha(occlusion).Packed;
            }

            var made = new Dictionary<(int, Chart, int, int), ushort>();
            for (int t = 0; t < surface.Triangles.Length; t += 3)
            {
                corners[0] = surface.Triangles[t];
                corners[1] = surface.Triangles[t + 1];
                corners[2] = surface.Triangles[t + 2];
                Vector3 a = surface.Points[corners[0]], b = surface.Points[corners[1]], c = surface.Points[corners[2]];
                Vector3 middle = (a + b + c) / 3f;
                Vector3 face = -Maths.Normalize(Vector3.Cross(b - a, c - a));
                Piece piece = _pieces[layer][Nearest(_pieces[layer], middle)];
                if (Hidden(layer, piece, a, b, c, everything))
                {
                    continue;
                }

                Chart chart = _atlas.Choose(middle, face, (Layer)layer, piece);
                if (chart == Chart.Face && !(_atlas.IsInFace(a) && _atlas.IsInFace(b) && _atlas.IsInFace(c)))
                {
                    chart = Chart.Back;
                }
                else if (chart == Chart.Collar && !(_atlas.IsInCollar(a) && _atlas.IsInCollar(b) && _atlas.IsInCollar(c)))
                {
                    chart = Chart.Trunk;
                }

                // Furrows and tips of hair that lies on the head would be dark spots.
                bool isScalp = piece.Stuff == Stuff.Hair && Head.ToHead(middle).Y > Scalp;
                float turn = _atlas.TurnOf(chart);
                Vector2 center = _atlas.Place(chart, middle);
                Vector2? swatch = piece.Plain is { } plain ? picture.Swatch(plain) : null;
                for (int k = 0; k < 3; k++)
                {
                    Vector2 place = swatch ?? _atlas.Place(chart, surface.Points[corners[k]]);
                    int round = 0;
                    if (swatch == null && turn > 0f && place.X - center.X > turn * 0.5f)
                    {
                        round = -1;
                    }
                    else if (swatch == null && turn > 0f && center.X - place.X > turn * 0.5f)
                    {
                        round = 1;
                    }

                    place.X += round * turn;
                    flat[k] = place;

                    // Where the surface has an edge, its sides keep their own light.
                    Vector3 normal = smooth[corners[k]];
                    int edge = 0;
                    if (Vector3.Dot(normal, face) < 0.80f && !(layer == (int)Layer.Head && (piece.Stuff == Stuff.Skin || piece.Name == Scarf || isScalp)))
                    {
                        Vector3 inward = surface.Points[corners[k]] + (middle - surface.Points[corners[k]]) * 0.35f;
                        Vector3 there = Mesher.Gradient(own, inward, ReachAt(layer, inward));
                        if (Vector3.Dot(there, normal) < 0.86f)
                        {
                            normal = there;
                            edge = 1 + (int)(MathF.Atan2(there.Z, there.X) * 2f + 8f) * 8 + (int)(there.Y * 3f + 4f);
                        }
                    }

                    (int, Chart, int, int) key = (corners[k], chart, swatch != null ? 2 : round, edge);
                    if (!made.TryGetValue(key, out ushort number))
                    {
                        number = checked((ushort)positions.Count);
                        made[key] = number;
                        Vector3 p = surface.Points[corners[k]];
                        positions.Add(p / 1000f);
                        normals.Add(normal);
                        places.Add(place / FaceCells.PictureSize);
                        colors.Add(shades[corners[k]]);
                        if (layer == (int)Layer.Skirt && !_tailor.IsSkirted)
                        {
                            _rig.WeighApron(p, weights);
                        }
                        else
                        {
                            _rig.Weigh(p, (Layer)layer, _pieces[layer][nearest[corners[k]]].Stuff, weights);
                        }

                        _drape.Weigh(p, (Layer)layer, _pieces[layer][nearest[corners[k]]], weights);
                        AddWeights(weights, boneIndices, boneWeights);
                    }

                    indices.Add(number);
                }

                picture.Cover(flat, a, b, c, (Layer)layer, chart, detail);
            }
        }

        foreach (Wire wire in _tailor.Wires.Where(wire => (detail < PersonModel.Far || wire.Across != null) && (_only == null || wire.Part == null || wire.Part == _only)))
        {
            if (wire.Across != null)
            {
                AddFlat(wire, detail == PersonModel.Portrait ? 1 : detail == PersonModel.Far ? 4 : 2, picture.Swatch(wire.Color), positions, normals, places, colors, boneIndices, boneWeights, indices);
                continue;
            }

            AddWire(wire, detail == PersonModel.Portrait ? 6 : 3, detail == PersonModel.Portrait ? 1 : 2, picture.Swatch(wire.Color), positions, normals, places, colors, boneIndices, boneWeights, indices);
        }

        foreach ((FoldedCollar collar, (int columns, int rows)) in CollarsAt(detail))
        {
            (Vector3 Place, Vector3 Normal)[][] half = collar.Half(columns, rows);
            AddSheet(collar, half, picture.Swatch(collar.Color), picture.Swatch(collar.EdgeColor), 1f);
            AddSheet(collar, half, picture.Swatch(collar.Color), picture.Swatch(collar.EdgeColor), -1f);
        }

        var mesh = new MeshData
        {
            Positions = positions.ToArray(), Normals = normals.ToArray(), TexCoords = places.ToArray(), Colors = colors.ToArray(),
            Indices = indices.ToArray(), BoneIndices = boneIndices.ToArray(), BoneWeights = boneWeights.ToArray(),
            Parts = [new MeshPart("person", 0, indices.Count)],
        };
        mesh.RecalculateBounds();
        return mesh;

        void AddSheet(FoldedCollar collar, (Vector3 Place, Vector3 Normal)[][] half, Vector2 place, Vector2 edgePlace, float side)
        {
            Span<(int Bone, float Weight)> pull = stackalloc (int, float)[4];
            ushort Add(Vector3 p, Vector3 normal, Vector2 at, Span<(int Bone, float Weight)> pull)
            {
                p.X *= side;
                normal.X *= side;
                positions.Add(p / 1000f);
                normals.Add(Vector3.Normalize(normal));
                places.Add(at / FaceCells.PictureSize);
                colors.Add(Color.White.Packed);
                _rig.Weigh(p, Layer.Body, Stuff.Cloth, pull);
                AddWeights(pull, boneIndices, boneWeights);
                return (ushort)(positions.Count - 1);
            }

            void Fill(ushort a, ushort b, ushort c, ushort d) =>
                indices.AddRange(side > 0f ? [a, c, b, b, c, d] : [a, b, c, b, d, c]);

            int length = half[0].Length;
            ushort[,] made = new ushort[half.Length, length];
            for (int i = 0; i < half.Length; i++)
            {
                for (int k = 0; k < length; k++)
                {
                    made[i, k] = Add(half[i][k].Place, half[i][k].Normal, place, pull);
                    if (i > 0 && k > 0)
                    {
                        Fill(made[i - 1, k - 1], made[i, k - 1], made[i - 1, k], made[i, k]);
                    }
                }
            }

            // Along the lower edge to the front.
            (ushort High, ushort Low) last = default;
            for (int i = 0; i < half.Length; i++)
            {
                (Vector3 Place, Vector3 Normal) rim = half[i][^1];
                Vector3 outward = Vector3.Normalize(rim.Place - half[i][^2].Place) + rim.Normal * 0.5f;
                (ushort High, ushort Low) next = (Add(rim.Place, outward, edgePlace, pull), Add(collar.Foot(rim), outward, edgePlace, pull));
                if (i > 0)
                {
                    Fill(last.High, next.High, last.Low, next.Low);
                }

                last = next;
            }

            if (collar.IsClosed)
            {
                return;
            }

            // In front leaf and lining are closed, or one would look into the hollow between them: a drawn edge, and cloth behind it.
            const float Edge = 5f;
            (Vector3 Place, Vector3 Normal)[] front = half[^1];
            Vector3 end = collar.End, forward = Vector3.Normalize(front[2].Place - half[^2][2].Place);
            (ushort High, ushort Low, ushort Near, ushort Deep) before = default;
            for (int k = 2; k < length; k++)
            {
                float down = (k - 2f) / (length - 3f);
                Vector3 leaf = front[k].Place, lining = Vector3.Lerp(front[0].Place, end, down);
                Vector3 under = Vector3.Lerp(leaf + Vector3.Normalize(lining - leaf) * Edge, collar.Foot(front[k]), down);
                (ushort High, ushort Low, ushort Near, ushort Deep) next = (Add(leaf, forward, edgePlace, pull), Add(under, forward, edgePlace, pull), Add(under, forward, place, pull), Add(lining, forward, place, pull));
                if (k > 2)
                {
                    Fill(next.High, before.High, next.Low, before.Low);
                    Fill(next.Near, before.Near, next.Deep, before.Deep);
                }

                before = next;
            }
        }
    }

    private static void AddWire(Wire wire, int sides, int every, Vector2 place, List<Vector3> positions, List<Vector3> normals, List<Vector2> places, List<uint> colors, List<byte> bones, List<byte> weights, List<ushort> indices)
    {
        Vector3[] path = [.. wire.Path.Where((_, i) => i % every == 0 || i == wire.Path.Length - 1 || wire.Path.Length < 4)];
        int start = positions.Count;
        for (int i = 0; i < path.Length; i++)
        {
            bool closed = path[0] == path[^1];
            Vector3 before = i > 0 ? path[i - 1] : closed ? path[^2] : path[0], after = i < path.Length - 1 ? path[i + 1] : closed ? path[1] : path[^1];
            Vector3 along = Vector3.Normalize(after - before);
            Vector3 across = Vector3.Normalize(Vector3.Cross(along, MathF.Abs(along.Z) > 0.7f ? Vector3.UnitY : Vector3.UnitZ));
            Vector3 third = Vector3.Cross(along, across);
            for (int k = 0; k < sides; k++)
            {
                (float sin, float cos) = MathF.SinCos(k * MathF.Tau / sides);
                Vector3 normal = across * cos + third * sin;
                positions.Add((path[i] + normal * wire.Radius) / 1000f);
                normals.Add(normal);
                places.Add(place / FaceCells.PictureSize);
                // Without red: no outline.
                colors.Add(new Color(0f, 1f, 1f).Packed);
                bones.AddRange([(byte)wire.Bone, 0, 0, 0]);
                weights.AddRange([255, 0, 0, 0]);
                if (i > 0)
                {
                    int a = positions.Count - 1, b = start + i * sides + (k + 1) % sides;
                    indices.AddRange([(ushort)a, (ushort)(a - sides), (ushort)b, (ushort)b, (ushort)(a - sides), (ushort)(b - sides)]);
                }
            }
        }
    }

    /// <summary>A sheet with a sharp edge all around, darker below.</summary>
    private static void AddFlat(Wire wire, int every, Vector2 place, List<Vector3> positions, List<Vector3> normals, List<Vector2> places, List<uint> colors, List<byte> bones, List<byte> weights, List<ushort> indices)
    {
        const float Below = 0.72f;
        ReadOnlySpan<(float Along, float Up)> profile = [(-1f, 0f), (-0.4f, 1f), (0.7f, 1f), (1f, 0f)];
        for (int side = 1; side >= -1; side -= 2)
        {
            for (int i = 0; i < wire.Path.Length; i += every)
            {
                Vector3 along = wire.Path[Math.Min(i + 1, wire.Path.Length - 1)] - wire.Path[Math.Max(i - 1, 0)], across = wire.Across![i];
                Vector3 up = Vector3.Normalize(Vector3.Cross(across, along));
                for (int k = 0; k < profile.Length; k++)
                {
                    positions.Add((wire.Path[i] + across * profile[k].Along + up * (profile[k].Up * side * wire.Radius)) / 1000f);
                    normals.Add(Vector3.Normalize(up * side + Vector3.Normalize(across) * (k == profile.Length - 1 ? 0.6f : 0f)));
                    places.Add(place / FaceCells.PictureSize);
                    colors.Add(Color.White.WithAlpha(side > 0 ? 1f : Below).Packed);
                    bones.AddRange([(byte)wire.Bone, 0, 0, 0]);
                    weights.AddRange([255, 0, 0, 0]);
                    if (i > 0 && k > 0)
                    {
                        int a = positions.Count - 1, b = a - 1, c = a - profile.Length, d = c - 1;
                        indices.AddRange(side < 0 ? [(ushort)a, (ushort)b, (ushort)c, (ushort)c, (ushort)b, (ushort)d] : [(ushort)a, (ushort)c, (ushort)b, (ushort)c, (ushort)d, (ushort)b]);
                    }
                }
            }
        }
    }

    private static bool Covered(Vector3 p, int layer, Func<Vector3, float>[] all)
    {
        for (int other = 0; other < all.Length; other++)
        {
            if (other != layer && all[other](p) < 4f)
            {
                return true;
            }
        }

        return false;
    }

    private static void AddWeights(ReadOnlySpan<(int Bone, float Weight)> weights, List<byte> indices, List<byte> bytes)
    {
        int left = 255;
        for (int k = 3; k > 0; k--)
        {
            int share = (int)(weights[k].Weight * 255f + 0.5f);
            left -= share;
        }

        indices.Add((byte)weights[0].Bone);
        bytes.Add((byte)left);
        for (int k = 1; k < 4; k++)
        {
            indices.Add((byte)weights[k].Bone);
            bytes.Add((byte)(weights[k].Weight * 255f + 0.5f));
        }
    }

    private static int Nearest(Piece[] pieces, Vector3 p)
    {
        int nearest = 0;
        float best = float.MaxValue;
        for (int i = 0; i < pieces.Length; i++)
        {
            if (pieces[i].Bounds.Grown(3f).Contains(p))
            {
                float d = pieces[i].Distance(p);
                if (d < best)
                {
                    (nearest, best) = (i, d);
                }
            }
        }

        return nearest;
    }

    /// <summary>Triangles deep inside another layer are never seen.</summary>
    private bool Hidden(int layer, Piece piece, Vector3 a, Vector3 b, Vector3 c, Func<Vector3, float>[] all)
    {
        if (_others != null && _others(a) < -9f && _others(b) < -9f && _others(c) < -9f)
        {
            return true;
        }

        // Thighs move under a skirt, which mustn't show them.
        if (layer == (int)Layer.Body && piece.Part == Part.Bottom && _tailor.IsSkirted && MathF.Min(a.Y, MathF.Min(b.Y, c.Y)) > (_tailor.SkirtHem < 300f ? 480f : 800f) && MathF.Max(a.Y, MathF.Max(b.Y, c.Y)) < 985f)
        {
            Func<Vector3, float> skirt = _tailor.SkirtCloth!;
            if (skirt(a) < 40f && skirt(b) < 40f && skirt(c) < 40f)
            {
                return true;
            }
        }

        for (int other = 0; other < all.Length; other++)
        {
            if (other != layer && all[other](a) < -9f && all[other](b) < -9f && all[other](c) < -9f)
            {
                return true;
            }

            // A skirt lies close under a long blouse and would show through it from afar; only a hand's breadth above the hem it stays.
            if (layer == (int)Layer.Skirt && other == (int)Layer.Body && IsUnder(all[other], a) && IsUnder(all[other], b) && IsUnder(all[other], c))
            {
                return true;
            }
        }

        return false;

        static bool IsUnder(Func<Vector3, float> blouse, Vector3 p)
        {
            const float Deep = -2.5f, Hem = 60f;
            return blouse(p) < Deep && blouse(p - Vector3.UnitY * Hem) < Deep;
        }
    }

    /// <summary>Over how many millimetres a surface is measured for its light: collars are so thin and folded that each triangle would have its own.</summary>
    private float ReachAt(int layer, Vector3 p) => layer == (int)Layer.Body && _atlas.IsInCollar(p) ? 12f : 1.2f;

    /// <summary>Faces and hair are lit as simple round forms, or every bump would throw a shadow.</summary>
    private Vector3 Soften(Vector3 p, Vector3 normal, int layer, Stuff stuff)
    {
        Vector3 q = Head.ToHead(p);
        Vector3 column = Vector3.Normalize(new Vector3(p.X, 6f, p.Z + 18f));
        if (layer != (int)Layer.Head)
        {
            // Bare shoulders go over into the neck.
            return stuff == Stuff.Skin ? Vector3.Normalize(Vector3.Lerp(normal, column, 0.8f * Solid.Smooth(1425f, 1470f, p.Y))) : normal;
        }

        if (stuff == Stuff.Skin)
        {
            // One form above the line of the jaw, and one below.
            float jaw = q.Y - 1f - 0.56f * MathF.Max(0f, 44f - q.Z);
            Vector3 round = Vector3.Normalize((q - new Vector3(0f, 118f, -12f)) / new Vector3(75f * 75f, 125f * 125f, 100f * 100f));
            float nose = Solid.Smooth(26f, 12f, MathF.Abs(q.X)) * Solid.Smooth(128f, 112f, q.Y) * Solid.Smooth(62f, 74f, q.Y);
            float ear = Solid.Smooth(75f, 81f, MathF.Abs(q.X)) * Solid.Smooth(60f, 72f, q.Y) * Solid.Smooth(30f, 10f, q.Z);
            float onFace = (0.86f - 0.52f * nose) * Solid.Smooth(-40f, 0f, q.Z) * Solid.Smooth(-3f, 12f, jaw) * (1f - ear);
            float below = 0.85f * Solid.Smooth(3f, -9f, jaw), throat = Solid.Smooth(16f, 4f, _tailor.Body.NeckDistance(Body.Mirror(p)));
            Vector3 under = Vector3.Normalize(Vector3.Lerp(Vector3.Normalize(0.4f * column - Vector3.UnitY), column, throat));
            return Vector3.Normalize(Vector3.Lerp(Vector3.Lerp(normal, round, onFace), under, below));
        }

        if (stuff == Stuff.Cloth && q.Y > -120f)
        {
            // A scarf is a hood on a column.
            Vector3 hood = Vector3.Normalize((q - new Vector3(0f, 120f, -14f)) / new Vector3(90f * 90f, 130f * 130f, 110f * 110f));
            Vector3 around = Vector3.Normalize(new Vector3(p.X, 22f, p.Z + 24f));
            Vector3 calm = Vector3.Lerp(normal, around, 0.85f * Solid.Smooth(-120f, -50f, q.Y));
            return Vector3.Normalize(Vector3.Lerp(calm, hood, 0.94f * Solid.Smooth(-20f, 40f, q.Y)));
        }

        if (stuff == Stuff.Hair && q.Y > Scalp)
        {
            Vector3 round = Vector3.Normalize((q - new Vector3(0f, 140f, -14f)) / new Vector3(79f * 79f, 105f * 105f, 101f * 101f));
            return Vector3.Normalize(Vector3.Lerp(normal, round, 0.74f + 0.18f * Solid.Smooth(175f, 215f, q.Y)));
        }

        return normal;
    }
}
