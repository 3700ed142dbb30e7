using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Painting;

/// <summary>What a shop's board says and how it is painted.</summary>
public sealed record Sign(string Name, string Line, string Layout, Color Ground, Color Letters, string Houses)
{
    public static IReadOnlyList<Sign> Read(string file)
    {
        var signs = new List<Sign>();
        foreach (PlanLine line in PlanLine.Read(file))
        {
            if (!Color.TryParse(line.Word(3, "the ground's colour"), out Color ground) || !Color.TryParse(line.Word(4, "the letters' colour"), out Color letters))
            {
                throw line.Fault("colours are written as RRGGBB.");
            }

            signs.Add(new Sign(line.Words[0], line.Word(1, "the small line"), line.Word(2, "the layout"), ground, letters, line.Word(5, "the kind of house")));
        }

        return signs.Count <= Sheet.Signs ? signs : throw new InvalidDataException($"{Path.GetFileName(file)}: {signs.Count} signs, but there is room for {Sheet.Signs}.");
    }
}
