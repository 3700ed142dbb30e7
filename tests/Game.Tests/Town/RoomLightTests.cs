/*
 * Traces the light of a tiny room built from a text plan and looks at the pictures that result.
 * Build writes the plan to a temporary file, reads it back as a room and furnishes it; the tests
 * then pass meshes, windows and lamps to LightSheet and LightTracer. One test expects light on the
 * faces of the shell in each period, the other expects a refusal.
 */
using System.Numerics;
using Corvane.ContentBuilder.Rooms;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Tests.Town;

public sealed class RoomLightTests
{
    /// <summary>
    /// Ends with a line break so that windows and lamps can be appended as lines of their own.
    /// </summary>
    private const string Cell = "room Cell \"Cell\" 2.4x2.4x2.6 wall=F6EAD6 foot=8FBDB4\n";

    [Fact]
    public void Light_comes_through_the_window_and_reaches_every_corner()
    {
        RoomBuilder built = Build(Cell + "window E:1.2 w=1.2 h=1.2\nwindow W:1.2 w=1.2 h=1.2\nlamp 1.2,1.2,2 on=4\n", out Room room);
        var sheet = new LightSheet(built.Meshes, room.Corner, room.Size);
        RoomLight light = new LightTracer(sheet, room.Corner, room.Size, built.Windows, built.Lamps, false).Trace();

        for (int period = 0; period < RoomLight.Periods; period++)
        {
            byte[] picture = light.Pictures[period];
            foreach (LightSheet.Patch patch in sheet.Patches.Where(patch => patch.IsShell))
            {
                for (int part = 1; part < 4; part++)
                {
                    // Probes the middle row at a quarter, half and three quarters of the width. A
                    // patch with Left 10 and Width 8 is read at columns 12, 14 and 16. A texel
                    // takes four bytes, hence the factor below.
                    int texel = (patch.Top + patch.Height / 2) * light.Width + patch.Left + patch.Width * part / 4;
                    Assert.True(picture[texel * 4 + 1] > 10, $"A face looking to {patch.NormalA} is black in period {period}.");
                }
            }

            Assert.Contains(Enumerable.Range(0, light.Width * light.Height), texel => picture[texel * 4 + 3] > 250);
        }
    }

    [Theory]
    [InlineData(false, "No light")]
    [InlineData(true, "no direction")]
    public void A_room_that_would_be_black_is_refused(bool hasWindow, string complaint)
    {
        RoomBuilder built = Build(Cell + (hasWindow ? "window E:1.2 w=1.2 h=1.2\n" : ""), out Room room);
        (int Wall, MeshData Mesh)[] meshes = [.. built.Meshes];
        if (hasWindow)
        {
            // With a window there is light, so the refusal has to come from this normal without a
            // direction.
            meshes[0].Mesh.Normals[0] = Vector3.Zero;
        }

        // Sheet and tracer are made inside the lambda, so a refusal by any of the steps counts.
        InvalidDataException problem = Assert.Throws<InvalidDataException>(() => new LightTracer(new LightSheet(meshes, room.Corner, room.Size), room.Corner, room.Size, built.Windows, built.Lamps, false).Trace());
        Assert.Contains(complaint, problem.Message, StringComparison.Ordinal);
    }

    /// <summary>
    /// The plan must hold exactly one room, or Single throws. The builder is returned already
    /// built, so its meshes, windows and lamps can be read at once.
    /// </summary>
    private static RoomBuilder Build(string plan, out Room room)
    {
        string file = Path.GetTempFileName();
        try
        {
            File.WriteAllText(file, plan);
            room = Room.Read(file).Single();
            string folder = Path.Combine(MargaHarapanTests.Laid.Repository, "content", "rooms");
            RoomPictures pictures = RoomPictures.Read(Path.Combine(folder, "pictures.txt"));
            var builder = new RoomBuilder(room, new RoomThings(Path.Combine(folder, "things.txt"), pictures), pictures);
            builder.Build();
            return builder;
        }
        finally
        {
            File.Delete(file);
        }
    }
}
