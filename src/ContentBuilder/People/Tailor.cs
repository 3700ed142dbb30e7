using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

/// <summary>Dresses one person: turns body, face, hair and clothes into pieces, from the inside out.</summary>
internal sealed partial class Tailor
{
    /// <summary>Jackets lie on shirts, and everything else on both.</summary>
    public const int RankOfJacket = 2;

    private const float NeckPlane = 1476f;

    private static readonly HashSet<string> s_tops = ["tee", "longtee", "shirt", "polo", "uniform", "jersey", "tank", "sweater", "kebaya"];
    private static readonly HashSet<string> s_outers = ["jacket", "varsity", "track-top", "overshirt", "cardigan", "blazer", "hoodie", "vestjacket", "vest"];
    private static readonly HashSet<string> s_trousers = ["trousers", "jeans", "slacks", "cargo", "track", "shorts"];
    private static readonly HashSet<string> s_skirts = ["skirt", "longskirt", "sarong"];
    private static readonly HashSet<string> s_shoes = ["sneakers", "high", "boots", "loafers", "sandals"];
    private static readonly HashSet<string> s_flat = ["overalls", "apron", "tie", "belt", "sash", "towel", "wraps", "gloves", "armband", "socks", "tieband", "whistle", "pencil", "ladle", "watches", "level"];
    private static readonly HashSet<string> s_headwear = ["headscarf", "hood", "cap", "beanie", "headband", "peci", "blangkon", "mask", "glasses", "phones", "earrings", "flower"];

    public static readonly HashSet<string> Options = ["long", "short", "rolled", "tucked", "tunic", "closed", "slim", "wide", "torn", "sport", "big", "round"];

    public static readonly HashSet<string> Prints = ["kawung", "parang", "mega", "songket", "flower", "dots", "plaid", "stripes"];

    private readonly Person _person;
    private readonly Body _body;
    private readonly Head _head;
    private readonly Hair? _hair;
    private readonly FacePicture _face;
    private readonly IReadOnlyDictionary<string, Mark> _marks;
    private readonly List<(Layer Layer, Piece Piece)> _pieces = [];
    private readonly List<Wire> _wires = [];
    private readonly List<FoldedCollar> _collars = [];
    private readonly Box _everything = new(new Vector3(-760f, -6f, -260f), new Vector3(760f, 1900f, 260f));

    private Func<Vector3, float>? _top;
    private Func<Vector3, float>? _bottom;
    private float _bareArmFrom;
    private bool _hatted, _capped;
    private float _bareLegBelow = 2000f;

    public Tailor(Person person, IReadOnlyDictionary<string, Mark> marks)
    {
        _person = person;
        _marks = marks;
        // Boys and girls have the same trunk, and the same soft face.
        bool isSoft = person.Woman || person.IsChild;
        _body = new Body(person.Woman && !person.IsChild, person.Heavy, person.IsChild ? 0f : person.Strong);
        _head = new Head(person.Face, isSoft, person.Heavy);
        _hair = person.HairStyle == "none" ? null : new Hair(person.HairStyle, _head, person.HairColor, person.Face.Own);
        _face = new FacePicture(person.Face, person.Skin, person.HairColor, isSoft, person.Age);
        Dress();
    }

    public Body Body => _body;

    public Head Head => _head;

    public Hair? Hair => _hair;

    public FacePicture Face => _face;

    public Person Person => _person;

    public IReadOnlyList<(Layer Layer, Piece Piece)> Pieces => _pieces;

    public IReadOnlyList<Wire> Wires => _wires;

    public IReadOnlyList<FoldedCollar> Collars => _collars;

    /// <summary>A skirt goes all around, an apron doesn't.</summary>
    public bool IsSkirted => _skirt != null;

    /// <summary>Whether a jacket lies over the shirt, so that two necks may be seen at once.</summary>
    public bool IsLayered => _person.Wear.Exists(garment => s_outers.Contains(garment.Name));

    public Func<Vector3, float>? SkirtCloth => _skirtCloth;

    /// <summary>Where the skirt ends, or nothing.</summary>
    public float? SkirtHem { get; private set; }

    public static bool Knows(string garment) =>
        s_tops.Contains(garment) || s_outers.Contains(garment) || s_trousers.Contains(garment) || s_skirts.Contains(garment)
        || s_shoes.Contains(garment) || s_flat.Contains(garment) || s_headwear.Contains(garment);

