namespace Corvane.Game.UI.Map;

/// <summary>Turns a picture of ways into a map: the ways in one colour, or only their edges.</summary>
public static class MinimapRoadStyle
{
    /// <summary>Pixels are four bytes each, red first. One belongs to a way when its brightest channel reaches the threshold.</summary>
    public static byte[] Build(ReadOnlySpan<byte> pixels, int width, int height, int threshold, RoadStyleMode mode, int thickness, Engine.Color road, Engine.Color background)
    {
        var isRoad = new bool[width * height];
        byte least = (byte)threshold;
        for (int i = 0; i < isRoad.Length; i++)
        {
            isRoad[i] = Math.Max(pixels[i * 4], Math.Max(pixels[i * 4 + 1], pixels[i * 4 + 2])) >= least;
        }

        var styled = new byte[width * height * 4];
        for (int i = 0; i < isRoad.Length; i++)
        {
            bool isDrawn = isRoad[i] && (mode == RoadStyleMode.FilledRoads || IsEdge(isRoad, width, height, i % width, i / width, Math.Max(1, thickness)));
            Engine.Color color = isDrawn ? road : background;
            styled[i * 4] = (byte)(color.R * 255f);
            styled[i * 4 + 1] = (byte)(color.G * 255f);
            styled[i * 4 + 2] = (byte)(color.B * 255f);
            styled[i * 4 + 3] = 255;
        }

        return styled;
    }

    private static bool IsEdge(bool[] isRoad, int width, int height, int x, int y, int reach)
    {
        for (int row = y - reach; row <= y + reach; row++)
        {
            for (int column = x - reach; column <= x + reach; column++)
            {
                if (row < 0 || row >= height || column < 0 || column >= width || !isRoad[row * width + column])
                {
                    return true;
                }
            }
        }

        return false;
    }
}
