/*
 * Paints pictures of the town from a finished layout. Paint colours the ground pixel by pixel
 * through Ground and Hill, lays shadows, roofs and trees over it, and then writes the street names
 * on two copies of the result. PaintRoads makes a separate picture of a quarter of the width,
 * without names. Both turn rows of pixels into metres with north at the top, and Pixel does the
 * opposite sum for shapes and names, so a change to one must be made to the other.
 */
using System.Numerics;
using Corvane.ContentBuilder.Drawing;
using Corvane.ContentBuilder.Fonts;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;
using Corvane.Engine.Text;

namespace Corvane.ContentBuilder.Town.Painting;

/// <summary>Draws the map of the town from the same shapes that the streets are built of.</summary>
public sealed class MapPainter(TownLayout layout)
{
    /// <summary>Pixels a metre. The picture covers <see cref="Land.Size"/> metres from the land's south-western corner.</summary>
    public const int Scale = 4;

    private const int Size = Land.Size * Scale;
    private static readonly Color Grass = Color.Parse("B9D48E"), Street = Color.Parse("FFF9EC"), Rim = Color.Parse("B49A72"), Square = Color.Parse("F0E2C4"), Yard = Color.Parse("DCC9A4"), Green = Color.Parse("A9CF78"), Beach = Color.Parse("F3DFAE"), WaterColor = Color.Parse("6FB2BE"), Shore = Color.Parse("A4D4D6"), Shadow = Color.Parse("5A6A4A");

    /// <summary>Letters on the small map, which turns round the player, and on the large one, that is read.</summary>
    private const float SmallLetters = 17f, LargeLetters = 30f;

    /// <returns>The same picture with small street names and with large ones.</returns>
    public (Canvas Small, Canvas Large) Paint()
    {
        var canvas = new Canvas(Size, Size);
        canvas.Paint(0, 0, Size, Size, (u, v) => Ground(new Vector2(Land.Left + u * Land.Size, Land.Bottom + (1f - v) * Land.Size)).Rgb);
        foreach (PlacedHouse placed in layout.Houses)
        {
            House house = placed.House;
            // A house is placed by a corner of its footprint, a building further down by its
            // middle. Both list the edge at the lower z first and then go round, an order Block
            // needs to find the ridge.
            Vector2[] corners = [.. new Vector3[] { new(0f, 0f, 0f), new(house.Width, 0f, 0f), new(house.Width, 0f, house.Depth), new(0f, 0f, house.Depth) }.Select(p => Pixel(placed.Pose.Point(p)))];
            Block(canvas, corners, house.Height, house.Style == "office" ? Color.Parse("B9C6CC") : house.Style == "neon" ? Color.Parse("9A8FC0") : house.Roof, true);
        }

        foreach (PlacedBuilding building in layout.Buildings.Where(b => b.Shape is not ("banyan" or "flagpole" or "kite" or "pen")))
        {
            Vector2 half = building.Size / 2f;
            Vector2[] corners = [.. new Vector3[] { new(-half.X, 0f, -half.Y), new(half.X, 0f, -half.Y), new(half.X, 0f, half.Y), new(-half.X, 0f, half.Y) }.Select(p => Pixel(building.Pose.Point(p)))];
            Color roof = building.Shape switch { "hospital" or "officetower" or "mosque" => Color.Parse("F1EFE6"), "cinema" or "arcade" => Color.Parse("7A55A8"), "ship" => Color.Parse("2F4F7F"), "openhall" => Color.Parse("7FC4C4"), "carpark" or "silo" => Color.Parse("A9A39A"), _ => Color.Parse("B5503A") };
            // Block uses the height for the shadow alone, and the limit of 14 metres keeps that
            // within about 13 pixels to the right and down.
            Block(canvas, corners, MathF.Min(14f, building.Height), roof, building.Shape is not ("chimney" or "lighthouse" or "mast" or "minaret" or "watertank"));
        }

        foreach (PlacedThing tree in layout.Things.Where(t => t.Kind is "tree" or "forest" or "palm" or "pine"))
        {
            Vector2 at = Pixel(tree.Pose.Origin);
            float radius = (tree.Kind is "palm" or "pine" ? 1.3f : 2.1f) * tree.Size * Scale;
            canvas.Disc(at.X + 3f, at.Y + 4f, radius, Shadow.WithAlpha(0.3f));
            canvas.Disc(at.X, at.Y, radius, Color.Parse("6FA04E"));
            canvas.Disc(at.X - radius * 0.25f, at.Y - radius * 0.25f, radius * 0.6f, Color.Parse("8CBB62"));
        }

        // Copied before any name is written, or the large map would carry the small letters too.
        Canvas large = canvas.Copy();
        Names(canvas, SmallLetters);
        Names(large, LargeLetters);
        return (canvas, large);
    }

