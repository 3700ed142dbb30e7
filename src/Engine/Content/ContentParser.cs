/*
 * Turns JSON text into a tree of ContentValue by recursive descent. Parse makes one parser per
 * text, and its methods share the position, the line and the nesting depth. Each reading method
 * starts on the first character of its value and stops just behind the last one; the callers skip
 * the space between. The first mistake ends the parse with a ContentException.
 */
using System.Globalization;
using System.Text;

namespace Corvane.Engine.Content;

/// <summary>Reads JSON with comments and commas before closing brackets; every value keeps its line.</summary>
public sealed class ContentParser
{
    /// <summary>
    /// Lists and records are read by recursion, so this bound keeps a hostile or broken text from
    /// exhausting the stack. The hundredth open bracket passes, the next one throws.
    /// </summary>
    private const int DeepestNesting = 100;

    private readonly string _text;
    private readonly string _file;
    private int _at;
    private int _line = 1;
    private int _depth;

    private ContentParser(string text, string file)
    {
        _text = text;
        _file = file;
    }

    /// <summary>Reads a whole text; raises <see cref="ContentException"/> with the line of the first mistake.</summary>
    public static ContentValue Parse(string text, string file)
    {
        var parser = new ContentParser(text, file);
        parser.SkipSpace();
        ContentValue value = parser.ReadValue();
        parser.SkipSpace();
        return parser._at == text.Length ? value : throw parser.Wrong($"'{text[parser._at]}' comes after the end");
    }

    public static ContentValue ReadFile(string folder, string file) => Parse(File.ReadAllText(Path.Combine(folder, file)), file);

    /// <summary>
    /// Gives a zero character at the end, so that callers can look ahead without a range check.
    /// Where a real zero character in the text would matter, they compare _at with the length as
    /// well.
    /// </summary>
    private char Next => _at < _text.Length ? _text[_at] : '\0';

    private ContentValue ReadValue()
    {
        // Kept before reading, because a value is placed at the line where it begins.
        int line = _line;
        switch (Next)
        {
            case '{':
                return ReadRecord();
            case '[':
                return ReadList();
            case '"':
                return new ContentValue(ContentKind.Text, _file, line) { Text = ReadText() };
            case '-' or (>= '0' and <= '9'):
                return ReadNumber();
            default:
                // The word is empty when a sign or the end of the text stands here; the messages
                // below tell these cases apart.
                string word = ReadWord();
                return word switch
                {
                    "true" or "false" => new ContentValue(ContentKind.Switch, _file, line) { IsTrue = word == "true", Text = word },
                    "null" => new ContentValue(ContentKind.Nothing, _file, line),
                    _ => throw Wrong(word.Length > 0 ? $"'{word}' is no value; texts stand in quotes"
                        : _at < _text.Length ? $"'{Next}' stands where a value should" : "the file ends where a value should stand"),
                };
        }
    }

    private ContentValue ReadRecord()
    {
        int line = _line;
        // The offset of the opening brace, which tells this record from all others in the file.
        // Values of other kinds leave Place at zero.
        int place = _at;
        var names = new List<string>();
        var values = new List<ContentValue>();
        Enter();
        while (!Leave('}'))
        {
            if (Next != '"')
            {
                throw Wrong("a record needs a name in quotes here");
            }

            int nameLine = _line;
            string name = ReadText();
            if (names.Contains(name))
            {
                throw new ContentException(_file, nameLine, $"'{name}' is given twice");
            }

            SkipSpace();
            Take(':', $"after \"{name}\"");
            SkipSpace();
            names.Add(name);
            values.Add(ReadValue());
            // Takes the comma, or leaves the closing brace for Leave, which the loop asks next.
            TakeComma('}');
        }

        return new ContentValue(ContentKind.Record, _file, line) { Names = names, Items = values, Place = place };
    }

    private ContentValue ReadList()
    {
        int line = _line;
        var values = new List<ContentValue>();
        Enter();
        while (!Leave(']'))
        {
            values.Add(ReadValue());
            TakeComma(']');
        }

        return new ContentValue(ContentKind.List, _file, line) { Items = values };
    }

    private void Enter()
    {
        if (++_depth > DeepestNesting)
        {
            throw Wrong("brackets are nested too deeply");
        }

        _at++;
        SkipSpace();
    }

    /// <summary>
    /// Steps over the bracket only if it is there, so it can serve as the loop condition; depth
    /// falls only on a real close.
    /// </summary>
    private bool Leave(char end)
    {
        if (Next != end)
        {
            return false;
        }

        _at++;
        _depth--;
        return true;
    }

