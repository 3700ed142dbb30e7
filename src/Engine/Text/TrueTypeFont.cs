/*
 * Reads a font straight from its bytes. The constructor notes where each table starts, reads the
 * common measures, and picks the character map and the kerning tables; after that no field
 * changes, and each question walks the bytes anew. Text goes from characters through Glyph to
 * glyph numbers, which Advance, Kerning and Outline take. Outlines come from AddOutline, which
 * sends simple shapes to Straighten and composed ones to AddParts, which calls it again for each
 * part. Reads of the data are checked against its end and raise InvalidDataException beyond it.
 */
using System.Buffers.Binary;
using System.Numerics;

namespace Corvane.Engine.Text;

/// <summary>
/// The outlines and widths of a TrueType font. All lengths are in units of the font's size, y up from the baseline.
/// </summary>
public sealed class TrueTypeFont
{
    /// <summary>
    /// Ends the descent into parts of parts, which a font that names a glyph as its own part would
    /// otherwise keep up forever.
    /// </summary>
    private const int DeepestPart = 6;

    /// <summary>
    /// The caller's own array, not a copy; changing it later changes the font.
    /// </summary>
    private readonly byte[] _data;
    private readonly Dictionary<string, int> _tables = [];
    /// <summary>
    /// Where the pair tables start in the data, in the order Kerning asks them.
    /// </summary>
    private readonly List<int> _kerning = [];
    private readonly float _unit;
    /// <summary>
    /// _widths counts the entries of "hmtx" that hold an advance, which may be fewer than the
    /// glyphs; _map is the place of the chosen character map.
    /// </summary>
    private readonly int _glyphs, _widths, _map;
    /// <summary>
    /// Whether "loca" holds offsets of four bytes or halved ones of two.
    /// </summary>
    private readonly bool _longPlaces;

    /// <exception cref="InvalidDataException">The data is no TrueType font.</exception>
    public TrueTypeFont(byte[] data)
    {
        _data = data;
        // The length is tested first, so that short data gets this message. The second number
        // spells "true"; a font marked "OTTO", whose outlines are of another kind, is refused.
        if (data.Length < 12 || (Long(0) != 0x0001_0000 && Long(0) != 0x7472_7565))
        {
            throw new InvalidDataException("This is no TrueType font.");
        }

        int tables = Short(4);
        for (int i = 0; i < tables; i++)
        {
            // The directory has 16 bytes per table after a head of 12: name, checksum, offset,
            // length. Only name and offset are used, and a repeated name keeps its last offset.
            int at = 12 + i * 16;
            string name = string.Concat(Enumerable.Range(at, 4).Select(place => (char)Byte(place)));
            _tables[name] = (int)Long(at + 8);
        }

        int head = Table("head"), across = Table("hhea");
        UnitsPerEm = Short(head + 18);
        // Must come before the division below.
        if (UnitsPerEm == 0)
        {
            throw new InvalidDataException("The font has no size.");
        }

        _unit = 1f / UnitsPerEm;
        _longPlaces = Short(head + 50) != 0;
        _glyphs = Short(Table("maxp") + 4);
        _widths = Short(across + 34);
        Ascent = Signed(across + 4) * _unit;
        // The font stores the descent as a negative number: -500 at 2000 units per em becomes
        // 0.25.
        Descent = -Signed(across + 6) * _unit;
        LineGap = Signed(across + 8) * _unit;
        _map = FindMap();
        if (_tables.ContainsKey("GPOS"))
        {
            FindKerning();
        }

        // Measured from the top of the H, or 0.7 if that glyph has no points. It must come last,
        // since Glyph needs _map and Outline needs _unit, _glyphs and _longPlaces.
        CapHeight = Outline(Glyph('H')).SelectMany(points => points).Select(p => p.Y).DefaultIfEmpty(0.7f).Max();
    }

    public int UnitsPerEm { get; }

    public float Ascent { get; }

    /// <summary>How far letters reach below the baseline, as a positive number.</summary>
    public float Descent { get; }

    public float LineGap { get; }

