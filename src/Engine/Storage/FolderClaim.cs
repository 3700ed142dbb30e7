namespace Corvane.Engine.Storage;

/// <summary>Keeps a folder for one running game. The system takes the claim back when the game ends, however it does.</summary>
public sealed class FolderClaim : IDisposable
{
    private const string FileName = "in-use";

    private readonly FileStream? _file;

    /// <summary>Whether files can be kept in the folder.</summary>
    public bool IsWritable => _file != null;

    private FolderClaim(FileStream? file) => _file = file;

    /// <summary>Nothing when another game has the folder. One that can't be written needs no claim.</summary>
    public static FolderClaim? Take(string folder)
    {
        string path = Path.Combine(folder, FileName);
        try
        {
            Directory.CreateDirectory(folder);
            return new FolderClaim(new FileStream(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None));
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            return IsHeld(path) ? null : new FolderClaim(null);
        }
    }

    public void Dispose() => _file?.Dispose();

    private static bool IsHeld(string path)
    {
        try
        {
            new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.Read).Dispose();
            return false;
        }
        catch (Exception failure) when (failure is FileNotFoundException or DirectoryNotFoundException or UnauthorizedAccessException)
        {
            return false;
        }
        catch (IOException)
        {
            return true;
        }
    }
}
