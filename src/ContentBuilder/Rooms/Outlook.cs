using System.Numerics;
using Corvane.ContentBuilder.Town;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>What one sees through a room's windows.</summary>
internal sealed class Outlook(Room room, RoomPictures pictures)
{
    private static readonly Color s_ink = Color.Parse("3A2C34");

    /// <summary>
    /// The town on the other side of the street, by day and by night. It throws no shade, and its light is its own. Each wall
    /// looks at another part of it, and all windows of a wall at the same houses.
    /// </summary>
    public void Across(MeshBuilder mesh, char letter, float length, IReadOnlyList<(PlanLine Line, Vector4 Hole)> windows)
    {
        const float Away = 8f, Width = 13f, Aslant = 26f, Foot = -1.2f, Eyes = 1.7f, NearWidth = 4.4f, NearAcross = 3f;
        if (windows.Count == 0)
        {
            return;
        }

        if (windows.FirstOrDefault(static window => window.Line.Option("before") != null) is { Line: { } close } walled)
        {
            Wall(mesh, walled.Hole, length, close.Option("before")!);
            return;
        }

        // Whoever looks up to a high window still sees roofs.
        float high = windows.Max(window => (window.Hole.Y + window.Hole.W) / 2f);
        int wall = Room.Walls.IndexOf(letter);
        float bottom = Foot + MathF.Max(0f, high - Eyes) * 2.2f, phase = Width * ((room.Choice + wall) % 7 / 7f + wall * 0.37f % 1f);
        Row("outday", 0f, Away, phase, Width, bottom);
        if (windows.Select(static window => (window.Line.Option("out"), window.Hole)).FirstOrDefault(static window => window.Item1 != null) is (string own, Vector4 hole))
        {
            float width = MathF.Max(NearWidth, (hole.Z - hole.X) * 2.2f);
            Row(own, 1f, NearAcross, (hole.X + hole.Z - width) / 2f, width, (hole.Y + hole.W) / 2f - width * pictures.Shape("outnight") * 0.45f);
        }
        else
        {
            Row("outnight", 1f, Away - 0.02f, phase, Width, bottom);
        }

        if (high < Eyes + 0.4f)
        {
            Street(mesh, bottom, Away, length + Aslant);
        }

        void Row(string picture, float glow, float away, float from, float width, float low)
        {
            var view = new Paint("far/rooms", new Color(0.75f, 0.75f, 0.75f), 0f, glow);
            float tall = width * pictures.Shape("outday");
            for (float x = from - width * MathF.Ceiling((from + Aslant) / width); x < length + Aslant; x += width)
            {
                // Whoever looks up or down sees more sky and more of the ground in front.
                foreach ((float y, float under, float over) in (ReadOnlySpan<(float, float, float)>)[(low, 1f, 0f), (low - tall, 1f, 0.99f), (low + tall, 0.01f, 0f)])
                {
                    mesh.Mapped(view, new(x, y, away), new(x + width, y, away), new(x + width, y + tall, away), new(x, y + tall, away),
                        pictures.At(picture, 0f, under), pictures.At(picture, 1f, under), pictures.At(picture, 1f, over), pictures.At(picture, 0f, over));
                }
            }
        }
    }

    /// <summary>Nothing but the next house's wall, a step away, with a socket that hangs on a cable, and a note. At night the shop's own light falls on it.</summary>
    private void Wall(MeshBuilder mesh, Vector4 hole, float length, string note)
    {
        const float Beyond = 1.2f, Foot = 1.15f, High = 5f, Wide = 0.62f;
        float x = hole.X + (hole.Z - hole.X) * 0.3f, y = Foot + 0.14f, tall = Wide * pictures.Shape(note), low = y + 0.3f, away = 0.9f;
        foreach ((float glow, string wall, string foot, Color paper) in (ReadOnlySpan<(float, string, string, Color)>)[(0f, "8A82B4", "5E5890", Color.White), (1f, "4A4284", "322C62", new Color(0.8f, 0.78f, 0.8f))])
        {
            Face(wall, -Beyond, Foot, length + Beyond, High);
            Face(foot, -Beyond, -1f, length + Beyond, Foot);
            Face("1E1A30", x - 0.01f, y, x + 0.01f, High);
            Face("C8C2BA", x - 0.08f, y - 0.06f, x + 0.08f, y + 0.06f);
            Mapped(paper, x - Wide / 2f, low, x + Wide / 2f, low + tall, pictures.At(note, 0f, 1f), pictures.At(note, 1f, 1f), pictures.At(note, 1f, 0f), pictures.At(note, 0f, 0f));

            void Face(string color, float left, float bottom, float right, float top) => Mapped(Color.Parse(color), left, bottom, right, top, RoomPictures.Plain, RoomPictures.Plain, RoomPictures.Plain, RoomPictures.Plain);

            void Mapped(Color color, float left, float bottom, float right, float top, Vector2 a, Vector2 b, Vector2 c, Vector2 d)
            {
                mesh.Mapped(new Paint("far/rooms", color, 0f, glow), new(left, bottom, away), new(right, bottom, away), new(right, top, away), new(left, top, away), a, b, c, d);
                away -= 0.01f;
            }
        }
    }