    public float CapHeight { get; }

    /// <summary>The number of a character's glyph; 0, the empty box, where the font has none.</summary>
    public int Glyph(int character)
    {
        // Format 12 lists groups of first character, last character and first glyph. If 65 to 90
        // start at glyph 36, then 67 gives 38.
        if (Short(_map) == 12)
        {
            uint groups = Long(_map + 12);
            for (uint i = 0; i < groups; i++)
            {
                int at = _map + 16 + (int)i * 12;
                if (character >= Long(at) && character <= Long(at + 4))
                {
                    return (int)(Long(at + 8) + character - Long(at));
                }
            }

            return 0;
        }

        // Format 4 keeps four arrays one after another, with two unused bytes after the first.
        // With 3 segments they start 14, 22, 28 and 34 bytes into the map.
        int count = Short(_map + 6) / 2, ends = _map + 14, starts = ends + count * 2 + 2, shifts = starts + count * 2, offsets = shifts + count * 2;
        for (int i = 0; i < count; i++)
        {
            if (character > Short(ends + i * 2))
            {
                continue;
            }

            int start = Short(starts + i * 2);
            // The ends ascend, so the first segment that ends at or after the character is the
            // only candidate; if it starts later, the character lies in a gap.
            if (character < start)
            {
                return 0;
            }

            int offset = Short(offsets + i * 2);
            // An offset other than 0 counts from its own place in the array, not from the start of
            // the map.
            int glyph = offset == 0 ? character : Short(offsets + i * 2 + offset + (character - start) * 2);
            // The shift wraps at 65536: character 65 with shift 65500 gives glyph 29. A 0 read
            // through the offset means no glyph and must not be shifted.
            return offset != 0 && glyph == 0 ? 0 : (glyph + Short(shifts + i * 2)) & 0xFFFF;
        }

        return 0;
    }

    /// <summary>
    /// Glyphs past the last entry share its advance, as in fonts of a single width.
    /// </summary>
    public float Advance(int glyph) => Short(Table("hmtx") + Math.Min(glyph, _widths - 1) * 4) * _unit;

    /// <summary>How much nearer (negative) or farther the second glyph stands after the first one.</summary>
    public float Kerning(int first, int second)
    {
        foreach (int table in _kerning)
        {
            int covered = Covered(table + Short(table + 2), first);
            if (covered < 0)
            {
                continue;
            }

            // Each bit set in a format stands for a value of two bytes in every record, so the
            // count of bits gives the size.
            int format1 = Short(table + 4), format2 = Short(table + 6);
            int size1 = BitOperations.PopCount((uint)format1) * 2, size2 = BitOperations.PopCount((uint)format2) * 2;
            // Bit 4 is the advance of the first glyph, the only value used here; a table without
            // it has nothing to give.
            if ((format1 & 4) == 0)
            {
                continue;
            }

            // The values for bits 1 and 2 come before the advance; format 5 therefore skips 2
            // bytes.
            int skip = BitOperations.PopCount((uint)format1 & 3) * 2;
            if (Short(table) == 1)
            {
                // Lists pairs for each covered first glyph. If the second isn't among them, the
                // search goes on in the next table.
                int set = table + Short(table + 10 + covered * 2), pairs = Short(set), size = 2 + size1 + size2;
                for (int i = 0; i < pairs; i++)
                {
                    int at = set + 2 + i * size;
                    if (Short(at) == second)
                    {
                        return Signed(at + 2 + skip) * _unit;
                    }
                }
            }
            else
            {
                // A grid with a row for each class of first glyph. Row 2, column 3 of 5 columns is
                // record 13, which at 2 bytes each lies 42 bytes into the table. The answer is
                // final even when it is 0, so later tables aren't asked.
                int class1 = Class(table + Short(table + 8), first), class2 = Class(table + Short(table + 10), second);
                int classes2 = Short(table + 14);
                return Signed(table + 16 + (class1 * classes2 + class2) * (size1 + size2) + skip) * _unit;
            }
        }

        return 0f;
    }

