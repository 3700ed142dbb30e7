using Corvane.Engine.Content;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Talk.Files;

/// <summary>One line of a talk.</summary>
public sealed class TalkRow
{
    /// <summary>In <see cref="Only"/>: said when nobody answered in time.</summary>
    public const int Silence = -1;

    public TalkRowKind Kind { get; init; }

    /// <summary>Whose line it is; for a text, what it stands on.</summary>
    public string Who { get; init; } = "";

    /// <summary>The answer it belongs to, counted from 1; 0 for all.</summary>
    public int Only { get; init; }

    /// <summary>What is said, in the order of the languages.</summary>
    public SpokenText[] Texts { get; internal set; } = [];

    /// <summary>How the speaker looks and what he does.</summary>
    public PersonMark Speaker { get; init; } = new("");

    /// <summary>What others do meanwhile.</summary>
    public IReadOnlyList<PersonMark> Others { get; init; } = [];

    /// <summary>Something changes for the speaker.</summary>
    public bool IsTurn { get; init; }

    /// <summary>The picture stays.</summary>
    public bool KeepsShot { get; init; }

    /// <summary>This picture and no other.</summary>
    public string Shot { get; init; } = "";

    /// <summary>The moment or condition of a line over the play.</summary>
    public string When { get; init; } = "";

    /// <summary>Seconds for an answer; 0 for as long as it takes.</summary>
    public float Seconds { get; init; }

    /// <summary>What an answer changes: a flag, or how much somebody likes you.</summary>
    public IReadOnlyList<TalkEffect> Effects { get; init; } = [];

    /// <summary>Whether it is the right answer to an exam's question.</summary>
    public bool IsRight { get; init; }

    /// <summary>The class that the line calls, and what it gives it.</summary>
    public string Call { get; init; } = "";

    public ContentValue? Values { get; init; }

    public int Line { get; init; }

    /// <summary>The same line, said by somebody who has none of his own.</summary>
    internal TalkRow As(string who) => new() { Who = who, Texts = Texts, When = When };

    /// <summary>The same line in other words.</summary>
    internal TalkRow With(SpokenText[] texts)
    {
        var row = (TalkRow)MemberwiseClone();
        row.Texts = texts;
        return row;
    }
}

public enum TalkRowKind
{
    /// <summary>Somebody says something.</summary>
    Say,

    /// <summary>Nobody speaks.</summary>
    See,

    /// <summary>Something to be read in the picture.</summary>
    Text,
    Ask,
    Answer,

    /// <summary>Calls a step or task by name.</summary>
    Do,

    /// <summary>The next line counts only where this holds.</summary>
    If,
}

/// <summary>What an answer changes.</summary>
/// <param name="Person">Who likes you better by <paramref name="Amount"/>; without him it is a flag.</param>
public readonly record struct TalkEffect(string Person, int Amount, string Flag);
