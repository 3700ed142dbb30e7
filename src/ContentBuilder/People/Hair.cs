using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

/// <summary>One solid around the skull whose lower edge is cut into leaves.</summary>
internal sealed class Hair
{
    private static readonly Leaf[] s_tousled = [new(-66, 9, 108, 12), new(-52, 11, 118, 24), new(-38, 11, 148, 32), new(-24, 11, 139, 36), new(-9, 11, 160, 38), new(6, 11, 143, 34), new(21, 11, 166, 26), new(36, 11, 149, 10), new(50, 11, 120, 0), new(65, 9, 110, -6)];
    private static readonly Leaf[] s_bangs = [new(-65, 8, 80, 10), new(-52, 12, 112, 40), new(-36, 13, 134, 46), new(-19, 13, 152, 44), new(-2, 12, 170, 34), new(22, 12, 170, -34), new(38, 12, 146, -34), new(53, 11, 116, -26), new(65, 8, 86, -10)];
    private static readonly Leaf[] s_sidePart = [new(-66, 14, 92, 30), new(-50, 16, 122, 44), new(-33, 16, 141, 56), new(-15, 16, 150, 64), new(4, 15, 156, 70), new(22, 13, 168, 60), new(42, 13, 160, -10), new(60, 13, 104, -6)];
    private static readonly Leaf[] s_curtain = Mirrored([new(66, 12, 94, 10), new(52, 12, 120, 30), new(38, 12, 148, 40), new(24, 12, 172, 46), new(9, 12, 188, 50)]);

    private static readonly Leaf[] s_forelocks = [new(-62, 11, 148, 10), new(-47, 12, 134, 24), new(-31, 12, 145, 34), new(-15, 11, 164, 40), new(4, 10, 172, -24), new(18, 11, 150, -34), new(33, 12, 138, -34), new(49, 11, 133, -22), new(63, 10, 150, -10)];
    private static readonly Leaf[] s_sweptAside = [new(-62, 11, 150, 16), new(-47, 13, 140, 34), new(-31, 13, 144, 48), new(-14, 13, 150, 58), new(4, 13, 158, 62), new(21, 12, 168, 54), new(38, 11, 166, -8), new(54, 11, 152, -8)];

    /// <summary>Where the hairline of the forehead meets the temples.</summary>
    private const float TempleHeight = 152f;

    /// <summary>How deep the notches are in the edge of hair that is combed back and tied.</summary>
    private const float Gathered = 0.16f;

    /// <summary>How thick hair is that was clipped short, in millimetres.</summary>
    private const float Clipped = 4f;

    /// <summary>How deep the partings between strands are, in millimetres.</summary>
    private const float Deepest = 7f;

    private const int PlaitStrands = 17;

    private const float PlaitStep = 13f;

    private LastAnswer _last = new();
    private readonly Head _head;
    private readonly int _own;
    private readonly List<Leaf> _leaves = [];
    private readonly List<Func<Vector3, float>> _extras = [];
    private readonly List<Lock> _locks = [];
    private readonly float _top;
    private readonly float _sides;
    private readonly float _fade;
    private readonly bool _volume;
    private readonly bool _long;
    private readonly bool _ring;
    private readonly bool _parted;
    private readonly bool _half;
    private readonly bool _tapered;
    private readonly bool _isGathered;
    private readonly Vector3[] _balls = [];

    /// <summary>The styles of cast.txt.</summary>
    public static readonly IReadOnlyList<string> Styles =
    [
        "tousled", "curtain", "fringe", "straight", "sidepart", "neat", "mullet", "crop", "buzz", "fade", "grey", "spiky", "swept", "curly",
        "halfcut", "halfshort", "pixie", "bob", "shoulder", "long", "longwave", "ponytail", "bun", "braids", "none",
    ];