    /// <summary>The part of a costume that a garment belongs to.</summary>
    public static Part PartOf(string garment) =>
        s_trousers.Contains(garment) || s_skirts.Contains(garment) || garment is "belt" or "sash" ? Part.Bottom
        : s_shoes.Contains(garment) || garment == "socks" ? Part.Shoes
        : s_headwear.Contains(garment) || garment == "tieband" ? Part.Hair
        : Part.Top;

    private void Dress()
    {
        // Trousers come first, because shirts hang over them.
        foreach (Garment garment in _person.Wear.Where(g => s_trousers.Contains(g.Name)))
        {
            AddTrousers(garment);
        }

        foreach (Garment garment in _person.Wear.Where(g => s_skirts.Contains(g.Name)))
        {
            AddSkirt(garment);
        }

        foreach (Garment garment in _person.Wear)
        {
            if (s_tops.Contains(garment.Name))
            {
                AddTop(garment);
            }
            else if (s_outers.Contains(garment.Name))
            {
                AddOuter(garment);
            }
        }

        foreach (Garment garment in _person.Wear)
        {
            if (s_flat.Contains(garment.Name))
            {
                AddFlat(garment);
            }
        }

        Garment? shoes = _person.Wear.Find(g => s_shoes.Contains(g.Name));
        if (shoes != null)
        {
            AddShoes(shoes);
        }

        AddSkin(shoes == null || shoes.Name == "sandals");
        AddHead();
        foreach (Garment garment in _person.Wear)
        {
            if (s_headwear.Contains(garment.Name))
            {
                AddHeadwear(garment);
            }
        }
    }

    private void Add(Layer layer, string name, Part part, Func<Vector3, float> distance, Painter paint, Box? bounds = null, Stuff stuff = Stuff.Cloth, bool soft = false, int? rank = null, Color? all = null) =>
        _pieces.Add((layer, new Piece { Name = name, Part = part, Distance = distance, Paint = paint, Bounds = bounds ?? _everything, Stuff = stuff, Soft = soft, Plain = all, Rank = rank ?? (stuff == Stuff.Skin ? 0 : s_outers.Contains(name) ? RankOfJacket : s_tops.Contains(name) || s_trousers.Contains(name) || s_skirts.Contains(name) || s_shoes.Contains(name) || stuff == Stuff.Hair ? 1 : 3) }));

    /// <summary>
    /// Cloth lying on what is below, as thick as given, thinning out towards its outline. Without a wall at the edge the
    /// border is as clean as the picture draws it.
    /// </summary>
    /// <param name="inside">How far inside its outline the place lies.</param>
    private static float Lay(float below, float thick, float inside) => below - MathF.Min(thick, 0.4f * inside);

    private static Box Range(float x, float bottom, float top, float back = -260f, float front = 260f) => new(new Vector3(-x, bottom, back), new Vector3(x, top, front));

    private void AddSkin(bool bareFeet)
    {
        Painter skin = PaintSkin;
        bool gloved = _person.Wear.Exists(g => g.Name == "gloves");
        float Arm(Vector3 q) => gloved ? _body.ArmDistance(q) : Solid.Join(_body.ArmDistance(q), _body.HandDistance(q), 14f);
        bool tank = _person.Wear.Exists(g => g.Name is "tank") && !_person.Wear.Exists(g => s_outers.Contains(g.Name) && g.Name != "vestjacket");
        if (tank || _bareArmFrom <= 0f)
        {
            Add(Layer.Body, "skin", Part.Top, p =>
            {
                Vector3 q = Body.Mirror(p);
                // The shoulders rise into the neck, and end inside it.
                float slope = p.Y + 0.36f * p.Z - NeckPlane;
                float neck = _body.NeckDistance(q) + 6f * Solid.Smooth(0f, 22f, slope);
                float trunk = Solid.Join(Solid.Join(_body.TrunkDistance(q), Arm(q), 40f), neck, 36f);
                // In a slope that gets ever steeper, or they would lie round the neck like a collar.
                float deep = MathF.Max(0f, 30f - slope), wide = deep * (0.35f + 0.0085f * deep) + 2f * MathF.Max(0f, deep - 26f) - 4f;
                trunk = Solid.Common(trunk, _body.NeckDistance(q) - wide, 12f);
                return MathF.Max(trunk, MathF.Max(slope - 30f, 1180f - p.Y - MathF.Max(0f, q.X - 170f) * 10f));
            }, skin, Range(760f, 800f, 1540f), Stuff.Skin, soft: true);
        }
        else
        {
            float from = _bareArmFrom - 60f;
            Add(Layer.Body, "arms", Part.Top, p =>
            {
                Vector3 q = Body.Mirror(p);
                return MathF.Max(Arm(q), from - _body.AlongArm(q));
            }, skin, Range(760f, 780f, 1480f), Stuff.Skin, soft: true);
        }

        if (bareFeet)
        {
            Add(Layer.Body, "feet", Part.Shoes, p =>
            {
                Vector3 q = Body.Mirror(p);
                return MathF.Max(Solid.Join(_body.LegDistance(q), FootDistance(q), 22f), p.Y - 96f);
            }, skin, Range(190f, -6f, 100f), Stuff.Skin, soft: true);
        }

        float top = MathF.Min(_bareLegBelow + 60f, 840f);
        if (_bareLegBelow > 100f)
        {
            Add(Layer.Body, "legs", Part.Bottom, p =>
            {
                Vector3 q = Body.Mirror(p);
                return MathF.Max(_body.LegDistance(q), p.Y - top);
            }, skin, Range(260f, 30f, top + 4f), Stuff.Skin, soft: true);
        }
    }

