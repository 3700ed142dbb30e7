using System.Numerics;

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

    /// <summary>Pictures whose place was chosen by hand, by name.</summary>
    public Dictionary<string, TalkView> Views { get; } = [];

    /// <summary>What is built for this talk alone, and nothing where it plays in the world.</summary>
    public TalkSet? Set { get; internal set; }

    /// <summary>What is there only for this talk, wherever it is had.</summary>
    public string Brought { get; internal set; } = "";

    /// <summary>What stands somewhere else meanwhile, for a view that goes there.</summary>
    public TalkSet? Afar { get; internal set; }

    /// <summary>Who is found there, from left to right; nobody is a gap.</summary>
    public List<PersonMark?> People { get; } = [];

    public List<TalkRow> Rows { get; } = [];

    /// <summary>What must hold before it may be heard.</summary>
    public List<TalkCondition> Conditions { get; } = [];

    public string File { get; init; } = "";

    public int Line { get; init; }
}

/// <summary>A picture from a chosen place. Heights are measured from the feet of those who talk.</summary>
/// <param name="From">Where the camera stands.</param>
/// <param name="On">What is in the middle.</param>
/// <param name="Lens">Degrees from top to bottom.</param>
/// <param name="To">Where it glides while the picture is shown.</param>
/// <param name="Seconds">How long it is shown if nobody speaks.</param>
/// <param name="Without">Who has gone by then, with commas between, and stays away for the rest of the talk.</param>
public sealed record TalkView(Vector3 From, Vector3 On, float Lens, Vector3 To, float Seconds, string Without = "");

/// <param name="Template">It has a <see cref="Staging.StageSet"/>, unless it stands afar.</param>
/// <param name="At">Its height is measured from the player's feet.</param>
/// <param name="Yaw">The way to the cameras.</param>
public sealed record TalkSet(string Template, Vector3 At, float Yaw);

public enum TalkKind
{
    Scene, Calls, Fight, Boss,
}
