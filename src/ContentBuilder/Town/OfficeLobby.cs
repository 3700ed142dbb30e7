/*
 * Builds the room one sees through a house's glass front, and tells the same mesh which space
 * around that room is filled. Coordinates are the house's own: x runs along the front, y upward,
 * and z from the glass at 0 to the back wall. Build draws the shell first and then what stands in
 * it, leaving shelves and screens to Files; Stop only hands over plain boxes. Both take the back
 * wall from Deep, so the hollow and the drawn room end at the same depth.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>Behind the glass of a bank or a post office: a long desk, a row of seats, notices, and a plant that gets by.</summary>
public static class OfficeLobby
{
    /// <summary>
    /// Panel is the height where the accent colour gives way to the light one; Ceiling is what the
    /// room rises above the lintel, not a height by itself.
    /// </summary>
    private const float Panel = 1.1f, Ceiling = 0.16f;

    /// <summary>So high the glass begins.</summary>
    private const float Sill = 0.4f;

    private static readonly Color Neutral = new(0.75f, 0.75f, 0.75f);

    public static void Build(MeshBuilder mesh, House house, float left, float right, float lintel, Random random)
    {
        float depth = Deep(house), high = lintel + Ceiling, wide = right - left, middle = (left + right) / 2f;
        Color light = Color.Lerp(house.Wall, Color.Parse("F6EEDC"), 0.6f);
        Paint upper = Paint.Plain(light), lower = Paint.Plain(house.Accent);
        // At this detail two darkened quads at z = 0.5 stand in for the whole room. Returning here
        // leaves random undrawn, so the caller's next draws differ from those after a full build.
        if (mesh.Detail == Detail.Middle)
        {
            const float Back = 0.5f;
            mesh.Quad(lower.Shaded(0.75f), new(left, 0f, Back), new(right, 0f, Back), new(right, Panel, Back), new(left, Panel, Back));
            mesh.Quad(upper.Shaded(0.75f), new(left, Panel, Back), new(right, Panel, Back), new(right, lintel, Back), new(left, lintel, Back));
            return;
        }

        mesh.Quad(Paint.Plain("CFC8BA"), new(left, 0.02f, 0f), new(right, 0.02f, 0f), new(right, 0.02f, depth), new(left, 0.02f, depth));
        mesh.Quad(upper.Shaded(0.9f), new(left, high, depth), new(right, high, depth), new(right, high, 0f), new(left, high, 0f));
        foreach ((Paint paint, float from, float to) in (ReadOnlySpan<(Paint, float, float)>)[(lower, 0f, Panel), (upper, Panel, high)])
        {
            mesh.Quad(paint, new(left, from, depth), new(right, from, depth), new(right, to, depth), new(left, to, depth));
            mesh.Quad(paint, new(left, from, 0f), new(left, from, depth), new(left, to, depth), new(left, to, 0f));
            mesh.Quad(paint, new(right, from, depth), new(right, from, 0f), new(right, to, 0f), new(right, to, depth));
        }

        // Notices hang where one waits, the house's name above the desk.
        var paper = new Paint(Paint.Surface, Neutral);
        // Held 0.01 off the wall, as are the other pictures by a little: two faces in one plane
        // would flicker.
        mesh.Picture(paper, Sheet.Posters, new(left + 0.01f, 1.25f, 0.6f), new(left + 0.01f, 1.25f, depth - 0.4f), new(left + 0.01f, 2f, depth - 0.4f), new(left + 0.01f, 2f, 0.6f), 9f, 0.1f, 0.8f);
        mesh.Picture(paper, Sheet.Posters, new(right - 0.01f, 1.25f, depth - 0.4f), new(right - 0.01f, 1.25f, 0.6f), new(right - 0.01f, 2f, 0.6f), new(right - 0.01f, 2f, depth - 0.4f), 9f, 0.3f, 1f);
        if (house.Sign >= 0)
        {
            mesh.Picture(new Paint(Paint.Surface, Neutral, 0f, 0.4f), Sheet.Sign(house.Sign), new(middle - 1.3f, 1.75f, depth - 0.02f), new(middle + 1.3f, 1.75f, depth - 0.02f), new(middle + 1.3f, 2.4f, depth - 0.02f), new(middle - 1.3f, 2.4f, depth - 0.02f), 9f);
        }

        mesh.Box(Paint.Plain("A97C50"), new(middle - wide * 0.3f, 0f, depth - 1.15f), new(middle + wide * 0.3f, 1.02f, depth - 0.65f), Sides.Standing, 0.025f);
        mesh.Box(Paint.Plain("F1E7D4"), new(middle - wide * 0.3f - 0.05f, 1.02f, depth - 1.22f), new(middle + wide * 0.3f + 0.05f, 1.08f, depth - 0.6f), Sides.All, 0.02f);
        // From here on Files, the seat colour, the plant and the glazing take the same random in
        // turn, so a draw added to one can change how the later ones look.
        Files(mesh, middle, wide, depth, random);
        Paint seat = Paint.Plain(random.Next(2) == 0 ? "E39A2D" : "C8443A");
        for (int i = 0; i < 3; i++)
        {
            float z = 0.75f + i * 0.55f;
            mesh.Box(seat, new(left + 0.12f, 0.4f, z), new(left + 0.58f, 0.46f, z + 0.46f), Sides.All, 0.02f);
            mesh.Box(seat, new(left + 0.06f, 0.46f, z), new(left + 0.12f, 0.85f, z + 0.46f), Sides.Around | Sides.Top);
        }

        FlowerPot.Build(mesh, new(right - 0.45f, 0.02f, 0.7f), 1.3f, random);
        ShopInterior.Glazing(mesh, house, left, right, lintel, random);
        mesh.Box(Paint.Plain("F2FAFF", 0.95f), new(left + wide * 0.25f, high - 0.06f, 1.2f), new(left + wide * 0.75f, high - 0.01f, 1.35f), Sides.OnWall);
        if (!house.ClosesAtNight)
        {
            mesh.Light(LampKind.Shop, new(middle, high - 0.25f, 1.2f));
        }
    }

    /// <summary>Behind its glass a lobby is hollow, so that one sees its far wall from the side, too.</summary>
    public static void Stop(MeshBuilder mesh, House house, Vector3 low, Vector3 high)
    {
        // Build gets its lintel from the caller, here it is OfficeHouse.Lintel: the two have to
        // agree, or the hollow ends above or below the drawn ceiling.
        float back = Deep(house), top = OfficeHouse.Lintel + Ceiling;
        mesh.Solid(low, high with { Y = Sill });
        mesh.Solid(low with { Y = top }, high);
        // What stays open lies between the two pillars, from Sill to top and from the glass to
        // back. These boxes start at x = 0 and z = 0 rather than at low.
        mesh.Solid(new(0f, Sill, back), high with { Y = top });
        mesh.Solid(new(0f, Sill, 0f), new(OfficeHouse.Pillar, top, back));
        mesh.Solid(new(house.Width - OfficeHouse.Pillar, Sill, 0f), new(house.Width, top, back));
        mesh.Front(new(OfficeHouse.Pillar, Sill, 0f), new(house.Width - OfficeHouse.Pillar, top, 0.15f));
    }

    /// <summary>
    /// A house 5 deep gets 3.4; one of 3 gets 2.4, which leaves 0.6 behind the back wall.
    /// </summary>
    private static float Deep(House house) => MathF.Min(3.4f, house.Depth - 0.6f);

    /// <summary>What waits for its turn, too: files and parcels on shelves behind the desk, a screen for each clerk, and the number that is served.</summary>
    private static void Files(MeshBuilder mesh, float middle, float wide, float depth, Random random)
    {
        const float Between = 1.45f, Shelf = 0.3f;
        string[] colors = ["C8443A", "E39A2D", "2F8FA0", "5F9A4E", "C99C6A", "C99C6A", "E8DCC4", "7A5AA0"];
        foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
        {
            // Shelves run from 0.1 off the side wall to 1.45 off the middle, which keeps the sign
            // free, 1.3 to each side. With wide = 5 that is 2.4 - 1.45 = 0.95. Below a width of
            // 4.1 less than 0.5 is left, and the side goes without its screen, too.
            float from = side < 0f ? middle - wide / 2f + 0.1f : middle + Between, to = side < 0f ? middle - Between : middle + wide / 2f - 0.1f;
            if (to - from < 0.5f)
            {
                continue;
            }

            foreach (float y in (ReadOnlySpan<float>)[1.25f, 1.85f])
            {
                mesh.Box(Paint.Plain("8A5A35"), new(from, y - 0.04f, depth - Shelf), new(to, y, depth), Sides.OnWall);
                // More than 0.2 is left whenever the loop goes on, so width is at least 0.16 and x
                // moves on each time. The tallest piece, 0.44, stays below the upper shelf, whose
                // underside is 0.56 above the lower one.
                for (float x = from + 0.04f; x < to - 0.2f;)
                {
                    float width = MathF.Min(0.16f + 0.22f * random.NextSingle(), to - x);
                    mesh.Box(Paint.Plain(colors[random.Next(colors.Length)]), new(x, y, depth - Shelf + 0.05f), new(x + width - 0.03f, y + 0.24f + 0.2f * random.NextSingle(), depth), Sides.OnWall);
                    x += width;
                }
            }

            float screen = middle + side * wide * 0.16f;
            mesh.Box(Paint.Plain("34343C"), new(screen - 0.24f, 1.14f, depth - 0.95f), new(screen + 0.24f, 1.46f, depth - 0.9f), Sides.All);
            mesh.Box(Paint.Plain("34343C"), new(screen - 0.05f, 1.08f, depth - 0.95f), new(screen + 0.05f, 1.14f, depth - 0.9f), Sides.Around);
        }

        mesh.Box(Paint.Plain(Color.Parse("F0483C"), 0.85f), new(middle - 0.28f, 2.48f, depth - 0.06f), new(middle + 0.28f, 2.68f, depth), Sides.OnWall);
    }
}
