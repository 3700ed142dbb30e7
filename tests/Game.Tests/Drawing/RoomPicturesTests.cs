/*
 * Gives a room its own small sheet, cut from a large one, and compares the pixels of each face in
 * both. The constructor is given the meshes, Lead points a mesh's texture places at the new sheet,
 * and Copy fills that sheet from the rows of the PNG. A part with another material goes along to
 * show that it is left alone.
 */
using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Tests.Drawing;

public sealed class RoomPicturesTests
{
    private const int Side = RoomPictures.SheetSize;

    /// <summary>Left, top, width and height of what faces show: the same picture whole and in part, two that touch a common square of the grid, the corners of the sheet.</summary>
    private static readonly (int X, int Y, int Width, int Height)[] s_shown =
        [(100, 200, 300, 150), (150, 220, 50, 40), (404, 200, 90, 90), (2000, 1000, 1500, 700), (1, 1, 20, 20), (Side - 21, Side - 31, 20, 30)];

    [Fact]
    public void A_room_shows_the_same_pixels_from_its_own_smaller_sheet()
    {
        var mesh = new PreparedMesh(new MeshData
        {
            Positions = new Vector3[s_shown.Length * 4 + 3],
            Normals = new Vector3[s_shown.Length * 4 + 3],
            TexCoords = [.. s_shown.SelectMany(p => new Vector2[] { new(p.X, p.Y), new(p.X + p.Width, p.Y), new(p.X + p.Width, p.Y + p.Height), new(p.X, p.Y + p.Height) }).Select(p => p / Side), new(7f, 3f), new(8f, 3f), new(8f, 4f)],
            Indices = [.. Enumerable.Range(0, s_shown.Length).SelectMany(i => new[] { 0, 1, 2, 0, 2, 3 }.Select(corner => (ushort)(i * 4 + corner))), .. Enumerable.Range(s_shown.Length * 4, 3).Select(i => (ushort)i)],
            Parts = [new MeshPart("surface/rooms", 0, s_shown.Length * 6), new MeshPart("surface/planks", s_shown.Length * 6, 3)],
        });
        byte[] sheet = new byte[Side * Side];
        // Random bytes make a face that is copied to a wrong place differ from its source.
        new Random(1).NextBytes(sheet);
        var file = new MemoryStream();
        PngWriter.Write(file, Side, Side, 1, sheet);
        // Writing has left the stream at its end, and the rows are read from its start.
        file.Position = 0;

        var room = new RoomPictures([mesh]);
        room.Lead(mesh);
        byte[] own = new byte[room.Width * room.Height];
        using var rows = new PngRows(file);
        room.Copy(rows, own);

        Assert.True(own.Length < sheet.Length / 4, $"{room.Width} × {room.Height}");
        for (int i = 0; i < s_shown.Length; i++)
        {
            (int x, int y, int width, int height) = s_shown[i];
            Vector2 size = new(room.Width, room.Height), from = mesh.Vertices[i * 4].Place * size;
            // Faces may move but not change their size in pixels.
            Assert.Equal(new Vector2(width, height), Vector2.Round(mesh.Vertices[i * 4 + 2].Place * size - from));
            // One pixel more on each side is compared, since smoothing between pixels reads the
            // neighbours too. That is why the faces in the corners keep one pixel away from the
            // edge of the sheet.
            for (int row = -1; row <= height; row++)
            {
                Assert.True(sheet.AsSpan((y + row) * Side + x - 1, width + 2).SequenceEqual(own.AsSpan(((int)MathF.Round(from.Y) + row) * room.Width + (int)MathF.Round(from.X) - 1, width + 2)), $"Face {i}, row {row}");
            }
        }

        // The first corner of the planks keeps its place, which lies outside 0 to 1.
        Assert.Equal(new Vector2(7f, 3f), mesh.Vertices[^3].Place);
    }
}
