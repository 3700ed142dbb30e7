/*
 * Builds a raised wooden floor under a striped cloth roof that climbs from the front, at negative
 * z, to the back. Floor, floor solid and roof come first and are what a far mesh gets, the roof
 * then being one red cloth without points. Otherwise posts, a back curtain, two loudspeakers,
 * three stairs and two lamps follow, and the larger pieces bring solids of their own.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>A wooden stage under a cloth roof, for speeches, songs and challenges.</summary>
public static class Stage
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, floor = 0.9f, high = building.Height;
        mesh.Box(Building.Skin(mesh, Paint.Planks(Color.Parse("B98A58"))), new(-x, 0f, -z), new(x, floor, z), Sides.Standing, 0.04f);
        mesh.Solid(new(-x, 0f, -z), new(x, floor, z), Engine.Physics.GroundKind.Wood);
        Paint red = Building.Skin(mesh, Paint.Plain("C8323C")), white = Building.Skin(mesh, Paint.Plain("F6F1E6"));
        int lengths = mesh.Far ? 1 : 9;
        for (int i = 0; i < lengths; i++)
        {
            // Sewn from lengths of cloth, with a hem of points.
            float a = -x + i * 2f * x / lengths, b = a + 2f * x / lengths, front = -z - 0.4f, hem = high - 1.4f;
            Paint cloth = i % 2 == 0 ? red : white;
            mesh.Cloth(cloth, new(a, hem, front), new(b, hem, front), new(b, high, z), new(a, high, z), 2f);
            if (!mesh.Far)
            {
                // The point is drawn twice with the corners in opposite order, so it shows from
                // both sides, darker from behind.
                mesh.Triangle(cloth, new(a, hem, front), new((a + b) / 2f, hem - 0.45f, front), new(b, hem, front));
                mesh.Triangle(cloth.Shaded(0.85f), new(b, hem, front), new((a + b) / 2f, hem - 0.45f, front), new(a, hem, front));
            }
        }

        if (mesh.Far)
        {
            return;
        }

        // Bit by bit through the corners: even numbers stand left and odd ones right, the first
        // two in front and the last two at the back.
        for (int i = 0; i < 4; i++)
        {
            (float px, float pz) = (i % 2 == 0 ? -x + 0.1f : x - 0.2f, i < 2 ? -z + 0.1f : z - 0.2f);
            // The roof hangs 1.4 lower at the front edge, so the front posts end 1.3 below the
            // back ones.
            mesh.Box(Paint.Plain("5A5A60"), new(px, floor, pz), new(px + 0.1f, i < 2 ? high - 1.3f : high, pz + 0.1f), Sides.Around);
            mesh.Solid(new(px, floor, pz), new(px + 0.1f, high, pz + 0.1f));
        }

        int folds = 12;
        for (int i = 0; i < folds; i++)
        {
            float a = -x + i * 2f * x / folds, b = a + 2f * x / folds;
            mesh.Quad(i % 2 == 0 ? red : white, new(a, floor, z - 0.25f), new(b, floor, z - 0.25f), new(b, high - 0.2f, z - 0.25f), new(a, high - 0.2f, z - 0.25f), 2f);
        }

        // The curtain is a flat sheet, so its solid gets a thickness of 0.1 around it.
        mesh.Solid(new(-x, floor, z - 0.3f), new(x, high - 0.2f, z - 0.2f));
        // These are left edges of boxes 0.7 wide, so each loudspeaker ends up 0.3 from its side of
        // the stage.
        foreach (float left in (ReadOnlySpan<float>)[-x + 0.3f, x - 1f])
        {
            // A loudspeaker is as wide as whoever one films from behind it.
            Vector3 min = new(left, floor, -z + 0.4f), max = new(left + 0.7f, floor + 1.3f, -z + 1f);
            mesh.Box(Paint.Plain("26262A"), min, max, Sides.Standing, 0.03f);
            mesh.Solid(min, max);
        }

        for (int i = 0; i < 3; i++)
        {
            // The stairs rise to 0.3, 0.6 and 0.9, so the last is level with the floor and touches
            // the stage's front edge. Each reaches down to the ground, which leaves no gaps
            // beneath.
            mesh.Box(Paint.Planks(Color.Parse("A97C50")), new(-0.8f, 0f, -z - 0.9f + i * 0.3f), new(0.8f, 0.3f * (i + 1), -z - 0.6f + i * 0.3f), Sides.Standing);
            mesh.Solid(new(-0.8f, 0f, -z - 0.9f + i * 0.3f), new(0.8f, 0.3f * (i + 1), -z - 0.6f + i * 0.3f), Engine.Physics.GroundKind.Wood);
        }

        mesh.Light(LampKind.Stall, new(-x * 0.5f, high - 1.6f, 0f));
        mesh.Light(LampKind.Stall, new(x * 0.5f, high - 1.6f, 0f));
    }
}
