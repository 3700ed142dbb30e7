using System.Diagnostics;
using Corvane.Engine;
using Corvane.Game.Friends;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Play;

namespace Corvane.Soak;

/// <summary>The real game as a player has it: frames at their own pace, with everything else beside them.</summary>
internal sealed class PlayedGame : OpenGame
{
    private const double FrameSeconds = 1.0 / 60.0;

    private readonly Stopwatch _clock = new();
    private readonly List<double> _frames = [];
    private readonly bool _isHurried;

    /// <param name="isHurried">Plays as fast as it can, and waits for all that is loaded.</param>
    /// <param name="kept">A folder with a saved game that is there when it begins.</param>
    public PlayedGame(bool isHurried = false, string? kept = null, ulong seed = 1) : base(tellsStory: true, isDeterministic: isHurried, seed: seed, kept: kept)
    {
        _isHurried = isHurried;
        Host.Log.Written += line =>
        {
            if (line.Level == LogLevel.Error)
            {
                ErrorCount++;
                Console.WriteLine(line.Text);
            }
        };
    }

    public int ErrorCount { get; private set; }

    /// <summary>Travels to where somebody is at some hour, and arrives somewhere there.</summary>
    public QuestPlaces.Spot GoTo(NPCScheduleEntry entry)
    {
        QuestPlaces.Spot spot = Visitor.SetOut(Host, entry.near, entry.at, entry.yaw);
        Seconds(0.2);
        Until(() => !Registry.IsLoading);
        return spot;
    }

    /// <summary>Saves the game that is played, and copies it where the next run finds it.</summary>
    public void Keep(string folder)
    {
        SaveSystemManager saves = Service<SaveSystemManager>();
        Task<SaveResult> saving = saves.SaveGameAsync(saves.LiveSlot);
        Until(() => saving.IsCompleted);
        if (!saving.Result.IsSaved)
        {
            throw new IOException($"The game can't be saved: {saving.Result.ReasonKey}");
        }

        CopySaves(Saves, folder);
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

    public override void Frame()
    {
        _clock.Restart();
        base.Frame();
        _frames.Add(_clock.Elapsed.TotalMilliseconds);
        double left = FrameSeconds - _clock.Elapsed.TotalSeconds;
        if (left > 0.0 && !_isHurried)
        {
            Thread.Sleep(TimeSpan.FromSeconds(left));
        }
    }
}
