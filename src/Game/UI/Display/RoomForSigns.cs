using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI.Display;

/// <summary>The corners of the picture belong to the clock, the map, his health and what the quest wants: no sign lies on them, and none keeps farther off than it has to.</summary>
public sealed class RoomForSigns : Component
{
    /// <summary>In interface units.</summary>
    private const float Gap = 10f;

    public List<Rectangle> panels = [];

    /// <summary>How far below the upper rim there is room for something so wide there, in interface units.</summary>
    /// <param name="x">From the picture's middle.</param>
    public float Below(float x, float half)
    {
        if (Transform is not Rectangle { Width: > 0f } window)
        {
            return 0f;
        }

        Area all = window.ScreenArea;
        float scale = all.Width / window.Width, left = all.Center.X + (x - half - Gap) * scale, right = all.Center.X + (x + half + Gap) * scale;
        float least = 0f;
        foreach (Rectangle panel in panels)
        {
            if (panel.Object.IsActive && panel.ScreenArea is var area && area.Left < right && area.Right > left)
            {
                least = MathF.Max(least, (all.Top - area.Bottom) / scale + Gap);
            }
        }

        return least;
    }
}
