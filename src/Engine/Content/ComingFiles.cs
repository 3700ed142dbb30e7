using System.Collections.Concurrent;

namespace Corvane.Engine.Content;

/// <summary>
/// Files of the content that another process is still making while the game is already played: what nobody needs in its
/// first hour. Whoever needs one all the same waits for it here.
/// </summary>
public static class ComingFiles
{
    private static readonly ConcurrentDictionary<string, bool> s_coming = [];

    /// <summary>Raised with a file for which somebody waits, so that it is made next.</summary>
    public static event Action<string>? Awaited;

    /// <summary>What whoever waits does meanwhile, again and again, on his own thread; at first he sleeps.</summary>
    public static Action? Meanwhile { get; set; }

    public static void Expect(string file) => s_coming[Path.GetFullPath(file)] = true;

    /// <summary>Nobody makes any of them any more: what isn't there now is missing.</summary>
    public static void ExpectNoMore() => s_coming.Clear();

    /// <summary>Whether it is there, or will be.</summary>
    public static bool Exists(string file) => File.Exists(file) || s_coming.ContainsKey(Path.GetFullPath(file));

    /// <summary>Whether somebody who asks for it would have to wait.</summary>
    public static bool IsComing(string file) => !s_coming.IsEmpty && s_coming.ContainsKey(Path.GetFullPath(file)) && !File.Exists(file);

    /// <summary>Waits for a file that is on its way. Others are there, or won't come.</summary>
    public static void Await(string file)
    {
        if (s_coming.IsEmpty || File.Exists(file) || !s_coming.ContainsKey(Path.GetFullPath(file)))
        {
            return;
        }

        Awaited?.Invoke(file);
        while (!File.Exists(file) && !s_coming.IsEmpty)
        {
            Thread.Sleep(20);
            Meanwhile?.Invoke();
        }
    }
}