    /// <summary>The closed lines of a glyph, their curves cut into straight pieces.</summary>
    public List<Vector2[]> Outline(int glyph, int piecesPerCurve = 6)
    {
        var lines = new List<Vector2[]>();
        // The scale goes in as the outermost transform, so parts are composed in font units and
        // scaled once.
        AddOutline(glyph, Matrix3x2.CreateScale(_unit), piecesPerCurve, lines, 0);
        return lines;
    }

    /// <summary>The width of a line of text, kerning included.</summary>
    public float Measure(string text)
    {
        float width = 0f;
        int before = -1;
        // Runes join surrogate pairs, so a character beyond 16 bits is measured as one glyph.
        foreach (System.Text.Rune letter in text.EnumerateRunes())
        {
            int glyph = Glyph(letter.Value);
            width += Advance(glyph) + (before >= 0 ? Kerning(before, glyph) : 0f);
            before = glyph;
        }

        return width;
    }

    private void AddOutline(int glyph, Matrix3x2 place, int pieces, List<Vector2[]> lines, int depth)
    {
        // Tested here because part numbers come from the font's data as well as from callers.
        if (glyph < 0 || glyph >= _glyphs || depth > DeepestPart)
        {
            return;
        }

        int index = Table("loca"), shapes = Table("glyf");
        // A glyph's shape runs from its own entry to the next one. Short entries are halved: 120
        // means byte 240. Two equal entries mean a glyph without a shape, such as a space.
        long from = _longPlaces ? Long(index + glyph * 4) : Short(index + glyph * 2) * 2;
        long to = _longPlaces ? Long(index + glyph * 4 + 4) : Short(index + glyph * 2 + 2) * 2;
        if (to <= from)
        {
            return;
        }

        int at = shapes + (int)from, contours = Signed(at);
        // A negative count marks a glyph composed of others. Both kinds follow a head of 10 bytes:
        // the count and four bounds.
        if (contours < 0)
        {
            AddParts(at + 10, place, pieces, lines, depth);
            return;
        }

        at += 10;
        // The contour ends are point numbers, so the last one plus 1 is the number of points.
        int count = contours == 0 ? 0 : Short(at + contours * 2 - 2) + 1;
        int ends = at;
        at += contours * 2;
        // Skips the hinting instructions, whose length stands before them.
        at += 2 + Short(at);
        var marks = new byte[count];
        for (int i = 0; i < count;)
        {
            byte mark = Byte(at++);
            // Bit 8 says that the next byte holds the number of further repeats: 3 there makes 4
            // equal marks. The inner loop also stops at count, so a run too long can't leave the
            // array.
            int repeat = (mark & 8) != 0 ? Byte(at++) : 0;
            for (; repeat >= 0 && i < count; repeat--)
            {
                marks[i++] = mark;
            }
        }

        var points = new Vector2[count];
        // Coordinates are stored as steps from the point before, all of x and then all of y. That
        // is why the sum starts again at 0 while the reading place moves on.
        int value = 0;
        for (int i = 0; i < count; i++)
        {
            value += Step(marks[i], 2, 16, ref at);
            points[i].X = value;
        }

        value = 0;
        for (int i = 0; i < count; i++)
        {
            value += Step(marks[i], 4, 32, ref at);
            points[i].Y = value;
        }

        int start = 0;
        for (int contour = 0; contour < contours; contour++)
        {
            int end = Short(ends + contour * 2);
            // A contour that ends before it starts has no points and is passed over.
            if (end >= start)
            {
                lines.Add(Straighten(points.AsSpan(start, end - start + 1), marks.AsSpan(start, end - start + 1), place, pieces));
            }

            start = end + 1;
        }
    }

    /// <summary>
    /// Reads one step and moves the place on by 1, 0 or 2 bytes. With the short bit the other bit
    /// is the sign: for x, mark 18 and byte 50 give 50, mark 2 gives -50. Without it the other bit
    /// means no change, and otherwise a signed number of two bytes follows.
    /// </summary>
    private int Step(byte mark, int isShort, int sameOrPositive, ref int at)
    {
        if ((mark & isShort) != 0)
        {
            int step = Byte(at++);
            return (mark & sameOrPositive) != 0 ? step : -step;
        }

        if ((mark & sameOrPositive) != 0)
        {
            return 0;
        }

        at += 2;
        return Signed(at - 2);
    }

