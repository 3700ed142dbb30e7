using System.Numerics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>A picture that is drawn into and then read: colour, depth or both.</summary>
public sealed unsafe class Target : IDisposable
{
    private const int MinFilter = 0x2801, MagFilter = 0x2800, WrapX = 0x2802, WrapY = 0x2803, Linear = 0x2601, ClampToEdge = 0x812F;

    private const int Texture2D = 0x0DE1, AllColors = 0x1908, BlueFirst = 0x80E1, UnsignedByte = 0x1401;

    private static readonly delegate* unmanaged<int, int, int, int, int, int, int, int, void*, void> s_define =
        (delegate* unmanaged<int, int, int, int, int, int, int, int, void*, void>)SystemLibrary.Find(SystemLibrary.Graphics, "glTexImage2D");

    private readonly uint _frame;
    private bool _isBorrowed;

    private Target(int width, int height)
    {
        (Width, Height) = DrawnSize = (width, height);
        _frame = Rlgl.LoadFramebuffer();
    }

    /// <summary>The framebuffer that draws into it.</summary>
    public uint Frame => _frame;

    public int Width { get; }

    public int Height { get; }

    /// <summary>The pixels that are drawn into, from the lower left corner: all of them, unless somebody wants a coarser picture without other memory.</summary>
    public (int Width, int Height) DrawnSize { get; set; }

    /// <summary>How much of its sides that is.</summary>
    public Vector2 Drawn => new(DrawnSize.Width / (float)Width, DrawnSize.Height / (float)Height);

    public uint Color { get; private set; }

    public uint Depth { get; private set; }

    public static Target OfColor(int width, int height, bool withDepth) => Of(Rlgl.LoadTexture(null, width, height, PixelFormat.UncompressedR8G8B8A8, 1), width, height, withDepth);

    /// <summary>
    /// With colours in the order in which windows keep theirs. A driver without a graphics card copies those into the window at
    /// once, and enlarges one into another in a fifth of the time.
    /// </summary>
    public static Target LikeWindow(int width, int height)
    {
        if (s_define == null)
        {
            return OfColor(width, height, false);
        }

        uint texture = Rlgl.LoadTexture(null, 1, 1, PixelFormat.UncompressedR8G8B8A8, 1);
        Rlgl.EnableTexture(texture);
        s_define(Texture2D, 0, AllColors, width, height, 0, BlueFirst, UnsignedByte, null);
        Rlgl.DisableTexture();
        return Of(texture, width, height, false);
    }

    private static Target Of(uint texture, int width, int height, bool withDepth)
    {
        var target = new Target(width, height) { Color = texture };
        CardContents.Name(target.Color, "drawn picture");
        Rlgl.TextureParameters(target.Color, MinFilter, Linear);
        Rlgl.TextureParameters(target.Color, MagFilter, Linear);
        Rlgl.TextureParameters(target.Color, WrapX, ClampToEdge);
        Rlgl.TextureParameters(target.Color, WrapY, ClampToEdge);
        Rlgl.FramebufferAttach(target._frame, target.Color, FramebufferAttachType.ColorChannel0, FramebufferAttachTextureType.Texture2D, 0);
        if (withDepth)
        {
            target.AddDepth(Rlgl.LoadTextureDepth(width, height, false));
        }

        return target;
    }

    /// <summary>Draws into the colours of another one, whose depth can be read meanwhile.</summary>
    public static Target Over(Target other)
    {
        var target = new Target(other.Width, other.Height) { _isBorrowed = true, Color = other.Color };
        Rlgl.FramebufferAttach(target._frame, target.Color, FramebufferAttachType.ColorChannel0, FramebufferAttachTextureType.Texture2D, 0);
        return target;
    }

    /// <summary>For shadows.</summary>
    public static Target OfDepth(int width, int height)
    {
        var target = new Target(width, height);
        target.AddDepth(SmallDepth.Load(width, height));
        return target;
    }

    public void Use()
    {
        Rlgl.EnableFramebuffer(_frame);
        Rlgl.Viewport(0, 0, DrawnSize.Width, DrawnSize.Height);
    }

    /// <summary>Ends drawing into it, and leaves only its colours, which now belong to the caller.</summary>
    public uint TakeColor()
    {
        // Taking away the frame also deletes an attached depth texture.
        Rlgl.UnloadFramebuffer(_frame);
        uint color = Color;
        (Color, Depth) = (0, 0);
        return color;
    }

    public void Dispose()
    {
        if (TakeColor() is not 0 and var color && !_isBorrowed)
        {
            Rlgl.UnloadTexture(color);
        }
    }

    private void AddDepth(uint depth)
    {
        Depth = depth;
        CardContents.Name(depth, "depth");
        Rlgl.FramebufferAttach(_frame, Depth, FramebufferAttachType.Depth, FramebufferAttachTextureType.Texture2D, 0);
    }
}
