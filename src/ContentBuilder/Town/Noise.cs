using System.Numerics;

namespace Corvane.ContentBuilder.Town;

/// <summary>Chance that depends on a place only, so that the town is the same every time it is built.</summary>
public static class Noise
{
    /// <summary>0 to 1 for every whole place.</summary>
    public static float At(int x, int y, int z = 0)
    {
        uint bits = (uint)x * 0x8DA6_B343u ^ (uint)y * 0xD816_3841u ^ (uint)z * 0xCB1A_B31Fu;
        bits = (bits ^ (bits >> 13)) * 0x5BD1_E995u;
        bits = (bits ^ (bits >> 15)) * 0x27D4_EB2Du;
        return ((bits ^ (bits >> 16)) & 0xFFFFFF) / 16777215f;
    }

    /// <summary>−1 to 1, changing softly from place to place.</summary>
    public static float Smooth(Vector3 at)
    {
        int x = (int)MathF.Floor(at.X), y = (int)MathF.Floor(at.Y), z = (int)MathF.Floor(at.Z);
        Vector3 t = at - new Vector3(x, y, z);
        t = t * t * (new Vector3(3f) - 2f * t);
        float low = Mix(Mix(At(x, y, z), At(x + 1, y, z), t.X), Mix(At(x, y + 1, z), At(x + 1, y + 1, z), t.X), t.Y);
        float high = Mix(Mix(At(x, y, z + 1), At(x + 1, y, z + 1), t.X), Mix(At(x, y + 1, z + 1), At(x + 1, y + 1, z + 1), t.X), t.Y);
        return Mix(low, high, t.Z) * 2f - 1f;
    }

    /// <summary>−1 to 1 over a period of whole cells, for textures that repeat.</summary>
    public static float Repeating(float x, float y, int period, int seed)
    {
        int left = (int)MathF.Floor(x), top = (int)MathF.Floor(y);
        float u = x - left, v = y - top;
        u = u * u * (3f - 2f * u);
        v = v * v * (3f - 2f * v);
        int x0 = Wrap(left, period), x1 = Wrap(left + 1, period), y0 = Wrap(top, period), y1 = Wrap(top + 1, period);
        return Mix(Mix(At(x0, y0, seed), At(x1, y0, seed), u), Mix(At(x0, y1, seed), At(x1, y1, seed), u), v) * 2f - 1f;
    }

    private static int Wrap(int value, int period) => (value % period + period) % period;

    private static float Mix(float a, float b, float t) => a + (b - a) * t;
}