    public Hair(string style, Head head, Color color, int own)
    {
        _own = own;
        _head = head;
        Style = style;
        Color = color;
        (_top, _sides) = (16f, 10f);
        _volume = true;
        _isGathered = style is "ponytail" or "bun" or "braids";
        switch (style)
        {
            case "tousled":
                _leaves.AddRange(s_tousled);
                AddMensSides(112f, 36f);
                AddLayers(20f, 9f);
                AddTousle();
                break;
            case "curtain":
                (_top, _sides, _tapered) = (16f, 7f, true);
                AddFront(s_forelocks);
                AddOverhang(150f, 132f);
                break;
            case "fringe":
                (_top, _sides, _tapered) = (15f, 7f, true);
                AddFringe(13f, 130f, 148f, 7);
                AddOverhang(148f, 126f);
                break;
            case "sidepart":
                (_top, _sides, _tapered) = (14f, 7f, true);
                AddFront(s_sweptAside);
                AddOverhang(154f, 138f);
                break;
            case "neat":
                (_top, _sides, _tapered) = (11f, 5f, true);
                AddFront(s_sweptAside);
                AddOverhang(158f, 146f);
                break;
            case "mullet":
                (_top, _sides, _tapered) = (16f, 7f, true);
                AddFront(s_forelocks);
                AddOverhang(148f, -30f, 92f, 112f);
                break;
            case "crop":
                (_top, _sides, _fade, _volume) = (11f, 4f, 0.7f, false);
                AddCombed(12f, 5f);
                break;
            case "buzz":
                (_top, _sides, _fade, _volume) = (5f, 3f, 0.6f, false);
                break;
            case "fade":
                (_top, _sides, _fade, _volume) = (13f, 2.5f, 1f, false);
                AddCombed(13f, 6f);
                break;
            case "grey":
                (_top, _sides, _ring, _volume) = (7f, 9f, true, false);
                break;
            case "spiky":
                (_top, _sides, _fade, _volume) = (12f, 2.5f, 1f, false);
                AddSpikes();
                break;
            case "swept":
                (_top, _sides, _fade, _volume) = (14f, 3.5f, 0.8f, false);
                AddSweep();
                break;
            case "curly":
                (_top, _sides, _volume) = (14f, 8f, false);
                _balls = Balls();
                break;
            case "halfcut":
                // Down to the jaw on the left, shorn on the right.
                _leaves.AddRange([new(-66, 12, 16, 0), new(-52, 13, 70, 6), new(-38, 13, 120, 16), new(-24, 13, 140, 26), new(-10, 13, 154, 32), new(6, 12, 170, 34)]);
                AddBack(14f, 10f);
                _half = _long = true;
                break;
            case "halfshort":
                // Tousled on the left, shorn on the right.
                _leaves.AddRange(s_tousled);
                AddMensSides(112f, 36f);
                AddLooseStrips();
                _half = true;
                break;
            case "pixie":
                AddFront(s_sidePart);
                AddBack(55f, 20f);
                break;
            case "bob":
                _long = true;
                AddFringe(12.5f, 129f, 143f, 6);
                AddBack(20f, 20f);
                break;
            case "shoulder":
                _long = true;
                AddFront(s_sidePart);
                AddBack(-56f, -56f);
                break;
            case "long" or "straight":
                _long = true;
                AddFringe(12.5f, 129f, 143f, 6);
                AddBack(-160f, -160f);
                break;
            case "longwave":
                _long = true;
                _leaves.AddRange(s_curtain);
                _parted = true;
                AddBack(-140f, -140f);
                break;
            case "ponytail":
                (_top, _sides) = (12f, 6f);
                AddFront(s_bangs);
                AddMensSides(124f, 62f, Gathered);
                AddPonytail();
                break;
            case "bun":
                (_top, _sides) = (11f, 8f);
                AddFront(s_sidePart);
                AddMensSides(124f, 62f, Gathered);
                _extras.Add(q => Solid.Ellipsoid(q, new Vector3(0f, 244f, -62f), new Vector3(38f, 34f, 36f)));
                break;
            case "braids":
                (_top, _sides) = (11f, 8f);
                _leaves.AddRange(s_curtain);
                _parted = true;
                AddMensSides(122f, 56f, Gathered);
                AddBraids();
                break;
            default:
                throw new ArgumentException($"There is no hair style '{style}'.", nameof(style));
        }

        if (style == "pixie")
        {
            AddLayers(21f, 10f);
        }
        else if (_tapered && style != "neat")
        {
            AddTufts(style == "sidepart" ? 7f : 10f);
        }
        else if (_long && !_half || _isGathered)
        {
            AddLooseTips();
        }
    }

    public string Style { get; }

    /// <summary>Whether it hangs down beside the face.</summary>
    public bool IsLong => _long;

    /// <summary>Whether it is parted in the middle.</summary>
    public bool IsParted => _parted;

    public bool CoversEars => _long && !_half;

    /// <summary>Too short or too curly for a band of shine.</summary>
    public bool IsDull => Style is "buzz" or "crop" or "grey" or "curly";

    public bool HasStrands => _leaves.Count > 0;

    /// <summary>Whether it is long above and clipped around the ears and the nape.</summary>
    public bool IsTapered => _tapered;

    public Color Color { get; }

    /// <summary>How low it reaches, in the head's space.</summary>
    public float Lowest => Style switch { "long" or "straight" => -190f, "longwave" => -170f, "shoulder" => -90f, "braids" => -230f, "ponytail" => -60f, "mullet" => -50f, _ => -10f };

    /// <summary>Whether a place belongs to what hangs from the head, and not to what lies on it.</summary>
    public bool StandsOff(Vector3 q) => _head.Skull(q) > _top + 4f;

    public float Distance(Vector3 q) => _last.Knows(q, out float known) ? known : _last.Keep(q, Measure(q));

    private float Measure(Vector3 q)
    {
        float hair = MeasureBelow(q);
        foreach (Lock lying in _locks)
        {
            hair = Solid.Join(hair, lying.Distance(q), 2.5f);
        }

        return hair;
    }

    /// <summary>The hair without the locks that lie on it.</summary>
    private float MeasureBelow(Vector3 q) =>
        _tapered ? Solid.Join(MeasureLong(q), _head.Skull(q) - MathF.Min(Clipped, 0.32f * (q.Y - CloseLine(Angle(q))) + 0.4f), 3f) : MeasureLong(q);

