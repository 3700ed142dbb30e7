/*
 * Measures a frame of the busy street with and without a fight against 24, so that the difference
 * is what the fighters cost.
 */
using BenchmarkDotNet.Attributes;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Bench;

/// <summary>A fight against 24. With camera and pedestrians a frame may cost two milliseconds.</summary>
[MemoryDiagnoser]
public class FightersInTheStreet : BusyStreet
{
    /// <summary>
    /// Twelve names, which BeginFight puts in twice to get 24.
    /// </summary>
    private const string Everybody = "Rusher, Swarm, WeaponThrower, Berserker, Tank, CounterFighter, ShieldBearer, Grappler, FieldCommander, Medic, DirtyFighter, ChainWielder";

    [Params(false, true)]
    public bool WithFighters { get; set; }

    [GlobalSetup]
    public void BeginFight()
    {
        GoOut();
        Host.Services.Resolve<TestSwitches>()!.Config!.unlimitedHealth = true;
        if (WithFighters)
        {
            Host.Services.Resolve<EnemySpawner>()!.Challenge($"{Everybody}, {Everybody}");
        }

        // Both cases play these 20 seconds, so that they are measured equally long after the
        // street has filled.
        for (int i = 0; i < 1200; i++)
        {
            Frame();
        }
    }
}
