namespace Corvane.Game.Save.Settings;

/// <summary>Settings of the picture that go well together, for a computer of some strength.</summary>
/// <param name="Cost">How long a picture takes, beside one that draws exactly the window's pixels with everything on. "--speed" measures it.</param>
public readonly record struct PictureLevel(int Graphic, float RenderScale, double Cost)
{
    /// <summary>A street corner full of people may take so many milliseconds: then sixty pictures a second are shown.</summary>
    public const double Longest = 16.6;

    /// <summary>The best first. Fewer pixels are seen least, and save most; glow and colours save little, and the town lives by them.</summary>
    public static readonly IReadOnlyList<PictureLevel> All =
    [
        new(2, 1f, 4.0),
        new(2, 0.85f, 2.25),
        new(2, 0.7f, 1.0),
        new(2, 0.5f, 0.87),
        new(1, 0.5f, 0.75),
        new(0, 0.5f, 0.64),
    ];

    /// <summary>The best with which a busy corner comes in time, or else the quickest.</summary>
    /// <param name="milliseconds">What it takes with the window's pixels and everything on.</param>
    public static int For(double milliseconds)
    {
        for (int i = 0; i < All.Count; i++)
        {
            if (milliseconds * All[i].Cost < Longest)
            {
                return i;
            }
        }

        return All.Count - 1;
    }
}
