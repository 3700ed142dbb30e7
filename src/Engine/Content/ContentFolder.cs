namespace Corvane.Engine.Content;

/// <summary>Finds the built content: beside the program when it is shipped, in artifacts/content of the repository while it is made.</summary>
public static class ContentFolder
{
    public static string Find()
    {
        string beside = Path.Combine(AppContext.BaseDirectory, "content");
        if (File.Exists(Path.Combine(beside, "content.list")))
        {
            return beside;
        }

        for (DirectoryInfo? at = new(AppContext.BaseDirectory); at != null; at = at.Parent)
        {
            string built = Path.Combine(at.FullName, "artifacts", "content");
            if (File.Exists(Path.Combine(built, "content.list")))
            {
                return built;
            }
        }

        throw new DirectoryNotFoundException("The game's content is missing: no folder 'content' beside the program. Build it with 'dotnet build'.");
    }
}
