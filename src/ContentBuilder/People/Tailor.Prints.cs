using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

// Batik, checks and dots.
internal sealed partial class Tailor
{
    /// <summary>The height of the seam on the shoulders, from front to back.</summary>
    private const float ShoulderSeam = -8f;

    private static void PaintPrintOnTrunk(Garment garment, Vector3 p, ref Brush brush)
    {
        (float around, float up) = OnPanel(p);
        PaintPrint(garment, around, up, ref brush);
    }

    /// <summary>
    /// A place on the trunk as on the cloth before it was sewn, in millimetres around and up. Front and back are two panels, which meet
    /// on the shoulders: there prints run on over the slope as they do over the chest.
    /// </summary>
    private static (float Around, float Up) OnPanel(Vector3 p)
    {
        const float Round = 165f, Flat = 1.35f, Chest = 92f, Back = -112f;
        float turn = MathF.Atan2(p.X, p.Z) * Round, panel = Solid.Smooth(1170f, 1300f, p.Y), slope = Solid.Smooth(1290f, 1400f, p.Y);
        float flat = p.Z > ShoulderSeam ? p.X * Flat : MathF.Sign(p.X) * (MathF.PI * Round - MathF.Abs(p.X) * Flat);
        float deep = p.Z > ShoulderSeam ? Chest - p.Z : p.Z - Back;
        return (turn + (flat - turn) * panel, p.Y + 0.8f * slope * MathF.Max(0f, deep));
    }

    /// <summary>Woven and printed cloth, in millimetres around and along.</summary>
    private static void PaintPrint(Garment garment, float u, float v, ref Brush brush, float scale = 1f)
    {
        string? name = garment.Get("print");
        if (name == null)
        {
            return;
        }

        Color ink = garment.Colors.Count > 2 && name == "plaid" ? garment.Colors[2] : garment.Trim;
        (u, v) = (u / scale, v / scale);
        switch (name)
        {
            case "kawung":
                // Four ovals around a point, tile by tile.
                float ku = MathF.IEEERemainder(u, 42f), kv = MathF.IEEERemainder(v, 42f);
                (float a, float b) = ((MathF.Abs(ku) + MathF.Abs(kv)) * 0.7071f, (MathF.Abs(ku) - MathF.Abs(kv)) * 0.7071f);
                float leaf = (MathF.Sqrt((a - 14.5f) * (a - 14.5f) / 1.9f + b * b * 1.5f) - 7.4f) * scale;
                brush.Fill(leaf, ink);
                brush.Fill(leaf + 5.6f * scale, garment.Cloth, 0.9f);
                brush.Fill((MathF.Sqrt(ku * ku + kv * kv) - 2.6f) * scale, ink);
                break;
            case "parang":
                // Large enough to be blades, and no flicker, from the other side of the yard.
                (u, v, scale) = (u / 1.3f, v / 1.3f, scale * 1.3f);
                // Slanting rows of blades.
                float row = MathF.IEEERemainder(u * 0.7071f + v * 0.7071f, 34f);
                float along = MathF.IEEERemainder((u - v) * 0.7071f, 26f);
                float blade = MathF.Abs(row + 5f * MathF.Sin(along * 0.2417f)) - 7f + MathF.Abs(along) * 0.18f;
                brush.Fill(blade * scale, ink);
                brush.Fill((MathF.Abs(MathF.Abs(row) - 15.5f) - 1.4f) * scale, ink);
                break;
            case "mega":
                // Clouds of three arches, row by row shifted.
                float level = MathF.Floor(v / 40f);
                float mu = MathF.IEEERemainder(u + (((int)level & 1) == 0 ? 0f : 33f), 66f), mv = v - level * 40f - 8f;
                float radius = MathF.Sqrt(mu * mu * 0.72f + mv * mv);
                for (int i = 0; i < 3; i++)
                {
                    brush.Fill((MathF.Max(MathF.Abs(radius - 9f - i * 8.5f) - 2.1f, -mv)) * scale, ink, 0.95f - 0.15f * i);
                }

                break;
            case "songket":
                float su = MathF.IEEERemainder(u, 30f), sv = MathF.IEEERemainder(v, 30f);
                float diamond = MathF.Abs(su) + MathF.Abs(sv);
                brush.Fill((MathF.Abs(diamond - 11f) - 1.8f) * scale, ink);
                brush.Fill((diamond - 4f) * scale, ink);
                break;
            case "flower":
                float shift = ((int)MathF.Floor(v / 52f) & 1) == 0 ? 0f : 28f;
                float fu = MathF.IEEERemainder(u + shift, 56f), fv = MathF.IEEERemainder(v - 26f, 52f);
                float petal = MathF.Sqrt(fu * fu + fv * fv) - 9f - 3.8f * MathF.Cos(5f * MathF.Atan2(fu, fv));
                brush.Fill(petal * scale, ink);
                brush.Fill((MathF.Sqrt(fu * fu + fv * fv) - 3.6f) * scale, garment.Cloth * 0.8f);
                break;
            case "dots":
                float odd = ((int)MathF.Floor(v / 22f) & 1) == 0 ? 0f : 13f;
                brush.Fill((new Vector2(MathF.IEEERemainder(u + odd, 26f), MathF.IEEERemainder(v - 11f, 22f)).Length() - 3.6f) * scale, ink);
                break;
            case "plaid":
                float pu = MathF.IEEERemainder(u, 54f), pv = MathF.IEEERemainder(v, 54f);
                Color dark = garment.Trim;
                brush.Fill((MathF.Abs(pu) - 10f) * scale, dark, 0.55f);
                brush.Fill((MathF.Abs(pv) - 10f) * scale, dark, 0.55f);
                brush.Fill((MathF.Abs(MathF.Abs(pu) - 22f) - 1.4f) * scale, ink, 0.7f);
                brush.Fill((MathF.Abs(MathF.Abs(pv) - 22f) - 1.4f) * scale, ink, 0.7f);
                break;
            case "stripes":
                brush.Fill((MathF.Abs(MathF.IEEERemainder(v, 40f)) - 9f) * scale, ink);
                break;
            default:
                throw new FormatException($"'{garment.Name}': there is no print '{name}'.");
        }
    }
}
