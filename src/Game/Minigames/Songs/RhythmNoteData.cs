namespace Corvane.Game.Minigames.Songs;

/// <summary>One stroke of a song.</summary>
/// <param name="time">When it crosses the line, in seconds of the song.</param>
/// <param name="lane">0 is the deepest drum.</param>
/// <param name="holdDuration">How long it is held; 0 for a mere stroke.</param>
public readonly record struct RhythmNoteData(float time, int lane, float holdDuration = 0f);
