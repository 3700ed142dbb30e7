/*
 * Reads talk files line by line into TalkScripts. ReadLine picks a method by a line's first word;
 * _talk is the talk that rows are added to, and _conditions wait for the next head. A text reaches
 * its row late: Expect keeps it with a setter in _untranslated, and the next line either
 * translates it or lets NeedTranslation fill in the English alone. The order of lines therefore
 * matters throughout. Mistakes go to tell with _file and _line, and the reading goes on.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Talk.Files;

/// <summary>
/// Reads the files of content/talks. The head of chapter-1.txt explains the format. A line that can't be read is told
/// with its place and left out.
/// </summary>
internal sealed partial class TalkReader(TalkWords words, Action<ContentProblem> tell)
{
    /// <summary>
    /// In letters as CheckLength counts them, for each language by itself.
    /// </summary>
    private const int LongestLine = 110, LongestAnswer = 60;

    private readonly List<TalkScript> _talks = [];
    /// <summary>
    /// Come from the # lines above a head; Begin gives them to its talk.
    /// </summary>
    private readonly List<TalkCondition> _conditions = [];
    private string _file = "";
    private int _line;
    private TalkScript? _talk;

    /// <summary>The text above that still waits for its translation.</summary>
    private (string English, Action<SpokenText[]> Set, int Longest)? _untranslated;

    /// <summary>
    /// Returns the reader's own list, which also holds the talks of earlier calls and grows with
    /// later ones.
    /// </summary>
    public IReadOnlyList<TalkScript> Read(string text, string file)
    {
        _file = file;
        _line = 0;
        _talk = null;
        foreach (string line in text.Split('\n'))
        {
            _line++;
            // TrimEnd also takes off the carriage return of Windows line ends, so the methods
            // below needn't know of it.
            ReadLine(line.TrimEnd());
        }

        // NeedTranslation tells the line before _line, so one step past the end makes that the
        // last line: 40 lines give 41 here and 40 in the message.
        _line++;
        NeedTranslation();
        return _talks;
    }

    private void ReadLine(string line)
    {
        // Must come before NeedTranslation, which would tell the waiting text as untranslated.
        if (line.StartsWith("= ", StringComparison.Ordinal))
        {
            Translate(line[2..]);
            return;
        }

        // Whatever else stands here, even an empty line, closes the text above, so a translation
        // has to follow directly.
        NeedTranslation();
        if (line.Length == 0)
        {
            return;
        }

        if (line[0] == '#')
        {
            ReadCondition(line.Split(' ', StringSplitOptions.RemoveEmptyEntries));
            return;
        }

        // Only a colon with a blank behind it begins the text, so that marks can hold colons: joko
        // wulan:worry: Halo gives joko wulan:worry before and Halo after.
        int colon = line.IndexOf(": ", StringComparison.Ordinal);
        string before = colon < 0 ? line : line[..colon], after = colon < 0 ? "" : line[(colon + 2)..];
        string[] parts = before.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        switch (parts[0])
        {
            case "scene" or "calls" or "fight" or "boss":
                Begin(line);
                return;
            // They are still expected, with a setter that does nothing, so that the = line below
            // finds a text and both are checked. They may stand before any talk.
            case "thing" or "tip":
                // Names and hints of the game's own lists stand in the same files; others read them.
                Expect(after, static _ => { }, int.MaxValue);
                return;
        }

        if (_talk == null)
        {
            // Lines below a wrong head come here too, since Begin sets _talk to null; otherwise
            // they would join the talk above.
            Mistake("a talk begins with a line such as: scene ID QUEST \"place\" morning");
            return;
        }

        switch (parts[0])
        {
            case "wide":
                // Taken from the line and not from parts, so blanks and colons stay as written.
                _talk.Wide = line[5..];
                break;
            case "view":
                ReadView(parts);
                break;
            case "set" or "afar":
                ReadSet(parts);
                break;
            case "people":
                // A _ becomes null and so keeps its place in the list.
                _talk.People.AddRange(parts.Skip(1).Select(part => part == "_" ? null : ReadPerson(part)));
                break;
            case "ask":
                ReadAsk(parts);
                break;
            case "text":
                // Behind its name may stand whose face is seen while it is read, and how.
                int named = 1 + parts.Skip(1).TakeWhile(static part => part[0] != '#' && !part.Contains(':')).Count();
                // For text Old letter joko:worry, named is 3: the name is Old letter and the marks
                // begin with joko:worry. Of what they give, only Others and Shot are used.
                TalkRow seen = ReadMarks("", parts.AsSpan(named), 0);
                var sign = new TalkRow { Kind = TalkRowKind.Text, Who = string.Join(' ', parts[1..named]), Others = seen.Others, Shot = seen.Shot, Line = _line };
                _talk.Rows.Add(sign);
                // Without a colon no text is expected, and so no translation either.
                if (colon >= 0)
                {
                    Expect(after, texts => sign.Texts = texts, int.MaxValue);
                }

                break;
            // A call is tried before speech, or do and if would be taken for speakers. ReadCall
            // gets the whole line, as its values hold colons of their own.
            default:
                if (parts[0][0] == '>')
                {
                    ReadAnswer(parts, after);
                }
                else if (!ReadCall(line))
                {
                    ReadSpeech(parts, after, colon >= 0);
                }

                break;
        }
    }

    private void Begin(string line)
    {
        int open = line.IndexOf('"'), close = line.LastIndexOf('"');
        string[] head = (open < 0 ? line : line[..open]).Split(' ', StringSplitOptions.RemoveEmptyEntries);
        // Exactly three words must stand before the first quote, and another quote behind it. In
        // scene ID QUEST "place" morning, the time is what follows the last quote; it may be
        // empty.
        if (head.Length != 3 || close <= open)
        {
            Mistake($"a head is: {head[0]} ID QUEST \"place\" TIME");
            _talk = null;
            return;
        }

        _talk = new TalkScript
        {
            Kind = Enum.Parse<TalkKind>(head[0], true), Id = head[1], Quest = head[2], Place = line[(open + 1)..close], Time = line[(close + 1)..].Trim(),
            File = _file, Line = _line,
        };
        _talk.Conditions.AddRange(_conditions);
        // Cleared so that they hold for this talk alone.
        _conditions.Clear();
        _talks.Add(_talk);
    }

    /// <summary>view NAME x,y,z x,y,z lens: from where, on what; then, if it glides, to where and for how many seconds; then who has gone.</summary>
    private void ReadView(string[] parts)
    {
        const string Gone = "without=";
        string without = "";
        // Taken off first, so that the counts below are the same with or without it.
        if (parts[^1].StartsWith(Gone, StringComparison.Ordinal))
        {
            (without, parts) = (parts[^1][Gone.Length..], parts[..^1]);
        }

        // Five parts are a still view: the target falls back to the starting place and seconds to
        // 0. Seven parts glide. The lens must lie between 1 and 120, and both ends are refused.
        if (parts.Length is 5 or 7 && TryReadPlace(parts[2], out Vector3 from) && TryReadPlace(parts[3], out Vector3 on) && TryReadNumber(parts[4], out float lens) && lens is > 1f and < 120f
            && TryReadPlace(parts.Length > 5 ? parts[5] : parts[2], out Vector3 to) && TryReadNumber(parts.Length > 5 ? parts[6] : "0", out float seconds))
        {
            // A later view of the same name replaces the earlier one.
            _talk!.Views[parts[1]] = new TalkView(from, on, lens, to, seconds, without);
        }
        else
        {
            Mistake("a view is: view NAME x,y,z x,y,z lens, and if it glides: x,y,z seconds, and for whoever has gone: without=ID");
        }
    }

    private void ReadSet(string[] parts)
    {
        if (parts.Length == 4 && TryReadPlace(parts[2], out Vector3 at) && TryReadNumber(parts[3], out float yaw))
        {
            // Only the one that the first word names is replaced; the other is written back as it
            // was.
            var place = new TalkSet(parts[1], at, yaw);
            (_talk!.Set, _talk.Afar) = parts[0] == "afar" ? (_talk.Set, place) : (place, _talk.Afar);
        }
        else if (parts is ["set", _])
        {
            // A single word behind set is a template without a place; afar always needs one.
            _talk!.Brought = parts[1];
        }
        else
        {
            Mistake("a set is: set TEMPLATE x,y,z yaw, or without a place: set TEMPLATE. What stands elsewhere is: afar TEMPLATE x,y,z yaw");
        }
    }

    /// <summary>
    /// A dot is the decimal sign whatever the machine's language.
    /// </summary>
    private static bool TryReadNumber(string text, out float number) => float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out number);

    private static bool TryReadPlace(string text, out Vector3 place)
    {
        string[] parts = text.Split(',');
        place = default;
        // On failure some coordinates may already be filled, so place counts only together with
        // true.
        return parts.Length == 3 && TryReadNumber(parts[0], out place.X) && TryReadNumber(parts[1], out place.Y) && TryReadNumber(parts[2], out place.Z);
    }

    /// <summary>Most lines behind a # are for people; these few count.</summary>
    private void ReadCondition(string[] parts)
    {
        // Lower case is demanded, so that a remark such as # After lunch isn't taken for a
        // condition. # flag !late gives Flag, late and IsNot. What doesn't fit is passed over
        // without a message.
        if (parts.Length == 3 && Enum.TryParse(parts[1], true, out TalkConditionKind kind) && parts[1] == parts[1].ToLowerInvariant())
        {
            bool isNot = parts[2][0] == '!';
            _conditions.Add(new TalkCondition(kind, isNot ? parts[2][1..] : parts[2], isNot));
        }
    }

    private void ReadAsk(string[] parts)
    {
        float seconds = 0f;
        string shot = "";
        var others = new List<PersonMark>();
        foreach (string part in parts.Skip(1))
        {
            // The parts may stand in any order: a number is the time, # begins a shot, and the
            // rest are people. Without a number seconds stay 0, and TalkBuilder opens no way for
            // silence.
            if (float.TryParse(part, NumberStyles.Float, CultureInfo.InvariantCulture, out float given))
            {
                seconds = given;
            }
            else if (part[0] == '#')
            {
                shot = ReadShot(part);
            }
            else if (ReadPerson(part) is { } mark)
            {
                others.Add(mark);
            }
        }

        _talk!.Rows.Add(new TalkRow { Kind = TalkRowKind.Ask, Seconds = seconds, Others = others, Shot = shot, Line = _line });
    }

    /// <summary>&gt;2 butini +3 flag late: what is answered. A * marks the right one of an exam.</summary>
    private void ReadAnswer(string[] parts, string text)
    {
        // 0 is refused because an Only of 0 means a row for everybody.
        if (!int.TryParse(parts[0].AsSpan(1), out int number) || number < 1)
        {
            Mistake("an answer begins with its number: >1");
            return;
        }

        var effects = new List<TalkEffect>();
        bool isRight = parts[^1] == "*";
        // Effects come in pairs. >2 butini +3 flag late * has 6 parts: i is 1 and then 3, which
        // gives butini 3 and the flag late, and the * is left out. A wrong pair is told and the
        // next one still read.
        for (int i = 1; i < parts.Length - (isRight ? 1 : 0); i += 2)
        {
            if (i + 1 >= parts.Length)
            {
                Mistake($"something is missing behind '{parts[i]}'");
            }
            else if (parts[i] == "flag")
            {
                effects.Add(new TalkEffect("", 0, parts[i + 1]));
            }
            else if (NeedPerson(parts[i]) && int.TryParse(parts[i + 1], NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out int amount))
            {
                effects.Add(new TalkEffect(parts[i], amount, ""));
            }
            else
            {
                Mistake($"'{parts[i]} {parts[i + 1]}' is no effect; write: NAME +3, or: flag NAME");
            }
        }

        var row = new TalkRow { Kind = TalkRowKind.Answer, Only = number, Effects = effects, IsRight = isRight, Line = _line };
        _talk!.Rows.Add(row);
        Expect(text, texts => row.Texts = texts, LongestAnswer);
    }

    /// <summary>do CLASS "field": value, … calls a step or task; if CLASS … asks one. A number before it is the answer it belongs to.</summary>
    private bool ReadCall(string line)
    {
        // Shortens only this method's copy of the line; if it is no call, ReadSpeech finds the
        // number again in its parts.
        int only = TakeNumber(ref line);
        string[] parts = line.Split(' ', 3, StringSplitOptions.RemoveEmptyEntries);
        // A second word with a colon is no class name; such a line is left to ReadSpeech.
        if (parts.Length < 2 || parts[0] is not ("do" or "if") || parts[1].Contains(':'))
        {
            return false;
        }

        try
        {
            string values = parts.Length > 2 ? parts[2] : "";
            bool isOperation = parts[1].Contains('.');
            // A name with a dot is an operation and is wrapped for CallAction: do Door.Open
            // becomes { "calls": [ { "call": "Door.Open" } ] }. Any other name is the class
            // itself, and its values alone make the record.
            string record = isOperation ? $"{{ \"calls\": [ {{ \"call\": \"{parts[1]}\"{(values.Length > 0 ? ", " : "")}{values} }} ] }}" : $"{{ {values} }}";
            // The line breaks put before the record let the parser count from the top of the file,
            // so that its problems name the right line.
            _talk!.Rows.Add(new TalkRow
            {
                Kind = parts[0] == "do" ? TalkRowKind.Do : TalkRowKind.If, Only = only, Call = isOperation ? nameof(CallAction) : parts[1],
                Values = ContentParser.Parse(new string('\n', _line - 1) + record, _file), Line = _line,
            });
        }
        catch (ContentException mistake)
        {
            // The row is left out, but the result stays true, or ReadSpeech would take up the same
            // line again.
            tell(mistake.Problem);
        }

        return true;
    }

    private static int TakeNumber(ref string line)
    {
        // Takes a single digit or a - with a blank behind it: 2 do Class gives 2 and leaves do
        // Class. Anything else leaves the line as it is and gives 0, for everybody.
        if (line.Length > 2 && line[1] == ' ' && (char.IsAsciiDigit(line[0]) || line[0] == '-'))
        {
            int only = line[0] == '-' ? TalkRow.Silence : line[0] - '0';
            line = line[2..];
            return only;
        }

        return 0;
    }

    private void ReadSpeech(string[] parts, string text, bool hasText)
    {
        int first = 0, only = 0;
        // When the first word is no number, TryParse sets only to 0, and that word is the speaker.
        if (parts[0] == "-" || parts.Length > 1 && int.TryParse(parts[0], out only))
        {
            only = parts[0] == "-" ? TalkRow.Silence : only;
            first = 1;
        }

        if (first >= parts.Length || !hasText)
        {
            Mistake("a line is: NAME MARKS: what is said");
            return;
        }

        string who = parts[first];
        bool isSilent = who == ".";
        if (!isSilent)
        {
            // An unknown speaker is told, but his row is kept, so that the translation below still
            // finds its text.
            NeedPerson(who);
        }

        // A dot instead of a name gives a see row; what stands behind its colon isn't kept and
        // awaits no translation.
        TalkRow row = ReadMarks(isSilent ? "" : who, parts.AsSpan(first + 1), only);
        _talk!.Rows.Add(row);
        if (!isSilent)
        {
            // Holds only for gestures that pass; one that stays needs no stressed word.
            if (row.Speaker.Gesture.Length > 0 && words.IsOnce(row.Speaker.Gesture) && !text.Contains('*'))
            {
                Mistake($"'^{row.Speaker.Gesture}' needs a *stressed* word to land on");
            }

            Expect(text, texts => row.Texts = texts, LongestLine);
        }
    }

    private void Expect(string english, Action<SpokenText[]> set, int longest)
    {
        CheckLength(english, longest);
        // The setter runs only when a later line or the end of the file is reached, so until then
        // the row has no texts. Nothing else can be waiting here, because ReadLine has called
        // NeedTranslation before.
        _untranslated = (english, set, longest);
    }

    private void Translate(string text)
    {
        if (_untranslated is not { } above)
        {
            Mistake("this translates nothing: the line above has no text");
            return;
        }

        // Forgotten at once, so that a second = line is told as translating nothing.
        _untranslated = null;
        CheckLength(text, above.Longest);
        // Compares only whether there is a star at all, not how many. The texts are set either
        // way.
        if (above.English.Contains('*') != text.Contains('*'))
        {
            Mistake("only one of the languages has a *stressed* word");
        }

        // English goes first, and TalkBuilder takes this first entry as a statement's plain text.
        above.Set([SpokenText.Read(above.English), SpokenText.Read(text)]);
    }

    private void NeedTranslation()
    {
        if (_untranslated is { } above)
        {
            _untranslated = null;
            // The row still gets its English, so Texts then has one entry instead of two. The text
            // stands directly above, hence _line - 1.
            above.Set([SpokenText.Read(above.English)]);
            tell(new ContentProblem(_file, _line - 1, "the translation is missing: a line that begins with ="));
        }
    }

    private void CheckLength(string text, int longest)
    {
        // Stars enclose a stressed word in pairs, so an odd count is told.
        if (text.Count(letter => letter == '*') % 2 != 0)
        {
            Mistake("a * has no partner");
        }

        // Measures what SpokenText.Read makes of the text, not the raw line. Where 110 are
        // allowed, 110 letters pass and 111 are told.
        int letters = SpokenText.Read(text).Text.Length;
        if (letters == 0)
        {
            Mistake("nothing is said");
        }
        else if (letters > longest)
        {
            Mistake($"{letters} letters are too long; {longest} fit");
        }
    }

    /// <summary>
    /// Tells an unknown id itself, so callers only decide whether to go on without the person.
    /// </summary>
    private bool NeedPerson(string id)
    {
        if (words.People.ContainsKey(id))
        {
            return true;
        }

        Mistake($"nobody is called '{id}'{Suggestion.For(id, words.People.Keys)}; people stand in talks/people.txt");
        return false;
    }

    private void Mistake(string text) => tell(new ContentProblem(_file, _line, text));
}
