using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Painting;

/// <summary>What a shop's board says and how it is painted.</summary>
/// <param name="Hand">The sign writer.</param>
/// <param name="Like">The sign of the same trade that it takes turns with; −1 for one that the town is planned with.</param>
public sealed record Sign(string Name, string Line, string Layout, Color Ground, Color Letters, string Houses, SignHand Hand, int Like = -1)
{
    private const string Also = "also";

    /// <summary>The signs that the town is planned with come first, in their order, and then all that take turns with them.</summary>
    public static IReadOnlyList<Sign> Read(string file)
    {
        var signs = new List<Sign>();
        var others = new List<Sign>();
        foreach (PlanLine line in PlanLine.Read(file))
        {
            int at = line.Words[0] == Also ? 1 : 0;
            if (!Color.TryParse(line.Word(at + 3, "the ground's colour"), out Color ground) || !Color.TryParse(line.Word(at + 4, "the letters' colour"), out Color letters))
            {
                throw line.Fault("colours are written as RRGGBB.");
            }

            if (!Enum.TryParse(line.Option("hand") ?? nameof(SignHand.Plain), true, out SignHand hand))
            {
                throw line.Fault($"'{line.Option("hand")}' paints no signs; there are {string.Join(", ", Enum.GetNames<SignHand>()).ToLowerInvariant()}.");
            }

            var sign = new Sign(line.Word(at, "the name"), line.Word(at + 1, "the small line"), line.Word(at + 2, "the layout"), ground, letters, at == 0 ? line.Word(5, "the kind of house") : Also, hand, at == 0 ? -1 : signs.Count - 1);
            (at == 0 ? signs : others).Add(sign);
        }

        signs.AddRange(others);
        return signs.Count <= Sheet.Signs ? signs : throw new InvalidDataException($"{Path.GetFileName(file)}: {signs.Count} signs, but there is room for {Sheet.Signs}.");
    }
}