    private void AddHead()
    {
        bool coveredEars = _person.Wear.Exists(g => g.Name is "headscarf" or "hood") || _hair?.CoversEars == true;
        Add(Layer.Head, "head", Part.Head, p =>
        {
            Vector3 q = Body.Mirror(p);
            // Under cloth it is a little thinner, or it would show through where somebody bends.
            float neck = MathF.Max(_body.NeckDistance(q) + 5f * Solid.Smooth(NeckPlane + 6f, NeckPlane - 22f, p.Y + 0.36f * p.Z), 1392f - p.Y);
            return Solid.Join(neck, _head.Distance(Head.ToHead(p), coveredEars) * Head.Scale, 24f);
        }, PaintHead, Range(130f, 1390f, 1860f), Stuff.Skin);
        if (_hair == null)
        {
            return;
        }

        // Hats press the hair down.
        _capped = _person.Wear.Exists(static g => g.Name == "cap");
        _hatted = _person.Wear.Exists(g => g.Name is "cap" or "beanie" or "peci" or "blangkon" or "hood");
        float rim = _person.Wear.Exists(g => g.Name == "hood") ? 60f : 152f;
        Add(Layer.Head, "hair", Part.Hair, p =>
        {
            Vector3 q = Head.ToHead(p);
            float hair = _hair.Distance(q);
            return (_hatted ? MathF.Max(hair, _head.Skull(q) - 2f - 6f * Solid.Smooth(rim + 8f, rim - 14f, q.Y - 0.12f * q.Z) + Tucked(q)) : hair) * Head.Scale;
        }, PaintHair,
            new Box(new Vector3(-170f, Head.ChinHeight + _hair.Lowest * Head.Scale, -240f), new Vector3(170f, 1880f, 170f)), Stuff.Hair, soft: !_hair.HasStrands);
    }

    /// <summary>How much of the hair stays where it is: under a cap none on the forehead, or a fringe would hang through the brim.</summary>
    private float Loose(Vector3 q) => _capped ? Solid.Smooth(44f, 22f, q.Z) : 1f;

    /// <summary>The same as millimetres that it lies deeper.</summary>
    private float Tucked(Vector3 q) => 60f * (1f - Loose(q));

    /// <summary>The chin's own shadow, which keeps head and neck apart in every light. It lies wherever the head is close above.</summary>
    private void PaintThroat(Vector3 p, ref Brush brush)
    {
        const float Lowest = 1425f, Reach = 26f, FarReach = 44f;
        Vector3 q = Head.ToHead(p);
        if (p.Y < Lowest || q.Y > 40f)
        {
            return;
        }

        float above = _head.Shelter(Head.ToHead(p + Vector3.UnitY * Reach)) * Head.Scale;
        float shadow = Solid.Smooth(-9f, -24f, above) * Solid.Smooth(28f, 8f, q.Y);
        // Its edge is the line of the jaw, from the chin up to the ear.
        float jaw = q.Y - 2f - 0.56f * MathF.Max(0f, 44f - q.Z);
        float cast = Solid.Smooth(2f, -24f, _head.Shelter(Head.ToHead(p + Vector3.UnitY * FarReach)) * Head.Scale) * Solid.Smooth(3f, -3f, jaw);
        brush.Multiply(0.76f, 0.60f, 0.60f, MathF.Max(shadow * Solid.Smooth(8f, 0f, jaw), cast) * Solid.Smooth(-34f, 4f, q.Z));

        // The neck goes over softly into the jaw above and into bare shoulders below.
        float neck = Solid.Smooth(16f, 4f, _body.NeckDistance(Body.Mirror(p))) * Solid.Smooth(1534f, 1508f, p.Y) * Solid.Smooth(Lowest, 1485f, p.Y);
        brush.Throat = MathF.Max(shadow, neck);
    }

