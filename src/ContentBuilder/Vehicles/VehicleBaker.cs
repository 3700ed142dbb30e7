/*
 * Reads the vehicle shapes and writes their meshes into the output folder. For each shape Bake has
 * VehicleBuilder make the facets, near level first and then the middle one, and gives them to a
 * VehicleMesher. Its local Write then picks the facets of one moving part by their group and
 * stores them in a file of their own, named after shape, part and level.
 */
using System.Numerics;
using Corvane.ContentBuilder.Baking;
using Corvane.ContentBuilder.Town;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Vehicles;

/// <summary>Builds everything that rides: motorcycles in the parts that move, vehicles of the traffic in one piece. And what riders wear on their heads.</summary>
public sealed class VehicleBaker : Baker
{
    public override string Output => "vehicles";

    /// <summary>
    /// Bake reads the shapes from this same list. Names must differ across both files, since the
    /// later shape would overwrite the meshes of the earlier one.
    /// </summary>
    public override IReadOnlyList<string> Inputs => ["vehicles/shapes.txt", "vehicles/helmets.txt"];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/Vehicles", "ContentBuilder/Town/MeshBuilder.cs", "ContentBuilder/Town/Paint.cs", "Engine/Graphics/MeshPacker.cs"];

    public override void Bake(BakeContext context)
    {
        List<VehicleShape> shapes = [.. Inputs.SelectMany(file => VehicleShape.ReadAll(Path.Combine(context.Content, file)))];
        int triangles = 0;
        foreach (VehicleShape shape in shapes)
        {
            // Set in the first round and kept for the second, so the near level has to come first
            // in the list.
            VehicleMesher? near = null;
            foreach ((Detail detail, string ending) in (ReadOnlySpan<(Detail, string)>)[(Detail.Near, ""), (Detail.Middle, "-middle")])
            {
                IReadOnlyList<SolidBuilder.Facet> facets = VehicleBuilder.Build(shape, detail);
                triangles += facets.Count;
                context.Report($"{shape.Name}{ending} has {facets.Count} triangles");
                var mesher = new VehicleMesher(facets);
                near ??= mesher;
                // Follows the level that is being written: a near model that stands in for a
                // middle one is built without it.
                bool hasLine = detail == Detail.Near;
                if (shape.IsTraffic)
                {
                    // For those that only stand about.
                    Write("", static _ => true, Vector3.Zero, Quaternion.Identity);
                }

                var wheel = Maths.Turn(180f);
                Write("-body", static group => group == VehicleGroup.Body, Vector3.Zero, Quaternion.Identity);
                Write("-lamp", static group => group == VehicleGroup.BrakeLamp, Vector3.Zero, Quaternion.Identity);
                // Steer, Front and Rear of a shape hold the height in X and the place ahead in Y,
                // hence the order here. The parts that move get their own origin.
                Write("-steer", static group => group == VehicleGroup.Steer, new Vector3(0f, shape.Steer.X, shape.Steer.Y), Maths.Turn(0f, -shape.Rake));
                Write("-front", static group => group == VehicleGroup.Front, new Vector3(0f, shape.Front.X, shape.Front.Y), wheel);
                Write("-rear", static group => group == VehicleGroup.Rear, new Vector3(0f, shape.Rear.X, shape.Rear.Y), wheel);

                void Write(string part, Func<VehicleGroup, bool> groups, Vector3 origin, Quaternion turn)
                {
                    // What only the near model has is small enough for the others too.
                    if ((mesher.Build(groups, origin, turn, hasLine) ?? near.Build(groups, origin, turn, hasLine)) is { } mesh)
                    {
                        // Reached only if one of the two meshers has something for the part, so a
                        // shape without a brake lamp leaves no "-lamp" file. The file is closed at
                        // the end of each call.
                        using var file = new BinaryWriter(File.Create(Path.Combine(context.Output, shape.Name + part + ending + ".mesh")));
                        mesh.Write(file);
                    }
                }
            }
        }

        context.Report($"{shapes.Count} vehicles, {triangles} triangles");
    }
}