    /// <summary>White where one can walk or ride, for the small map.</summary>
    public Canvas PaintRoads()
    {
        var canvas = new Canvas(Size / 4, Size / 4);
        canvas.Paint(0, 0, canvas.Width, canvas.Height, (u, v) =>
        {
            Vector2 at = new(Land.Left + u * Land.Size, Land.Bottom + (1f - v) * Land.Size);

            // Alleys are drawn a little wider than they are, or their outline would swallow them.
            float open = layout.Land.Open.Sample(at) - 0.4f;
            // The limits of SmoothStep are reversed: a sample of Open up to -0.1 gives white, 0.4
            // gives middle grey and 0.9 or more gives black.
            return new Vector3(layout.Occupied[at] == Occupied.Building ? 0f : Maths.SmoothStep(0.5f, -0.5f, open));
        });
        return canvas;
    }

    private Color Ground(Vector2 at)
    {
        Land land = layout.Land;
        GroundLayer layer = land.Mesher.At(at);
        // Ends as the lowest sample of the pavement and the four kinds of paved layer, so it is
        // above zero only outside them all. Each of those layers must have an Edge.
        float streets = MathF.Min(land.Pavement.Sample(at), 50f);
        foreach (GroundLayer other in land.Layers.Where(l => l.Name is "alley" or "quay" or "steps" or "pier"))
        {
            streets = MathF.Min(streets, other.Edge!.Sample(at));
        }

        Color color = layer.Name switch
        {
            "water" => Color.Lerp(Shore, WaterColor, Maths.SmoothStep(0f, 2.5f, -land.Surface.Sample(at))),
            "square" => Square,
            "yard" => Yard,
            "green" => Green,
            "beach" => Beach,
            "pier" => Color.Parse("E0BC8C"),
            "steps" => Color.Parse("E6D4B0"),
            "garden" => Hill(at),
            _ => Street,
        };
        // Outside the paving the ground starts in the rim's colour and reaches its own at 0.9,
        // which outlines the streets. Water keeps its colour right up to a quay or pier.
        return streets > 0f && layer.Name != "water" ? Color.Lerp(Rim, color, Maths.SmoothStep(0.35f, 0.9f, streets)) : color;
    }

    /// <summary>Land lit from the north-west, with a line every five metres of height.</summary>
    private Color Hill(Vector2 at)
    {
        Field heights = layout.Land.Heights;
        float high = heights.Sample(at), slope = heights.Sample(at.X + 2f, at.Y - 2f) - heights.Sample(at.X - 2f, at.Y + 2f);
        float steep = MathF.Abs(heights.Sample(at.X + 1f, at.Y) - high) + MathF.Abs(heights.Sample(at.X, at.Y + 1f) - high);
        // Metres of height to the nearest multiple of five, divided by the steepness, give roughly
        // the metres to the line on the ground, so lines keep a similar width on steep and gentle
        // hills. At height 10.1 and steepness 0.5 this is 0.2, which is on the line. The lower
        // limit of 0.04 prevents division by zero on flat land.
        float line = MathF.Abs(high / 5f - MathF.Round(high / 5f)) * 5f / MathF.Max(steep, 0.04f);
        Color color = Grass * (1f - Math.Clamp(slope * 0.12f, -0.12f, 0.14f));
        return high > 3f && line < 0.35f ? color * 0.93f : color;
    }

