using System.Diagnostics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Painting;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Game.Town;

namespace Corvane.ContentBuilder.Town;

/// <summary>Quick answers for whoever changes the plan: <c>town-check</c> walks through it, <c>town-map FILE.png</c> draws it.</summary>
public static class TownTools
{
    public static bool Knows(string name) => name is "town-check" or "town-map";

    public static int Run(string repository, IReadOnlyList<string> arguments)
    {
        var watch = Stopwatch.StartNew();
        try
        {
            string folder = Path.Combine(repository, "content", "town");
            var layout = new TownLayout(TownPlan.Read(Path.Combine(folder, "plan.txt")), Sign.Read(Path.Combine(folder, "signs.txt")), Trades.Read(folder));
            if (arguments[0] == "town-map")
            {
                string file = arguments.Count > 1 ? arguments[1] : "town.png";
                new MapPainter(layout).Paint().Large.Save(file);
                Console.WriteLine($"{file} drawn in {watch.Elapsed.TotalSeconds:0.0} s");
                return 0;
            }

            TownPlaces places = new PlacesWriter(layout).Write([]);
            var check = new TownCheck(layout, places);
            check.Complaints.ForEach(Console.WriteLine);
            Console.WriteLine($"{layout.Houses.Count} houses, {layout.Buildings.Count} buildings, {layout.Things.Count} things, {check.Walkable} m² to walk on, {check.Complaints.Count} complaints, {watch.Elapsed.TotalSeconds:0.0} s");
            return check.Complaints.Count == 0 ? 0 : 1;
        }
        catch (InvalidDataException fault)
        {
            Console.Error.WriteLine(fault.Message);
            return 1;
        }
    }
}
