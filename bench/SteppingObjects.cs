/*
 * Measures how much the engine spends on stepping components and waiting routines, with no game on
 * top. The folder is made with the instance and deleted by Clear, so Fill can't follow Clear on
 * the same instance.
 */
using System.Collections;
using BenchmarkDotNet.Attributes;
using Corvane.Engine;

namespace Corvane.Bench;

/// <summary>One frame of the engine alone: 5,000 objects that step and 1,000 routines that wait.</summary>
[MemoryDiagnoser]
public class SteppingObjects
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-bench-").FullName;
    private Host _host = null!;

    private sealed class Stepper : Component
    {
        /// <summary>
        /// Gives each step a little work that changes something.
        /// </summary>
        private int _steps;

        protected override void OnFrame() => _steps++;
    }

    [GlobalSetup]
    public void Fill()
    {
        _host = new Host(new HostOptions { SavesFolder = _folder, ContentFolder = _folder, IsDeterministic = true });
        for (int i = 0; i < 5000; i++)
        {
            _host.World.Create("stepper").Add<Stepper>();
        }

        for (int i = 0; i < 1000; i++)
        {
            // Each call makes an enumerator of its own, so these are 1,000 separate routines.
            _host.Routines.Run(null, WaitForever());
        }
    }

    [GlobalCleanup]
    public void Clear()
    {
        _host.Dispose();
        Directory.Delete(_folder, true);
    }

    [Benchmark]
    public void OneFrame() => _host.Frame(1.0 / 60.0);

    private static IEnumerator WaitForever()
    {
        // It never ends, so the number of routines stays the same however many frames are
        // measured.
        while (true)
        {
            yield return null;
        }
    }
}
