/*
 * Measures a street fight against nine while the first four enemies stand, lie or are knocked down
 * again and again. BeginFight runs for each value of FourOfThem, brings the fight to a steady
 * state and leaves the counter running for FrameOfTheFight. The inherited Frame is measured too,
 * but knocks nobody down.
 */
using BenchmarkDotNet.Attributes;
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Bench;

/// <summary>A fight of nine in which four fall all the time, lie, or stand like everybody. Falling may cost half a millisecond a frame, lying nothing.</summary>
[MemoryDiagnoser]
public class FallenFighters : BusyStreet
{
    private const int Fallen = 4, Fall = 90;

    private int _frame;

    public enum Lot
    {
        Stand,
        Lie,
        Fall,
    }

    [ParamsAllValues]
    public Lot FourOfThem { get; set; }

    [GlobalSetup]
    public void BeginFight()
    {
        GoOut();
        Host.Services.Resolve<TestSwitches>()!.Config!.unlimitedHealth = true;
        Host.Services.Resolve<EnemySpawner>()!.Challenge("Rusher, Swarm, Berserker, Tank, CounterFighter, Grappler, Medic, DirtyFighter, Swarm");
        // Ten seconds for the enemies to come: KnockDown needs at least four active ones.
        // Host.Frame is called directly, so that no fall is due yet.
        for (int i = 0; i < 600; i++)
        {
            Host.Frame(1.0 / 60.0);
        }

        if (FourOfThem == Lot.Lie)
        {
            KnockDown(1e6f);
        }

        // With Fall these frames already hold seven knockdowns, at 0, 90 and so on to 540.
        for (int i = 0; i < 600; i++)
        {
            FrameOfTheFight();
        }
    }

    [Benchmark]
    public void FrameOfTheFight()
    {
        // The counter moves only with Fall, whose knockdowns are 90 frames or 1.5 s apart.
        if (FourOfThem == Lot.Fall && _frame++ % Fall == 0)
        {
            KnockDown(1e6f);
        }

        Host.Frame(1.0 / 60.0);
    }

    private void KnockDown(float lying)
    {
        IReadOnlyList<EnemyAI> enemies = Host.Services.Resolve<EnemyAIManager>()!.GetActiveEnemies();
        for (int i = 0; i < Fallen; i++)
        {
            EnemyAI enemy = enemies[i];
            // Whoever still lies from the last time is brought up first, so that he can fall anew.
            enemy.Body.Recover();
            enemy.ApplyKnockdown(new HitData { HitDirection = enemy.Transform.Forward, KnockbackForce = enemy.Transform.Forward * -2f }, true, lying);
        }
    }
}
