using System.Diagnostics;
using Corvane.Engine;
using Corvane.Engine.Storage;
using Corvane.Game.Core;
using Corvane.Game.Save;
using Corvane.Game.Start;

namespace Corvane.Soak;

/// <summary>The real game as a player has it, without a window: frames at their own pace, with everything else beside them.</summary>
internal sealed class PlayedGame : IDisposable
{
    private const double FrameSeconds = 1.0 / 60.0;

    private readonly string _saves = Directory.CreateTempSubdirectory("corvane-soak-").FullName;
    private readonly Stopwatch _clock = new();
    private readonly List<double> _frames = [];

    private readonly bool _isHurried;

    /// <param name="isHurried">Plays as fast as it can, and waits for all that is loaded.</param>
    /// <param name="kept">A folder with a saved game that is there when it begins.</param>
    public PlayedGame(bool isHurried = false, string? kept = null)
    {
        _isHurried = isHurried;
        if (kept != null)
        {
            CopySaves(kept, _saves);
        }

        Host = CorvaneGame.Create(_saves, false, isHurried, seed: 1);
        Host.Log.Written += line =>
        {
            if (line.Level == LogLevel.Error)
            {
                Errors++;
                Console.WriteLine(line.Text);
            }
        };
        CorvaneGame.Start(Host);
    }

    public Host Host { get; }

    public int Errors { get; private set; }

    public GameManager Manager => Host.World.Find<GameManager>()!;

    /// <summary>From the main menu into a new game.</summary>
    public void StartNew()
    {
        PlayUntil(() => Manager is { IsLoading: false, CurrentScene.IsMainMenu: true });
        Manager.StartGame();
        PlayUntil(() => Manager is { IsLoading: false, CurrentScene.IsMainMenu: false } && Manager.GetPlayer() != null);
    }

    public void PlayUntil(Func<bool> condition, double seconds = 60.0)
    {
        for (double end = Host.Time.RealNow + seconds; !condition();)
        {
            if (Host.Time.RealNow > end)
            {
                throw new TimeoutException("The game doesn't get there.");
            }

            Play();
        }
    }

    public void Play(double seconds)
    {
        for (double end = Host.Time.RealNow + seconds; Host.Time.RealNow < end;)
        {
            Play();
        }
    }

    /// <summary>Saves the game that is played, and copies it where the next run finds it.</summary>
    public void Keep(string folder)
    {
        SaveSystemManager saves = Host.Services.Resolve<SaveSystemManager>()!;
        Task<SaveResult> saving = saves.SaveGameAsync(saves.LiveSlot);
        PlayUntil(() => saving.IsCompleted);
        if (!saving.Result.IsSaved)
        {
            throw new IOException($"The game can't be saved: {saving.Result.ReasonKey}");
        }

        CopySaves(_saves, folder);
    }

    /// <summary>Tells the mean and the worst of the frames since the last report.</summary>
    public (double Mean, double Worst) TakeFrameTimes()
    {
        (double, double) times = _frames.Count == 0 ? default : (_frames.Average(), _frames.Max());
        _frames.Clear();
        return times;
    }

    /// <summary>What the game holds, once everything that nobody needs is gone.</summary>
    public static double UsedMegabytes()
    {
        for (int i = 0; i < 3; i++)
        {
            GC.Collect();
            GC.WaitForPendingFinalizers();
        }

        return GC.GetTotalMemory(true) / 1e6;
    }

    public void Dispose()
    {
        Host.Dispose();
        Directory.Delete(_saves, true);
    }

    internal static void CopySaves(string from, string to)
    {
        Directory.CreateDirectory(to);
        foreach (string file in (string[])[.. Directory.GetFiles(from, "*" + SaveFiles.Ending), .. Directory.GetFiles(from, "*.key")])
        {
            File.Copy(file, Path.Combine(to, Path.GetFileName(file)), true);
        }
    }

    public void Play()
    {
        _clock.Restart();
        Host.Frame(FrameSeconds);
        _frames.Add(_clock.Elapsed.TotalMilliseconds);
        double left = FrameSeconds - _clock.Elapsed.TotalSeconds;
        if (left > 0.0 && !_isHurried)
        {
            Thread.Sleep(TimeSpan.FromSeconds(left));
        }
    }
}
