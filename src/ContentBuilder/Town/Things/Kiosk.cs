/*
 * Builds a booth that is open above the counter towards -Z, and nothing at all when the mesh is
 * Far. One random colour serves the walls, the panels and the awning, one random sign hangs both
 * at the back and over the roof, and one random number picks the packets for the shelves and for
 * both ends. Pictures lie 0.01 in front of what carries them, since two faces in the same plane
 * would flicker.
 */
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A booth for newspapers, cigarettes and gossip.</summary>
public static class Kiosk
{
    private static readonly string[] Colors = ["2F7F86", "C8443A", "E39A2D", "3F6B4E", "35547F"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        Color color = Color.Parse(Colors[random.Next(Colors.Length)]);
        Paint body = Paint.Planks(color), wood = Paint.Plain("C99A5E");
        const float X = 0.95f, Z = 0.7f, Counter = 0.98f, Top = 2.2f;
        mesh.Box(body, new(-X, 0f, -Z), new(X, Counter, Z), Sides.Around, 0.02f);
        // Above the counter there are only this back wall and the two ends; the side towards -Z
        // stays open for selling.
        mesh.Box(body, new(-X, Counter, Z - 0.08f), new(X, Top, Z), Sides.Around);
        foreach (float x in (ReadOnlySpan<float>)[-X, X - 0.08f])
        {
            mesh.Box(body, new(x, Counter, -Z), new(x + 0.08f, Top, Z), Sides.Around);
        }

        // The counter top juts 0.16 out to the customer and stops 0.02 short of the back wall,
        // whose inner face is at Z - 0.08.
        mesh.Box(wood, new(-X - 0.04f, Counter, -Z - 0.16f), new(X + 0.04f, Counter + 0.05f, Z - 0.1f), Sides.All, 0.015f);
        int goods = random.Next(Sheet.PacketStrips);
        for (int i = 0; i < 2; i++)
        {
            // The two strips hang at heights 1.1 and 1.62, 0.04 in front of the back wall.
            ShopInterior.Strip(mesh, goods + i, new(-X + 0.1f, 1.1f + i * 0.52f, Z - 0.12f), new(X - 0.1f, 1.1f + i * 0.52f, Z - 0.12f));
        }

        mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.Posters, new(-X + 0.06f, 0.22f, -Z - 0.01f), new(X - 0.06f, 0.22f, -Z - 0.01f), new(X - 0.06f, 0.85f, -Z - 0.01f), new(-X + 0.06f, 0.85f, -Z - 0.01f), 9f, 0.2f, 0.8f);
        var sign = new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f), 0f, 0.5f);
        SheetCell name = Sheet.Sign(24 + random.Next(16));
        // Seen from behind, X runs the other way, so the corners start at +0.9 here and at -0.9 on
        // the front. Keep that order, or the picture is turned away or mirrored.
        mesh.Picture(sign, name, new(0.9f, 1.5f, Z + 0.01f), new(-0.9f, 1.5f, Z + 0.01f), new(-0.9f, 1.95f, Z + 0.01f), new(0.9f, 1.95f, Z + 0.01f), 9f);
        mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.Posters, new(0.8f, 0.5f, Z + 0.01f), new(-0.8f, 0.5f, Z + 0.01f), new(-0.8f, 1.15f, Z + 0.01f), new(0.8f, 1.15f, Z + 0.01f), 9f, 0.4f, 1f);
        foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
        {
            // Papers hang on both ends, over what was pasted there last month.
            float x = side * (X + 0.01f), left = side * -(Z - 0.08f), right = -left;
            mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.Posters, new(x, 0.95f, left), new(x, 0.95f, right), new(x, 1.6f, right), new(x, 1.6f, left), 9f, side < 0f ? 0.004f : 0.433f, side < 0f ? 0.287f : 0.716f);
            mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.Packets(goods), new(x, 1.7f, left), new(x, 1.7f, right), new(x, 2.05f, right), new(x, 2.05f, left), 9f);
            mesh.Box(Paint.Plain(color * 0.8f), new(x - 0.015f, 0.3f, -Z), new(x + 0.015f, 0.75f, Z), Sides.Around);
        }

        mesh.Box(Paint.Plain("E9DFC8"), new(-X - 0.1f, Top, -Z - 0.1f), new(X + 0.1f, Top + 0.1f, Z + 0.1f), Sides.All, 0.02f);

        // Its name stands over the awning, which would hide it.
        const float Board = -Z - 0.06f, Low = Top + 0.1f, High = Low + 0.46f;
        mesh.Box(Paint.Plain(color * 0.8f), new(-0.94f, Low, Board), new(0.94f, High + 0.04f, Board + 0.05f), Sides.Around | Sides.Top);
        mesh.Picture(sign, name, new(-0.9f, Low + 0.02f, Board - 0.01f), new(0.9f, Low + 0.02f, Board - 0.01f), new(0.9f, High, Board - 0.01f), new(-0.9f, High, Board - 0.01f), 9f);
        Awning.Build(mesh, color, -X - 0.05f, X + 0.05f, Top + 0.05f, -Z - 0.1f, 0.75f, 0.3f, false);
        mesh.Light(LampKind.Stall, new(0f, Top - 0.15f, -0.1f));
    }
}
