namespace Corvane.Game.Talk.Files;

/// <summary>The words that marks may use.</summary>
/// <param name="People">By id.</param>
/// <param name="Gestures">The clips "gesture_NAME", and whether each goes on until the next.</param>
/// <param name="Things">What can be taken in a hand.</param>
internal sealed record TalkWords(IReadOnlyDictionary<string, TalkPerson> People, IReadOnlyDictionary<string, bool> Gestures, IReadOnlySet<string> Things)
{
    public static readonly IReadOnlySet<string> Faces =
        new HashSet<string> { "calm", "smile", "soft", "flat", "stern", "rage", "shout", "surprise", "sad", "worry", "cold", "proud", "chew", "shut" };

    public static readonly IReadOnlySet<string> Shots =
        new HashSet<string> { "wide", "close", "single", "over", "answers", "two", "both", "group", "thing", "alone", "behind", "duel", "low", "hero" };

    public bool IsOnce(string gesture) => Gestures.TryGetValue(gesture, out bool stays) && !stays;
}
