namespace Corvane.Engine.Animation;

/// <summary>A named moment of a clip, in seconds: a step, a blow, the point from which the next move may start.</summary>
public readonly record struct ClipMark(string Name, float Time);
