using System.Numerics;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>Pictures that lie on one sheet and are asked for by name.</summary>
public interface IPictures
{
    string Material { get; }

    /// <summary>The texture coordinate of a place in a picture: (0, 0) is its upper left corner.</summary>
    Vector2 At(string name, float u, float v);
}
