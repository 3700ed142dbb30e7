/*
 * Builds the hospital from shapes, collision boxes and one light, in coordinates centred on the
 * building with the entrance side at negative z. Build first places what shows from afar: the
 * body, a flat roof with its parapet, and the raised block that carries the cross. With mesh.Far
 * set it stops there; otherwise it adds a canopy on two posts, has Doors fill in the glazed
 * entrance, and ends with the name and the light.
 */
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>The hospital on its hill: white, with a red cross one sees from the harbour.</summary>
public static class Hospital
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, high = building.Height * 0.82f;
        Paint white = Paint.Plaster("F4F5F0"), red = Building.Skin(mesh, Paint.Plain(Color.Parse("D8323C"), 0.7f)), trim = Building.Skin(mesh, Paint.Plain("9FC9C4"));
        Building.Body(mesh, building, white, Color.Parse("9FC9C4"), building.Size.X, building.Size.Y, -1f, high, 3, 3f, 1.1f, 2.2f);
        mesh.Quad(Building.Skin(mesh, Paint.Plain("C4C6C0")), new(-x, high, -z), new(x, high, -z), new(x, high, z), new(-x, high, z), 3f);
        mesh.Box(trim, new(-x - 0.1f, high - 0.2f, -z - 0.1f), new(x + 0.1f, high + 0.7f, z + 0.1f), Sides.Around);
        mesh.Box(Building.Skin(mesh, white), new(-3.4f, high, -z - 0.2f), new(3.4f, building.Height + 1.4f, -z + 2f), Sides.Standing, 0.05f);
        // The block runs from high to Height + 1.4, so the cross sits 0.1 above its centre. Its
        // back ends at -z - 0.22, which is 0.02 clear of the block's face at -z - 0.2, so the two
        // surfaces do not coincide.
        float middle = (high + building.Height + 1.4f) / 2f + 0.1f, front = -z - 0.32f;
        mesh.Box(red, new(-0.45f, middle - 1.3f, front), new(0.45f, middle + 1.3f, front + 0.1f), Sides.OnWall);
        mesh.Box(red, new(-1.3f, middle - 0.45f, front), new(1.3f, middle + 0.45f, front + 0.1f), Sides.OnWall);
        // Stands before the test for Far, so the body has its collision box at both levels of
        // detail.
        mesh.Solid(new(-x, -1f, -z), new(x, high, z));
        if (mesh.Far)
        {
            return;
        }

        mesh.Box(Paint.Plain("F4F5F0"), new(-4.5f, 3f, -z - 3.2f), new(4.5f, 3.35f, -z), Sides.All, 0.04f);
        // Each value is the left edge of a post 0.3 wide: -4.2 to -3.9 and 3.9 to 4.2 lie evenly
        // about the middle.
        foreach (float px in (ReadOnlySpan<float>)[-4.2f, 3.9f])
        {
            mesh.Box(trim, new(px, 0f, -z - 3f), new(px + 0.3f, 3f, -z - 2.7f), Sides.Around, 0.03f);
            mesh.Solid(new(px, 0f, -z - 3f), new(px + 0.3f, 3f, -z - 2.7f));
        }

        Doors(mesh, trim, -z - 0.08f);
        Building.Name(mesh, building, Color.Parse("C8323C"), 4.6f, 3.35f, -z - 2.9f, 0.1f);
        mesh.Light(LampKind.Shop, new(0f, 2.7f, -z - 1.6f));
    }

    /// <summary>Four panes, of which the inner two slide aside, with a stripe so that nobody runs into them.</summary>
    private static void Doors(MeshBuilder mesh, Paint frame, float front)
    {
        const float Half = 2.2f, Pane = Half / 2f, Rim = 0.05f, Top = 2.25f, High = 2.7f, Out = 0.01f;
        var glass = new Paint(Paint.Glass, Color.Parse("BFE4E6"), 0f, 0.8f);
        mesh.Quad(frame.Shaded(0.7f), new(-Half, 0f, front), new(Half, 0f, front), new(Half, High, front), new(-Half, High, front), 9f);
        for (int i = 0; i < 4; i++)
        {
            // A rim of 0.05 on both sides leaves 0.1 of dark backing between panes: the first
            // spans -2.15 to -1.15, the second starts at -1.05.
            float left = -Half + i * Pane + Rim, right = left + Pane - Rim * 2f, face = front - Out;
            mesh.Picture(glass, Sheet.Window(7), new(left, Rim * 2f, face), new(right, Rim * 2f, face), new(right, Top, face), new(left, Top, face), 9f);
            mesh.Picture(glass, Sheet.Window(7), new(left, Top + Rim * 2f, face), new(right, Top + Rim * 2f, face), new(right, High - Rim, face), new(left, High - Rim, face), 9f, 0f, 0.4f);
            // One more step of Out, or the stripe would lie in the plane of the glass.
            mesh.Quad(Paint.Plain("F4F5F0"), new(left, 1.25f, face - Out), new(right, 1.25f, face - Out), new(right, 1.33f, face - Out), new(left, 1.33f, face - Out), 9f);
        }

        foreach (float x in (ReadOnlySpan<float>)[-0.14f, 0.1f])
        {
            mesh.Box(Paint.Plain("4A4A50"), new(x, 0.85f, front - 0.06f), new(x + 0.04f, 1.55f, front), Sides.OnWall);
        }
    }
}
