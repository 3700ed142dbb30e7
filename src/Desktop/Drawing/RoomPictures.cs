using System.Numerics;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// What one room shows of the sheet with the pictures of all rooms, moved together on a small sheet of its own. Its pieces
/// keep to a grid, so that their smaller sizes stay as they were.
/// </summary>
internal sealed class RoomPictures
{
    /// <summary>How wide and high the sheet of all rooms is.</summary>
    public const int SheetSize = 5120;

    private const int Grid = 32;

    private readonly List<Piece> _pieces = [];

    /// <summary>Finds what the meshes of a room show. Each of them still has to be led to the small sheet.</summary>
    public RoomPictures(IEnumerable<PreparedMesh> meshes)
    {
        foreach (PreparedMesh mesh in meshes)
        {
            foreach (MeshPart part in mesh.Parts.Where(IsPicture))
            {
                for (int i = part.FirstIndex; i < part.FirstIndex + part.IndexCount; i += 3)
                {
                    Need(AreaOf(mesh, i));
                }
            }
        }

        Arrange();
    }

    public int Width { get; private set; } = 2048;

    public int Height { get; private set; } = Grid;

    /// <summary>Leads a mesh's corners from the sheet of all rooms to this one.</summary>
    public void Lead(PreparedMesh mesh)
    {
        var isLed = new bool[mesh.Vertices.Length];
        foreach (MeshPart part in mesh.Parts.Where(IsPicture))
        {
            foreach (ushort corner in mesh.Indices.AsSpan(part.FirstIndex, part.IndexCount))
            {
                if (!isLed[corner])
                {
                    isLed[corner] = true;
                    ref Vector2 place = ref mesh.Vertices[corner].Place;
                    Vector2 pixel = place * SheetSize;
                    place = (pixel + _pieces.Find(piece => piece.Shown.Holds(pixel))!.Way) / new Vector2(Width, Height);
                }
            }
        }
    }

    /// <summary>Copies the pieces from the sheet of all rooms.</summary>
    public void Copy(PngRows sheet, Span<byte> to)
    {
        int parts = sheet.Channels, end = _pieces.Select(static piece => piece.Copied.Bottom).DefaultIfEmpty().Max();
        for (int y = 0; y < end; y++)
        {
            ReadOnlySpan<byte> row = sheet.Next();
            foreach (Piece piece in _pieces)
            {
                Area from = piece.Copied;
                if (y >= from.Top && y < from.Bottom)
                {
                    row.Slice(from.Left * parts, from.Width * parts).CopyTo(to[(((piece.Top + y - from.Top) * Width + piece.Left) * parts)..]);
                }
            }
        }
    }

    private static bool IsPicture(MeshPart part) => part.Material.EndsWith("/" + WorldTextures.Rooms, StringComparison.Ordinal);

    /// <summary>The pixels that a triangle shows, with those beside them that mix in at its edge.</summary>
    private static Area AreaOf(PreparedMesh mesh, int first)
    {
        Vector2 low = new(float.PositiveInfinity), high = new(float.NegativeInfinity);
        foreach (ushort corner in mesh.Indices.AsSpan(first, 3))
        {
            low = Vector2.Min(low, mesh.Vertices[corner].Place);
            high = Vector2.Max(high, mesh.Vertices[corner].Place);
        }

        (low, high) = (low * SheetSize - Vector2.One, high * SheetSize + Vector2.One);
        return new Area(Pixel(MathF.Floor(low.X)), Pixel(MathF.Floor(low.Y)), Pixel(MathF.Ceiling(high.X)), Pixel(MathF.Ceiling(high.Y)));

        static int Pixel(float at) => (int)Math.Clamp(at, 0f, SheetSize);
    }

    /// <summary>Adds an area, as one with all that it touches.</summary>
    private void Need(Area area)
    {
        for (int i = _pieces.FindIndex(piece => piece.Shown.Touches(area)); i >= 0; i = _pieces.FindIndex(piece => piece.Shown.Touches(area)))
        {
            area = area.With(_pieces[i].Shown);
            _pieces.RemoveAt(i);
        }

        _pieces.Add(new Piece(area));
    }

    /// <summary>Puts the pieces in rows, the highest first.</summary>
    private void Arrange()
    {
        int left = 0, top = 0, row = 0;
        Width = _pieces.Select(static piece => piece.Copied.Width).Append(Width).Max();
        foreach (Piece piece in _pieces.OrderByDescending(static piece => piece.Copied.Height))
        {
            if (left + piece.Copied.Width > Width)
            {
                (left, top, row) = (0, top + row, 0);
            }

            (piece.Left, piece.Top) = (left, top);
            left += piece.Copied.Width;
            row = Math.Max(row, piece.Copied.Height);
            Height = Math.Max(Height, top + row);
        }
    }

    private readonly record struct Area(int Left, int Top, int Right, int Bottom)
    {
        public int Width => Right - Left;

        public int Height => Bottom - Top;

        public bool Holds(Vector2 pixel) => pixel.X >= Left && pixel.X <= Right && pixel.Y >= Top && pixel.Y <= Bottom;

        public bool Touches(in Area other) => Left < other.Right && other.Left < Right && Top < other.Bottom && other.Top < Bottom;

        public Area With(in Area other) => new(Math.Min(Left, other.Left), Math.Min(Top, other.Top), Math.Max(Right, other.Right), Math.Max(Bottom, other.Bottom));
    }

    private sealed class Piece(Area shown)
    {
        public Area Shown => shown;

        public Area Copied { get; } = new(shown.Left / Grid * Grid, shown.Top / Grid * Grid, (shown.Right + Grid - 1) / Grid * Grid, (shown.Bottom + Grid - 1) / Grid * Grid);

        public int Left { get; set; }

        public int Top { get; set; }

        /// <summary>How far it has moved.</summary>
        public Vector2 Way => new(Left - Copied.Left, Top - Copied.Top);
    }
}
