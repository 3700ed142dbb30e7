using System.Collections.Concurrent;

namespace Corvane.ContentBuilder.Baking;

/// <summary>Pieces of work in their order, from which somebody who waits for one may have it brought forward.</summary>
/// <param name="nameOf">By which name it is asked for.</param>
internal sealed class Errands<T>(IEnumerable<T> all, Func<T, string> nameOf) where T : class
{
    private readonly List<T> _left = [.. all];

    /// <summary>The next one; null when nothing is left. Any thread may ask.</summary>
    public T? Take()
    {
        lock (_left)
        {
            if (_left.Count == 0)
            {
                return null;
            }

            int next = Math.Max(0, _left.FindIndex(one => Errands.IsWanted(nameOf(one))));
            T taken = _left[next];
            _left.RemoveAt(next);
            return taken;
        }
    }
}

/// <summary>What somebody waits for: the game names such files, one a line.</summary>
internal static class Errands
{
    private static readonly ConcurrentDictionary<string, bool> s_wanted = [];

    public static bool IsWanted(string file) => !s_wanted.IsEmpty && s_wanted.ContainsKey(file);

    /// <summary>Whether somebody waits for something in a folder.</summary>
    public static bool IsAnyWanted(string folder) => !s_wanted.IsEmpty && s_wanted.Keys.Any(file => file.StartsWith(folder + Path.DirectorySeparatorChar, StringComparison.Ordinal) && !File.Exists(file));

    public static void Listen(TextReader from) => new Thread(() =>
    {
        while (from.ReadLine() is { } file)
        {
            s_wanted[file] = true;
        }
    }) { IsBackground = true }.Start();
}
