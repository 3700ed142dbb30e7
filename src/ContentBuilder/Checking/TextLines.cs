namespace Corvane.ContentBuilder.Checking;

/// <summary>Reads authored text files and remembers the line at work, so that whatever goes wrong there can be told with its place.</summary>
internal static class TextLines
{
    [ThreadStatic]
    private static (string File, int Number) t_at;

    /// <summary>The file's name without its folder, and the line; 0 where no line is at work.</summary>
    public static (string File, int Number) At => t_at;

    public static IEnumerable<string> Read(string path)
    {
        string file = Path.GetFileName(path);
        int number = 0;
        foreach (string line in File.ReadLines(path))
        {
            t_at = (file, ++number);
            yield return line;
        }

        t_at = (file, 0);
    }

    /// <summary>Says that a line read before is at work again.</summary>
    public static void Return(string file, int number) => t_at = (file, number);
}
