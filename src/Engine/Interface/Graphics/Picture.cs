using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>A picture that widgets show: a whole one, or a part of a page that holds many.</summary>
public class Picture
{
    private readonly Picture? _page;

    public Picture(string name, int width, int height)
    {
        Name = name;
        Width = width;
        Height = height;
    }

    /// <summary>A picture from its pixels: four bytes each, red first, from the upper left corner on.</summary>
    public Picture(string name, int width, int height, byte[] pixels) : this(name, width, height)
    {
        Pixels = pixels.Length == width * height * 4 ? pixels : throw new ArgumentException($"The picture '{name}' needs {width * height * 4} bytes.", nameof(pixels));
    }

    internal Picture(string name, Picture page, int left, int top, int width, int height) : this(name, width, height)
    {
        _page = page;
        Part = new Vector4((float)left / page.Width, (float)top / page.Height, (float)width / page.Width, (float)height / page.Height);
    }

    /// <summary>One white point, for shapes that only pictures can have.</summary>
    public static Picture Blank { get; } = new("blank", 1, 1, [255, 255, 255, 255]);

    public string Name { get; }

    public int Width { get; protected set; }

    public int Height { get; protected set; }

    /// <summary>The picture that holds this one; itself when it stands alone.</summary>
    public Picture Page => _page ?? this;

    /// <summary>Which part of its page it is: left, top, width and height in shares.</summary>
    public Vector4 Part { get; protected init; } = new(0f, 0f, 1f, 1f);

    public byte[]? Pixels { get; private set; }

    /// <summary>Whether its pixels stay squares when it is enlarged.</summary>
    public bool IsHard { get; init; }

    /// <summary>Grows when its pixels changed.</summary>
    public int Version { get; private set; }

    /// <summary>Tells that the pixels were changed in place.</summary>
    public void Touch() => Version++;

    public override string ToString() => Name;
}
