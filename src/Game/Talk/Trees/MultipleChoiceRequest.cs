namespace Corvane.Game.Talk.Trees;

/// <summary>Asks the screen for an answer.</summary>
/// <param name="Options">Each answer with the value that choosing it gives back.</param>
/// <param name="AvailableTime">Seconds; 0 or less for as long as it takes.</param>
/// <param name="Silence">The value for whoever lets the time run out; without one it is the last answer's.</param>
public sealed record MultipleChoiceRequest(
    DialogueTree Tree, DialogueActor Actor, IReadOnlyList<KeyValuePair<Statement, int>> Options, float AvailableTime, bool ShowLastStatement, Action<int> Select,
    int? Silence = null, Files.TalkRow? Line = null);
