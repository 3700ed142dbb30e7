/*
 * Builds an open shelter: a roof, three posts along the back with a pane between them, a bench and
 * a lamp. The roof goes into a veil of its own, and posts, pane and pictures are then joined to
 * that veil by its place in the list. A far mesh keeps just the roof and gets neither collision
 * nor light. The bench stays outside the veil.
 */
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>The shelter where the bus to the other schools stops, and where the story begins.</summary>
public static class BusStop
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f;
        Paint blue = Building.Skin(mesh, Paint.Plain("2F6FA6")), steel = Building.Skin(mesh, Paint.Plain("C9CCCA"));
        mesh.Veil(() =>
        {
            mesh.Box(blue, new(-x - 0.2f, 2.5f, -z - 0.5f), new(x + 0.2f, 2.68f, z + 0.1f), Sides.All, 0.03f);
            if (!mesh.Far)
            {
                Building.Name(mesh, building, Color.Parse("1F4F7F"), 3.2f, 2.68f, -z - 0.3f, 0.08f);
                mesh.Box(Paint.Plain(new Color(1f, 0.95f, 0.82f), 1f), new(-1.2f, 2.44f, -0.1f), new(1.2f, 2.5f, 0.05f));
            }
        });
        if (mesh.Far)
        {
            return;
        }

        // Takes the last veil in the list, which is the roof's as long as no other Veil call comes
        // in between.
        mesh.VeilWith(mesh.Veils.Count - 1, () =>
        {
            // The posts are 0.1 wide, so these starts leave 0.1 free at both ends and put one in
            // the middle.
            foreach (float px in (ReadOnlySpan<float>)[-x + 0.1f, -0.05f, x - 0.2f])
            {
                mesh.Box(steel, new(px, 0f, z - 0.1f), new(px + 0.1f, 2.5f, z), Sides.Around);
                mesh.Solid(new(px, 0f, z - 0.1f), new(px + 0.1f, 2.5f, z));
            }

            mesh.Box(Paint.Plain("DDE8EA"), new(-x + 0.2f, 0.5f, z - 0.07f), new(x - 0.2f, 2.1f, z - 0.03f), Sides.Around);
            mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f), 0f, 0.5f), Sheet.Posters, new(-x + 0.5f, 1f, z - 0.08f), new(-x + 2.9f, 1f, z - 0.08f), new(-x + 2.9f, 1.7f, z - 0.08f), new(-x + 0.5f, 1.7f, z - 0.08f), 2f);
            // Its back is everybody's board too, over a line of the town's colours.
            mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.Posters, new(x - 0.6f, 1.05f, z - 0.02f), new(x - 3.4f, 1.05f, z - 0.02f), new(x - 3.4f, 1.75f, z - 0.02f), new(x - 0.6f, 1.75f, z - 0.02f), 2f);
            string[] line = ["2F8F7A", "2F6FA6", "C8323C", "F0B43A"];
            for (int i = 0; i < line.Length; i++)
            {
                // Four equal pieces of the pane's width, counted from its +x end: with x = 2.2 the
                // pane is 4 wide, and the first piece runs from 2 to 1.
                float to = x - 0.2f - (2f * x - 0.4f) * i / line.Length, from = x - 0.2f - (2f * x - 0.4f) * (i + 1) / line.Length;
                // Lies 0.01 behind the pane's rear face, and its corners run from +x to -x, so
                // that it looks out backwards.
                mesh.Quad(Paint.Plain(line[i]), new(to, 0.5f, z - 0.02f), new(from, 0.5f, z - 0.02f), new(from, 0.82f, z - 0.02f), new(to, 0.82f, z - 0.02f), 2f);
            }
        });
        Paint wood = Paint.Planks(Color.Parse("C99A5E"));
        mesh.Box(wood, new(-x + 0.4f, 0.42f, z - 0.62f), new(x - 0.4f, 0.48f, z - 0.2f), Sides.All, 0.02f);
        mesh.Box(steel, new(-x + 0.7f, 0f, z - 0.5f), new(-x + 0.78f, 0.42f, z - 0.3f), Sides.Around);
        mesh.Box(steel, new(x - 0.78f, 0f, z - 0.5f), new(x - 0.7f, 0.42f, z - 0.3f), Sides.Around);
        // Solid from the ground up and back to the posts' line, so nobody gets caught in the gap
        // under or behind the seat.
        mesh.Solid(new(-x + 0.4f, 0f, z - 0.62f), new(x - 0.4f, 0.48f, z), Engine.Physics.GroundKind.Wood);
        mesh.Light(LampKind.Shop, new(0f, 2.3f, 0f));
    }
}
