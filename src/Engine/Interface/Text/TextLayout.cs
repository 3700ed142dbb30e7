/*
 * Turns a tagged text into placed letters in two stages. Set and Refresh run Read, which takes
 * tags and characters one after the other and stores each letter with its advance, kerning and
 * look, but no place yet. Arrange then finds the lines with EndOfLine and gives each letter its X
 * and baseline in Place, so places hold only after Arrange. Shortening overwrites letters, and
 * _isCut makes the next Arrange that has work to do read the text anew first.
 */
using System.Globalization;
using System.Text;

namespace Corvane.Engine.Interface;

/// <summary>
/// A text with every letter in its place. It is read once, and broken into lines again when the width changes.
/// Tags: b, i, s, size=N%, color=#RRGGBB, sprite name="X". What is no tag is shown as typed; an open tag runs to the end.
/// </summary>
public sealed class TextLayout
{
    private const string Ellipsis = "…";

    private readonly List<Line> _lines = [];
    /// <summary>
    /// Kept and reused from text to text; only the first _count entries belong to the present one.
    /// </summary>
    private Letter[] _letters = new Letter[16];
    private int _count;
    private InlinePicture[] _inlines = [];
    private Fonts? _fonts;
    private IInlineSizes? _sizes;
    private TextSettings _settings;
    private string _text = "";
    /// <summary>
    /// The width of the last Arrange. NaN equals nothing, not even itself, so after Read the next
    /// Arrange can't take its short way out.
    /// </summary>
    private float _brokenAt = float.NaN;
    private float _brokenHeight;
    private float _natural;
    /// <summary>
    /// Whether letters were hidden or replaced by dots, so that they no longer hold what Read made
    /// of the text.
    /// </summary>
    private bool _isCut;

    /// <summary>
    /// From is the first letter and To the one after the last, line end and trailing spaces
    /// included; Width leaves out the trailing spaces.
    /// </summary>
    private record struct Line(int From, int To, float Width);

    /// <summary>
    /// What open tags have made of the letters' looks. Size is an em size, also for lettering.
    /// </summary>
    private struct Look
    {
        public TextFace Face;
        public float Size;
        public uint Color;
        public bool IsSlanted, IsStruck;
    }

    public ReadOnlySpan<Letter> Letters => _letters.AsSpan(0, _count);

    public ReadOnlySpan<InlinePicture> Inlines => _inlines.AsSpan(0, InlineCount);

    public int InlineCount { get; private set; }

    public string Text => _text;

    /// <summary>The width of its longest line.</summary>
    public float Width { get; private set; }

    public float Height { get; private set; }

    public int LineCount => _lines.Count;

    /// <summary>Letters and spaces without tags and line ends; typing counts them.</summary>
    public int LetterCount { get; private set; }

    /// <summary>How wide it is when nothing makes it wrap.</summary>
    public float NaturalWidth => _natural;

    /// <summary>Grows with every change, for those who keep what they made of it.</summary>
    public int Version { get; private set; }

    /// <summary>Takes a text; nothing happens when it is the one it has.</summary>
    public void Set(Fonts fonts, IInlineSizes? sizes, string text, in TextSettings settings)
    {
        // The picture sizes aren't compared: when only they change, Refresh has to be called.
        if (ReferenceEquals(fonts, _fonts) && _settings == settings && (ReferenceEquals(text, _text) || text == _text))
        {
            return;
        }

        _fonts = fonts;
        _sizes = sizes;
        _settings = settings;
        _text = text;
        Read();
    }

    /// <summary>Reads the same text again, because its pictures changed their size.</summary>
    public void Refresh()
    {
        if (_fonts != null)
        {
            Read();
        }
    }

    /// <summary>The height it has at a width, without changing it.</summary>
    public float HeightAt(float width)
    {
        // Counts as Arrange does, but places nothing and ignores Shortens. For "a\nb" the first
        // call of EndOfLine isn't the last line and makes it 2, the second is and leaves the loop.
        // A text without letters has one line.
        int lines = 1;
        if (_settings.Wraps)
        {
            for (int at = 0; at < _count; lines++)
            {
                at = EndOfLine(at, width, out _, out bool isLast);
                if (isLast)
                {
                    break;
                }
            }
        }
        else
        {
            for (int i = 0; i < _count; i++)
            {
                lines += _letters[i].Kind == LetterKind.LineEnd ? 1 : 0;
            }
        }

        return lines * _settings.LineHeight;
    }

