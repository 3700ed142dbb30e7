using System.Runtime.InteropServices;

namespace Corvane.ContentBuilder.Baking;

/// <summary>
/// What took long to bake is kept for all checkouts on this machine, by what it was made from. One checkout bakes a
/// folder at a time; the others wait and take the result.
/// </summary>
internal sealed partial class SharedResults
{
    private const int KeptForEach = 4;
    private const string Unfinished = "unfinished";

    /// <summary>The large files. They are replaced as a whole and never written over, so that one on the disk is enough for all checkouts.</summary>
    private static readonly string[] s_linked = [".mesh", ".person", ".light"];

    /// <summary>What nobody has taken for so long was made from content that is gone; the last one stays.</summary>
    private static readonly TimeSpan s_forgotten = TimeSpan.FromDays(2);

    /// <summary>Whoever has just asked for one may still be copying it.</summary>
    private static readonly TimeSpan s_copied = TimeSpan.FromMinutes(15);

    private readonly string _folder = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), "corvane-army", "baked");

    public IDisposable TakeTurn(string output) => Turn.Take(Path.Combine(_folder, Name(output) + ".lock"));

    /// <summary>Copies a kept result into the given folders; false when nobody has made it.</summary>
    public bool TryFetch(string output, string key, ReadOnlySpan<string> folders)
    {
        string kept = Path.Combine(_folder, Name(output), key);
        if (!Directory.Exists(kept))
        {
            return false;
        }

        Directory.SetLastWriteTimeUtc(kept, DateTime.UtcNow);
        for (int i = 0; i < folders.Length; i++)
        {
            Replace(Path.Combine(kept, i.ToString()), folders[i]);
        }

        Clean(Path.Combine(_folder, Name(output)));

        return true;
    }

    public void Keep(string output, string key, ReadOnlySpan<string> folders)
    {
        string home = Path.Combine(_folder, Name(output));
        string unfinished = Path.Combine(home, Unfinished);
        for (int i = 0; i < folders.Length; i++)
        {
            Replace(folders[i], Path.Combine(unfinished, i.ToString()));
        }

        string kept = Path.Combine(home, key);
        if (Directory.Exists(kept))
        {
            Directory.Delete(kept, true);
        }

        Directory.Move(unfinished, kept);
        Clean(home);
    }

    private static void Clean(string home)
    {
        string[] kept = [.. Directory.GetDirectories(home).Where(static folder => Path.GetFileName(folder) != Unfinished).OrderByDescending(Directory.GetLastWriteTimeUtc)];
        for (int i = 1; i < kept.Length; i++)
        {
            if (DateTime.UtcNow - Directory.GetLastWriteTimeUtc(kept[i]) > (i >= KeptForEach ? s_copied : s_forgotten))
            {
                try
                {
                    Directory.Delete(kept[i], true);
                }
                catch (DirectoryNotFoundException)
                {
                    // Another build tidies up at the same time.
                }
            }
        }
    }

    private static string Name(string output) => output.Replace('/', '-');

    private static void Replace(string from, string to)
    {
        if (Directory.Exists(to))
        {
            Directory.Delete(to, true);
        }

        Directory.CreateDirectory(to);
        if (!Directory.Exists(from))
        {
            return;
        }

        foreach (string file in Directory.EnumerateFiles(from, "*", SearchOption.AllDirectories))
        {
            string target = Path.Combine(to, Path.GetRelativePath(from, file));
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            if (!s_linked.Contains(Path.GetExtension(file)) || !TryLink(file, target))
            {
                File.Copy(file, target);
            }
        }
    }

    /// <summary>Gives a file a second name. That works only on the same disk, and not on every one.</summary>
    private static bool TryLink(string file, string name) =>
        OperatingSystem.IsWindows() ? LinkOnWindows(name, file, 0) : Link(file, name) == 0;

    [LibraryImport("libc", EntryPoint = "link", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int Link(string file, string name);

    [LibraryImport("kernel32", EntryPoint = "CreateHardLinkW", StringMarshalling = StringMarshalling.Utf16)]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool LinkOnWindows(string name, string file, nint reserved);
}
