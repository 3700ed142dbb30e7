/*
 * Builds the jacket as four closed tubes of mesh: body, two sleeves and collar. Each hands Surface
 * a function that gives place and colour for a ring and a column; Surface bends the place with
 * Drape, works out normals and writes corners and faces to the shared mesh. The constructor reads
 * the options, and Build is then called to write the mesh. Having a sign decides more than the
 * back: it also makes the mesh finer and brings in painted pockets, bands and hem.
 */
using System.Numerics;
using Corvane.ContentBuilder.People;
using Corvane.ContentBuilder.Rooms;
using Corvane.ContentBuilder.Town;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Props;

/// <summary>
/// A jacket that nobody wears: the cloth of a body, two sleeves and a collar, with a sign on its back. It hangs from one fist
/// at the collar, or is spread between two and lies on the lap of whoever sits. In the file's space, its neck at 0.
/// </summary>
internal sealed class EmptyJacket
{
    /// <summary>
    /// Hem is a share, not a length: the lowest tenth of body and sleeves alike. The sign's size
    /// and middle are in metres, the middle measured from the neck.
    /// </summary>
    private const float JacketLength = 0.60f, Shoulder = 0.32f, Hem = 0.90f, SignSize = 0.27f, SignMiddle = -0.25f;

    /// <summary>Where a jacket on a lap leaves the chest, and how softly it goes over to the knees.</summary>
    private const float Lap = 0.33f, LapRadius = 0.07f, LapTurn = 1.35f;

    /// <summary>A painted edge is as soft as the mesh is fine.</summary>
    private const float Soft = 0.004f;

    private readonly MeshBuilder _mesh;
    private readonly Paint _cloth;
    private readonly Color _trim, _ink, _lining;
    private readonly Mark? _sign;
    /// <summary>
    /// With neither, the jacket hangs from a fist.
    /// </summary>
    private readonly bool _isSpread, _isOverChair;
    private readonly float _length;

    public EmptyJacket(MeshBuilder mesh, RoomThings.Part part, IReadOnlyDictionary<string, Mark> marks)
    {
        Color Tone(string option) => Color.Parse(part.Options.GetValueOrDefault(option) ?? throw part.Fault($"a jacket is: jacket hung|spread|chair #CLOTH trim=#COLOUR ink=#COLOUR back=SIGN long=METRES; '{option}' is missing."));
        string sign = part.Options.GetValueOrDefault("back") ?? "";
        (_mesh, _cloth, _trim) = (mesh, Paint.Plain(Color.Parse(part.Tone), part.Option("glow", 0f)), Tone("trim"));
        // Ink is asked for only where there is a sign to paint; trim is always needed.
        _ink = sign.Length > 0 ? Tone("ink") : _trim;
        _length = part.Option("long", JacketLength);
        _lining = _trim * 0.8f;
        (_isSpread, _isOverChair) = (part.Names.Contains("spread"), part.Names.Contains("chair"));
        // No name means a plain jacket, but a name that is not among the marks is a fault.
        _sign = sign.Length == 0 ? null : marks.GetValueOrDefault(sign) ?? throw part.Fault("no sign of that name is in people/marks.txt.");
    }

    public void Build()
    {
        Body();
        Sleeve(1f);
        Sleeve(-1f);
        Collar();
    }