    /// <summary>Breaks and aligns it for a room. Cheap when nothing changed.</summary>
    public void Arrange(float width, float height)
    {
        if (_brokenAt == width && _brokenHeight == height)
        {
            return;
        }

        // This must come before _brokenAt is set, because Read puts it back to NaN.
        if (_isCut)
        {
            Read();
        }

        _brokenAt = width;
        _brokenHeight = height;
        Version++;
        _lines.Clear();
        Width = 0f;
        // Without wrapping no letter is ever too far right, so only line ends break the text.
        float wrapAt = _settings.Wraps ? width : float.PositiveInfinity;
        int at = 0;
        bool isLast;
        // Runs at least once, so an empty text has one line, and a text ending in a line end has
        // an empty last one.
        do
        {
            int next = EndOfLine(at, wrapAt, out float lineWidth, out isLast);
            _lines.Add(new Line(at, next, lineWidth));
            at = next;
        }
        while (!isLast);

        int shown = _lines.Count;
        if (_settings.Shortens)
        {
            // Only whole lines are shown, with half a unit of tolerance and never fewer than one:
            // a height of 50 at 20 a line gives 50.5 / 20, so 2 lines; 39.6 still gives 2.
            shown = Math.Clamp((int)((height + 0.5f) / _settings.LineHeight), 1, _lines.Count);
        }

        for (int i = 0; i < shown; i++)
        {
            // A line is cut when it is too wide by itself, or when it is the last one shown and
            // others follow.
            bool isCut = _settings.Shortens && (_lines[i].Width > width + 0.5f || (i == shown - 1 && shown < _lines.Count));
            Width = MathF.Max(Width, Place(i, width, isCut));
        }

        // Letters of the lines that don't fit stay in the list, so that counts and indices hold,
        // but get size 0.
        for (int i = shown < _lines.Count ? _lines[shown].From : _count; i < _count; i++)
        {
            Hide(ref _letters[i]);
        }

        Height = shown * _settings.LineHeight;
    }

    /// <summary>The first struck-through stretches of the text, from the letter given on; false when none is left.</summary>
    public bool NextStrike(ref int letter, out float from, out float to, out float baseline, out float size)
    {
        // The caller begins with 0 and hands the same variable in again; it comes back at the
        // first letter behind the stretch, so repeated calls walk through the whole text.
        for (; letter < _count; letter++)
        {
            ref Letter first = ref _letters[letter];
            if (!first.IsStruck || first.Kind == LetterKind.LineEnd)
            {
                continue;
            }

            (from, to, baseline, size) = (first.X, first.X + first.Advance, first.Baseline, first.Size);
            // Another baseline, as on the next line, ends the stretch, since one stroke has a
            // single height.
            while (++letter < _count && _letters[letter].IsStruck && _letters[letter].Baseline == baseline)
            {
                // A space widens the stretch only once something that isn't a space follows it, so
                // the stroke doesn't run on past a word.
                if (_letters[letter].Kind != LetterKind.Space)
                {
                    to = _letters[letter].X + _letters[letter].Advance;
                }
            }

            return true;
        }

        (from, to, baseline, size) = (0f, 0f, 0f, 0f);
        return false;
    }

    /// <summary>Where the text cursor stands before a letter.</summary>
    public float CursorAt(int letter) => letter < _count ? _letters[letter].X : _count == 0 ? 0f : _letters[_count - 1].X + _letters[_count - 1].Advance;

    /// <summary>
    /// Makes all letters anew from _text and _settings and forgets the lines' width, but leaves the
    /// places to Arrange.
    /// </summary>
    private void Read()
    {
        _isCut = false;
        _count = 0;
        InlineCount = 0;
        LetterCount = 0;
        _brokenAt = float.NaN;
        var look = new Look { Face = _settings.Face, Size = EmOf(_settings.Face, _settings.Size) };
        Span<Look> stack = stackalloc Look[16];
        Span<char> names = stackalloc char[16];
        int depth = 0;
        ReadOnlySpan<char> rest = _text;
        while (rest.Length > 0)
        {
            // A length of 0 means that this is no tag, and the '<' goes on as an ordinary
            // character.
            if (rest[0] == '<' && !_settings.IsPlain && ReadTag(rest, ref look, stack, names, ref depth) is > 0 and var length)
            {
                rest = rest[length..];
                continue;
            }

            // Takes a surrogate pair as one character. A lone half becomes U+FFFD and is taken as
            // well, so the loop always moves on.
            Rune.DecodeFromUtf16(rest, out Rune character, out int taken);
            rest = rest[taken..];
            AddCharacter(character.Value, look);
        }

        float line = 0f;
        _natural = 0f;
        for (int i = 0; i < _count; i++)
        {
            // Each line end starts the sum anew, so the natural width is that of the widest line
            // between line ends.
            line = _letters[i].Kind == LetterKind.LineEnd ? 0f : line + _letters[i].Advance + _letters[i].Kerning;
            _natural = MathF.Max(_natural, line);
        }
    }

