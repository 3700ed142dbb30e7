/*
 * Cuts a sheet into lines of words and drops those left empty, but counts them, so numbers match
 * the file.
 */
namespace Corvane.ContentBuilder.Sound;

/// <summary>One line of a sound file, without its comment, cut into words.</summary>
internal sealed record SheetLine(string File, int Number, bool IsIndented, string[] Words)
{
    public static IReadOnlyList<SheetLine> Read(string path, string file)
    {
        var lines = new List<SheetLine>();
        int number = 0;
        foreach (string text in System.IO.File.ReadLines(path))
        {
            number++;
            // A # starts a comment only at the start of the line or after a space, so "C#4" stays
            // whole.
            int comment = text.StartsWith('#') ? 0 : text.IndexOf(" #", StringComparison.Ordinal);
            string own = comment >= 0 ? text[..comment] : text;
            string[] words = own.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
            if (words.Length > 0)
            {
                lines.Add(new SheetLine(file, number, char.IsWhiteSpace(own[0]), words));
            }
        }

        return lines;
    }
}
