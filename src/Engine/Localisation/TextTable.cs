/*
 * Gathers the texts of one language from its JSON files into a dictionary keyed by table and key.
 * Read is the only way to get an instance: it parses file by file and hands each record to Add,
 * which keeps the valid entries. Problems go to the caller's tell, and reading continues after
 * them.
 */
using Corvane.Engine.Content;

namespace Corvane.Engine.Localisation;

/// <summary>The texts of one language: content/texts/en/UI.json, or all files of the folder content/texts/en/UI, are the table "UI".</summary>
public sealed class TextTable
{
    private readonly Dictionary<(string Table, string Key), ContentValue> _entries = [];

    private TextTable() { }

    /// <summary>Every entry with the place it was written at.</summary>
    public IReadOnlyDictionary<(string Table, string Key), ContentValue> Entries => _entries;

    /// <summary>Reads a language; a broken file is told and the others still count.</summary>
    public static TextTable Read(string dataFolder, string language, Action<ContentProblem> tell)
    {
        var table = new TextTable();
        string folder = Path.Combine(dataFolder, "texts", language);
        // A language without a folder gives an empty table, and nothing is told.
        if (!Directory.Exists(folder))
        {
            return table;
        }

        // The fixed order decides which of two equal keys wins, since Add keeps the first.
        foreach (string file in Directory.EnumerateFiles(folder, "*.json", SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            // The first part of the path names the table, so "UI.json" and "UI/menu/main.json"
            // both fill "UI".
            string name = Path.GetRelativePath(folder, file).Replace('\\', '/').Split('/')[0];
            try
            {
                table.Add(name.EndsWith(".json") ? name[..^".json".Length] : name,
                    ContentParser.ReadFile(dataFolder, Path.GetRelativePath(dataFolder, file).Replace('\\', '/')), tell);
            }
            catch (ContentException mistake)
            {
                tell(mistake.Problem);
            }
        }

        return table;
    }

    private void Add(string name, ContentValue record, Action<ContentProblem> tell)
    {
        for (int i = 0; i < record.Names.Count; i++)
        {
            ContentValue text = record.Items[i];
            if (text.Kind != ContentKind.Text)
            {
                tell(text.Problem($"'{record.Names[i]}' needs a text"));
            }
            else if (!_entries.TryAdd((name, record.Names[i]), text))
            {
                // The earlier text stays, and its file and line are told along with the place of
                // the refused one.
                ContentValue first = _entries[(name, record.Names[i])];
                tell(text.Problem($"'{record.Names[i]}' stands already in {first.File}({first.Line})"));
            }
        }
    }
}