    /// <summary>Whoever stands at a low window looks down on pavements, kerbs and a road.</summary>
    private static void Street(MeshBuilder mesh, float y, float away, float end)
    {
        const float Wall = 0.17f, From = -26f, Pavement = 1.8f, Kerb = 0.16f, Ink = 0.03f, Dash = 1.1f, Gap = 1.3f;
        float over = away - Pavement;
        foreach ((string color, float near, float far) in (ReadOnlySpan<(string, float, float)>)
            [("C4B8A4", Wall, Pavement), ("EEE4D0", Pavement, Pavement + Kerb), ("3A2C34", Pavement + Kerb, Pavement + Kerb + Ink), ("7E7884", Pavement + Kerb + Ink, over), ("EEE4D0", over, over + Kerb), ("C4B8A4", over + Kerb, away)])
        {
            Flat(mesh, Color.Parse(color), new(From, y, near), new(end, y, near), new(end, y, far), new(From, y, far));
        }

        for (float x = From; x < end; x += Dash + Gap)
        {
            Flat(mesh, Color.Parse("F4ECDC"), new(x, y + 0.01f, away / 2f - 0.07f), new(x + Dash, y + 0.01f, away / 2f - 0.07f), new(x + Dash, y + 0.01f, away / 2f + 0.07f), new(x, y + 0.01f, away / 2f + 0.07f));
            Flat(mesh, Color.Parse("9C907E"), new(x, y + 0.01f, Wall), new(x + Ink, y + 0.01f, Wall), new(x + Ink, y + 0.01f, Pavement), new(x, y + 0.01f, Pavement));
        }
    }