    private void Body()
    {
        // Only a painted sign needs a mesh as fine as that.
        (int rings, int behind, int before) = _sign != null ? (132, 150, 50) : (44, 30, 38);
        Surface(rings, behind + before, (ring, column) =>
        {
            float s = ring / (float)rings;
            bool isBack = column < behind;
            // The first columns cross the back from -x to +x, and the others return over the
            // front, so the ring closes. The sine sets columns closer together at the sides, where
            // the cloth turns.
            float turn = (isBack ? column / (float)behind : 1f - (column - behind) / (float)before) - 0.5f;
            float share = MathF.Sin(turn * MathF.PI), x = share * Along(s, 0.160f, 0.212f, 0.214f, 0.206f, 0.184f);
            // Goes to 0 at both sides, where back and front meet. Max keeps a rounding error from
            // giving Pow a negative base, which would be NaN.
            float thick = Along(s, 0.006f, 0.036f, 0.040f, 0.044f, 0.036f) * MathF.Pow(MathF.Max(0f, 1f - share * share), 0.35f);

            // Folds begin at the shoulders and end in the ribs.
            float loose = Maths.SmoothStep(0.03f, 0.35f, s) * (s > Hem ? 0.25f : 1f) * (1f - MathF.Pow(MathF.Abs(share), 6f));
            float wave = MathF.Sin(x * 38f + 1.4f * MathF.Sin(s * 5f) + (isBack ? 0.6f : 2.2f)) + 0.55f * MathF.Sin(x * 67f - s * 7f);
            float z = (isBack ? -thick : thick) + loose * (_isSpread ? 0.0075f : 0.013f) * wave;
            // Shoulders slope by 0.32 of the distance from the middle, about 5 cm at x = 0.16, and
            // this fades to nothing at the lower edge, which stays level.
            float y = -s * _length - Shoulder * MathF.Abs(x) * (1f - s) * (1f - s);
            // On the back, outwards is -z, so a wave that is a ridge in front is a valley there;
            // hence the turned sign for Fold.
            return (new Vector3(x, y, z), (isBack ? BackAt(x, y, s) : FrontAt(x, s)) * Fold(loose * wave * (isBack ? -1f : 1f)));
        });
    }

    /// <summary>
    /// The sign is measured on the flat cloth, before Drape, and so bends with it. Its square runs
    /// from 0 to 1, with x mirrored because one looks from behind: y = -0.25 gives 0.5, y = -0.115
    /// gives 1. Multiplying by SignSize brings the distance back to metres, as Blend needs.
    /// </summary>
    private Color BackAt(float x, float y, float s) => _sign == null ? _cloth.Color : s > Hem ? _trim
        : Blend(_cloth.Color, _ink, _sign.Distance(0.5f - x / SignSize, 0.5f + (y - SignMiddle) / SignSize) * SignSize);

    /// <summary>Open at the neck, closed below, with two pockets.</summary>
    private Color FrontAt(float x, float s)
    {
        // Negative inside the neck opening, which is 62 mm to each side at the top and narrows to
        // nothing at a fifth of the length.
        float side = MathF.Abs(x), open = side - 0.062f * (1f - s / 0.2f);
        if (_sign == null)
        {
            return s < 0.2f && open < 0f ? _lining : _cloth.Color;
        }

        // A slanted slit, negative inside: the larger of the distances across and along it, 4 mm
        // to each side and from 0.56 to 0.76 of the length.
        float pocket = MathF.Max(MathF.Abs(side - 0.10f - (s - 0.66f) * 0.16f) - 0.004f, (MathF.Abs(s - 0.66f) - 0.1f) * _length);
        Color cloth = s > Hem ? _trim : Blend(Blend(_cloth.Color, _trim, pocket), _lining, s < 0.2f ? open : 1f);
        // Painted last, so the closing line, 10 mm wide, runs through the hem as well.
        return Blend(cloth, _lining, side - 0.005f);
    }

