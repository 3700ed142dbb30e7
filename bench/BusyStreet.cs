/*
 * Plays the whole game undrawn until the street is full of people, then measures it one frame at a
 * time. A derived benchmark has to call GoOut in its global setup: that makes the host which Frame
 * steps and GoHome disposes. Waiting is counted in frames of a sixtieth of a second, not by the
 * clock.
 */
using BenchmarkDotNet.Attributes;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Start;
using Corvane.Game.Town.Crowd;

namespace Corvane.Bench;

/// <summary>The real game on a busy street corner, nothing drawn, for whatever is measured there frame by frame.</summary>
public abstract class BusyStreet
{
    private string _saves = "";

    protected Host Host { get; private set; } = null!;

    [GlobalCleanup]
    public void GoHome()
    {
        // The host goes first, because it was given the folder that is deleted next.
        Host.Dispose();
        Directory.Delete(_saves, true);
    }

    [Benchmark]
    public void Frame() => Host.Frame(1.0 / 60.0);

    protected FigurantPool GoOut()
    {
        _saves = Directory.CreateTempSubdirectory("corvane-bench-").FullName;
        Host = CorvaneGame.Create(_saves, isDeveloper: false, isDeterministic: true, seed: 3);
        CorvaneGame.Start(Host);
        PlayUntil(() => Host.World.Find<GameManager>() is { IsLoading: false, CurrentScene: not null });
        Host.Services.Resolve<GameManager>()!.StartGame();
        PlayUntil(() => Host.World.Find<PlayerManager>() != null && Host.World.Find<GameManager>() is { IsLoading: false });
        FigurantPool people = Host.World.Find<FigurantPool>()!;
        PlayUntil(() => people.Count >= people.config!.maxActiveFigurants);
        return people;
    }

    private void PlayUntil(Func<bool> condition)
    {
        // 36,000 frames of a sixtieth are ten minutes of game time. The condition is asked before
        // each frame, so one that already holds costs none.
        for (int i = 0; i < 36_000 && !condition(); i++)
        {
            Frame();
        }

        // Asked once more, since the loop also ends when its frames run out.
        if (!condition())
        {
            throw new InvalidOperationException("The street doesn't fill.");
        }
    }
}
