/*
 * Measures single physics and navigation queries in one host and a whole fight in another, so that
 * the 5,000 boxes don't weigh on the fight. Build fills both once. The ray, the sweep, the overlap
 * and the short path take place and direction from _turn, which Place advances and Way only reads,
 * so they ask about changing spots in a repeatable order.
 */
using System.Numerics;
using BenchmarkDotNet.Attributes;
using Corvane.Engine;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Engine.Tests.Physics;

namespace Corvane.Bench;

/// <summary>What physics and navigation cost: single questions among 5,000 boxes, and a whole frame of the hardest fight.</summary>
[MemoryDiagnoser]
public class CrowdedAlley
{
    private const int Everything = -1;

    private readonly NavigationPath _path = new();
    private readonly Collider[] _found = new Collider[20];
    private Host _town = null!;
    private Host _alley = null!;
    private AlleyFight _fight = null!;
    private CharacterBody _walker = null!;
    private int _turn;

    [GlobalSetup]
    public void Build()
    {
        _town = Open();
        var chance = new Random(1);
        var data = new CollisionData();
        // Its centre lies half a metre down and its half height is 0.5, so the ground's surface is
        // at 0.
        data.Boxes.Add(new CollisionBox(new(0f, -0.5f, 0f), new(200f, 0.5f, 200f), 0f, GroundKind.Asphalt));
        for (int i = 0; i < 5000; i++)
        {
            // Centres stay within 190 m of the middle and half sizes below 1.7 m, so the corner at
            // -195, where the walker stands and the long path begins, stays free.
            data.Boxes.Add(new CollisionBox(
                new Vector3(chance.NextSingle() * 380f - 190f, 1f, chance.NextSingle() * 380f - 190f),
                new Vector3(0.2f + chance.NextSingle() * 1.5f, 1f, 0.2f + chance.NextSingle() * 1.5f), chance.NextSingle() * 360f, GroundKind.Asphalt));
        }

        // Created inactive, so that the collider has its data before it becomes active.
        SceneObject scenery = _town.World.Create("town", active: false);
        scenery.Add<MeshCollider>().Data = data;
        scenery.SetActive(true);
        _town.Navigation.Add(NavigationWorld.Bake(data, [new Vector3(-195f, 0f, -195f)]));
        SceneObject walker = _town.World.Create("walker", active: false);
        walker.Transform.Position = new Vector3(-195f, 0f, -195f);
        _walker = walker.Add<CharacterBody>();
        walker.SetActive(true);
        _town.Frame(1.0 / 60.0);

        _alley = Open();
        _fight = new AlleyFight(_alley, 1);
    }

    [GlobalCleanup]
    public void Close()
    {
        _town.Dispose();
        _alley.Dispose();
    }

    [Benchmark]
    public bool Ray() => _town.Physics.Ray(Place(), Way(), 10f, Everything, out _);

    [Benchmark(Baseline = true)]
    public bool SweepSphere() => _town.Physics.SweepSphere(Place(), 0.3f, Way(), 3f, Everything, out _);

    [Benchmark]
    public int Overlap() => _town.Physics.OverlapSphere(Place(), 1.5f, Everything, _found);

    [Benchmark]
    public void MoveOnLevelGround()
    {
        _turn++;
        // Odd and even turns step 0.1 to opposite sides, so the walker doesn't wander off however
        // often this runs.
        _walker.Move(new Vector3((_turn & 1) == 0 ? 0.1f : -0.1f, -0.03f, 0f));
    }

    [Benchmark]
    public bool PathOf30Metres()
    {
        Vector3 from = Place();
        // Place has to come first: it sets the _turn from which Way reads the direction.
        return _town.Navigation.FindPath(from, from + Way() * 30f, _path);
    }

    [Benchmark]
    public bool PathAcrossTown() => _town.Navigation.FindPath(new Vector3(-195f, 0f, -195f), new Vector3(195f, 0f, 195f), _path);

    [Benchmark]
    public void FrameOfTheFight() => _fight.Frame();

    private static Host Open()
    {
        // This is the common temporary folder and not one of its own, which is why Close deletes
        // nothing.
        string folder = Path.GetTempPath();
        return new Host(new HostOptions { SavesFolder = folder, ContentFolder = folder, IsDeterministic = true, Seed = 1 });
    }

    private Vector3 Place()
    {
        // The mask clears the sign, so the remainders below can't be negative. From 0 the next
        // _turn is 12345: x is 345 * 0.1 - 150 = -115.5, z is 4 * 0.1 - 150 = -149.6, and Way then
        // looks along 105 degrees.
        _turn = (_turn * 1103515245 + 12345) & 0x7FFFFFFF;
        return new Vector3(_turn % 3000 * 0.1f - 150f, 1f, _turn / 3000 % 3000 * 0.1f - 150f);
    }

    private Vector3 Way() => Vector3.Transform(Vector3.UnitZ, Maths.Turn(_turn % 360));
}
