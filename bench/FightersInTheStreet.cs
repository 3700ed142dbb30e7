using BenchmarkDotNet.Attributes;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Town.Crowd;

namespace Corvane.Bench;

/// <summary>A frame of a fight against 24 on a busy street corner, nothing drawn. With camera and pedestrians they may cost two milliseconds.</summary>
[MemoryDiagnoser]
public class FightersInTheStreet
{
    private const string Everybody = "Rusher, Swarm, WeaponThrower, Berserker, Tank, CounterFighter, ShieldBearer, Grappler, FieldCommander, Medic, DirtyFighter, ChainWielder";

    private Host _host = null!;
    private string _saves = "";

    [Params(false, true)]
    public bool WithFighters { get; set; }

    [GlobalSetup]
    public void BeginFight()
    {
        _saves = Directory.CreateTempSubdirectory("corvane-bench-").FullName;
        _host = CorvaneGame.Create(_saves, isDeveloper: false, isDeterministic: true, seed: 3);
        CorvaneGame.Start(_host);
        PlayUntil(() => _host.World.Find<GameManager>() is { IsLoading: false, CurrentScene: not null });
        _host.Services.Resolve<GameRegistry>()!.StartGame();
        PlayUntil(() => _host.World.Find<PlayerManager>() != null && _host.World.Find<GameManager>() is { IsLoading: false });
        FigurantPool pool = _host.World.Find<FigurantPool>()!;
        PlayUntil(() => pool.Count >= pool.config!.maxActiveFigurants);
        _host.Services.Resolve<TestSwitches>()!.Config!.unlimitedHealth = true;
        if (WithFighters)
        {
            _host.Services.Resolve<EnemySpawner>()!.Challenge($"{Everybody}, {Everybody}");
        }

        for (int i = 0; i < 1200; i++)
        {
            Frame();
        }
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
            Frame();
        }

        if (!condition())
        {
            throw new InvalidOperationException("The fight doesn't begin.");
        }
    }
}
