using BenchmarkDotNet.Attributes;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Town.Crowd;

namespace Corvane.Bench;

/// <summary>A frame of the real game in the street, nothing drawn. The people may cost one millisecond: the difference between the two.</summary>
[MemoryDiagnoser]
public class PeopleInTheStreet
{
    private Host _host = null!;
    private string _saves = "";

    [Params(false, true)]
    public bool WithPeople { get; set; }

    [GlobalSetup]
    public void GoOut()
    {
        _saves = Directory.CreateTempSubdirectory("corvane-bench-").FullName;
        _host = CorvaneGame.Create(_saves, isDeveloper: false, isDeterministic: true, seed: 3);
        CorvaneGame.Start(_host);
        PlayUntil(() => _host.World.Find<GameManager>() is { IsLoading: false, CurrentScene: not null });
        _host.Services.Resolve<GameRegistry>()!.StartGame();
        PlayUntil(() => _host.World.Find<PlayerManager>() != null && _host.World.Find<GameManager>() is { IsLoading: false });
        FigurantPool pool = _host.World.Find<FigurantPool>()!;
        PlayUntil(() => pool.Count >= pool.config!.maxActiveFigurants);
        pool.Enabled = WithPeople;
    }

    [GlobalCleanup]
    public void GoHome()
    {
        _host.Dispose();
        Directory.Delete(_saves, true);
    }

    [Benchmark]
    public void Frame() => _host.Frame(1.0 / 60.0);

    private void PlayUntil(Func<bool> condition)
    {
        for (int i = 0; i < 36_000 && !condition(); i++)
        {
            _host.Frame(1.0 / 60.0);
        }

        if (!condition())
        {
            throw new InvalidOperationException("The street doesn't fill.");
        }
    }
}