    /// <summary>The hair without locks and clipped sides.</summary>
    public float MeasureLong(Vector3 q)
    {
        float skull = _head.Skull(q);
        if (skull > 120f && _extras.Count == 0 && !_long)
        {
            return skull - 60f;
        }

        float angle = Angle(q);
        float above = Solid.Smooth(120f, 175f, q.Y);
        // Full at the crown, or the head would look flat.
        float thickness = _sides + (_top - _sides) * above + (_volume && !_isGathered ? 9f * Solid.Smooth(205f, 262f, q.Y) : 0f);
        if (_leaves.Count > 0 && q.Z > 0f)
        {
            thickness = MathF.Max(thickness, _tapered ? 11f * Solid.Smooth(72f, 40f, MathF.Abs(angle)) : 11f);
        }

        float hair;
        if (_leaves.Count > 0)
        {
            (float edge, float groove, _) = Edge(q, angle);
            // Strands get thinner towards their tips.
            float atTip = EndsAtNape(angle) ? 0.12f : 0.46f;
            thickness *= atTip + (1f - atTip) * Solid.Smooth(0f, -42f, edge);
            float hull = skull - thickness;
            if (_volume)
            {
                hull = Solid.Join(hull, Solid.Ellipsoid(q, new Vector3(0f, 208f, -8f), new Vector3(69f, 44f, 80f)), 26f);
            }

            if (_long)
            {
                hull = Solid.Join(hull, Curtain(q), 20f);
            }

            hair = Solid.Common(hull + MathF.Min(groove, 0.5f * thickness), edge, 3.5f);
        }
        else
        {
            // It grows out of the skin without an edge.
            float inside = _ring ? -RingLine(angle, q) : q.Y - CloseLine(angle);
            hair = skull - MathF.Min(thickness, (inside > 0f ? 0.32f : 1.2f) * inside + 0.4f);
        }

        foreach (Func<Vector3, float> extra in _extras)
        {
            hair = Solid.Join(hair, extra(q), 4f);
        }

        if (_half)
        {
            float shorn = skull - MathF.Min(3f, 0.32f * (q.Y - CloseLine(angle)) + 0.4f);
            hair = Solid.Join(Solid.Common(hair, q.X - Cut(q), 5f), shorn, 4f);
        }

        if (_balls.Length > 0)
        {
            float balls = float.MaxValue;
            foreach (Vector3 ball in _balls)
            {
                balls = MathF.Min(balls, Vector3.DistanceSquared(q, ball));
            }

            hair = Solid.Join(hair, MathF.Sqrt(balls) - 16f, 3f);
        }

        return hair;
    }

    /// <summary>The strand a place belongs to, for its shade and its shine.</summary>
    public int StrandAt(Vector3 q) => LockAt(q) is var at && at.Lock < at.Beside ? at.Number * 3 + 1 : _leaves.Count > 0 ? Edge(q, Angle(q)).Strand : (int)((Angle(q) + 180f) / 24f);

    /// <summary>0 in the furrow between two strands, or beside a lock.</summary>
    public float FurrowAt(Vector3 q)
    {
        (float onLock, float beside, _) = LockAt(q);
        // Beside a lock a furrow runs out, or what is left of it would be a spot.
        return onLock < beside ? 0.47f + 0.53f * Solid.Smooth(0f, 3.4f, beside - onLock)
            : _leaves.Count > 0 ? 1f - Edge(q, Angle(q)).Groove / Deepest * Solid.Smooth(2f, 12f, onLock) : 1f;
    }

    /// <summary>How far the nearest lock is, how far the next thing beside it, and which lock it is.</summary>
    public (float Lock, float Beside, int Number) LockAt(Vector3 q)
    {
        (float nearest, float second, int number) = (float.MaxValue, float.MaxValue, -1);
        for (int i = 0; i < _locks.Count; i++)
        {
            float d = _locks[i].Distance(q);
            if (d < nearest)
            {
                (second, nearest, number) = (nearest, d, i);
            }
            else if (d < second)
            {
                second = d;
            }
        }

        return (nearest, nearest < 12f ? MathF.Min(second, MeasureBelow(q)) : second, number);
    }

    /// <summary>Drawn strands from the crown or a knot to the tips, pointed at both ends: -1 in the darkest, 1 in the lightest, 0 between them.</summary>
    public float ToneAt(Vector3 q, float pixel)
    {
        ReadOnlySpan<(int Count, float Tone, float Broad, float Length)> strokes = [(20, 0.5f, 0.17f, 96f), (24, -0.8f, 0.20f, 120f), (64, -0.5f, 0.16f, 70f)];
        // Shorn hair is no longer than a finger is wide.
        float shorter = Style == "buzz" ? 0.2f : 1f;
        (float turn, float along, float around) = WayOf(q);
        float tone = 0f;
        foreach ((int count, float own, float broad, float length) in strokes)
        {
            float place = (turn / 360f + 2f) * count + 0.31f * count / 7f, cell = around / count;
            int strand = (int)place;
            float run = along / (length * shorter) + 50f + strand % count * 0.618f;
            int mixed = (strand % count * 73 + (int)run * 29 + count) * 151 % 211;
            if (mixed % 9 < 3)
            {
                continue;
            }

            float t = run - (int)run, half = broad * (0.55f + 0.45f * (mixed % 7) / 6f) * 4f * t * (1f - t) * cell;
            float off = MathF.Abs(place - strand - 0.5f - 0.2f * (mixed % 5 - 2f) / 2f) * cell;
            float cover = Math.Clamp(0.5f - (off - half) / pixel, 0f, 1f) * MathF.Min(1f, 2f * half / pixel);
            tone += (own - tone) * cover;
        }

        return tone;
    }

    /// <summary>Which way strands run at a place: the angle about where they come from, how far along they are, and how long a turn about it is there.</summary>
    private (float Turn, float Along, float Around) WayOf(Vector3 q)
    {
        const float Round = 108f;
        Vector3 middle = new(0f, 135f, -12f), off = q - middle;
        if (_isGathered && !StandsOff(q))
        {
            // To the knot, or to the ear where a plait begins.
            Vector3 knot = Vector3.Normalize(Style == "braids" ? new Vector3(MathF.Sign(q.X) * 78f, -50f, -24f) : new Vector3(0f, 100f, -62f));
            Vector3 aside = Vector3.Normalize(Vector3.Cross(knot, Style == "braids" ? Vector3.UnitZ : Vector3.UnitX)), third = Vector3.Cross(knot, aside);
            Vector3 way = Vector3.Normalize(off);
            float near = Math.Clamp(Vector3.Dot(way, knot), -1f, 1f);
            return (MathF.Atan2(Vector3.Dot(way, aside), Vector3.Dot(way, third)) * Maths.RadiansToDegrees, MathF.Asin(near) * Round, MathF.Sqrt(1f - near * near) * Round * MathF.Tau);
        }

        // The crown lies behind the middle: from there hair comes forward over the forehead.
        off.Z += _isGathered ? 140f : 26f * Solid.Smooth(190f, 250f, q.Y);
        float flat = new Vector2(off.X, off.Z).Length(), angle = MathF.Atan2(off.X, off.Z) * Maths.RadiansToDegrees;
        if (_isGathered)
        {
            // A ponytail is thin, and has a third of the strands.
            return (angle / 3f, q.Y, flat * MathF.Tau * 3f);
        }

        return (angle - LeanAt(q, Angle(q)), off.Y > 0f ? middle.Y + Round * MathF.Atan2(off.Y, flat) : q.Y, flat * MathF.Tau);
    }

