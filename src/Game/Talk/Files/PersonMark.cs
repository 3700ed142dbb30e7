namespace Corvane.Game.Talk.Files;

/// <summary>What somebody shows: joko~:worry^fold@box&gt;arga.</summary>
/// <param name="Gesture">The clip without "gesture_"; of those that stay and those that pass, the clip knows which it is.</param>
/// <param name="Thing">What he takes in his hand; "-" puts it away.</param>
/// <param name="Look">Whom or what he looks at.</param>
public sealed record PersonMark(string Person, bool Sits = false, string Face = "", string Gesture = "", string Thing = "", string Look = "");
