/*
 * Bakes a small crossing of two streets with four rows of houses into meshes and one collision
 * file. Bake lets Ground lay road, pavement and kerbs, then Row set the houses, both adding to the
 * same mesh builder and collision data. Only when all of it stands are the meshes taken out, lit
 * together and written. The rows use fixed seeds, so each run draws the same houses.
 */
using System.Numerics;
using Corvane.ContentBuilder.Baking;
using Corvane.ContentBuilder.Town.Light;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;

namespace Corvane.ContentBuilder.Town;

/// <summary>A short street corner with everything a street has: the place where the look of the town is tried out.</summary>
public sealed class CornerBaker : Baker
{
    /// <summary>
    /// Metres from the middle of a road to its kerb and to the house fronts, and the z at which the
    /// second road crosses the first.
    /// </summary>
    private const float Lanes = 3.5f, Front = 6.2f, Crossing = 24f;
    private static readonly string[] Walls = ["EBDCBF", "B5D3C0", "E8BFA6", "F0D18C", "A9C9D2", "D99A72", "F2E9D8", "C9D3A8", "8FBDB4", "E3AFA0"];
    private static readonly string[] Accents = ["C8443A", "2F7F86", "E39A2D", "3F6B4E", "35547F", "A94F6A"];

    public override string Output => "town/corner";

    public override IReadOnlyList<string> Inputs => [];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/Town"];

    public override void Bake(BakeContext context)
    {
        var mesh = new MeshBuilder();
        var collision = new CollisionData();
        // Ground goes first, while the builder still has its initial pose; Row leaves the pose of
        // its last house behind.
        Ground(mesh, collision);
        // Each row runs from left to right for somebody facing it, so the two sides of the street
        // go in opposite directions.
        Row(mesh, collision, new Vector2(Front, Crossing - Front), new Vector2(Front, -30f), 3);
        Row(mesh, collision, new Vector2(-Front, -30f), new Vector2(-Front, Crossing - Front), 11);
        Row(mesh, collision, new Vector2(Front, 70f), new Vector2(Front, Crossing + Front), 21);
        Row(mesh, collision, new Vector2(-Front, Crossing + Front), new Vector2(-Front, 70f), 31);

        List<MeshData> meshes = mesh.Meshes();
        // The bake is given all meshes and lamps before the first is lit, so houses in different
        // meshes can be taken into account.
        var light = new LightBake(meshes, mesh.Lamps);
        int number = 0;
        foreach (MeshData data in meshes)
        {
            light.Light(data);
            // The file is closed at the end of each turn; numbers begin at 1.
            using var file = new BinaryWriter(File.Create(Path.Combine(context.Output, $"corner-{++number}.mesh")));
            data.Write(file);
        }

        using var solid = new BinaryWriter(File.Create(Path.Combine(context.Output, "corner.collision")));
        collision.Write(solid);
        context.Report($"{mesh.TriangleCount} triangles");
    }

    private static void Ground(MeshBuilder mesh, CollisionData collision)
    {
        // 81 by 121 points, one metre apart, span -40 to 40 and -40 to 80, the same area that is
        // built below.
        var heights = new Field(-40, -40, 81, 121);
        var road = new Field(-40, -40, 81, 121);
        var pavement = new Field(-40, -40, 81, 121);
        // Both fields are negative inside their area. The road takes a soft minimum of the two
        // streets, which rounds the kerb at the corners; the house fronts keep sharp ones.
        road.Fill(p => Soft(MathF.Abs(p.X) - Lanes, MathF.Abs(p.Y - Crossing) - Lanes, 3f));
        pavement.Fill(p => MathF.Min(MathF.Abs(p.X) - Front, MathF.Abs(p.Y - Crossing) - Front));
        // A point on the road is inside the pavement's field too, and the garden has no field at
        // all, so the list goes from the innermost area to whatever is left.
        var ground = new GroundMesher(heights,
        [
            new GroundLayer("road", Paint.Asphalt(Color.Parse("6C6A72")), GroundKind.Asphalt, 0f, road),
            new GroundLayer("pavement", Paint.Paving(Color.Parse("AD9F8B")), GroundKind.Paving, Kerb.Height, pavement),
            new GroundLayer("garden", Paint.Grass(Color.Parse("7C9A55")), GroundKind.Grass, Kerb.Height, null),
        ]);
        ground.Build(mesh, -40, -40, 40, 80, 1);
        ground.Build(collision, -40, -40, 40, 80, 4);
        foreach (List<Vector2> line in Kerb.Edges(road))
        {
            Kerb.Build(_ => mesh, line, p => heights.Sample(p), false);
        }
    }

    private static float Soft(float a, float b, float reach)
    {
        // The nearer the two values, the more is taken off: with a reach of 3 and both at 0 the
        // result is -0.75, and from a difference of 3 on it is the plain minimum.
        float near = MathF.Max(reach - MathF.Abs(a - b), 0f) / reach;
        return MathF.Min(a, b) - near * near * reach / 4f;
    }

    /// <summary>Houses from left to right, as one sees them from the street.</summary>
    private static void Row(MeshBuilder mesh, CollisionData collision, Vector2 from, Vector2 to, int seed)
    {
        var random = new Random(seed);
        Vector2 along = Vector2.Normalize(to - from);
        // The vector handed to Yaw stands square to the row and points away from the street, into
        // the houses.
        float length = (to - from).Length(), yaw = Maths.Yaw(new Vector3(-along.Y, 0f, along.X));
        // Houses are about 4.7 m wide and stretch to fill the row: 47.8 m make ten of 4.78.
        int count = (int)MathF.Round(length / 4.7f);
        float width = length / count;
        for (int i = 0; i < count; i++)
        {
            Vector2 at = from + along * (i * width);
            // The order of these draws is part of the result: moving or adding one changes the
            // houses after it.
            var house = new House
            {
                Width = width,
                Floors = 2 + random.Next(2),
                Seed = seed * 100 + i,
                Sign = random.Next(Sheet.Signs),
                Wall = Color.Parse(Walls[random.Next(Walls.Length)]),
                Accent = Color.Parse(Accents[random.Next(Accents.Length)]),
                LeftFree = i == 0,
                RightFree = i == count - 1,
            };
            mesh.Pose = new Pose(new Vector3(at.X, Kerb.Height, at.Y), yaw);
            mesh.Ground = Kerb.Height;
            ShopHouse.Build(mesh, house);
            // The centre is given in the house's own space and turned by its pose, and the sizes
            // are halves. The extra 0.6 m sinks the box into the ground and lifts it above the
            // roof by as much.
            collision.Boxes.Add(new CollisionBox(
                mesh.Pose.Point(new Vector3(width / 2f, house.Height / 2f, house.Depth / 2f)),
                new Vector3(width / 2f, house.Height / 2f + 0.6f, house.Depth / 2f), yaw, GroundKind.Tiles));
        }
    }
}