    /// <summary>By how many degrees the strand at a place has swung to the side.</summary>
    private float LeanAt(Vector3 q, float angle)
    {
        if (_leaves.Count == 0)
        {
            return 0f;
        }

        Leaf leaf = _leaves[Edge(q, angle).Strand];
        return leaf.Lean * Math.Clamp(q.Y - leaf.Tip, -20f, 90f) / 100f;
    }

    /// <summary>Where on it the band of light breaks, 0 to 1: the band's edge goes up and down with the strands.</summary>
    public float BreakAt(Vector3 q)
    {
        const int Count = 34;
        float place = ((Style == "braids" ? Angle(q) : WayOf(q).Turn) / 360f + 2f) * Count;
        int strand = (int)place;
        float high = 0.4f + 0.6f * (strand % Count * 73 % 11 / 10f);
        return high * (1f - MathF.Abs(2f * (place - strand) - 1f));
    }

    /// <summary>How far single short strands reach out of the hairline, in millimetres; none hangs over the eyes.</summary>
    public float WispAt(Vector3 q)
    {
        float angle = Angle(q), a = MathF.Abs(angle);
        // None lies on the ear or on the cheek.
        float longest = !HasStrands ? 10f * Solid.Smooth(84f, 104f, q.Y)
            : a < 112f ? 4f * Solid.Smooth(112f, 130f, q.Y) + 8f * Solid.Smooth(136f, 150f, q.Y)
            : 6f * Solid.Smooth(112f, 128f, a);
        // They fall outward.
        float turn = angle - MathF.Sign(angle) * 0.22f * (190f - q.Y) * Solid.Smooth(100f, 60f, a);
        return longest * MathF.Max(Tuft(turn / 3.6f + 100f, 2.6f), 0.62f * Tuft(turn / 1.7f + 220f, 2.2f));

        static float Tuft(float place, float narrow)
        {
            int strand = (int)place;
            return strand * strand * 3 % 11 / 10f * MathF.Max(0f, 1f - narrow * MathF.Abs(place - strand - 0.5f));
        }
    }

    /// <summary>Whether only one side is cut, and this is that side.</summary>
    public bool IsHalfShorn(Vector3 q) => _half && q.X > Cut(q);

    /// <summary>Whether hair that is long elsewhere grows out of the skin here without an edge.</summary>
    public bool IsShorn(Vector3 q) => IsHalfShorn(q) || _fade > 0f && q.Y < TempleHeight || _tapered && MathF.Abs(Angle(q)) > 56f && MeasureLong(q) > 5f;

    /// <summary>How much of the skin shines through: 1 at the edge of a shaved side.</summary>
    /// <param name="onSkin">Whether the place lies on the skin, not on hair that may stand off.</param>
    public float ThinnessAt(Vector3 q, bool onSkin)
    {
        if (!onSkin && (_balls.Length > 0 || LockAt(q).Lock < 2.5f || _head.Skull(q) > _top + 4f || IsOnPlait(q) || Style == "ponytail" && q.Y < 84f && q.Z < -108f))
        {
            return 0f;
        }

        float angle = Angle(q);
        if (IsHalfShorn(q))
        {
            return MathF.Max(0.16f, 1f - Solid.Smooth(0f, 6f, q.Y - CloseLine(angle) + 0.6f * WispAt(q)));
        }

        if (_tapered && (onSkin ? MeasureLong(q) < 3f : MathF.Abs(angle) < 56f || _head.Skull(q) > Clipped + 1f || MeasureLong(q) < 0.8f))
        {
            return 0f;
        }

        if (EndsAtNape(angle))
        {
            // Higher up it is full between the strands too.
            (float edge, _, int strand) = Edge(q, angle);
            return 1f - Solid.Smooth(-3f, 11f, 6f * ToneAt(q, 1f) + MathF.Max(-edge, 0.6f * (q.Y - _leaves[strand].Tip) - 6f));
        }

        float uneven = 0.7f * MathF.Sin(angle * 0.9f) + 2.2f * MathF.Sin(angle * 0.31f + 1f) + WispAt(q);
        // Hair as short as this begins as a breath of shade.
        float soft = Style == "buzz" ? 17f : _ring ? 22f : 6f;
        float line = _leaves.Count > 0 && !_tapered ? 0f : 1f - Solid.Smooth(0f, soft, (_ring ? -RingLine(angle, q) : q.Y - CloseLine(angle)) + uneven);
        if (_fade == 0f && !_tapered)
        {
            return line;
        }

        float low = MathF.Abs(angle) > 100f ? 62f : MathF.Abs(angle) > 52f ? _tapered ? 78f : 96f : 40f;
        // What is left of it before and behind the ears ends in the skin, or its edge would be a smeared patch.
        float thin = _tapered ? 0.55f : MathF.Abs(angle) > 52f ? 1f : _fade;
        return MathF.Max(line, thin * (1f - Solid.Smooth(low - 4f, low + 52f, q.Y)));
    }

    /// <summary>Whether hair that isn't clipped ends on the skin behind the ears: there it lies flat and thins out.</summary>
    public bool EndsAtNape(Vector3 q) => EndsAtNape(Angle(q));

