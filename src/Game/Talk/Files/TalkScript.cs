namespace Corvane.Game.Talk.Files;

/// <summary>One block of a talk file: a scene, lines over the play, or how a fight or a boss begins.</summary>
public sealed class TalkScript
{
    public string Id { get; init; } = "";

    public TalkKind Kind { get; init; }

    /// <summary>The quest it belongs to, or the friend; "-" for neither.</summary>
    public string Quest { get; init; } = "";

    /// <summary>Where it is, for people.</summary>
    public string Place { get; init; } = "";

    /// <summary>morning, noon, afternoon, evening, night or any.</summary>
    public string Time { get; init; } = "";

    /// <summary>What its widest picture has to show.</summary>
    public string Wide { get; internal set; } = "";

    /// <summary>Who is found there, from left to right; nobody is a gap.</summary>
    public List<PersonMark?> People { get; } = [];

    public List<TalkRow> Rows { get; } = [];

    /// <summary>What must hold before it may be heard.</summary>
    public List<TalkCondition> Conditions { get; } = [];

    public string File { get; init; } = "";

    public int Line { get; init; }
}

public enum TalkKind
{
    Scene, Calls, Fight, Boss,
}
