/*
 * Reads the town's plan, signs and trades into one layout, then draws it, looks for signs hidden
 * from the street, or checks it. Run takes the command from the first argument and treats whatever
 * is neither town-map nor town-signs as the check, so other names have to be sorted out with Knows
 * beforehand. The result is an exit code: 0 when there is nothing to complain about, otherwise 1.
 */
using System.Diagnostics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Painting;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.ContentBuilder.Town.Things;
using Corvane.ContentBuilder.Vehicles;
using Corvane.Game.Town;

namespace Corvane.ContentBuilder.Town;

/// <summary>Quick answers for whoever changes the plan: <c>town-check</c> walks through it, <c>town-map FILE.png</c> draws it, <c>town-signs</c> reads all names from the street.</summary>
public static class TownTools
{
    public static bool Knows(string name) => name is "town-check" or "town-map" or "town-signs";

    /// <summary>
    /// The list must hold at least the command. The clock starts before the files are read, so the
    /// printed seconds include the reading.
    /// </summary>
    public static int Run(string repository, IReadOnlyList<string> arguments)
    {
        var watch = Stopwatch.StartNew();
        try
        {
            string folder = Path.Combine(repository, "content", "town");
            var layout = new TownLayout(TownPlan.Read(Path.Combine(folder, "plan.txt")), Sign.Read(Path.Combine(folder, "signs.txt")), Trades.Read(folder));
            if (arguments[0] == "town-map")
            {
                // Without a second argument the picture lands in the current directory, not in the
                // repository.
                string file = arguments.Count > 1 ? arguments[1] : "town.png";
                new MapPainter(layout).Paint().Large.Save(file);
                Console.WriteLine($"{file} drawn in {watch.Elapsed.TotalSeconds:0.0} s");
                return 0;
            }

            if (arguments[0] == "town-signs")
            {
                var scene = new TownScene(layout, new ParkedVehicles(VehicleShape.ReadAll(Path.Combine(repository, "content", "vehicles", "shapes.txt"))));
                scene.Build();
                string[] covered = [.. CoveredSigns.Find(layout, scene)];
                Array.ForEach(covered, Console.WriteLine);
                Console.WriteLine($"{covered.Length} signs can't be read from the street, {watch.Elapsed.TotalSeconds:0.0} s");
                return covered.Length == 0 ? 0 : 1;
            }

            TownPlaces places = new PlacesWriter(layout).Write([]);
            var check = new TownCheck(layout, places);
            check.Complaints.ForEach(Console.WriteLine);
            Console.WriteLine($"{layout.Houses.Count} houses, {layout.Buildings.Count} buildings, {layout.Things.Count} things, {check.Walkable} m² to walk on, {check.Complaints.Count} complaints, {watch.Elapsed.TotalSeconds:0.0} s");
            return check.Complaints.Count == 0 ? 0 : 1;
        }
        catch (InvalidDataException fault)
        {
            // Bad data ends with its message alone and no stack trace; other kinds of exception go
            // on to the caller.
            Console.Error.WriteLine(fault.Message);
            return 1;
        }
    }
}