    private bool EndsAtNape(float angle) => _leaves.Count > 0 && !_tapered && !_long && MathF.Abs(angle) > 112f;

    /// <summary>How far to the right the long side reaches.</summary>
    private static float Cut(Vector3 q) => 14f + 0.10f * MathF.Max(0f, 60f - q.Z);

    private static float Angle(Vector3 q) => MathF.Atan2(q.X, q.Z + 12f) * Maths.RadiansToDegrees;

    /// <summary>The hairline of the forehead, by angle from the front.</summary>
    private static float Hairline(float angle)
    {
        float a = MathF.Abs(angle);
        return a < 56f ? 186f - 34f * (a / 56f) * (a / 56f) : a < 66f ? 152f - 4f * (a - 56f) : 112f;
    }

    /// <summary>The lower edge of hair without leaves: temples, around the ear, nape.</summary>
    private float CloseLine(float angle)
    {
        float a = MathF.Abs(angle);
        return a < 56f ? 190f + 5f * MathF.Sin(a * 0.07f) - 26f * MathF.Pow(a / 56f, 4f)
            // Aslant from the temple to a point before the ear: a straight end there would make a cap of it.
            : a < 80f ? 161f - 2.9f * (a - 56f)
            : a < 112f ? 91.4f + 0.15f * (a - 80f) + 34f * MathF.Sin((a - 80f) / 32f * MathF.PI)
            : 96f - 58f * Solid.Smooth(112f, 150f, a);
    }

    private float RingLine(float angle, Vector3 q)
    {
        float a = MathF.Abs(angle);
        float low = CloseLine(angle);
        float high = 158f + 72f * Solid.Smooth(60f, 150f, a);
        float side = (66f - a) * 1.4f;
        return MathF.Max(MathF.Max(low - q.Y, q.Y - high), side);
    }

    private static Leaf[] Mirrored(ReadOnlySpan<Leaf> right)
    {
        var all = new List<Leaf>();
        foreach (Leaf leaf in right)
        {
            all.Add(leaf);
            all.Add(leaf with { Angle = -leaf.Angle, Lean = -leaf.Lean });
        }

        return all.ToArray();
    }

    /// <summary>Distance from the cut edge (negative in the hair), the furrow between strands, and the strand.</summary>
    private (float Edge, float Groove, int Strand) Edge(Vector3 q, float angle)
    {
        float edge = float.MaxValue, nearest = float.MaxValue, second = float.MaxValue;
        int strand = 0;
        for (int i = 0; i < _leaves.Count; i++)
        {
            Leaf leaf = _leaves[i];
            float off = angle - leaf.Angle - leaf.Lean * Math.Clamp(q.Y - leaf.Tip, -20f, 90f) / 100f;
            off = off > 180f ? off - 360f : off < -180f ? off + 360f : off;
            float d = MathF.Abs(off) / leaf.Width;
            if (d < nearest)
            {
                (second, nearest, strand) = (nearest, d, i);
            }
            else if (d < second)
            {
                second = d;
            }

            if (d < 3.4f)
            {
                // Straight sides near the tip, or the fringe would look like a row of scallops.
                float slope = (32f + 54f * d) * leaf.Deep / (leaf.Width * 1.5f);
                float v = (leaf.Tip + (32f + 27f * d) * d * leaf.Deep - q.Y) / MathF.Sqrt(1f + slope * slope);
                edge = MathF.Min(edge, v);
            }
        }

        float a = MathF.Abs(angle);
        edge = MathF.Min(edge, (_tapered && a > 56f ? TempleHeight : Hairline(angle)) - q.Y);
        if (_parted && a < 84f)
        {
            // From the parting it falls to both sides like a curtain; the strands of the sides begin behind the cheek.
            float line = a < 30f ? 192f - 36f * MathF.Pow(a / 30f, 1.5f) : a < 56f ? 156f - 50f * (a - 30f) / 26f : 106f - 2.2f * (a - 56f);
            // Its rim hangs in locks.
            line += 11f * MathF.Abs(MathF.IEEERemainder(a + 0.22f * (q.Y - 150f), 17f)) / 8.5f * Solid.Smooth(8f, 24f, a);
            // Before the ear it ends aslant, or its tip would be a scratch on the cheek.
            edge = MathF.Min((line - q.Y) * 0.6f, MathF.Max(edge, (66f + (_isGathered ? 0.5f * MathF.Max(0f, 112f - q.Y) : 0f) - a) * 1.45f));
        }

        float groove = Deepest * (1f - Solid.Smooth(0f, 0.30f, second - nearest)) * Solid.Smooth(236f, 196f, q.Y);
        return (edge, groove, strand);
    }

    /// <summary>Long hair behind the face, hollow where the neck is.</summary>
    private float Curtain(Vector3 q)
    {
        float z = q.Z + 34f - 18f * Solid.Smooth(20f, 60f, q.Y);
        float outer = s_curtainShape.Distance(q.X, z, q.Y);
        // Hollow only on the shoulders; above, no gap stays between hair and cheek or neck.
        float shell = MathF.Max(outer, -(outer + 18f + 90f * Solid.Smooth(-62f, -30f, q.Y)));
        // Open in front of the face.
        return MathF.Max(shell, (q.Z - 34f + 40f * Solid.Smooth(72f, 8f, q.Y)) * 0.9f);
    }

    private static readonly Sections s_curtainShape = new([new(-190, 84, 50), new(-100, 92, 62), new(-20, 98, 80), new(60, 95, 90), new(120, 92, 94), new(170, 80, 84)]);