    private void AddParts(int at, Matrix3x2 place, int pieces, List<Vector2[]> lines, int depth)
    {
        int flags;
        // Part records differ in length by their flags, so each must be read in full to find the
        // next; 0x20 says that another follows.
        do
        {
            flags = Short(at);
            int part = Short(at + 2);
            at += 4;
            Vector2 shift;
            if ((flags & 1) != 0)
            {
                shift = new Vector2(Signed(at), Signed(at + 2));
                at += 4;
            }
            else
            {
                shift = new Vector2((sbyte)Byte(at), (sbyte)Byte(at + 1));
                at += 2;
            }

            Matrix3x2 own = Matrix3x2.Identity;
            // At most one of the three forms is read: one scale, a scale for each axis, or a full
            // 2 by 2 matrix.
            if ((flags & 8) != 0)
            {
                own.M11 = own.M22 = Fraction(at);
                at += 2;
            }
            else if ((flags & 0x40) != 0)
            {
                own.M11 = Fraction(at);
                own.M22 = Fraction(at + 2);
                at += 4;
            }
            else if ((flags & 0x80) != 0)
            {
                own = new Matrix3x2(Fraction(at), Fraction(at + 2), Fraction(at + 4), Fraction(at + 6), 0f, 0f);
                at += 8;
            }

            // Only with flag 2 are the two numbers a shift; without it the part gets none.
            own.Translation = (flags & 2) != 0 ? shift : Vector2.Zero;
            // The part's own transform stands left, so it is applied before that of the glyph
            // around it.
            AddOutline(part, own * place, pieces, lines, depth + 1);
        }
        while ((flags & 0x20) != 0);
    }

    /// <summary>
    /// Points with bit 1 lie on the curve and are taken as they are; the others are control points
    /// of quadratic curves. Neighbours wrap around, as the line is closed.
    /// </summary>
    private static Vector2[] Straighten(ReadOnlySpan<Vector2> points, ReadOnlySpan<byte> marks, Matrix3x2 place, int pieces)
    {
        var line = new List<Vector2>();
        int count = points.Length;
        for (int i = 0; i < count; i++)
        {
            int next = (i + 1) % count, before = (i + count - 1) % count;
            if ((marks[i] & 1) != 0)
            {
                line.Add(points[i]);
                continue;
            }

            // Between two control points lies an unwritten point of the curve.
            Vector2 from = (marks[before] & 1) != 0 ? points[before] : (points[before] + points[i]) / 2f;
            Vector2 to = (marks[next] & 1) != 0 ? points[next] : (points[i] + points[next]) / 2f;
            // A next point on the curve adds itself in its own turn, so the last piece is left out
            // to avoid a double. An unwritten point has no turn and must be added here: 5 points
            // or 6, for 6 pieces.
            int last = (marks[next] & 1) != 0 ? pieces - 1 : pieces;
            for (int piece = 1; piece <= last; piece++)
            {
                float t = piece / (float)pieces;
                line.Add(Vector2.Lerp(Vector2.Lerp(from, points[i], t), Vector2.Lerp(points[i], to, t), t));
            }
        }

        // Transforming last gives the same curve, as these transforms keep straight lines and
        // ratios.
        return [.. line.Select(p => Vector2.Transform(p, place))];
    }

    private int FindMap()
    {
        int table = Table("cmap"), count = Short(table + 2), found = -1;
        for (int i = 0; i < count; i++)
        {
            int at = table + (int)Long(table + 8 + i * 8), format = Short(at);
            // Format 12 beats format 4 wherever it stands, as it reaches characters beyond 16
            // bits. Among several the last 12 wins, but the first 4.
            if (format == 12 || (format == 4 && found < 0))
            {
                found = at;
            }
        }

        return found >= 0 ? found : throw new InvalidDataException("The font doesn't say which letters it has.");
    }