    private void PaintSkin(Vector3 p, ref Brush brush)
    {
        brush.Color = _person.Skin;
        PaintThroat(p, ref brush);
        Vector3 q = Body.Mirror(p);
        if (p.Y > 700f)
        {
            // Knuckles, nails and the folds of the fingers.
            _body.PaintHand(q, _person.Skin, ref brush);
            float along = _body.AlongArm(q);
            if (q.X > 200f)
            {
                brush.Haze(MathF.Abs(along - 286f) - 6f, 26f, new Color(_person.Skin.R * 0.94f, _person.Skin.G * 0.80f, _person.Skin.B * 0.78f), 0.4f);
            }
        }
        else
        {
            Color warm = new(_person.Skin.R * 0.92f, _person.Skin.G * 0.78f, _person.Skin.B * 0.76f);
            brush.Haze(Vector2.Distance(new Vector2(q.X, q.Y), new Vector2(88f, 490f)) - 14f, 24f, warm, p.Z > 0f ? 0.45f : 0.15f);
        }
    }

    private void PaintHead(Vector3 p, ref Brush brush) => PaintHead(p, _person.Face.Look, ref brush);

    /// <summary>The head with any expression.</summary>
    public void PaintHead(Vector3 p, in Expression look, ref Brush brush)
    {
        Color skin = _person.Skin;
        brush.Color = skin;
        Vector3 q = _head.ToAverage(Head.ToHead(p));
        PaintThroat(p, ref brush);
        if (q.Z > 18f && q.Y > -6f)
        {
            Color bare = brush.Color;
            _face.Paint(q.X, q.Y, look, ref brush);
            // Where a beard ends under the jaw it does so softly, and so does the cheek's shade before the ear.
            float onFace = MathF.Max(Solid.Smooth(16f, 36f, q.Y) * Solid.Smooth(18f, 36f, q.Z), Solid.Smooth(18f, 50f, q.Z) * Solid.Smooth(-6f, 8f, q.Y));
            brush.Color = onFace < 1f ? Color.Lerp(bare, brush.Color, onFace) : brush.Color;
        }
        else if (MathF.Abs(q.X) > 62f && q.Y is > 66f and < 138f && q.Z < 14f)
        {
            PaintEar(new Vector2(q.Z + 14f - 0.2f * (q.Y - 102f), q.Y - 102f), ref brush);
        }

        if (_hair is { HasStrands: false } || _hair?.IsHalfShorn(Head.ToHead(p)) == true)
        {
            brush.Haze(_hair.LockAt(Head.ToHead(p)).Lock - 4f, 6f, new Color(skin.R * 0.72f, skin.G * 0.52f, skin.B * 0.52f), 0.55f);
            CoverWithHair(Head.ToHead(p), 1f - _hair.ThinnessAt(Head.ToHead(p), onSkin: true), ref brush);
        }
        else if (_hair != null && (q.Y > 60f || _hair.IsLong))
        {
            // Skin under hair takes its colour, and a fringe throws a shadow.
            float hair = (_hair.IsTapered ? _hair.MeasureLong(Head.ToHead(p)) : _hair.Distance(Head.ToHead(p))) + Tucked(Head.ToHead(p));
            bool isThinning = _hair.EndsAtNape(Head.ToHead(p));
            if (_hair.IsTapered || isThinning)
            {
                CoverWithHair(Head.ToHead(p), (1f - _hair.ThinnessAt(Head.ToHead(p), onSkin: true)) * Loose(Head.ToHead(p)), ref brush);
            }

            if (isThinning)
            {
                return;
            }

            brush.Haze(hair - 3.5f, 6f, new Color(skin.R * 0.72f, skin.G * 0.52f, skin.B * 0.52f), 0.55f * Solid.Smooth(60f, 90f, q.Y));
            // The drawn edge lies on the skin, where it is smoother than the triangles between hair and skin.
            // Not on the cheek, where a lock's painted tip would be a scratch.
            float isHairline = MathF.Max(Solid.Smooth(84f, 104f, q.Y), Solid.Smooth(45f, 20f, q.Z));
            brush.Haze(hair - 3.4f - _hair.WispAt(Head.ToHead(p)), 0.5f, _hair.Color * 0.82f, isHairline);
            brush.Stuff = hair < 3.4f ? Stuff.Skin : brush.Stuff;
        }
    }