    /// <summary>Some part it on the left, others on the right.</summary>
    private void AddFront(ReadOnlySpan<Leaf> leaves)
    {
        foreach (Leaf leaf in leaves)
        {
            _leaves.Add(_own % 2 == 0 ? leaf : leaf with { Angle = -leaf.Angle, Lean = -leaf.Lean });
        }
    }

    private void AddFringe(float width, float high, float low, int count = 9)
    {
        for (int i = 0; i < count; i++)
        {
            float angle = (i - (count - 1) / 2f) * width * 1.38f + (i * 5 % 3 - 1) * 2.4f;
            float tip = high + (low - high) * ((i * 7 + 3) % 5) / 4f - MathF.Max(0f, MathF.Abs(angle) - 42f) * 1.3f;
            _leaves.Add(new Leaf(angle, width, tip, angle * 0.12f + 10f, 0.36f));
        }
    }

    /// <param name="soft">How deep the notches are; deep ones would be saw teeth around the ear.</param>
    private void AddMensSides(float ear, float nape, float soft = 0.5f)
    {
        Span<float> angles = [112f, 129f, 146f, 163f];
        for (int side = -1; side <= 1; side += 2)
        {
            // Before the ear it ends in a point; what is combed back rises from there over the ear.
            _leaves.Add(_isGathered ? new Leaf(76f * side, 7f, 104f, 0f, soft) : new Leaf(76f * side, 6f, 82f, 0f, 1.6f * soft));
            _leaves.Add(new Leaf(89f * side, 8f, ear, 0f, soft));
            _leaves.Add(new Leaf(101f * side, 9f, _isGathered ? ear : ear - 10f, 0f, soft));
            foreach (float angle in angles)
            {
                _leaves.Add(new Leaf(angle * side, 11f, 74f + (nape - 74f) * MathF.Sqrt((angle - 112f) / 68f), 0f, soft));
            }
        }

        _leaves.Add(new Leaf(180f, 11f, nape, 0f, soft));
    }

    /// <summary>Where long hair ends over clipped sides: above the ears, and falling to the nape.</summary>
    /// <param name="from">How far behind the ears it begins to fall, in degrees from the front, and by where it has fallen.</param>
    private void AddOverhang(float side, float nape, float from = 100f, float by = 180f)
    {
        const float Soft = 0.6f;
        for (int i = 0; i < 8; i++)
        {
            float angle = 78f + i * 14.5f, uneven = i * 5 % 3 * 5f - 5f;
            float tip = side + (nape - side) * Solid.Smooth(from, by, angle) + uneven;
            if (i == 7)
            {
                // In the middle of the back there is only one.
                _leaves.Add(new Leaf(180f, 10f, tip, 0f, Soft));
                break;
            }

            float lean = 14f - 2f * i;
            _leaves.Add(new Leaf(angle, 10f, tip, lean, Soft));
            _leaves.Add(new Leaf(-angle, 10f, tip + 4f, -lean, Soft));
        }
    }

    /// <summary>Locks around the crown and over the forehead, whose tips break the outline; each head has them elsewhere.</summary>
    private void AddTufts(float rise)
    {
        int count = 8 + _own / 2 % 3;
        var locks = new Lock[count];
        for (int i = 0; i < count; i++)
        {
            float turn = (14f + 9f * (_own % 5) + 360f * i / count) * Maths.DegreesToRadians, own = (i * 5 + _own) % 7 / 6f, sweep = _own % 2 == 0 ? 0.24f : -0.24f;
            float from = 80f - 10f * own, to = 4f + 32f * ((i * 3 + _own) % 4 / 3f);
            locks[i] = new Lock(OnHead(turn - sweep, from, -10f), OnHead(turn, from * 0.4f + to * 0.6f, -7f), OnHead(turn + sweep, to, rise * (0.45f + 0.75f * own)), 13f, 15f);
        }

        _locks.AddRange(locks);
    }

    /// <summary>Small locks that have come loose from smooth hair behind the ears.</summary>
    private void AddLooseTips()
    {
        const int Count = 7;
        var locks = new Lock[Count];
        for (int i = 0; i < Count; i++)
        {
            float turn = (100f + 160f * i / (Count - 1)) * Maths.DegreesToRadians, own = i * 5 % 7 / 6f, sweep = i % 2 == 0 ? 0.12f : -0.12f;
            float from = 62f - 14f * own, to = 30f - 26f * own;
            locks[i] = new Lock(OnHead(turn - sweep, from, -7f), OnHead(turn, (from + to) * 0.5f, -5f), OnHead(turn + sweep, to, 4f + 5f * own), 8f, 9f);
        }

        _locks.AddRange(locks);
    }

    /// <summary>Eight strands on each side and the back, down to one length.</summary>
    private void AddBack(float side, float back)
    {
        for (int i = 0; i < 8; i++)
        {
            float angle = 74f + i * 14f;
            float tip = side + (back - side) * i / 7f + (i % 3 - 1) * 5f;
            _leaves.Add(new Leaf(angle, 10f, tip, 0f));
            _leaves.Add(new Leaf(-angle, 10f, tip + 3f, 0f));
        }
    }

    /// <summary>Locks that start close to the crown, follow the head and leave it only with their tips.</summary>
    private void AddLooseStrips()
    {
        for (int i = 0; i < 16; i++)
        {
            bool isLow = i >= 9;
            // The low ones lie behind, where the player sees his own head most of the time.
            float angle = (isLow ? 105f + (i - 9) * 25f : 31f + i * 40f) * Maths.DegreesToRadians;
            float uneven = i * 5 % 7 / 6f;
            (float sin, float cos) = MathF.SinCos(angle);
            Vector3 root = isLow ? new(sin * 64f, 216f, cos * 76f - 10f) : new(sin * 24f, 250f, cos * 28f - 10f);
            Vector3 way = isLow ? new(sin * (52f + 12f * uneven), -38f - 18f * uneven, cos * (60f + 14f * uneven)) : new(sin * (66f + 20f * uneven), -6f - 18f * uneven, cos * (74f + 22f * uneven));
            AddStrip(root, way, 14f, 8f);
        }
    }

