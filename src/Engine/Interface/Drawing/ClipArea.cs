namespace Corvane.Engine.Interface;

/// <summary>A part of the canvas that alone is seen, with the radius of its corners.</summary>
public readonly record struct ClipArea(Area Area, float Corner);