    private void Sleeve(float side)
    {
        (int rings, int around) = _sign != null ? (64, 28) : (48, 14);
        var from = new Vector2(0.150f, -0.085f);
        var elbow = new Vector2(0.262f, -0.30f);
        var to = new Vector2(0.270f, -0.585f);
        Surface(rings, around, (ring, column) =>
        {
            // The last two rings both get 1 and lie at the same spot, so that the last one can
            // shrink to close the end.
            float u = MathF.Min(1f, ring / (rings - 1f));
            // A quadratic curve, with its direction beside it. The elbow only pulls the curve:
            // halfway down, the sleeve is at (0.236, -0.318), not at the elbow's point.
            Vector2 at = (1f - u) * (1f - u) * from + 2f * u * (1f - u) * elbow + u * u * to, way = Vector2.Normalize((1f - u) * (elbow - from) + u * (to - elbow));
            float wrinkled = MathF.Exp(-MathF.Pow((u - 0.5f) / 0.2f, 2f));
            float crease = MathF.Sin(u * 52f);
            float radius = Along(u, 0.030f, 0.064f, 0.056f, 0.052f, 0.038f) * (1f + 0.10f * wrinkled * crease + 0.04f * MathF.Sin(u * 23f + side));
            // The last ring closes the cuff.
            radius = ring == rings ? 0.002f : radius;
            (float sin, float cos) = MathF.SinCos(column * MathF.Tau / around);
            Vector2 place = at + new Vector2(-way.Y, way.X) * (cos * radius);
            // The "or" belongs to the pattern, so the test for a sign covers both bands.
            bool isBand = _sign != null && u is (> 0.34f and < 0.40f) or (> 0.46f and < 0.52f);
            return (new Vector3(place.X * side, place.Y, sin * radius * 0.62f), ring == rings ? _lining : (u > Hem || isBand ? _trim : _cloth.Color) * Fold(1.4f * wrinkled * crease * (0.6f + 0.4f * cos)));
        });
    }

    /// <summary>It stands up round the neck and is open before it.</summary>
    private void Collar()
    {
        const int Around = 40, Across = 8;
        const float Opens = 2.25f, Thick = 0.006f;
        // Here the rows go round the neck instead of downwards, and the eight columns go round the
        // thin cross-section. Turn 0 is the back of the neck; 2.25 radians to each side leave a
        // gap of about 100 degrees in front.
        Surface(Around, Across, (step, column) =>
        {
            float turn = (step / (float)Around * 2f - 1f) * Opens, high = 0.052f - 0.016f * MathF.Abs(turn) / Opens;
            (float sin, float cos) = MathF.SinCos(turn);
            (float up, float aside) = MathF.SinCos(column * MathF.Tau / Across);
            // The lower edge stays at -28 mm, while the upper one falls from 24 mm at the back to
            // 8 mm at the open ends.
            float y = -0.028f + 0.5f * high * (1f + up), wide = 1f + 0.12f * up;
            return (new Vector3(sin * (0.080f * wide + aside * Thick), y, -cos * (0.040f * wide + aside * Thick)), aside > 0f ? _trim : _lining);
        });
    }

    /// <summary>A value at the top, below the arms, in the middle, above the ribs and at the lower edge.</summary>
    private static float Along(float s, float top, float arms, float middle, float low, float edge) =>
        s < 0.14f ? Maths.Lerp(top, arms, Maths.SmoothStep(0f, 0.14f, s))
        : s < 0.5f ? Maths.Lerp(arms, middle, (s - 0.14f) / 0.36f)
        : s < Hem ? Maths.Lerp(middle, low, (s - 0.5f) / (Hem - 0.5f))
        : Maths.Lerp(low, edge, Maths.SmoothStep(Hem, Hem + 0.02f, s));

    /// <summary>Cloth is drawn with ink: a valley is a line, not only a shade.</summary>
    private static float Fold(float height) => 1f - 0.30f * Maths.SmoothStep(0.75f, 1.15f, -height) + 0.08f * Maths.SmoothStep(0.5f, 1.2f, height);

    /// <summary>
    /// Takes metres, negative inside: at 0 the colours are mixed evenly, and 2 mm to either side
    /// only one is left.
    /// </summary>
    private static Color Blend(Color outside, Color inside, float distance) => Color.Lerp(outside, inside, Maths.Clamp01(0.5f - distance / Soft));

