/*
 * Carries one hit from Arranger.Strokes, with its time in seconds.
 */
namespace Corvane.ContentBuilder.Sound.Music;

internal readonly record struct DrumStroke(double Time, string Drum, float Velocity);
