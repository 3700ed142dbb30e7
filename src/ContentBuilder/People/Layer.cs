namespace Corvane.ContentBuilder.People;

/// <summary>Which triangles belong together: what swings must not grow onto what walks.</summary>
internal enum Layer
{
    Body, Head, Skirt,
}
