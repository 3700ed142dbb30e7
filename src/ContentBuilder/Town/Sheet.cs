using System.Numerics;

namespace Corvane.ContentBuilder.Town;

/// <summary>
/// Where things lie on the one picture that signs, goods, windows and every plain face share.
/// One picture for all of them keeps the number of draw calls small.
/// </summary>
public static class Sheet
{
    public const int Width = 4096, Height = 3584;
    public const int SignWidth = 512, SignHeight = 128, SignsInRow = 4, FirstSigns = 64, Signs = 160;
    public const int GoodsTop = 2048, GoodsWidth = 512, GoodsHeight = 128, GoodsInRow = 2, FirstGoods = 16, GoodsStrips = 36, PacketStrips = 11;
    private const int LastRows = 3072;

    public const int WindowsLeft = 1024, WindowsTop = 2048, WindowWidth = 128, WindowHeight = 192, Windows = 8;

    /// <summary>How long the goods of one strip are in the world.</summary>
    public const float GoodsMetres = 1.25f;

    /// <summary>A spot of neutral grey for everything without a picture, also in rooms and on vehicles: it lies after the last strip of goods.</summary>
    public static readonly Vector2 Plain = new(2016f / 4096f, 3040f / 3072f);

    public static readonly SheetCell Slats = new(1024, 2240, 256, 256);
    public static readonly SheetCell Posters = new(1280, 2240, 512, 128);
    public static readonly SheetCell Door = new(1792, 2240, 128, 256);
    public static readonly SheetCell Blocks = new(1920, 2240, 128, 128);
    public static readonly SheetCell School = new(1024, 2496, 1024, 256);
    public static readonly SheetCell Clock = new(1280, 2368, 128, 128);
    public static readonly SheetCell Plate = new(1408, 2368, 128, 64);
    public static readonly SheetCell Arrow = new(1536, 2368, 128, 128);
    public static readonly SheetCell Board = new(1664, 2368, 128, 128);
    public static readonly SheetCell Drain = new(1408, 2432, 128, 64);

    public static readonly SheetCell Shut = new(1024, 3008, 256, 64);

    /// <summary>Long lettering for landmarks.</summary>
    public static SheetCell Banner(int index) => new(1024, 2752 + index % 2 * 128, 1024, 128);

    /// <summary>The first ones lie beside the goods, the others fill the right half.</summary>
    public static SheetCell Sign(int index) => index < FirstSigns
        ? new(index % SignsInRow * SignWidth, index / SignsInRow * SignHeight, SignWidth, SignHeight)
        : new(Width / 2 + index % SignsInRow * SignWidth, (index - FirstSigns) / SignsInRow * SignHeight, SignWidth, SignHeight);

    /// <summary>What one trade sells. The first strips lie below the signs, the others fill the last rows.</summary>
    public static SheetCell Goods(int index) => index < FirstGoods
        ? new(index % GoodsInRow * GoodsWidth, GoodsTop + index / GoodsInRow * GoodsHeight, GoodsWidth, GoodsHeight)
        : new((index - FirstGoods + 4) % (Width / GoodsWidth) * GoodsWidth, LastRows + (index - FirstGoods) / (Width / GoodsWidth) * GoodsHeight, GoodsWidth, GoodsHeight);

    /// <summary>Mixed packets, as they stand on shelves everywhere.</summary>
    public static SheetCell Packets(int index) => Goods(GoodsStrips + index % PacketStrips);

    public static SheetCell Window(int index) => new(WindowsLeft + index % Windows * WindowWidth, WindowsTop, WindowWidth, WindowHeight);
}
