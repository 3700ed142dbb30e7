using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI.Display;

/// <summary>The corners of the picture belong to the clock, the map, his health and what the quest wants: no sign lies on them, and none keeps farther off than it has to.</summary>
public sealed class RoomForSigns : Component
{
    /// <summary>In interface units.</summary>
    private const float Gap = 10f;

    public List<Rectangle> panels = [];

    /// <summary>What lies at the lower rim.</summary>
    public List<Rectangle> feet = [];

    /// <summary>How far below the upper rim there is room for something so wide there, in interface units.</summary>
    /// <param name="x">From the picture's middle.</param>
    public float Below(float x, float half) => Past(panels, x, half, false);

    /// <summary>The same above the lower rim.</summary>
    public float Above(float x, float half) => Past(feet, x, half, true);

    private float Past(List<Rectangle> all, float x, float half, bool isAbove)
    {
        if (Transform is not Rectangle { Width: > 0f } window)
        {
            return 0f;
        }

        Area picture = window.ScreenArea;
        float scale = picture.Width / window.Width, left = picture.Center.X + (x - half - Gap) * scale, right = picture.Center.X + (x + half + Gap) * scale;
        float least = 0f;
        foreach (Rectangle panel in all)
        {
            if (panel.Object.IsActive && panel.ScreenArea is var area && area.Left < right && area.Right > left)
            {
                least = MathF.Max(least, (isAbove ? area.Top - picture.Bottom : picture.Top - area.Bottom) / scale + Gap);
            }
        }

        return least;
    }
}