    private void FindKerning()
    {
        int table = Table("GPOS"), features = table + Short(table + 6), lookups = table + Short(table + 8);
        // Several features may name the same lookup; the set keeps each once and in ascending
        // order, the order in which lookups apply. Scripts and languages aren't told apart.
        var wanted = new SortedSet<int>();
        int count = Short(features);
        for (int i = 0; i < count; i++)
        {
            if (Long(features + 2 + i * 6) == 0x6B65_726E) // "kern"
            {
                int feature = features + Short(features + 6 + i * 6);
                for (int j = 0; j < Short(feature + 2); j++)
                {
                    wanted.Add(Short(feature + 4 + j * 2));
                }
            }
        }

        foreach (int index in wanted)
        {
            int lookup = lookups + Short(lookups + 2 + index * 2), kind = Short(lookup);
            for (int i = 0; i < Short(lookup + 4); i++)
            {
                int part = lookup + Short(lookup + 6 + i * 2), partKind = kind;
                // Kind 9 only points elsewhere: it holds the real kind and a wide offset, counted
                // from the part itself.
                if (kind == 9)
                {
                    partKind = Short(part + 2);
                    part += (int)Long(part + 4);
                }

                if (partKind == 2)
                {
                    _kerning.Add(part);
                }
            }
        }
    }

    /// <summary>
    /// The glyph's position in a coverage table, or -1. In the range form, glyph 43 in a range from
    /// 40 that starts at position 7 gives 10.
    /// </summary>
    private int Covered(int table, int glyph)
    {
        int count = Short(table + 2);
        if (Short(table) == 1)
        {
            for (int i = 0; i < count; i++)
            {
                if (Short(table + 4 + i * 2) == glyph)
                {
                    return i;
                }
            }

            return -1;
        }

        for (int i = 0; i < count; i++)
        {
            int at = table + 4 + i * 6;
            if (glyph >= Short(at) && glyph <= Short(at + 2))
            {
                return Short(at + 4) + glyph - Short(at);
            }
        }

        return -1;
    }

    /// <summary>
    /// Glyphs not listed are of class 0, which has its own row and column in the grid, so 0 is no
    /// failure.
    /// </summary>
    private int Class(int table, int glyph)
    {
        if (Short(table) == 1)
        {
            int first = Short(table + 2);
            return glyph >= first && glyph < first + Short(table + 4) ? Short(table + 6 + (glyph - first) * 2) : 0;
        }

        int count = Short(table + 2);
        for (int i = 0; i < count; i++)
        {
            int at = table + 4 + i * 6;
            if (glyph >= Short(at) && glyph <= Short(at + 2))
            {
                return Short(at + 4);
            }
        }

        return 0;
    }

    private int Table(string name) =>
        _tables.TryGetValue(name, out int at) ? at : throw new InvalidDataException($"The font has no table '{name}'.");

    /// <summary>
    /// As an unsigned number a negative place becomes huge, so one comparison covers both ends.
    /// </summary>
    private byte Byte(int at) => (uint)at < (uint)_data.Length ? _data[at] : throw new InvalidDataException("The font ends in the middle.");

    /// <summary>
    /// Subtracting from the length avoids the overflow that at + count could have.
    /// </summary>
    private ReadOnlySpan<byte> Bytes(int at, int count) =>
        at >= 0 && at <= _data.Length - count ? _data.AsSpan(at, count) : throw new InvalidDataException("The font ends in the middle.");

    private int Short(int at) => BinaryPrimitives.ReadUInt16BigEndian(Bytes(at, 2));

    private int Signed(int at) => BinaryPrimitives.ReadInt16BigEndian(Bytes(at, 2));

    private uint Long(int at) => BinaryPrimitives.ReadUInt32BigEndian(Bytes(at, 4));

    /// <summary>
    /// Fixed point with 14 bits after the point: 16384 is 1 and 24576 is 1.5.
    /// </summary>
    private float Fraction(int at) => Signed(at) / 16384f;
}