    /// <summary>An ear from the side, with its middle at 0: the outline on the head, the shell's shade, and the rim's fold.</summary>
    private void PaintEar(Vector2 at, ref Brush brush)
    {
        Color skin = _person.Skin;
        Color line = new(skin.R * skin.R * 0.42f, skin.G * skin.G * 0.30f, skin.B * skin.B * 0.30f);
        Color shade = new(skin.R * 0.86f, skin.G * 0.64f, skin.B * 0.61f);
        float edge = ((at / new Vector2(16.5f, 27f)).Length() - 1f) * 19f;
        brush.Haze(edge, 2f, shade, 0.22f);
        brush.Haze(((at - new Vector2(2f, 1f)) / new Vector2(7.5f, 14f)).Length() * 9f - 9f, 2f, shade, 0.75f);
        brush.Line(edge + 0.5f, 1.7f, line, 0.7f * Solid.Smooth(20f, -6f, at.X));
        brush.Stroke(at, new Vector2(9f, 15f), new Vector2(-8f, -4f), 1.7f, line, 0.55f, -7f);
    }

    private void PaintHair(Vector3 p, ref Brush brush)
    {
        Vector3 q = Head.ToHead(p);
        float thin = _hair!.ThinnessAt(q, onSkin: false);
        if (thin > 0f)
        {
            // Hair that grows out of the skin without an edge: the hairline is one drawing on both.
            brush.Color = _person.Skin;
            brush.Stuff = Stuff.Skin;
            Vector3 average = _head.ToAverage(q);
            if (average.Z > 18f)
            {
                _face.Paint(average.X, average.Y, _person.Face.Look, ref brush);
            }
        }

        CoverWithHair(q, 1f - thin, ref brush);
    }

    private void CoverWithHair(Vector3 q, float cover, ref Brush brush)
    {
        if (cover <= 0f)
        {
            return;
        }

        Color below = brush.Color;
        int strand = _hair!.StrandAt(q);
        Color color = _hair.Color * (1f + 0.05f * (((strand * 7 + 3) % 5) / 2f - 1f));
        float tone = _hair.Style == "curly" ? 0.8f * MathF.Sin(0.42f * q.X + 2f * MathF.Sin(0.27f * q.Y)) * MathF.Sin(0.42f * q.Y + 2f * MathF.Sin(0.25f * q.Z)) : _hair.ToneAt(q, brush.Pixel);
        if (_hair.Style != "curly")
        {
            // Lower down it is in its own shade. White hair has pale shades.
            color *= 0.86f + 0.14f * Solid.Smooth(60f, 170f, q.Y);
            brush.Color = tone < 0f ? Color.Lerp(color, color * (0.50f + 0.34f * Solid.Smooth(0.3f, 0.7f, color.G)), -tone) : Color.Lerp(color, Lit(color), tone * (_hair.IsDull ? 0.5f : 0.7f));
            brush.Color = Color.Lerp(brush.Color, color * 0.42f, 0.8f * Solid.Smooth(0.55f, 0.25f, _hair.FurrowAt(q)));
            if (_hair.IsParted && q.Z > -40f && q.Y > 170f)
            {
                brush.Line(q.X, 2.6f, Color.Lerp(color, _person.Skin, 0.55f));
            }
        }
        else
        {
            brush.Color = Color.Lerp(color, tone < 0f ? color * 0.5f : Lit(color), MathF.Abs(tone));
        }

        if (_hair.IsOnPlait(q))
        {
            float middle = Hair.PlaitAt(q);
            brush.Color = Color.Lerp(color * 0.64f, Color.Lerp(color, Lit(color), 0.3f * middle), middle);
            brush.Stuff = Stuff.Cloth;
            return;
        }

        // Light breaks on each strand at another height.
        brush.Shine = _hair.BreakAt(q);
        // Dark stubble is lit as the skin it fades into, or there would be an edge between them in the shade.
        Stuff dull = _hair.Color.G < 0.4f ? Stuff.Skin : Stuff.Cloth;
        brush.Stuff = cover < 0.5f ? brush.Stuff : _hair.IsDull || _hair.IsShorn(q) ? dull : Stuff.Hair;
        brush.Color = Color.Lerp(below, brush.Color, cover).WithAlpha(1f);
    }

    private static Color Lit(Color hair) => new(hair.R * 1.42f + 0.095f, hair.G * 1.40f + 0.078f, hair.B * 1.40f + 0.084f);
}
