namespace Corvane.Engine.Content;

/// <summary>Finds the built content: beside the program when it is shipped, in artifacts/content of the repository while it is made.</summary>
public static class ContentFolder
{
    private const string List = "content.list";

    public static string Find()
    {
        if (IsBeside(AppContext.BaseDirectory))
        {
            return Path.Combine(AppContext.BaseDirectory, "content");
        }

        for (DirectoryInfo? at = new(AppContext.BaseDirectory); at != null; at = at.Parent)
        {
            string built = Path.Combine(at.FullName, "artifacts", "content");
            if (File.Exists(Path.Combine(built, List)))
            {
                return built;
            }
        }

        throw new DirectoryNotFoundException("The game's content is missing: no folder 'content' beside the program. Build it with 'dotnet build'.");
    }

    /// <summary>Whether a finished game lies in this folder.</summary>
    public static bool IsBeside(string program) => File.Exists(Path.Combine(program, "content", List));

    /// <summary>Raises when files that were built are gone: the game would start all the same, and leave the player in the void.</summary>
    public static void Check(string folder)
    {
        string[] missing = [.. File.ReadLines(Path.Combine(folder, List)).Where(file => !File.Exists(Path.Combine(folder, file)))];
        if (missing.Length > 0)
        {
            throw new FileNotFoundException($"The game's content is incomplete: '{missing[0]}'{(missing.Length > 1 ? $" and {missing.Length - 1} more files are" : " is")} missing in {folder}. Make it anew with 'dotnet build'.");
        }
    }
}
