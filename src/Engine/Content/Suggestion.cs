/*
 * Adds a hint to a complaint about an unknown name: the nearest known one by edit distance, or
 * nothing when none is near enough.
 */
namespace Corvane.Engine.Content;

/// <summary>What somebody may have meant by a misspelt name.</summary>
public static class Suggestion
{
    public static string For(string name, IEnumerable<string> known)
    {
        string? best = known.Where(other => Math.Abs(other.Length - name.Length) <= 2).MinBy(other => Distance(name, other));
        // Up to three letters allow one edit, longer names two or a quarter of their length:
        // twelve letters allow three.
        return best != null && Distance(name, best) <= (name.Length < 4 ? 1 : Math.Max(2, name.Length / 4)) ? $"; is '{best}' meant?" : "";
    }

    private static int Distance(string a, string b)
    {
        int[] row = [.. Enumerable.Range(0, b.Length + 1)];
        for (int i = 1; i <= a.Length; i++)
        {
            int diagonal = row[0];
            row[0] = i;
            for (int j = 1; j <= b.Length; j++)
            {
                int replaced = diagonal + (char.ToLowerInvariant(a[i - 1]) == char.ToLowerInvariant(b[j - 1]) ? 0 : 1);
                diagonal = row[j];
                row[j] = Math.Min(replaced, Math.Min(row[j], row[j - 1]) + 1);
            }
        }

        return row[^1];
    }
}
