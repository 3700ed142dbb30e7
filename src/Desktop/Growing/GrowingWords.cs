using System.Globalization;
using System.Text.Json;
using Corvane.Engine.Localisation;
using Corvane.Engine.Storage;

namespace Corvane.Desktop.Growing;

/// <summary>What is said while the town grows, out of the authored texts: the finished ones are only being made.</summary>
internal sealed class GrowingWords
{
    private static readonly JsonDocumentOptions s_relaxed = new() { AllowTrailingCommas = true, CommentHandling = JsonCommentHandling.Skip };

    private readonly Dictionary<string, string> _texts;

    public GrowingWords(string repository, string savesFolder)
    {
        string language = Texts.Languages[Math.Clamp(LanguageOf(savesFolder), 0, Texts.Languages.Count - 1)];
        _texts = JsonSerializer.Deserialize<Dictionary<string, string>>(
            File.ReadAllText(Path.Combine(repository, "content", "texts", language, "UI", "growing.json")),
            new JsonSerializerOptions { AllowTrailingCommas = true, ReadCommentHandling = JsonCommentHandling.Skip })!;
        Lines = [.. _texts.Where(static text => char.IsAsciiDigit(text.Key[^1])).Select(static text => text.Value)];
    }

    public string Title => _texts["GROWING_TITLE"];

    /// <summary>One after the other while one waits.</summary>
    public IReadOnlyList<string> Lines { get; }

    /// <param name="seconds">How long it will still take; null while nobody knows.</param>
    public string Rest(double? seconds) => _texts["GROWING_ONCE"] + seconds switch
    {
        null => "",
        < 60.0 => " " + _texts["GROWING_SOON"],
        _ => " " + string.Format(CultureInfo.InvariantCulture, _texts["GROWING_MINUTES"], Math.Max(2, (int)Math.Ceiling(seconds.Value / 60.0))),
    };

    /// <summary>The one of the last game.</summary>
    private static int LanguageOf(string savesFolder)
    {
        try
        {
            using JsonDocument kept = JsonDocument.Parse(File.ReadAllText(Path.Combine(savesFolder, Preferences.FileName)), s_relaxed);
            return kept.RootElement.TryGetProperty("LANGUAGE", out JsonElement language) && language.TryGetInt32(out int number) ? number : 0;
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException or JsonException or InvalidOperationException)
        {
            // The game itself tells about damaged settings as soon as it starts.
            return 0;
        }
    }
}