    /// <summary>Large locks from the crown down the sides and the back; their points stand out of the outline above ears and nape.</summary>
    private void AddLayers(float radius, float rise)
    {
        const int Count = 9;
        var locks = new Lock[Count];
        for (int i = 0; i < Count; i++)
        {
            // From one temple over the back to the other, long and short by turns.
            float turn = (62f + 236f * i / (Count - 1)) * Maths.DegreesToRadians, own = i * 5 % 7 / 6f;
            float sweep = (i < Count / 2 ? -0.16f : 0.16f) * (0.6f + 0.4f * own);
            // Those above the ears hang lowest and lie close, or they would stand out like horns.
            float from = 66f - 8f * (i % 2), to = i == 0 ? -17f : i == Count - 1 ? -10f : (i % 2 == 0 ? 8f : -8f) - 8f * own;
            locks[i] = new Lock(OnHead(turn - sweep, from, -radius * 0.7f), OnHead(turn, (from + to) * 0.42f, rise - radius), OnHead(turn + sweep, to, i is < 2 or >= Count - 2 ? 0.3f * rise : rise + 2f), radius * 0.7f, radius);
        }

        _locks.AddRange(locks);
    }

    /// <summary>Locks around the crown that never lie flat.</summary>
    private void AddTousle()
    {
        const int Count = 9;
        var locks = new Lock[Count];
        for (int i = 0; i < Count; i++)
        {
            float turn = (26f + 360f * i / Count) * Maths.DegreesToRadians, own = i * 5 % 7 / 6f;
            float from = 80f - 8f * own, to = 14f + 28f * (i * 3 % 4 / 3f);
            locks[i] = new Lock(OnHead(turn - 0.3f, from, -9f), OnHead(turn, (from + to) * 0.5f, -6f), OnHead(turn + 0.28f, to, 9f + 11f * own), 11f, 13f);
        }

        _locks.AddRange(locks);
    }

    /// <summary>Short hair combed forward: locks in three rows, whose first breaks the line of the forehead.</summary>
    private void AddCombed(float radius, float rise)
    {
        var locks = new List<Lock>();
        for (int row = 0; row < 3; row++)
        {
            int count = 5 - row / 2;
            for (int i = 0; i < count; i++)
            {
                float across = (i - (count - 1) / 2f) * 23f + (row % 2 == 0 ? 0f : 10f), own = (i * 3 + row * 5) % 7 / 6f;
                float to = 24f + 30f * row - 5f * own + 0.06f * MathF.Abs(across);
                locks.Add(new Lock(OnTop(across * 0.8f, to + 40f, -radius * 0.6f), OnTop(across * 0.95f, to + 18f, rise - radius), OnTop(across + 7f - 5f * own, to, rise * 0.5f), radius * 0.7f, radius));
            }
        }

        _locks.AddRange(locks);
    }

    /// <summary>A place on the hair, so far to the side, and so many degrees up from the forehead and over the crown.</summary>
    private Vector3 OnTop(float across, float up, float above)
    {
        (float sin, float cos) = MathF.SinCos(up * Maths.DegreesToRadians);
        return OnHead(Vector3.Normalize(new Vector3(across / 95f, sin, cos)), above);
    }

    /// <summary>The place on the hair that lies in a direction from the head's middle, and so far above it.</summary>
    private Vector3 OnHead(float turn, float rise, float above)
    {
        (float sin, float cos) = MathF.SinCos(turn);
        (float up, float flat) = MathF.SinCos(rise * Maths.DegreesToRadians);
        return OnHead(new Vector3(sin * flat, up, cos * flat), above);
    }

    private Vector3 OnHead(Vector3 way, float above)
    {
        Vector3 middle = new(0f, 150f, -14f);
        float far = 170f;
        for (int i = 0; i < 12; i++)
        {
            far -= 0.9f * Measure(middle + way * far);
        }

        return middle + way * (far + above);
    }

    private void AddStrip(Vector3 root, Vector3 way, float radius, float sink)
    {
        Vector3 start = root - Vector3.UnitY * sink;
        Vector3 middle = root + way * 0.55f + Vector3.UnitY * 3f;
        Vector3 end = root + way - Vector3.UnitY * 5f;
        _extras.Add(q =>
        {
            if (Vector3.DistanceSquared(q, middle) > 70f * 70f)
            {
                return Vector3.Distance(q, middle) - 50f;
            }

            return Solid.Join(Solid.Bar(q, start, middle, radius, radius * 0.72f), Solid.Bar(q, middle, end, radius * 0.72f, 1.2f), 4f);
        });
    }

    private void AddSpikes()
    {
        // In five rows from the forehead to the back of the head; each leans its own way.
        ReadOnlySpan<(int Count, float Up, float Lean)> rows = [(6, 32f, 0.66f), (7, 52f, 0.38f), (6, 74f, 0.12f), (5, 96f, -0.14f), (4, 116f, -0.36f)];
        var locks = new List<Lock>();
        foreach ((int count, float up, float lean) in rows)
        {
            for (int i = 0; i < count; i++)
            {
                float side = (i - (count - 1) / 2f) / 2f, own = (i * 4 + count * 3) % 7 / 6f;
                Vector3 root = OnTop(side * 68f, up, -12f);
                var way = Vector3.Normalize(new Vector3(side * 0.75f + 0.16f * (own - 0.5f), 1f, lean));
                float length = 32f + 15f * own - 7f * MathF.Abs(side);
                locks.Add(new Lock(root, root + way * (length * 0.55f), root + way * length + new Vector3(side * 8f, -2f, 9f), 15f, 10f));
            }
        }

        _locks.AddRange(locks);
    }