    /// <summary>What grows or hangs right before a window, each time something else. At night it stands dark before the lit windows.</summary>
    /// <param name="number">How many windows the room has already.</param>
    public void Before(MeshBuilder mesh, Vector4 hole, int number)
    {
        const float HighUp = 1.9f;
        float wide = hole.Z - hole.X;
        int kind = (room.Choice + number) % 4;
        bool isLeft = (number & 1) == 0;
        float side = isLeft ? hole.X : hole.Z, inward = isLeft ? 1f : -1f;
        if (kind == 0 && hole.Y < HighUp)
        {
            // Washing on a line from house to house.
            const float Away = 2.4f;
            float line = hole.W + 0.1f, x = hole.X - 0.5f;
            Flat(s_ink, new(hole.X - 2f, line, Away), new(hole.Z + 2f, line, Away), new(hole.Z + 2f, line + 0.015f, Away), new(hole.X - 2f, line + 0.015f, Away));
            foreach ((string color, float w, float h) in (ReadOnlySpan<(string, float, float)>)[("F4ECDC", 0.35f, 0.54f), ("C8443A", 0.4f, 0.6f), ("E8B23A", 0.35f, 0.48f), ("2F7F86", 0.3f, 0.56f), ("F4ECDC", 0.42f, 0.5f), ("A94F6A", 0.34f, 0.6f)])
            {
                Flat(s_ink, new(x - 0.03f, line - h - 0.02f, Away + 0.01f), new(x + w + 0.03f, line - h + 0.02f, Away + 0.01f), new(x + w + 0.015f, line + 0.01f, Away + 0.01f), new(x - 0.015f, line + 0.01f, Away + 0.01f));
                Flat(Color.Parse(color), new(x - 0.015f, line - h, Away), new(x + w + 0.015f, line - h + 0.04f, Away), new(x + w, line, Away), new(x, line, Away));
                Flat(Color.Parse(color) * 0.84f, new(x + w * 0.6f, line - h + 0.02f, Away - 0.01f), new(x + w * 0.75f, line - h + 0.03f, Away - 0.01f), new(x + w * 0.7f, line, Away - 0.01f), new(x + w * 0.62f, line, Away - 0.01f));
                x += w + 0.12f;
            }
        }
        else if (kind is 1 or 2 && hole.Y < HighUp)
        {
            // A banana plant, as tall as the window.
            Vector3 foot = new(side + inward * wide * 0.08f, hole.Y - 0.5f, 1.1f);
            foreach ((float turn, float length) in (ReadOnlySpan<(float, float)>)[(152f, 1.1f), (118f, 1.5f), (94f, 1.75f), (70f, 1.6f), (42f, 1.2f)])
            {
                Blade(foot with { Z = foot.Z + turn * 0.001f }, turn, length, 0.17f, 0.9f, turn is > 90f and < 130f ? "86B45A" : "6F9C48");
            }
        }
        else
        {
            // A branch reaches in from above.
            Vector3 from = new(side - inward * 0.5f, hole.W + 0.25f, 1.3f), to = new(side + inward * wide * 0.55f, hole.W - 0.12f, 1.3f);
            Flat(s_ink, from - new Vector3(0f, 0.03f, 0f), to - new Vector3(0f, 0.008f, 0f), to + new Vector3(0f, 0.008f, 0f), from + new Vector3(0f, 0.03f, 0f));
            for (int i = 0; i < 11; i++)
            {
                Blade(Vector3.Lerp(from, to, i / 10f) with { Z = 1.28f - i * 0.003f }, -90f + (i % 2 == 0 ? 34f : -30f) + i * 3f, 0.3f + 0.05f * (i % 3), 0.05f, 0.1f, i % 3 == 0 ? "86B45A" : "5E8C4A");
            }
        }

        // A leaf that bends under its own weight, light on its upper half.
        void Blade(Vector3 foot, float degrees, float length, float half, float droop, string color)
        {
            const int Pieces = 7;
            const float Ink = 0.012f;
            (float sin, float cos) = MathF.SinCos(degrees * Maths.DegreesToRadians);
            Color light = Color.Parse(color);
            for (int i = 0; i < Pieces; i++)
            {
                (Vector3 a, float wa) = At(i);
                (Vector3 b, float wb) = At(i + 1);
                Vector3 across = Maths.Normalize(new Vector3(a.Y - b.Y, b.X - a.X, 0f)), behind = new(0f, 0f, 0.004f);
                Flat(s_ink, a - across * (wa + Ink) + behind, b - across * (wb + Ink) + behind, b + across * (wb + Ink) + behind, a + across * (wa + Ink) + behind);
                Flat(light, a, b, b + across * wb, a + across * wa);
                Flat(light * 0.8f, a - across * wa, b - across * wb, b, a);
            }

            (Vector3, float) At(int piece)
            {
                float t = piece / (float)Pieces;
                return (foot + new Vector3(cos * t, sin * t - droop * t * t * 0.35f, 0f) * length, half * MathF.Sin(MathF.PI * MathF.Min(1f, 0.12f + t * 0.88f)));
            }
        }

        void Flat(Color color, Vector3 a, Vector3 b, Vector3 c, Vector3 d) => Outlook.Flat(mesh, color, a, b, c, d);
    }

    /// <summary>A face in one colour, in the light outside; it is seen from the room, however its corners run.</summary>
    private static void Flat(MeshBuilder mesh, Color color, Vector3 a, Vector3 b, Vector3 c, Vector3 d)
    {
        if (Vector3.Cross(b - a, d - a).Z < 0f)
        {
            (a, b, c, d) = (b, a, d, c);
        }

        Vector2 plain = RoomPictures.Plain;
        mesh.Mapped(new Paint("far/rooms", color), a, b, c, d, plain, plain, plain, plain);
    }
}
