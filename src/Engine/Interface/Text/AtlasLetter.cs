namespace Corvane.Engine.Interface;

/// <summary>
/// A shape on the distance page: its place there in texels, where its origin lies from the upper left corner of that place,
/// and how many texels measure its size.
/// </summary>
public readonly record struct AtlasLetter(short Left, short Top, short Width, short Height, float OriginX, float OriginY, float Scale);
