/*
 * Builds five kinds of parked vehicle with twelve seeds each and compares the box round their
 * vertices with the footprint that Thing gives for the kind.
 */
using Corvane.ContentBuilder.Town;
using Corvane.ContentBuilder.Town.Things;
using Corvane.ContentBuilder.Vehicles;
using Corvane.Engine;

namespace Corvane.Game.Tests.Town;

public sealed class ParkedVehiclesTests
{
    private static readonly ParkedVehicles s_parked = new(VehicleShape.ReadAll(Path.Combine(MargaHarapanTests.Laid.Repository, "content", "vehicles", "shapes.txt")));

    /// <summary>People walk round the place that a vehicle takes. Only mirrors, open doors and handlebars may reach over it, and nothing into the ground.</summary>
    [Theory]
    [InlineData("angkot", 0.2f)]
    [InlineData("bus", 0.35f)]
    [InlineData("car", 0.2f)]
    [InlineData("becak", 0.25f)]
    [InlineData("scooter", 0.25f)]
    public void Vehicles_stand_on_the_ground_and_in_their_place(string kind, float over)
    {
        for (int seed = 0; seed < 12; seed++)
        {
            var mesh = new MeshBuilder();
            // Kinds that ParkedVehicles doesn't know come from Thing, but fill the same mesh and
            // are measured alike.
            if (ParkedVehicles.Knows(kind))
            {
                s_parked.Build(mesh, kind, seed);
            }
            else
            {
                Thing.Build(mesh, kind, seed, 1f);
            }

            Box bounds = Box.Of([.. mesh.Meshes().SelectMany(static part => part.Positions)]);
            var half = Thing.Footprint(kind) / 2f;
            Assert.InRange(bounds.Min.Y, -0.03f, 0.05f);
            // The side that reaches further counts, so a vehicle off its centre fails too. With a
            // footprint 2 m wide and 0.2 allowed over it, the reach must lie between 0.7 and 1.2
            // m; the lower bound catches a vehicle too small for its place.
            Assert.InRange(MathF.Max(bounds.Max.X, -bounds.Min.X), half.X * 0.7f, half.X + over);
            Assert.InRange(MathF.Max(bounds.Max.Z, -bounds.Min.Z), half.Y * 0.7f, half.Y + over);
        }
    }
}
