using Corvane.Engine.Content;

namespace Corvane.Engine.Localisation;

/// <summary>Every text that the player sees, by table and key, in the language of the moment.</summary>
public sealed class Texts
{
    /// <summary>The folders of the languages; a language is known by its place here.</summary>
    public static readonly IReadOnlyList<string> Languages = ["en", "id"];

    private readonly Host _host;
    private readonly TextTable?[] _tables = new TextTable?[Languages.Count];

    internal Texts(Host host) => _host = host;

    public int Language { get; private set; }

    /// <summary>Raised with the new language once all lookups answer in it.</summary>
    public event Action<int>? LanguageChanged;

    public void SetLanguage(int language)
    {
        if (language < 0 || language >= Languages.Count || language == Language)
        {
            return;
        }

        Language = language;
        _host.Tell(LanguageChanged, language);
    }

    public bool Has(string key, string table = "UI") => TableOf(Language).Entries.ContainsKey((table, key));

    /// <summary>The text with its values filled in. Without an entry it is the fallback, else a text that <see cref="IsMissing"/> knows.</summary>
    public string Get(string key, string table = "UI", IReadOnlyList<object?>? values = null, string? fallback = null)
    {
        string? text = TableOf(Language).Entries.TryGetValue((table, key), out ContentValue? entry) && entry.Text.Length > 0 ? entry.Text : fallback;
        return text == null ? $"No translation found: Missing Entry '{key}' in '{table}'" : TextFormat.Fill(text, values == null ? [] : [.. values]);
    }

    /// <summary>Whether an answer is no text to show: nothing, the bare key, or what a lookup says of a missing entry.</summary>
    public static bool IsMissing(string? text, string key) =>
        string.IsNullOrEmpty(text) || text == key || text.Contains("No translation found") || text.Contains("Missing Entry");

    private TextTable TableOf(int language) => _tables[language] ??= TextTable.Read(_host.Assets.Folder, Languages[language], _host.Assets.Tell);
}