    private Vector3 Drape(Vector3 p)
    {
        if (_isOverChair)
        {
            return p;
        }

        if (!_isSpread)
        {
            // Everything sinks towards the fist that holds the collar.
            float side = MathF.Abs(p.X), sunk = Maths.SmoothStep(0.02f, 0.16f, side);
            // From 16 cm beside the middle on, the full effect holds: at x = 0.2 the cloth is
            // drawn in to 0.16 and sinks by 68 mm.
            return new Vector3(p.X * Maths.Lerp(1f, 0.8f, sunk), p.Y - 0.34f * sunk * side, p.Z * (1f + 0.5f * sunk));
        }

        float below = -p.Y - Lap;
        if (below <= 0f)
        {
            return p;
        }

        // Cloth below the bend goes round a circle first and then straight on, so its length is
        // kept. With y = -0.6, 0.27 m are left: 0.0945 m fill the turn of 1.35 radians, and 0.1755
        // m follow straight.
        float turn = MathF.Min(below / LapRadius, LapTurn), rest = MathF.Max(0f, below - LapTurn * LapRadius);
        (float sin, float cos) = MathF.SinCos(turn);
        var middle = new Vector2(-LapRadius * (1f - cos) - rest * sin, -Lap - LapRadius * sin - rest * cos);
        return new Vector3(p.X, middle.Y - p.Z * sin, middle.X + p.Z * cos);
    }

    /// <summary>Rings of corners one below the other, smooth all over.</summary>
    private void Surface(int rows, int columns, Func<int, int, (Vector3 Place, Color Color)> at)
    {
        var places = new Vector3[rows + 1, columns];
        var normals = new Vector3[rows + 1, columns];
        var colors = new Color[rows + 1, columns];
        var middles = new Vector3[rows + 1];
        for (int row = 0; row <= rows; row++)
        {
            for (int column = 0; column < columns; column++)
            {
                (Vector3 place, colors[row, column]) = at(row, column);
                place = Drape(place);
                // Mirrors the jacket into the file's space. That also reverses the winding of the
                // faces, as does the sleeve at side -1; the sign found below makes up for both.
                places[row, column] = place with { Z = -place.Z };
                middles[row] += places[row, column] / columns;
            }
        }

        float outwards = 0f;
        for (int row = 0; row < rows; row++)
        {
            for (int column = 0; column < columns; column++)
            {
                int next = (column + 1) % columns;
                // The cross product of the diagonals grows with the area, so large faces count for
                // more in the normals of their corners.
                Vector3 normal = Vector3.Cross(places[row + 1, column] - places[row, next], places[row + 1, next] - places[row, column]);
                // Added up over the whole surface, this is positive if the normals point away from
                // the middles of the rings. One sum decides for the surface, so single folds that
                // face inwards do no harm.
                outwards += Vector3.Dot(normal, places[row, column] - middles[row]);
                normals[row, column] += normal;
                normals[row, next] += normal;
                normals[row + 1, column] += normal;
                normals[row + 1, next] += normal;
            }
        }

        float sign = MathF.Sign(outwards);
        var corners = new int[rows + 1, columns];
        for (int row = 0; row <= rows; row++)
        {
            for (int column = 0; column < columns; column++)
            {
                corners[row, column] = _mesh.Corner(_cloth with { Color = colors[row, column] }, places[row, column], Maths.Normalize(normals[row, column] * sign));
            }
        }

        for (int row = 0; row < rows; row++)
        {
            for (int column = 0; column < columns; column++)
            {
                // The last column joins the first again. Exchanging b and d turns both triangles
                // round, in step with the normals.
                int a = corners[row, column], b = corners[row, (column + 1) % columns], c = corners[row + 1, (column + 1) % columns], d = corners[row + 1, column];
                (b, d) = sign > 0f ? (b, d) : (d, b);
                _mesh.Face(_cloth, a, b, c);
                _mesh.Face(_cloth, a, c, d);
            }
        }
    }
}