    private void AddSweep()
    {
        _extras.Add(q => Solid.Ellipsoid(q, new Vector3(-6f, 232f, 22f), new Vector3(58f, 34f, 62f)));
        _extras.Add(q => Solid.Ellipsoid(q, new Vector3(4f, 252f, 44f), new Vector3(40f, 24f, 38f)));
        for (int i = 0; i < 5; i++)
        {
            float x = (i - 2) * 21f;
            Vector3 front = new(x * 1.05f, 206f - MathF.Abs(x) * 0.25f, 78f - MathF.Abs(x) * 0.3f);
            Vector3 top = new(x * 0.9f - 4f, 262f - MathF.Abs(x) * 0.5f, 56f);
            Vector3 back = new(x * 0.8f - 8f, 262f - MathF.Abs(x) * 0.5f, -16f);
            _extras.Add(q => Vector3.DistanceSquared(q, top) > 130f * 130f ? Vector3.Distance(q, top) - 105f
                : Solid.Join(Solid.Bar(q, front, top, 10f, 14f), Solid.Bar(q, top, back, 14f, 3f), 10f));
        }
    }

    private void AddPonytail()
    {
        // High enough to be seen over the head from the front, full down to its end, which turns up a little.
        Vector3 knot = new(0f, 224f, -84f), bow = new(0f, 262f, -122f), back = new(0f, 176f, -170f), low = new(0f, 84f, -164f), end = new(0f, 26f, -146f), tip = new(0f, -8f, -172f);
        _extras.Add(q => q.Z > -40f ? q.Z + 60f : Solid.Join(Solid.Join(Solid.Bar(q, knot, bow, 15f, 25f), Solid.Bar(q, bow, back, 25f, 31f), 16f),
            Solid.Join(Solid.Join(Solid.Bar(q, back, low, 31f, 28f), Solid.Bar(q, low, end, 28f, 19f), 12f), Solid.Bar(q, end, tip, 19f, 3f), 10f), 14f));
    }

    /// <summary>Plaits: strands that cross from both sides to the middle, one over the other, down to a tie and a loose end.</summary>
    private void AddBraids() => _extras.Add(p =>
    {
        Vector3 q = p with { X = MathF.Abs(p.X) };
        if (q.Y > 110f)
        {
            return MathF.Max(20f, q.Y - 90f);
        }

        Vector3 tie = OnPlait(PlaitStrands), end = tie - Vector3.UnitY * 42f, full = Vector3.Lerp(tie, end, 0.45f);
        float d = Solid.Join(Plait(q).Nearest, Solid.Bar(q, OnPlait(PlaitStrands - 1), tie, 9f, 8f), 3f);
        return Solid.Join(d, Solid.Join(Solid.Bar(q, tie, full, 7f, 12f), Solid.Bar(q, full, end, 12f, 3f), 4f), 2f);
    });

    private static Vector3 OnPlait(float number) => new(78f + MathF.Min(number * 1.8f, 18f), 66f - number * PlaitStep, -26f + MathF.Min(number * 4.2f, 52f));

    /// <summary>How far the nearest strand of the right plait is, and the next one.</summary>
    private static (float Nearest, float Second) Plait(Vector3 q)
    {
        // Woven flat, and turned so that front and side show the pattern.
        Vector3 facing = Vector3.Normalize(new Vector3(0.62f, 0f, 0.78f)), across = Vector3.Cross(Vector3.UnitY, facing);
        (float nearest, float second) = (200f, 200f);
        int near = (int)((66f - q.Y) / PlaitStep);
        for (int i = Math.Max(0, near - 3); i <= Math.Min(PlaitStrands - 1, near + 4); i++)
        {
            float side = i % 2 == 0 ? 1f : -1f, size = 1f - 0.012f * i;
            Vector3 off = q - OnPlait(i) - across * (6f * side);
            float aside = Vector3.Dot(off, across) * side;
            var turned = new Vector3(0.77f * aside + 0.64f * off.Y, 0.77f * off.Y - 0.64f * aside, Vector3.Dot(off, facing));
            float d = Solid.Ellipsoid(turned, Vector3.Zero, new Vector3(9.5f, 23f, 12.5f) * size);
            (nearest, second) = d < nearest ? (d, nearest) : (nearest, MathF.Min(second, d));
        }

        return (nearest, second);
    }

    /// <summary>Whether a place lies on a plait, where every strand has its own light.</summary>
    public bool IsOnPlait(Vector3 q) => Style == "braids" && q.Y < 84f && MathF.Abs(q.X) > 60f;

    /// <summary>0 where two strands of a plait meet, 1 in the middle of one.</summary>
    public static float PlaitAt(Vector3 q) => Plait(q with { X = MathF.Abs(q.X) }) is var at ? Solid.Smooth(0.5f, 7f, at.Second - at.Nearest) : 1f;

    private Vector3[] Balls()
    {
        var balls = new List<Vector3>();
        for (int i = 0; i < 130 && balls.Count < 95; i++)
        {
            float up = 1f - 2f * (i + 0.5f) / 130f;
            float turn = i * 2.39996f;
            float flat = MathF.Sqrt(1f - up * up);
            var at = new Vector3(MathF.Sin(turn) * flat * 86f, 158f + up * 98f, MathF.Cos(turn) * flat * 104f - 16f);
            float angle = MathF.Abs(Angle(at));
            if (at.Y > CloseLine(angle) + 8f)
            {
                balls.Add(at);
            }
        }

        return balls.ToArray();
    }
}
