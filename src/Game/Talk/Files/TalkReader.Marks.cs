/*
 * Turns the short marks between a speaker's name and his text into a PersonMark for him, more for
 * others, a shot and flags. ReadMarks goes by a mark's first sign, then tries it as a face, and
 * hands what remains to ReadPerson, which takes compound marks apart. Shots, faces, gestures,
 * things and people are checked against known words; an unknown one is told and becomes empty or
 * null, so that the rest of the line still counts. _talk must be set before.
 */
using System.Text.RegularExpressions;
using Corvane.Engine.Content;

namespace Corvane.Game.Talk.Files;

/// <content>The marks before a line's text.</content>
internal sealed partial class TalkReader
{
    /// <summary>
    /// For joko~:worry^fold@box&gt;arga, who is joko, sits is ~, face is worry, and rest is
    /// ^fold@box&gt;arga, which ReadPerson cuts up. A doubled ^ doesn't fit here.
    /// </summary>
    [GeneratedRegex(@"^(?<who>\w+)(?<sits>~?)(?::(?<face>\w+))?(?<rest>(?:[\^@>][\w.-]+)*)$", RegexOptions.ExplicitCapture)]
    private static partial Regex PersonPattern { get; }

    private TalkRow ReadMarks(string who, ReadOnlySpan<string> marks, int only)
    {
        string face = "", gesture = "", thing = "", look = "", shot = "", when = "";
        bool isTurn = false, keepsShot = false;
        var others = new List<PersonMark>();
        // Of two marks of one kind the later wins; only the other people add up.
        foreach (string mark in marks)
        {
            if (mark == "!")
            {
                isTurn = true;
            }
            else if (mark == "+")
            {
                keepsShot = true;
            }
            else if (mark[0] == '#')
            {
                shot = ReadShot(mark);
            }
            else if (mark[0] == '^')
            {
                gesture = ReadGesture(mark);
            }
            else if (mark[0] == '@')
            {
                thing = ReadThing(mark);
            }
            else if (mark[0] == '>')
            {
                look = mark[1..];
            }
            else if (mark.StartsWith("when=", StringComparison.Ordinal))
            {
                when = mark[5..];
            }
            else if (TalkWords.Faces.Contains(mark))
            {
                // Tested before ReadPerson, so a word that is both a face and an id counts as the
                // face.
                face = mark;
            }
            else if (ReadPerson(mark) is { } other)
            {
                others.Add(other);
            }
        }

        return new TalkRow
        {
            Kind = who.Length == 0 ? TalkRowKind.See : TalkRowKind.Say, Who = who, Only = only, Line = _line,
            Speaker = new PersonMark(who, false, face, gesture, thing, look), Others = others, IsTurn = isTurn, KeepsShot = keepsShot, Shot = shot, When = when,
        };
    }

    /// <summary>
    /// A view of this talk goes before a general shot of the same name, and must stand above the
    /// line that uses it.
    /// </summary>
    private string ReadShot(string mark) => _talk!.Views.ContainsKey(mark[1..]) ? mark[1..] : Known(mark[1..], TalkWords.Shots, "shot");

    private PersonMark? ReadPerson(string mark)
    {
        Match parts = PersonPattern.Match(mark);
        // A bare name is told once the talk has rows, which also catches a misspelt face. Before
        // the first row, as in the people line, it is allowed.
        if (!parts.Success || (parts.Groups["who"].Value == mark && _talk!.Rows.Count > 0))
        {
            Mistake($"'{mark}' is no mark");
            return null;
        }

        string gesture = "", thing = "", look = "";
        string rest = parts.Groups["rest"].Value;
        for (int i = 0; i < rest.Length;)
        {
            int end = rest.IndexOfAny(['^', '@', '>'], i + 1);
            string word = end < 0 ? rest[i..] : rest[i..end];
            switch (word[0])
            {
                case '^':
                    gesture = ReadGesture(word);
                    break;
                case '@':
                    thing = ReadThing(word);
                    break;
                default:
                    look = word[1..];
                    break;
            }

            i = end < 0 ? rest.Length : end;
        }

        string who = parts.Groups["who"].Value, face = parts.Groups["face"].Value;
        // An unknown person drops the whole mark, an unknown face only the face.
        return NeedPerson(who)
            ? new PersonMark(who, parts.Groups["sits"].Length > 0, face.Length == 0 ? "" : Known(face, TalkWords.Faces, "face"), gesture, thing, look)
            : null;
    }

    /// <summary>
    /// The - is no thing and skips the list.
    /// </summary>
    private string ReadThing(string mark) => mark == "@-" ? "-" : Known(mark[1..], words.Things, "thing for hands");

    private string ReadGesture(string mark)
    {
        // One ^ or two lead to the same name. Two ask that the gesture stays, which one that
        // passes can't; that is told, but the name is kept.
        string name = mark.TrimStart('^');
        if (!words.Gestures.ContainsKey(name))
        {
            Mistake($"there is no gesture '{name}'{Suggestion.For(name, words.Gestures.Keys)}");
            return "";
        }

        if (mark.StartsWith("^^", StringComparison.Ordinal) && words.IsOnce(name))
        {
            Mistake($"'{name}' passes and can't stay");
        }

        return name;
    }

    private string Known(string word, IReadOnlyCollection<string> all, string what)
    {
        if (all.Contains(word))
        {
            return word;
        }

        Mistake($"there is no {what} '{word}'{Suggestion.For(word, all)}");
        return "";
    }
}
