/*
 * Builds a cinema with a marquee and doors in front, a glowing screen on the back wall and large
 * old posters on both sides. Build lays down the body, marquee, screen and collision first, which
 * is where a far mesh ends. After that come fins, doors, ticket window and posters, and the bulbs
 * on a near mesh alone. OldPosters turns the mesh's pose to each side wall and sets it back;
 * TicketWindow adds a kiosk between the doors and has Letters draw its name from strokes.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>Layar Perak: a marquee full of bulbs in front, and a white back wall on which films run for everybody.</summary>
public static class Cinema
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, high = building.Height * 0.78f;
        Paint wall = Building.Skin(mesh, Paint.Plaster("D2B4E2")), violet = Building.Skin(mesh, Paint.Plain("5B2A6E")), gold = Building.Skin(mesh, Paint.Plain(Color.Parse("F6D35A"), 0.8f));
        var neutral = new Color(0.75f, 0.75f, 0.75f);
        mesh.Box(wall, new(-x, -0.5f, -z), new(x, high, z), Sides.Standing);
        mesh.Box(violet, new(-x * 0.62f, high * 0.42f, -z - 0.5f), new(x * 0.62f, building.Height, -z + 0.4f), Sides.All, 0.04f);
        // Eight times as wide as it is high: with x = 15 it measures 16.8 by 2.1. The 0.53 puts it
        // just before the violet panel at 0.5.
        mesh.Picture(new Paint(Paint.Surface, neutral, 0f, 0.95f), Sheet.Banner(1), new(-x * 0.56f, high * 0.82f, -z - 0.53f), new(x * 0.56f, high * 0.82f, -z - 0.53f), new(x * 0.56f, high * 0.82f + x * 0.14f, -z - 0.53f), new(-x * 0.56f, high * 0.82f + x * 0.14f, -z - 0.53f));
        mesh.Box(violet, new(-x * 0.7f, 3.6f, -z - 2.6f), new(x * 0.7f, 4.5f, -z), Sides.All, 0.05f);
        mesh.Box(gold, new(-x * 0.7f - 0.05f, 3.56f, -z - 2.65f), new(x * 0.7f + 0.05f, 3.75f, -z), Sides.All);

        // The screen on the back wall.
        mesh.Quad(Building.Skin(mesh, Paint.Plain("C8323C")), new(x * 0.72f, 1.6f, z + 0.05f), new(-x * 0.72f, 1.6f, z + 0.05f), new(-x * 0.72f, high - 0.6f, z + 0.05f), new(x * 0.72f, high - 0.6f, z + 0.05f));
        mesh.Quad(Building.Skin(mesh, Paint.Plain(Color.Parse("F8F8F4"), 0.55f)), new(x * 0.69f, 1.9f, z + 0.08f), new(-x * 0.69f, 1.9f, z + 0.08f), new(-x * 0.69f, high - 0.9f, z + 0.08f), new(x * 0.69f, high - 0.9f, z + 0.08f));
        // Both lamps come before the far return, so the light in front of the screen is there at a
        // distance too.
        mesh.Light(LampKind.Cyan, new(-x * 0.3f, 4f, z + 3f));
        mesh.Light(LampKind.Cyan, new(x * 0.3f, 4f, z + 3f));
        mesh.Solid(new(-x, -0.5f, -z), new(x, high, z));
        if (mesh.Far)
        {
            return;
        }

        // Fins like a curtain that opens, each lower than the one before; their tips burn in the evening.
        for (int i = 0; i < 8; i++)
        {
            // Even fins go left and odd ones right, and i / 2 is a whole number, so both of a pair
            // match. With x = 15 the pairs stand at 9.9, 11.3, 12.7 and 14.1 from the middle, each
            // 1.1 lower than the last.
            float px = (i % 2 == 0 ? -1f : 1f) * (x * 0.66f + i / 2 * 1.4f), top = high - 0.3f - i / 2 * 1.1f;
            mesh.Box(violet, new(px - 0.14f, 4.6f, -z - 0.34f), new(px + 0.14f, top, -z), Sides.OnWall, 0.02f);
            mesh.Box(gold, new(px - 0.17f, top, -z - 0.38f), new(px + 0.17f, top + 0.22f, -z), Sides.OnWall, 0.02f);
        }

        for (int i = 0; i < 4; i++)
        {
            // Four places 3.8 apart, from -7.2 to 6.8, whatever the width of the building. The
            // second is for the ticket window, whose middle is half a door's width of 2.6 further
            // on.
            float px = -7.2f + i * 3.8f;
            if (i == 1)
            {
                TicketWindow(mesh, gold, px + 1.3f, -z);
                continue;
            }

            Entrance.Portal(mesh, Paint.Plain("7A2F5A", 0.3f), px, px + 2.6f, 0f, 2.9f, -z - 0.03f);
        }

        // The right one starts 0.3 sooner, by its own thickness, so both stand equally far from
        // the middle. They carry the marquee and have collision of their own, as the body's box
        // ends at the wall.
        foreach (float px in (ReadOnlySpan<float>)[-x * 0.66f, x * 0.66f - 0.3f])
        {
            mesh.Box(gold, new(px, 0f, -z - 2.4f), new(px + 0.3f, 3.6f, -z - 2.1f), Sides.Around, 0.03f);
            mesh.Solid(new(px, 0f, -z - 2.4f), new(px + 0.3f, 3.6f, -z - 2.1f));
        }

        ReadOnlySpan<string> posters = ["E0468A", "2FA8B5", "F0B429", "C8323C", "7A55C8", "3F9F6B"];
        for (int i = 0; i < 6; i++)
        {
            // Three on either side of the doors, 2.2 apart: with x = 15 they start at -14.2, -12
            // and -9.8, then at 8, 10.2 and 12.4.
            float px = i < 3 ? -x + 0.8f + i * 2.2f : x - 7f + (i - 3) * 2.2f;
            mesh.Box(Paint.Plain("2B2745"), new(px - 0.1f, 0.9f, -z - 0.1f), new(px + 1.7f, 3.3f, -z), Sides.OnWall, 0.03f);
            mesh.Quad(Paint.Plain(Color.Parse(posters[i]), 0.7f), new(px, 1f, -z - 0.12f), new(px + 1.6f, 1f, -z - 0.12f), new(px + 1.6f, 3.2f, -z - 0.12f), new(px, 3.2f, -z - 0.12f), 9f);
            // The remainder keeps the number within the murals there are; steps of 3 give
            // neighbours different ones while the list is long enough. The extra 0.01 puts the
            // picture before its coloured ground.
            Mural.Build(mesh, (i * 3 + 2) % Mural.Names.Count, px + 0.8f, 2.2f, 1.5f, -z - 0.13f);
        }

        OldPosters(mesh, x, z, high);
        if (mesh.Near)
        {
            // Bulbs sit 0.05 before the gold strip, along nearly all of its length.
            for (float px = -x * 0.68f; px <= x * 0.68f; px += 0.7f)
            {
                mesh.Ball(Paint.Plain(new Color(1f, 0.93f, 0.7f), 1f), new(px, 3.68f, -z - 2.7f), new Vector3(0.07f), 5);
            }
        }

        foreach (float px in (ReadOnlySpan<float>)[-7f, 0f, 7f])
        {
            mesh.Light(LampKind.Shop, new(px, 3.4f, -z - 1.3f));
            mesh.Light(LampKind.Pink, new(px, 5.2f, -z - 3.4f));
        }
    }

    /// <summary>On its long bare sides hang the films that ran here last year, as large as houses.</summary>
    private static void OldPosters(MeshBuilder mesh, float x, float z, float high)
    {
        const float Large = 5.6f;
        ReadOnlySpan<string> grounds = ["2FA8B5", "C8323C", "F0B429", "5B2A6E", "3F9F6B", "E0468A"];
        Pose before = mesh.Pose;
        for (int i = 0; i < grounds.Length; i++)
        {
            bool isLeft = i < 3;
            // The same corners and turns that Building.Around uses for these two sides, so x runs
            // along the wall and -Z looks out. Both start from the saved pose.
            mesh.Pose = isLeft ? before.Then(new Vector3(-x, 0f, z), 90f) : before.Then(new Vector3(x, 0f, -z), -90f);
            // The middle of each third: with z = 12 they are 4, 12 and 20. A third has to be wider
            // than the sheet's 5.4, or neighbouring posters overlap.
            float middle = z * 2f * (i % 3 + 0.5f) / 3f, low = high - 1f - Large;
            mesh.Quad(Paint.Plaster(Color.Parse(grounds[i])), new(middle - 2.7f, low - 1.2f, -0.03f), new(middle + 2.7f, low - 1.2f, -0.03f), new(middle + 2.7f, high - 0.8f, -0.03f), new(middle - 2.7f, high - 0.8f, -0.03f), 2.2f);
            Mural.Build(mesh, (i * 4 + 9) % Mural.Names.Count, middle, high - 1f - Large / 2f, 4.8f, -0.04f);
            // The pale strip lies before the mural at 0.04 and the ground at 0.03, so it stays
            // readable where they meet.
            mesh.Quad(Paint.Plaster(Color.Parse("F4ECDC")), new(middle - 1.9f, low - 0.7f, -0.05f), new(middle + 1.9f, low - 0.7f, -0.05f), new(middle + 1.9f, low - 0.2f, -0.05f), new(middle - 1.9f, low - 0.2f, -0.05f));
        }

        mesh.Pose = before;
    }

    /// <summary>A lit hole in the wall behind a counter, with its name above in letters of light.</summary>
    private static void TicketWindow(MeshBuilder mesh, Paint gold, float at, float wall)
    {
        // The room is no hole in the mesh: a glowing quad lies on the wall, and the counter,
        // cheeks and hood built out by Deep make it look sunk in.
        const float Half = 1.25f, Sill = 1.02f, Top = 2.2f, Deep = 0.42f;
        Paint red = Paint.Plain("A8182A"), dark = Paint.Plain("3A1F4F"), pane = Paint.Plain(Color.Parse("FFE2A6"), 0.85f);
        // Outwards is towards -Z, so the kiosk's front has the smaller value.
        float front = wall - Deep;
        mesh.Box(red, new(at - Half, 0f, front), new(at + Half, Sill, wall), Sides.OnWall, 0.03f);
        mesh.Box(gold, new(at - Half - 0.08f, Sill, front - 0.1f), new(at + Half + 0.08f, Sill + 0.07f, wall), Sides.OnWall | Sides.Bottom);
        mesh.Box(dark, new(at - Half, Top, front), new(at + Half, Top + 0.72f, wall), Sides.OnWall | Sides.Bottom, 0.03f);
        // One solid up to 2.9 takes in the open window as well, so nobody can climb onto the
        // counter.
        mesh.Solid(new(at - Half, 0f, front), new(at + Half, 2.9f, wall));
        foreach (float side in (ReadOnlySpan<float>)[at - Half, at + Half - 0.14f])
        {
            mesh.Box(red, new(side, Sill, front), new(side + 0.14f, Top, wall), Sides.Around);
        }

        // Whoever sits behind it has gone for tea: a lit room, a shelf of tickets, and the hole to speak through.
        mesh.Quad(pane, new(at - Half, Sill, wall - 0.04f), new(at + Half, Sill, wall - 0.04f), new(at + Half, Top, wall - 0.04f), new(at - Half, Top, wall - 0.04f), 9f);
        ReadOnlySpan<string> rolls = ["C8323C", "2FA8B5", "F6F1E4", "7A55C8"];
        for (int i = 0; i < 8; i++)
        {
            // Eight rolls of 0.18 reach from 0.98 left of the middle to 0.95 right of it, on the
            // shelf below; the four colours come round twice.
            float left = at - 0.98f + i * 0.25f;
            mesh.Quad(Paint.Plain(rolls[i % 4]), new(left, 1.72f, wall - 0.06f), new(left + 0.18f, 1.72f, wall - 0.06f), new(left + 0.18f, 1.9f, wall - 0.06f), new(left, 1.9f, wall - 0.06f), 9f);
        }

        mesh.Box(gold, new(at - 1.02f, 1.67f, wall - 0.08f), new(at + 1.02f, 1.71f, wall - 0.04f), Sides.OnWall);
        mesh.Box(gold, new(at - 0.03f, Sill, front + 0.05f), new(at + 0.03f, Top, front + 0.09f), Sides.Around);
        // The letters are 0.4 high and start 0.16 above the hood's lower edge, which leaves them
        // the same space above.
        Letters(mesh, gold, at, Top + 0.16f, front - 0.03f);
        mesh.Light(LampKind.Counter, new(at, 2f, front - 0.5f));
    }

    /// <summary>
    /// Draws L, O, K, E and T from straight strokes, whose ends are given from each letter's lower
    /// left corner, up to Wide and High.
    /// </summary>
    private static void Letters(MeshBuilder mesh, Paint paint, float middle, float low, float front)
    {
        const float Wide = 0.27f, Step = 0.42f, High = 0.4f, Thick = 0.07f;
        // Two steps and half a letter to the left, so that the third of the five letters stands on
        // the middle.
        float left = middle - Step * 2f - Wide / 2f;
        Stroke(0, 0f, 0f, 0f, High);
        Stroke(0, 0f, 0f, Wide, 0f);
        Stroke(1, 0f, 0f, 0f, High);
        Stroke(1, Wide, 0f, Wide, High);
        Stroke(1, 0f, 0f, Wide, 0f);
        Stroke(1, 0f, High, Wide, High);
        Stroke(2, 0f, 0f, 0f, High);
        Stroke(2, 0f, High / 2f, Wide, High);
        Stroke(2, 0f, High / 2f, Wide, 0f);
        Stroke(3, 0f, 0f, 0f, High);
        Stroke(3, 0f, 0f, Wide, 0f);
        Stroke(3, 0f, High / 2f, Wide * 0.8f, High / 2f);
        Stroke(3, 0f, High, Wide, High);
        Stroke(4, Wide / 2f, 0f, Wide / 2f, High);
        Stroke(4, 0f, High, Wide, High);

        // Turns a line into a flat bar. Its two ends must differ, since a length of zero can't be
        // normalized.
        void Stroke(int letter, float x0, float y0, float x1, float y1)
        {
            Vector3 from = new(left + letter * Step + x0, low + y0, front), to = new(left + letter * Step + x1, low + y1, front);
            // Both vectors are half a stroke long. Adding along at the ends fills the corners
            // where strokes meet: a bar of 0.27 becomes 0.34 long and 0.07 thick.
            Vector3 along = Vector3.Normalize(to - from) * (Thick / 2f), side = new(-along.Y, along.X, 0f);
            mesh.Quad(paint, from - along - side, to + along - side, to + along + side, from - along + side, 9f);
        }
    }
}