    private void AddCharacter(int character, in Look look)
    {
        // Without carriage returns, "\r\n" makes one line end. U+FE0F only chooses how the
        // character before it looks and has no shape of its own.
        if (character is '\r' or 0xFE0F)
        {
            return;
        }

        LetterKind kind = character switch
        {
            '\n' => LetterKind.LineEnd,
            ' ' or '\t' => LetterKind.Space,
            _ => LetterKind.Shown,
        };
        (TextFace face, int glyph) = (look.Face, 0);
        if (kind != LetterKind.LineEnd)
        {
            int wanted = character == '\t' ? ' ' : character;
            (face, glyph) = _fonts!.Find(look.Face, wanted);
            // No face has it: the character is reported and a question mark takes its place, so
            // the gap can be seen.
            if (glyph == 0)
            {
                _fonts.Missing?.Invoke(string.Create(CultureInfo.InvariantCulture, $"No font has the letter '{char.ConvertFromUtf32(character)}' (U+{character:X4}) of \"{_text}\"."));
                (face, glyph) = _fonts.Find(look.Face, '?');
            }
        }

        FontFace font = _fonts![face];
        float size = face == look.Face ? look.Size : EmOf(face, CapitalsOf(look));
        ref Letter letter = ref Add(look);
        letter.Face = face;
        letter.Glyph = glyph;
        letter.Size = size;
        letter.Kind = kind;
        if (kind == LetterKind.LineEnd)
        {
            return;
        }

        letter.Advance = font.Advance(glyph) * size + _settings.Spacing;
        // The new letter is already in the list, so the one before it is at _count - 2. Kerning
        // pairs only make sense within one face and size.
        if (_count > 1 && _letters[_count - 2] is { Kind: LetterKind.Shown } before && before.Face == face && before.Size == size)
        {
            letter.Kerning = font.Kerning(before.Glyph, glyph) * size;
        }

        LetterCount++;
    }

    /// <summary>
    /// The reference is good only until the next Add, which may move the letters to a larger array.
    /// </summary>
    private ref Letter Add(in Look look)
    {
        if (_count == _letters.Length)
        {
            Array.Resize(ref _letters, _count * 2);
        }

        ref Letter letter = ref _letters[_count++];
        // The place may still hold a letter of an earlier text.
        letter = default;
        letter.Color = look.Color;
        letter.IsSlanted = look.IsSlanted;
        letter.IsStruck = look.IsStruck;
        // 0 would be the first picture, so -1 stands for none.
        letter.Inline = -1;
        return ref letter;
    }