    /// <summary>
    /// Allows a comma before the closing bracket: in "[1, 2,]" the comma after 2 is taken, then
    /// Leave finds the bracket. "[,]" still fails, because ReadValue meets the comma.
    /// </summary>
    private void TakeComma(char end)
    {
        SkipSpace();
        if (Next != end)
        {
            Take(',', $"or '{end}'");
            SkipSpace();
        }
    }

    private void Take(char expected, string where)
    {
        if (Next != expected)
        {
            throw Wrong($"'{expected}' {where} is missing");
        }

        _at++;
    }

    private ContentValue ReadNumber()
    {
        int start = _at;
        // Takes every character that could belong to a number and leaves the verdict to the parse
        // below, so "1-2" is refused as a whole instead of being split.
        while (Next is '-' or '+' or '.' or 'e' or 'E' or (>= '0' and <= '9'))
        {
            _at++;
        }

        string text = _text[start.._at];
        // The invariant culture keeps the point as decimal sign on every machine. "1e999" parses
        // to infinity and is refused by the finite test.
        return double.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out double number) && double.IsFinite(number)
            ? new ContentValue(ContentKind.Number, _file, _line) { Number = number, Text = text }
            : throw Wrong($"'{text}' is no number");
    }

    private string ReadWord()
    {
        int start = _at;
        while (char.IsLetterOrDigit(Next) || Next == '_')
        {
            _at++;
        }

        return _text[start.._at];
    }

    private string ReadText()
    {
        // Steps over the opening quote, then runs to the first quote, backslash or line break. A
        // text without escapes is returned as a plain slice, with no builder.
        int start = ++_at;
        while (Next is not ('"' or '\\' or '\n') && _at < _text.Length)
        {
            _at++;
        }

        if (Next == '"')
        {
            return _text[start.._at++];
        }

        // An escape or a mistake was met: the builder starts with the stretch read so far and goes
        // on from there.
        var text = new StringBuilder(_text, start, _at - start, _at - start + 32);
        while (Next != '"')
        {
            // A text can't run over a line break. That is why _line needs no update here and a
            // forgotten quote is reported on its own line.
            if (_at >= _text.Length || Next == '\n')
            {
                throw Wrong("a text lacks its closing quote");
            }

            // ReadEscape stops on the last character of the escape, so the step below fits both
            // cases.
            text.Append(Next == '\\' ? ReadEscape() : Next);
            _at++;
        }

        _at++;
        return text.ToString();
    }

    private char ReadEscape()
    {
        _at++;
        switch (Next)
        {
            case 'n':
                return '\n';
            case 't':
                return '\t';
            case 'r':
                return '\r';
            case 'b':
                return '\b';
            case 'f':
                return '\f';
            case '"' or '\\' or '/':
                return Next;
            // With _at on the "u", the four digits end at _at + 4, where the position is left.
            // Fewer digits, or others than hexadecimal ones, fall to the default and throw. A
            // character beyond 16 bits comes as two such escapes, each adding one half.
            case 'u' when _at + 4 < _text.Length
                && ushort.TryParse(_text.AsSpan(_at + 1, 4), NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out ushort code):
                _at += 4;
                return (char)code;
            default:
                throw Wrong($"'\\{Next}' means nothing in a text");
        }
    }

    /// <summary>
    /// The only place that counts lines, so every line break must pass through here. A lone slash
    /// is left standing for the caller to refuse.
    /// </summary>
    private void SkipSpace()
    {
        while (_at < _text.Length)
        {
            char next = _text[_at];
            if (next == '\n')
            {
                _line++;
                _at++;
            }
            else if (next is ' ' or '\t' or '\r' or '\uFEFF')
            {
                _at++;
            }
            else if (next == '/' && _at + 1 < _text.Length && _text[_at + 1] == '/')
            {
                // Stops before the line break, so that the next turn counts it.
                while (_at < _text.Length && _text[_at] != '\n')
                {
                    _at++;
                }
            }
            else if (next == '/' && _at + 1 < _text.Length && _text[_at + 1] == '*')
            {
                int end = _text.IndexOf("*/", _at + 2, StringComparison.Ordinal);
                if (end < 0)
                {
                    throw Wrong("a comment lacks its end");
                }

                _line += _text.AsSpan(_at, end - _at).Count('\n');
                _at = end + 2;
            }
            else
            {
                return;
            }
        }
    }

    private ContentException Wrong(string text) => new(_file, _line, text);
}
