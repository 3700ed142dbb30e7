using Raylib_cs;

namespace Corvane.Desktop.Sheets;

/// <summary>Tells whether a later picture of the same view shows something new.</summary>
public static class PictureChange
{
    /// <summary>How much each colour of a small copy has changed at least, on average, and how large that copy is.</summary>
    private const double Changed = 18;
    private const int Across = 32, Down = 18;

    /// <param name="before">The file of the first picture.</param>
    /// <param name="after">The file of the later one.</param>
    public static unsafe bool IsSeen(string before, string after)
    {
        Color* first = Small(before), second = Small(after);
        double sum = 0;
        for (int i = 0; i < Across * Down; i++)
        {
            sum += Math.Abs(first[i].R - second[i].R) + Math.Abs(first[i].G - second[i].G) + Math.Abs(first[i].B - second[i].B);
        }

        Raylib.UnloadImageColors(first);
        Raylib.UnloadImageColors(second);
        return sum / (3 * Across * Down) >= Changed;

        static Color* Small(string file)
        {
            Image picture = Raylib.LoadImage(file);
            Raylib.ImageResize(ref picture, Across, Down);
            Color* colors = Raylib.LoadImageColors(picture);
            Raylib.UnloadImage(picture);
            return colors;
        }
    }
}
