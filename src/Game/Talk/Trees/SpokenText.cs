using System.Text;

namespace Corvane.Game.Talk.Trees;

/// <summary>A line as it is said: *stressed* words, | a new thought, || a cut before the last words, / the next line of a verse.</summary>
public sealed class SpokenText
{
    private SpokenText(string text, IReadOnlyList<Range> stresses, IReadOnlyList<int> thoughts, int cut)
    {
        Text = text;
        Stresses = stresses;
        Thoughts = thoughts;
        Cut = cut;
    }

    /// <summary>What is shown, without any marks.</summary>
    public string Text { get; }

    /// <summary>The letters of the stressed words.</summary>
    public IReadOnlyList<Range> Stresses { get; }

    /// <summary>The letters before which the speaker takes a breath.</summary>
    public IReadOnlyList<int> Thoughts { get; }

    /// <summary>The letter with which the next picture comes, or -1.</summary>
    public int Cut { get; }

    /// <summary>The same pace with other letters of the same number, as a censor leaves them.</summary>
    public SpokenText With(string text) => text == Text ? this : new SpokenText(text, Stresses, Thoughts, Cut);

    /// <summary>The same line about somebody else: stresses and breaths stay at their words.</summary>
    public SpokenText Rename(string somebody, string other)
    {
        SpokenText line = this;
        for (int at = Text.Length; at > 0 && (at = line.Text.LastIndexOf(somebody, at - 1, StringComparison.Ordinal)) >= 0;)
        {
            int end = at + somebody.Length, longer = other.Length - somebody.Length;
            int Move(int letter) => letter >= end ? letter + longer : letter;
            line = new SpokenText(line.Text[..at] + other + line.Text[end..], [.. line.Stresses.Select(word => Move(word.Start.Value)..Move(word.End.Value))], [.. line.Thoughts.Select(Move)], Move(line.Cut));
        }

        return line;
    }

    public static SpokenText Read(string line)
    {
        var text = new StringBuilder();
        List<Range>? stresses = null;
        List<int>? thoughts = null;
        int cut = -1, stressed = -1;
        for (int i = 0; i < line.Length; i++)
        {
            switch (line[i])
            {
                case '*':
                    if (stressed >= 0)
                    {
                        (stresses ??= []).Add(stressed..text.Length);
                    }

                    stressed = stressed >= 0 ? -1 : text.Length;
                    break;
                case '|':
                    if (i + 1 < line.Length && line[i + 1] == '|')
                    {
                        cut = text.Length;
                        i++;
                    }

                    (thoughts ??= []).Add(text.Length);
                    break;
                case ' ' when text.Length == 0 || text[^1] is ' ' or '\n':
                    break;
                case '/' when i + 1 < line.Length && line[i + 1] == ' ' && text.Length > 0 && text[^1] == ' ':
                    text[^1] = '\n';
                    break;
                default:
                    text.Append(line[i]);
                    break;
            }
        }

        return new SpokenText(text.ToString().TrimEnd(), stresses ?? (IReadOnlyList<Range>)[], thoughts ?? (IReadOnlyList<int>)[], cut);
    }
}