    /// <summary>Reads a tag at the beginning of <paramref name="text"/>; 0 when there is none.</summary>
    private int ReadTag(ReadOnlySpan<char> text, ref Look look, Span<Look> stack, Span<char> names, ref int depth)
    {
        int end = text.IndexOf('>');
        // Without '>' the index is -1, and "<>" has it at 1; neither is a tag.
        if (end < 2)
        {
            return 0;
        }

        ReadOnlySpan<char> tag = text[1..end];
        if (tag[0] == '/')
        {
            char name = NameOf(tag[1..]);
            if (name == '\0')
            {
                return 0;
            }

            // Goes back to the look before the nearest open tag of that name, and drops those
            // opened after it: in "<b><i>x</b>y</i>" the y is plain. A closing tag with nothing to
            // close is swallowed all the same.
            for (int i = depth - 1; i >= 0; i--)
            {
                if (names[i] == name)
                {
                    look = stack[i];
                    depth = i;
                    break;
                }
            }

            return end + 1;
        }

        if (tag.StartsWith("sprite name=\""))
        {
            ReadOnlySpan<char> name = tag["sprite name=\"".Length..].TrimEnd('"');
            AddInline(name.ToString(), look);
            return end + 1;
        }

        Look changed = look;
        char kind;
        if (tag.StartsWith("size=") && tag[^1] == '%' && float.TryParse(tag[5..^1], CultureInfo.InvariantCulture, out float share) && share > 0f)
        {
            kind = 'z';
            // The share is of the text's own size, not of the size around the tag: 50% within 200%
            // is half the text's size.
            changed.Size = EmOf(_settings.Face, _settings.Size) * share / 100f;
        }
        else if (tag.StartsWith("color=") && Engine.Color.TryParse(tag[6..].Trim('"'), out Color color))
        {
            kind = 'c';
            changed.Color = color.Packed;
        }
        else if ((kind = NameOf(tag)) is 'b' or 'i' or 's')
        {
            // Bold is a change of face, which lettering and icons don't take part in; slanting and
            // striking are marks that add up.
            changed.Face = kind == 'b' && look.Face is not (TextFace.Lettering or TextFace.Icons) ? TextFace.Bold : look.Face;
            changed.IsSlanted |= kind == 'i';
            changed.IsStruck |= kind == 's';
        }
        else
        {
            return 0;
        }

        // The look before the tag is kept for its closing tag. Beyond 16 open tags the change
        // still counts, but gets no entry of its own.
        if (depth < stack.Length)
        {
            stack[depth] = look;
            names[depth++] = kind;
        }

        look = changed;
        return end + 1;
    }

    private static char NameOf(ReadOnlySpan<char> tag) => tag switch
    {
        "b" => 'b',
        "i" => 'i',
        "s" => 's',
        "size" => 'z',
        "color" => 'c',
        _ => '\0',
    };

    private void AddInline(string name, in Look look)
    {
        // Pictures are measured like icons, whose capitals are 0.727 of their size: a text of size
        // 16 gives a picture of about 22.
        float size = CapitalsOf(look) / 0.727f;
        float width = _sizes?.InlineWidth(name, size) ?? 0f;
        if (width <= 0f)
        {
            _fonts!.Missing?.Invoke($"There is no picture '{name}' for the text \"{_text}\".");
            // An unknown picture is reported and still takes a square of room.
            width = size;
        }

        if (InlineCount == _inlines.Length)
        {
            Array.Resize(ref _inlines, Math.Max(2, InlineCount * 2));
        }

        ref Letter letter = ref Add(look);
        letter.Kind = LetterKind.Inline;
        letter.Face = look.Face;
        letter.Size = look.Size;
        letter.Advance = width;
        letter.Inline = InlineCount;
        // Letter is the number of counted letters before the picture, not its index in Letters:
        // after "a" and a line end it is 1, while the index is 2.
        _inlines[InlineCount++] = new InlinePicture { Name = name, Width = width, Size = size, Letter = LetterCount++, Color = look.Color };
    }

    /// <summary>The em size that gives a face its size; lettering is measured by its capitals.</summary>
    private float EmOf(TextFace face, float size) => face == TextFace.Lettering ? size / _fonts![face].CapitalHeight : size;

    /// <summary>
    /// Undoes EmOf: lettering gives back the height of its capitals, other faces their size.
    /// </summary>
    private float CapitalsOf(in Look look) => look.Face == TextFace.Lettering ? look.Size * _fonts![look.Face].CapitalHeight : look.Size;

    /// <summary>Where the line that begins at a letter ends, and the next one begins.</summary>
    private int EndOfLine(int from, float width, out float lineWidth, out bool isLast)
    {
        float x = 0f;
        lineWidth = 0f;
        // The letter after the last space, and the line's width before that space. With a width of
        // 50 and 10 for each letter, "ab cde" overflows at e with 60, and the line ends at index 3
        // with a width of 20.
        int breakAt = -1;
        float widthAtBreak = 0f;
        for (int i = from; i < _count; i++)
        {
            ref Letter letter = ref _letters[i];
            if (letter.Kind == LetterKind.LineEnd)
            {
                isLast = false;
                // The line end belongs to the line it closes. One that is the text's last letter
                // still isn't the last line.
                return i + 1;
            }

            if (letter.Kind == LetterKind.Space)
            {
                // A space never overflows a line, and lineWidth grows only at the next visible
                // letter, so trailing spaces don't disturb alignment.
                breakAt = i + 1;
                widthAtBreak = lineWidth;
                x += letter.Advance;
                continue;
            }

            x += letter.Advance + (i > from ? letter.Kerning : 0f);
            // The first letter stays even when it is too wide; otherwise the line would be empty
            // and Arrange would never get on.
            if (x > width + 0.01f && i > from)
            {
                isLast = false;
                lineWidth = breakAt > from ? widthAtBreak : lineWidth;
                // Without a space the word itself is broken before the letter that is too much.
                return breakAt > from ? breakAt : i;
            }

            lineWidth = x;
        }

        isLast = true;
        return _count;
    }

