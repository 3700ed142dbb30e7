/*
 * Draws a grid with one row per hour and one column per direction, from a fixed spot in the world.
 * Each cell pairs a camera with the light that HourOfDay gives for its row, and the grid is saved
 * as one picture.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>The sky and a street at twelve hours of the day, in four directions.</summary>
internal sealed class SkiesSheet : Sheet
{
    /// <summary>
    /// Hours as fractions, so 4.5 is half past four. The number of entries sets the rows of the
    /// sheet.
    /// </summary>
    private static readonly float[] s_hours = [0.5f, 4.5f, 6.5f, 8.5f, 10.5f, 12.5f, 14.5f, 16.5f, 17.5f, 18.5f, 20f, 22f];

    /// <summary>Where the square is widest.</summary>
    private static readonly Vector3 s_eye = new(62f, 3.65f, 36f);

    public override string Name => "skies";

    public override void Draw(string folder)
    {
        const int Width = 480, Height = 270;
        using var sheet = new WorldSheet(Width, Height, 4, s_hours.Length);
        for (int row = 0; row < s_hours.Length; row++)
        {
            for (int side = 0; side < 4; side++)
            {
                // The four sides lie 90 degrees apart, with the same pitch of -12.
                var camera = new CameraView(s_eye, Maths.Turn(side * 90f, -12f), 62f);
                // Only the first column carries the time, such as "4:30", because it holds for the
                // whole row.
                string name = side == 0 ? TimeSpan.FromHours(s_hours[row]).ToString(@"h\:mm", CultureInfo.InvariantCulture) : "";
                sheet.Draw(side, row, camera, HourOfDay.LightAt(s_hours[row]), name);
            }
        }

        sheet.Save(Path.Combine(folder, "skies.png"));
    }
}
