/*
 * Builds an open stall under a roof that slopes down towards the street at negative z, and tells
 * where its cook and guests belong. Build works in three grades: a far mesh is one plain box, a
 * middle one has the furniture, and a near one also bottles, a board and strips of coffee. The
 * awning comes before posts, sign and sachets because they are tied to its veil by index. RoofAt
 * gives the height beneath the slope to whatever has to end there, and Back turns the pose round
 * to decorate the rear wall.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>A food stall with a counter, a bench and a striped roof: where the evening begins.</summary>
public static class Warung
{
    /// <summary>Where somebody cooks, behind the counter.</summary>
    public static Vector3 Seller(Vector2 size) => new(-size.X * 0.15f, 0f, size.Y * 0.26f);

    /// <summary>The places on the bench before it.</summary>
    public static IEnumerable<Vector3> Seats(Vector2 size) => new[] { -0.28f, -0.09f, 0.12f }.Select(share => new Vector3(size.X * share, 0f, -size.Y * 0.075f - 0.8f));

    /// <summary>High enough that its hem doesn't hang before somebody's eyes.</summary>
    private const float RoofBehind = 3.3f, Slope = 0.6f, RoofBefore = 0.9f;

    /// <summary>Of bottles on the counter, and of coffee in strips.</summary>
    private static readonly string[] s_colors = ["E3B33A", "D2453C", "3F8F6B", "F2E9D8", "E8862E"];

    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        // The counter's front lies at -0.075 of the depth, the same share that Seats uses. With a
        // depth of 4 m it is at -0.3 and the seats at -1.1, in the middle of the bench; change one
        // and the guests sit beside it.
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, counter = -z * 0.15f;
        Paint plank = Building.Skin(mesh, Paint.Planks(Color.Parse("E8D6AE"))), wood = Building.Skin(mesh, Paint.Plain("A97C50")), teal = Building.Skin(mesh, Paint.Plain("2F8F98"));
        // A far stall ends here, without veils, lights or solids.
        if (mesh.Far)
        {
            mesh.Box(plank, new(-x, 0f, -z), new(x, 2.7f, z), Sides.Standing);
            return;
        }

        mesh.Box(plank, new(-x, 0f, z - 0.12f), new(x, RoofAt(z), z), Sides.Around);
        // The side wall has a level top, cut to the roof's height at its front end, where the
        // slope is lowest, so it doesn't poke through.
        mesh.Box(plank, new(-x, 0f, 0.1f), new(-x + 0.1f, RoofAt(0.1f), z - 0.12f), Sides.Around);
        mesh.Box(teal, new(-x + 0.2f, 0f, counter), new(x - 0.9f, 0.92f, counter + 0.5f), Sides.Standing, 0.03f);
        // The board juts out 10 cm beyond the teal front on each side.
        mesh.Box(Paint.Planks(Color.Parse("C99A5E")), new(-x + 0.1f, 0.92f, counter - 0.1f), new(x - 0.8f, 0.98f, counter + 0.6f), Sides.All, 0.02f);
        Awning.Build(mesh, Color.Parse("D2453C"), -x - 0.2f, x + 0.2f, RoofBehind, z, building.Size.Y + RoofBefore, Slope, false);
        // The awning's veil is taken to be the last in the list, so nothing that adds a veil may
        // come between these two lines.
        int roof = mesh.Veils.Count - 1;
        // Three posts in front and one at the back on the right; at the back on the left the side
        // wall stands instead. Each is as high as the roof at its own place.
        foreach ((float px, float pz) in (ReadOnlySpan<(float, float)>)[(-x + 0.1f, -z), (x - 0.15f, -z), (x - 0.15f, z - 0.3f), (0f, -z)])
        {
            mesh.VeilWith(roof, () => mesh.Box(wood, new(px, 0f, pz), new(px + 0.1f, RoofAt(pz), pz + 0.1f), Sides.Around));
        }

        if (building.Sign >= 0)
        {
            mesh.HangFrom(roof, () => SignBoard.Build(mesh, building.Sign, Color.Parse("8A3A30"), -1.9f, 1.9f, 3.05f, 4.05f, -z + 0.1f, 0.1f, 0.8f));
        }

        Back(mesh, building, x, z);
        for (int i = 0; i < 3; i++)
        {
            // Goods stand on shelves at 1, 1.5 and 2 m. The shelf itself is drawn without a back,
            // since that lies 2 cm inside the rear wall.
            ShopInterior.Strip(mesh, i * 2, new(-x + 0.2f, 1f + i * 0.5f, z - 0.34f), new(x - 0.3f, 1f + i * 0.5f, z - 0.34f), 1.15f, 0.12f);
            mesh.Box(wood, new(-x + 0.1f, 0.95f + i * 0.5f, z - 0.4f), new(x - 0.2f, 1f + i * 0.5f, z - 0.1f), Sides.Front | Sides.Top | Sides.Bottom);
        }

        // The bench reaches from 0.95 to 0.65 m before the counter; its solid at the end of Build
        // repeats these numbers.
        mesh.Box(wood, new(-x + 0.5f, 0.43f, counter - 0.95f), new(x - 1.2f, 0.48f, counter - 0.65f), Sides.All, 0.02f);
        foreach (float px in (ReadOnlySpan<float>)[-x + 0.7f, x - 1.5f])
        {
            mesh.Box(wood, new(px, 0f, counter - 0.9f), new(px + 0.08f, 0.43f, counter - 0.7f), Sides.Around);
        }

        if (mesh.Near)
        {
            for (int i = 0; i < 9; i++)
            {
                // Height comes from noise by index and not from a running generator, so a bottle
                // doesn't depend on what was drawn before it.
                float px = -x + 0.5f + i * 0.42f, high = 0.12f + 0.14f * Noise.At(i, 5);
                mesh.Tube(Paint.Gloss(Color.Parse(s_colors[i % 5])), new(px, 0.98f, counter + 0.3f), new(px, 0.98f + high, counter + 0.3f), 0.065f, 0.05f, 7, true);
            }

            mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.Board, new(-x - 0.02f, 1f, z - 0.4f), new(-x - 0.02f, 1f, z - 1.4f), new(-x - 0.02f, 2f, z - 1.4f), new(-x - 0.02f, 2f, z - 0.4f), 9f);
            mesh.HangFrom(roof, () => Sachets(mesh, wood, -x + 0.4f, x - 0.4f, counter));
        }

        // Slope is the whole drop in metres from the back wall to the front edge, not a ratio, and
        // the 3 cm keep things below the cloth. With a depth of 4 m it gives 3.27 at the back and
        // 3.27 - 0.6 * 4 / 4.9 = 2.78 at the front posts.
        float RoofAt(float place) => RoofBehind - 0.03f - Slope * (z - place) / (building.Size.Y + RoofBefore);

        var lamp = new Vector3(1f, 0.66f, 0.34f) * 2.4f;
        mesh.Light(LampKind.Counter, new(-x * 0.4f, 2.2f, counter + 0.3f), lamp);
        mesh.Light(LampKind.Counter, new(x * 0.4f, 2.2f, counter + 0.3f), lamp);
        // One solid fills everything from the counter to the back wall, so nobody walks in behind
        // it. The 0.8 m on the right stay open as far as the wall, which has its own solid there.
        mesh.Solid(new(-x, 0f, counter), new(x - 0.8f, 2.5f, z));
        mesh.Solid(new(x - 0.8f, 0f, z - 0.12f), new(x, 2.5f, z));
        mesh.Solid(new(-x + 0.5f, 0f, counter - 0.95f), new(x - 1.2f, 0.48f, counter - 0.65f), Engine.Physics.GroundKind.Wood);
    }

    /// <summary>Coffee by the cup, in strips to tear off, on a rod under the roof.</summary>
    private static void Sachets(MeshBuilder mesh, Paint wood, float from, float to, float z)
    {
        const float Rod = 2.47f, Wide = 0.1f, High = 0.1f, Label = 0.018f, Before = 0.003f, Translucent = 0.3f;
        const int Strips = 12, Most = 5;
        Paint label = Paint.Plain("FFF3DC", Translucent);
        mesh.Tube(wood, new(from - 0.3f, Rod, z), new(to + 0.3f, Rod, z), 0.014f, 0.014f, 5, false);
        for (int strip = 0; strip < Strips; strip++)
        {
            Color color = Color.Parse(s_colors[strip % s_colors.Length]);
            // The width of a strip is taken off before dividing, so the first begins at from and
            // the last ends exactly at to.
            float x = from + strip * (to - from - Wide) / (Strips - 1f);
            // Some packets are torn off already: a noise of 0.5 takes one away and leaves four.
            int left = Most - (int)(Noise.At(strip, 9) * 3f);
            for (int i = 0; i < left; i++)
            {
                float top = Rod - i * High, low = top - High;
                mesh.Quad(Paint.Plain(i % 2 == 0 ? color : color * 0.86f, Translucent), new(x, low, z), new(x + Wide, low, z), new(x + Wide, top, z), new(x, top, z), 9f);
                // The label lies 3 mm nearer the street than its packet, which would otherwise
                // hide it in places.
                mesh.Quad(label, new(x + Label, low + Label, z - Before), new(x + Wide - Label, low + Label, z - Before), new(x + Wide - Label, top - Label * 2f, z - Before), new(x + Label, top - Label * 2f, z - Before), 9f);
            }
        }
    }

    /// <summary>Whoever comes from the yard reads the name too: painted on the boards, over a foot in the counter's colour.</summary>
    private static void Back(MeshBuilder mesh, PlacedBuilding building, float x, float z)
    {
        const float Out = -0.015f, Foot = 0.85f;
        Pose before = mesh.Pose;
        // The origin moves to the rear corner and turns by half a circle. From here x runs along
        // the back wall from 0 to length, and a small negative z lies just outside it.
        mesh.Pose = before.Then(new Vector3(x, 0f, z), 180f);
        // The name shrinks on a short wall: 5 m leave 3.4 m for it, and its height is a quarter of
        // that.
        float length = x * 2f, name = MathF.Min(3.6f, length - 1.6f), left = 0.35f;
        mesh.Quad(Paint.Plaster("2F8F98"), new(0f, 0f, Out), new(length, 0f, Out), new(length, Foot, Out), new(0f, Foot, Out));
        mesh.Box(Paint.Plain("A97C50"), new(0f, Foot, -0.04f), new(length, Foot + 0.07f, 0f), Sides.Front | Sides.Top | Sides.Bottom);
        if (building.Sign >= 0)
        {
            mesh.Picture(new Paint(Paint.Surface, new Color(0.72f, 0.7f, 0.66f)), Sheet.Sign(building.Sign), new(left, 1.55f, Out), new(left + name, 1.55f, Out), new(left + name, 1.55f + name / 4f, Out), new(left, 1.55f + name / 4f, Out), 3f);
        }

        // The posters lie twice as far out as the name, because on a short wall the two overlap
        // and the posters have to be on top.
        mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.Posters, new(length - 1.75f, 1.15f, Out * 2f), new(length - 0.55f, 1.15f, Out * 2f), new(length - 0.55f, 1.9f, Out * 2f), new(length - 1.75f, 1.9f, Out * 2f), 9f, 0.004f, 0.29f);
        // Build goes on drawing after this call and needs its own pose again.
        mesh.Pose = before;
    }
}
