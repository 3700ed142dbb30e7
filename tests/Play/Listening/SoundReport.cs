/*
 * Writes each table as a title line, one line per row and a blank line, with figures right-aligned
 * under their column.
 */
namespace Corvane.Play.Listening;

/// <summary>Tables that are read from top to bottom.</summary>
internal sealed class SoundReport(TextWriter page)
{
    public void Tell(string title, string[] columns, IEnumerable<(string Name, string[] Figures)> rows)
    {
        page.WriteLine($"{title,-30}{string.Concat(columns.Select(Cell))}");
        foreach ((string name, string[] figures) in rows)
        {
            // A row may have fewer figures than columns but not more, since each takes its width
            // from its column.
            page.WriteLine($"{name,-30}{string.Concat(figures.Select((figure, i) => figure.PadLeft(Cell(columns[i]).Length)))}");
        }

        page.WriteLine();
    }

    private static string Cell(string column) => "  " + column.PadLeft(6);
}
