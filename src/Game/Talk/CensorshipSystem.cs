using System.Text.RegularExpressions;

namespace Corvane.Game.Talk;

/// <summary>Covers swear words of both languages, however long somebody draws them out. A dog is called "anjing", and this town is full of them.</summary>
public static class CensorshipSystem
{
    public static IReadOnlyList<string> BadWords { get; } =
    [
        "fuck", "shit", "bitch", "asshole", "dick", "pussy", "damn", "bastard",
        "babi", "bangsat", "kontol", "memek", "jembut", "ngentot", "tolol", "goblok", "pantek", "kacuk", "puki", "asu", "bajingan",
    ];

    private static readonly Regex[] s_patterns =
        [.. BadWords.Select(word => new Regex($@"\b{string.Concat(word.Select(letter => $"{letter}+"))}\b", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant))];

    public static string CensorText(string text)
    {
        if (string.IsNullOrEmpty(text))
        {
            return text;
        }

        foreach (Regex pattern in s_patterns)
        {
            text = pattern.Replace(text, static match => new string('*', match.Length));
        }

        return text;
    }
}
