using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Talk;

namespace Corvane.Game.Quests.World;

/// <summary>
/// A whole school runs out into the sun: every door opens, and whoever was behind it finds himself a place in the yard. It
/// stands at the front of the house and looks into the yard.
/// </summary>
public sealed class Recess : Component
{
    /// <summary>How deep the gallery before the doors is, and how high; how far the yard goes to the sides, and from where to where.</summary>
    private const float Gallery = 3.9f, Step = 0.3f, Beside = 34f, First = 9f, Last = 30f;

    private const float Slowest = 4.2f, Fastest = 6.2f, Near = 0.3f, Apart = 1.3f, TurnsIn = 720f;
    private const double BetweenTwo = 0.09, LongestRest = 9.0;
    private const int Tries = 12, PlaysTag = 3, FromEntrance = 4;

    /// <summary>A break needs more people than a street: so many come on top of what a street of this computer holds.</summary>
    private const int AtLeast = 16;

    /// <summary>Where the doors are along the front, and what stands there as soon as they are open.</summary>
    public List<float> doors = [];
    public AssetKey<Template> door;

    /// <summary>The entrance stands in the middle, so far before the others.</summary>
    public AssetKey<Template> entrance;
    public float entranceDepth;
    public AssetKey<Template> pupil;

    /// <summary>Who goes to school here, and what they do with their freedom.</summary>
    public List<string> people = [];
    public List<string> games = [];

    /// <summary>The talk in which it begins: whoever comes later finds everybody outside.</summary>
    public string talk = "";
    public string sound = "Cheer";

    [Inject] private Talks _talks = null!;
    [Inject] private AudioRegistry _audio = null!;
    [Inject] private TimeRegistry _time = null!;

    private readonly List<Runner> _out = [];
    private readonly NavigationPath _path = new();
    private bool _hasBegun;

    private sealed class Runner
    {
        public readonly List<Vector3> Way = [];
        public required SceneObject Body;
        public required float Speed;
        public double RestsUntil;
        public bool IsResting;
    }

    private int Count => AtLeast + Host.Picture.Settings.Walkers;

    [Callable]
    public void Begin()
    {
        if (!_hasBegun)
        {
            _hasBegun = true;
            _audio.PlaySFXAtPosition(sound, Transform.Position);
            Open();
            Run(ComeOut());
        }
    }

    protected override void OnStart()
    {
        if (_talks.WasHeard(talk))
        {
            _hasBegun = true;
            Open();
            for (int i = 0; i < Count; i++)
            {
                Runner runner = Send(i);
                runner.Body.Transform.Position = runner.Way[^1];
                runner.Way.Clear();
            }
        }
    }

    protected override void OnFrame()
    {
        if (_hasBegun && _time.CurrentTimeOfDay != TimeOfDay.Morning)
        {
            Object.SetActive(false);
            return;
        }

        for (int i = 0; i < _out.Count; i++)
        {
            Runner runner = _out[i];
            if (runner.Way.Count > 0)
            {
                Go(runner);
            }
            else if (!runner.IsResting)
            {
                runner.IsResting = true;
                runner.RestsUntil = i % PlaysTag == 0 ? Time.Now + Host.ShowChance.Between(0.2f, (float)LongestRest) : double.PositiveInfinity;
                runner.Body.Get<ClipPlayer>()!.Play(Host.Animation.ClipOf(games[i % games.Count])!);
                runner.Body.Get<Collider>()!.Enabled = true;
            }
            else if (Time.Now > runner.RestsUntil)
            {
                FindWay(runner, runner.Body.Transform.Position);
                Start(runner);
            }
        }
    }

    private void Open()
    {
        Quaternion outwards = Transform.Rotation * Maths.Turn(180f);
        doors.ForEach(at => World.Copy(Host.Assets.Get(door)!, Transform, Transform.PointToWorld(new Vector3(at, 0f, 0f)), outwards));
        World.Copy(Host.Assets.Get(entrance)!, Transform, Transform.PointToWorld(new Vector3(0f, 0f, entranceDepth)), outwards);
    }

    private IEnumerator ComeOut()
    {
        var pause = Wait.Seconds((float)BetweenTwo);
        for (int i = 0; i < Count; i++)
        {
            Send(i);
            yield return pause;
        }
    }

    private Runner Send(int number)
    {
        bool isEntrance = number % FromEntrance == 0;
        float at = isEntrance ? Host.ShowChance.Between(-1f, 1f) - Apart : doors[number * 5 % doors.Count];
        Vector3 from = Transform.PointToWorld(isEntrance ? new Vector3(at + Apart, Step, entranceDepth) : new Vector3(at, Step, 0.4f));
        SceneObject body = World.Copy(Host.Assets.Get(pupil)!, Transform, from, Transform.Rotation, false);
        body.Get<PersonFigure>()!.Person = people[number % people.Count];
        var runner = new Runner { Body = body, Speed = Host.ShowChance.Between(Slowest, Fastest) };
        if (!isEntrance)
        {
            // The pillars stand right before the doors.
            runner.Way.Add(Transform.PointToWorld(new Vector3(at + Apart, Step, Gallery * 0.5f)));
        }

        runner.Way.Add(Transform.PointToWorld(new Vector3(at + Apart, Step, Gallery)));
        FindWay(runner, Transform.PointToWorld(new Vector3(at + Apart, 0f, Gallery + 0.5f)));
        body.SetActive(true);
        Start(runner);
        _out.Add(runner);
        return runner;
    }

    private void Start(Runner runner)
    {
        runner.IsResting = false;
        runner.Body.Get<Collider>()!.Enabled = false;
        runner.Body.Get<ClipPlayer>()!.Play(Host.Animation.ClipOf("sprint")!);
    }

    /// <summary>To a place in the yard where nobody else is going.</summary>
    private void FindWay(Runner runner, Vector3 from)
    {
        for (int i = 0; i < Tries; i++)
        {
            Vector3 goal = Transform.PointToWorld(new Vector3(Host.ShowChance.Between(-Beside, Beside), 0f, Host.ShowChance.Between(First, Last)));
            if (Host.Navigation.Nearest(from, 2f, out Vector3 start) && Host.Navigation.Nearest(goal, 2f, out Vector3 end) && !IsTaken(end)
                && Host.Navigation.FindPath(start, end, _path) && _path.Status == PathStatus.Complete)
            {
                runner.Way.AddRange(_path.Corners);
                return;
            }
        }
    }

    private bool IsTaken(Vector3 place) => _out.Exists(other => Vector3.Distance(other.Way.Count > 0 ? other.Way[^1] : other.Body.Transform.Position, place) < Apart);

    private void Go(Runner runner)
    {
        Transform body = runner.Body.Transform;
        Vector3 way = runner.Way[0] - body.Position;
        float step = runner.Speed * Time.FrameTime;
        if (way.Length() <= MathF.Max(step, Near))
        {
            runner.Way.RemoveAt(0);
            return;
        }

        float yaw = Maths.Yaw(Maths.Level(way));
        body.Place(body.Position + Vector3.Normalize(way) * step, Maths.Turn(body.Yaw + Math.Clamp(Maths.DeltaAngle(body.Yaw, yaw), -TurnsIn * Time.FrameTime, TurnsIn * Time.FrameTime)));
    }
}