    private static void Block(Canvas canvas, Vector2[] corners, float height, Color roof, bool ridge)
    {
        // A height of 3 metres moves the shadow 2.8 pixels right and 2.8 down.
        Vector2 shadow = new Vector2(0.7f, 0.7f) * (height / 3f * Scale);
        canvas.Fill([[.. corners.Select(c => c + shadow)], corners], Shadow.WithAlpha(0.32f));
        canvas.Fill([corners], roof * 1.02f);
        if (ridge)
        {
            // One half of the roof lies in the light, whichever way the ridge runs.
            Vector2 a = (corners[0] + corners[3]) / 2f, b = (corners[1] + corners[2]) / 2f;
            // The ridge joins the middles of the two side edges. The half with the larger sum of x
            // and y lies nearer the bottom right of the picture, and is darkened.
            bool front = corners[0].Y + corners[1].Y + corners[0].X + corners[1].X > corners[2].Y + corners[3].Y + corners[2].X + corners[3].X;
            canvas.Fill([front ? [corners[0], corners[1], b, a] : [a, b, corners[2], corners[3]]], roof * 0.84f);
        }
    }

    private void Names(Canvas canvas, float letters)
    {
        TrueTypeFont font = InterFont.Load("SemiBold");
        var written = new List<Vector2>();
        foreach (Street street in layout.Plan.Streets.Values.Where(s => s.Kind.Drive))
        {
            float width = font.Measure(street.Title) * letters / Scale, length = street.Line.Length;
            // The first name stands 70 metres along, or halfway on a short street, and others
            // follow every 165 metres while their second half still fits. A street of 400 metres
            // with a name 60 wide gets names at 70 and 235; one no longer than its name gets none.
            for (float at = MathF.Min(length / 2f, 70f); at < length - width / 2f; at += 165f)
            {
                Vector2 from = Pixel(street.Line.At(at - width / 2f)), to = Pixel(street.Line.At(at + width / 2f));
                // A name running leftwards would stand on its head, so its ends are exchanged. One
                // within 4 pixels of upright is also turned if it starts at the top.
                if (from.X > to.X || (MathF.Abs(from.X - to.X) < 4f && from.Y < to.Y))
                {
                    (from, to) = (to, from);
                }

                // Small letters cross each other and can still be read.
                if (letters == LargeLetters && !IsFree(written, from, to, letters))
                {
                    continue;
                }

                float turn = MathF.Atan2(to.Y - from.Y, to.X - from.X);
                // Moves the baseline about a third of a letter below the street's middle line, so
                // that the letters and not their feet are centred on it.
                Vector2 middle = (from + to) / 2f + new Vector2(-MathF.Sin(turn), MathF.Cos(turn)) * letters * 0.36f;
                canvas.Text(font, street.Title, middle.X, middle.Y, letters, Color.Parse("7A6448"), 0.5f, 0f, float.MaxValue, 0f, 0f, turn);
            }
        }
    }

    /// <summary>Notes a name where no other one stands yet.</summary>
    private static bool IsFree(List<Vector2> written, Vector2 from, Vector2 to, float letters)
    {
        // Points along the name lie at most half a letter apart: 120 pixels with letters of 30
        // give 9 steps of 13.3. The added 1 keeps a name of no length from dividing by zero. The
        // points are stored only if the name is accepted, so a refused one blocks nothing.
        int steps = (int)(Vector2.Distance(from, to) / letters * 2f) + 1;
        Vector2[] own = [.. Enumerable.Range(0, steps + 1).Select(i => Vector2.Lerp(from, to, (float)i / steps))];
        if (written.Exists(other => Array.Exists(own, place => Vector2.Distance(place, other) < letters * 1.3f)))
        {
            return false;
        }

        written.AddRange(own);
        return true;
    }

    private static Vector2 Pixel(Vector3 p) => Pixel(new Vector2(p.X, p.Z));

    private static Vector2 Pixel(Vector2 p) => new((p.X - Land.Left) * Scale, (Land.Bottom + Land.Size - p.Y) * Scale);
}
