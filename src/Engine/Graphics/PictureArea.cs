namespace Corvane.Engine.Graphics;

/// <summary>A rectangle of a picture in pixels from its top left corner.</summary>
public readonly record struct PictureArea(int X, int Y, int Width, int Height);
