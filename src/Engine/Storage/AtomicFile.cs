namespace Corvane.Engine.Storage;

/// <summary>Writes files so that, whenever the power goes, either the old or the new content is there, never a mixture.</summary>
internal static class AtomicFile
{
    private const string SideEnding = ".writing";

    public static void Write(string path, ReadOnlySpan<byte> content)
    {
        string side = path + SideEnding;
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        try
        {
            using (var stream = new FileStream(side, FileMode.Create, FileAccess.Write, FileShare.None))
            {
                stream.Write(content);
                stream.Flush(true);
            }

            File.Move(side, path, true);
        }
        catch
        {
            // On a full disk the half-written side file would take the last room.
            TryDelete(side);
            throw;
        }
    }

    /// <summary>Removes what an interrupted write left behind.</summary>
    public static void RemoveLeftovers(string folder)
    {
        if (Directory.Exists(folder))
        {
            foreach (string side in Directory.EnumerateFiles(folder, "*" + SideEnding))
            {
                TryDelete(side);
            }
        }
    }

    /// <summary>Moves a file that can't be read out of the way, so that nothing overwrites it; gives its new name.</summary>
    public static string SetAside(string path, DateTime now)
    {
        string aside = $"{path}.{now:yyyyMMdd-HHmmss}.damaged";
        for (int i = 2; File.Exists(aside); i++)
        {
            aside = $"{path}.{now:yyyyMMdd-HHmmss}-{i}.damaged";
        }

        File.Move(path, aside);
        return Path.GetFileName(aside);
    }

    private static void TryDelete(string path)
    {
        try
        {
            File.Delete(path);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // A leftover harms nobody; the next start tries again.
        }
    }
}