    /// <summary>
    /// Gives the letters of one line their places and returns the line's width. A cut line loses
    /// its end to the dots.
    /// </summary>
    private float Place(int index, float width, bool isCut)
    {
        Line line = _lines[index];
        float lineWidth = line.Width;
        int end = line.To;
        int dots = -1;
        if (isCut)
        {
            (TextFace face, int glyph) = _fonts!.Find(_settings.Face, Ellipsis[0]);
            float size = EmOf(face, _settings.Size);
            // The dots' room is set aside first: with a width of 100, dots of 12 and letters of
            // 10, 8 letters stay and the line is 92 wide.
            float room = width - _fonts[face].Advance(glyph) * size;
            lineWidth = 0f;
            float x = 0f;
            for (end = line.From; end < line.To && x + _letters[end].Advance <= room; end++)
            {
                x += _letters[end].Advance;
                lineWidth = _letters[end].Kind == LetterKind.Space ? lineWidth : x;
            }

            // Dots follow the last word directly; lineWidth already leaves these spaces out.
            while (end > line.From && _letters[end - 1].Kind == LetterKind.Space)
            {
                end--;
            }

            dots = Math.Min(end, _count - 1);
            lineWidth += _fonts[face].Advance(glyph) * size;
        }

        // The alignment's share of the free room lies to the left: a line of 60 in 100 with a
        // share of 0.5 begins at 20. An endless width gives infinity or NaN, and the line then
        // begins at 0.
        float at = (width - lineWidth) * _settings.Align.Share().X;
        at = float.IsFinite(at) ? at : 0f;
        float middle = (index + 0.5f) * _settings.LineHeight;
        float start = at;
        for (int i = line.From; i < line.To; i++)
        {
            ref Letter letter = ref _letters[i];
            if (i >= end)
            {
                Hide(ref letter);
                if (i == dots)
                {
                    // What is cut first, be it a space, lends its place to the dots.
                    letter.Kind = LetterKind.Shown;
                    (TextFace face, int glyph) = _fonts!.Find(_settings.Face, Ellipsis[0]);
                    letter.Face = face;
                    letter.Glyph = glyph;
                    letter.Size = EmOf(face, _settings.Size);
                    // The pen still stands behind the last letter that was kept.
                    letter.X = at;
                    letter.Baseline = middle + CapitalsHalf(letter);
                }

                continue;
            }

            // Kerning belongs to the letter before, which for the first one is on another line;
            // EndOfLine measures the same way.
            at += i > line.From ? letter.Kerning : 0f;
            letter.X = at;
            letter.Baseline = middle + CapitalsHalf(letter);
            if (letter.Inline >= 0)
            {
                ref InlinePicture inline = ref _inlines[letter.Inline];
                inline.X = at;
                inline.Middle = middle;
            }

            at += letter.Advance;
        }

        return MathF.Max(lineWidth, at - start > width ? lineWidth : 0f);
    }

    /// <summary>From the middle of a line down to the baseline: letters of all sizes stand on one line, icons in the middle.</summary>
    private float CapitalsHalf(in Letter letter)
    {
        bool isIcon = letter.Face == TextFace.Icons && _settings.Face != TextFace.Icons;
        // The text's own face and size decide, not the letter's, so a larger word keeps the common
        // baseline. With size 20 and a capital height of 0.7 it lies 7 below the middle.
        return isIcon ? _fonts![letter.Face].CapitalHeight * letter.Size * 0.5f : _fonts![_settings.Face].CapitalHeight * EmOf(_settings.Face, _settings.Size) * 0.5f;
    }

    /// <summary>
    /// The advance and kind stay, so the letter still counts; the size is lost until the text is
    /// read again.
    /// </summary>
    private void Hide(ref Letter letter)
    {
        letter.Size = 0f;
        _isCut = true;
    }
}
