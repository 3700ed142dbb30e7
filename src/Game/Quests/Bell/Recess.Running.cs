/*
 * Takes pupils out of the doors, about the yard and back inside. Send puts a Runner into _out, and
 * once a frame Move carries him along the corners in his Way, lets him rest when none are left, or
 * removes him if he was going in. FindWay, Flee and GoIn lay the routes; Go does the walking and
 * bends round whoever is just ahead. Speed has to be set before Start, which picks the clip by it.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Quests.Bell;

/// <content>How they run, and where to.</content>
public sealed partial class Recess
{
    /// <summary>How deep the gallery before the doors is, how high it lies, and how far inside a door nobody is seen any more.</summary>
    private const float GalleryDepth = 3.9f, GalleryHeight = 0.3f, InsideMetres = 0.5f;

    /// <summary>How far the yard goes to the sides, and from where to where.</summary>
    private const float YardHalfWidth = 34f, YardFrom = 9f, YardTo = 30f;

    private const float SlowestSpeed = 4.2f, FastestSpeed = 6.2f, TurnsDegrees = 720f;
    private const float ThereWithinMetres = 0.3f, ApartMetres = 1.3f;
    private const float Touch = 0.95f, Scares = 5f;

    /// <summary>Nobody has run for years: after so many seconds they are out of breath.</summary>
    private const double OutOfBreathSeconds = 2.6, SecondsBetweenThoughts = 1.1, LongestRestSeconds = 9.0;
    private const float FleeingSpeed = 4.9f, PantingSpeed = 3.2f;

    /// <summary>The first one has forgotten how to run.</summary>
    private const float RustySpeed = 2.2f;

    /// <summary>Whom the player sees before him, as the cosine of half that angle, and how much farther away the others count.</summary>
    private const float InView = 0.7f, BehindHim = 2.5f;

    private const string Teases = "stand_wave";
    private const int Tries = 12, OneOfPlaysTag = 3;

    /// <summary>Passers-by and others who run are passed at this distance.</summary>
    private const float BerthMetres = 0.95f;

    /// <summary>
    /// One path serves all searches, so its corners are copied into a runner's Way before the next
    /// search overwrites them.
    /// </summary>
    private readonly NavigationPath _path = new();
    private FigurantPool? _passersBy;

    private sealed class Runner
    {
        public readonly List<Vector3> Way = [];
        public required SceneObject Body;
        public required float Speed;
        /// <summary>
        /// Fled is when the present flight began; minus infinity makes the first scare count as a
        /// fresh one.
        /// </summary>
        public double RestsUntil, Turned, Fled = double.NegativeInfinity;
        public bool IsResting, IsCaught, IsGoingIn;
    }

    /// <summary>
    /// The caller goes through _out from the end, so removing the runner at this index skips
    /// nobody.
    /// </summary>
    private void Move(Runner runner, int index)
    {
        if (runner.Way.Count > 0)
        {
            Go(runner);
        }
        else if (runner.IsGoingIn)
        {
            runner.Body.Destroy();
            _out.RemoveAt(index);
            if (_out.Count == 0)
            {
                _doors.ForEach(static open => open.Destroy());
            }
        }
        else if (!runner.IsResting)
        {
            // Indices 0, 3, 6 and so on rest up to nine seconds and then wander; the others, and
            // the one the player is after, stay until something scares them.
            runner.RestsUntil = index % OneOfPlaysTag == 0 && runner != _next ? Time.Now + Host.ShowChance.Between(0.2f, (float)LongestRestSeconds) : double.PositiveInfinity;
            Rest(runner, runner == _next ? Teases : games[index % games.Count]);
        }
        else if (Time.Now > runner.RestsUntil && !runner.IsCaught)
        {
            // If no way is found, Way stays empty and the next frame puts him back to rest.
            FindWay(runner, runner.Body.Transform.Position, null);
            Start(runner);
        }
    }

    /// <summary>
    /// Play calls this each frame while the player is near, so the pause between thoughts keeps a
    /// runner on one route for 1.1 seconds instead of choosing anew each time.
    /// </summary>
    private void Flee(Runner runner, Vector3 from)
    {
        if (Time.Now - runner.Turned < SecondsBetweenThoughts)
        {
            return;
        }

        runner.Turned = Time.Now;
        // A flight counts as new only 7.8 seconds after the last began. Scared at 10.0, he is fast
        // until 12.6, slower after that, and fresh again from 17.8; the speed changes only when he
        // is sent off anew.
        runner.Fled = Time.Now - runner.Fled > OutOfBreathSeconds * 3.0 ? Time.Now : runner.Fled;
        runner.Speed = !_hasCaught ? RustySpeed : Time.Now - runner.Fled < OutOfBreathSeconds ? FleeingSpeed : PantingSpeed;
        runner.Way.Clear();
        FindWay(runner, runner.Body.Transform.Position, from);
        Start(runner);
    }

    /// <summary>
    /// The number is his index in _out, which matches the one he was sent with, so he goes back
    /// through the door he came out of. Without a path he heads straight for the door.
    /// </summary>
    private void GoIn(Runner runner, int number)
    {
        (runner.IsGoingIn, runner.Speed) = (true, Host.ShowChance.Between(SlowestSpeed, FastestSpeed));
        runner.Way.Clear();
        float at = DoorOf(number, out bool isEntrance);
        if (Host.Navigation.Nearest(runner.Body.Transform.Position, 2f, out Vector3 start) && Host.Navigation.Nearest(Before(at), 2f, out Vector3 end) && Host.Navigation.FindPath(start, end, _path))
        {
            runner.Way.AddRange(_path.Corners);
        }

        AddDoor(runner.Way, at, isEntrance);
        Start(runner);
    }

    private Runner Send(int number)
    {
        float at = DoorOf(number, out bool isEntrance);
        var runner = new Runner { Body = World.Copy(Host.Assets.Get(pupil)!, Transform, Transform.Position, Transform.Rotation, false), Speed = Host.ShowChance.Between(SlowestSpeed, FastestSpeed) };
        AddDoor(runner.Way, at, isEntrance);
        // AddDoor lists the steps inwards; reversed, they start inside the door, where the body is
        // placed, and the way into the yard follows.
        runner.Way.Reverse();
        runner.Body.Transform.Position = runner.Way[0];
        runner.Body.Get<PersonFigure>()!.Person = people[number % people.Count];
        // He isn't in _out yet, so IsTaken doesn't measure the goal against his own route.
        FindWay(runner, Before(at), null);
        runner.Body.SetActive(true);
        Start(runner);
        _out.Add(runner);
        return runner;
    }

    private float DoorOf(int number, out bool isEntrance)
    {
        isEntrance = number % FromEntrance == 0;
        // Numbers 0, 4 and 8 use the entrance at -1, 0 and 1 metres from its middle. With seven
        // doors, 1, 2 and 3 take doors 5, 3 and 1. The list of doors must not be empty.
        return isEntrance ? number % 3 - 1f : doors[number * 5 % doors.Count];
    }

    /// <summary>The place in the yard before a door.</summary>
    private Vector3 Before(float at) => Transform.PointToWorld(new Vector3(at + ApartMetres, 0f, GalleryDepth + 0.5f));

    /// <summary>The last steps to a door. The pillars stand right before those of the classrooms.</summary>
    private void AddDoor(List<Vector3> way, float at, bool isEntrance)
    {
        way.Add(Transform.PointToWorld(new Vector3(at + (isEntrance ? 0f : ApartMetres), GalleryHeight, GalleryDepth)));
        if (!isEntrance)
        {
            way.Add(Transform.PointToWorld(new Vector3(at + ApartMetres, GalleryHeight, GalleryDepth * 0.5f)));
        }

        way.Add(Transform.PointToWorld(new Vector3(at, GalleryHeight, (isEntrance ? entranceDepth : wallDepth) - InsideMetres)));
    }

    private void Start(Runner runner)
    {
        runner.IsResting = false;
        // Runners have no collider while moving; Rest turns it on again, except for those caught,
        // so IsCaught must be set before Rest.
        runner.Body.Get<Collider>()!.Enabled = false;
        runner.Body.Get<ClipPlayer>()!.Play(Host.Animation.ClipOf(runner.Speed > RustySpeed ? "sprint" : "run")!);
    }

    private void Rest(Runner runner, string game)
    {
        runner.IsResting = true;
        runner.Body.Get<ClipPlayer>()!.Play(Host.Animation.ClipOf(game)!);
        runner.Body.Get<Collider>()!.Enabled = !runner.IsCaught;
    }

    /// <summary>To a place in the yard where nobody else is going, and away from whoever is it.</summary>
    private void FindWay(Runner runner, Vector3 from, Vector3? chaser)
    {
        for (int i = 0; i < Tries; i++)
        {
            Vector3 goal = Transform.PointToWorld(new Vector3(Host.ShowChance.Between(-YardHalfWidth, YardHalfWidth), 0f, Host.ShowChance.Between(YardFrom, YardTo)));
            // The goal must lie within about 72 degrees of straight away from the chaser. The last
            // two tries drop this, so that somebody cornered still gets a way.
            if (chaser is { } it && Vector3.Dot(Maths.Normalize(Maths.Level(goal - from)), Maths.Normalize(Maths.Level(from - it))) < 0.3f && i < Tries - 2)
            {
                continue;
            }

            if (Host.Navigation.Nearest(from, 2f, out Vector3 start) && Host.Navigation.Nearest(goal, 2f, out Vector3 end) && !IsTaken(end)
                && Host.Navigation.FindPath(start, end, _path) && _path.Status == PathStatus.Complete)
            {
                runner.Way.AddRange(_path.Corners);
                return;
            }
        }
    }

    private bool IsTaken(Vector3 place)
    {
        foreach (Runner other in _out)
        {
            // A moving runner counts by the end of his route, a standing one by where he is.
            if (Vector3.Distance(other.Way.Count > 0 ? other.Way[^1] : other.Body.Transform.Position, place) < ApartMetres)
            {
                return true;
            }
        }

        return false;
    }

    private void Go(Runner runner)
    {
        Transform body = runner.Body.Transform;
        Vector3 way = runner.Way[0] - body.Position;
        float step = runner.Speed * Time.FrameTime;
        // A corner counts as reached within one step, so a long frame can't carry him past it and
        // back.
        if (way.Length() <= MathF.Max(step, ThereWithinMetres))
        {
            runner.Way.RemoveAt(0);
            return;
        }

        float turn = TurnsDegrees * Time.FrameTime;
        way = Vector3.Normalize(way);
        Vector3 next = body.Position + way * step;
        if (SomebodyBefore(runner, way) is { } other)
        {
            // Round him, on the side where the runner is already.
            var side = new Vector3(way.Z, 0f, -way.X);
            // The step aside is as long as the step ahead, so he passes at 45 degrees; where no
            // walkable ground is within 0.3 metres, he keeps straight on.
            Vector3 aside = next + side * (Vector3.Dot(body.Position - other, side) < 0f ? -step : step);
            next = Host.Navigation.Nearest(aside, ThereWithinMetres, out Vector3 ground) ? ground : next;
        }

        body.Place(next, Maths.Turn(body.Yaw + Math.Clamp(Maths.DeltaAngle(body.Yaw, Maths.Yaw(Maths.Level(way))), -turn, turn)));
    }

    private Vector3? SomebodyBefore(Runner runner, Vector3 way)
    {
        // Measuring from almost half a metre ahead leaves out most of those behind him. Other
        // runners count only within about 0.67 metres, passers-by within 0.95.
        Vector3 ahead = runner.Body.Transform.Position + way * (BerthMetres * 0.5f);
        if (_passersBy?.NearestTo(ahead, BerthMetres) is { } passer)
        {
            return passer.Transform.Position;
        }

        foreach (Runner other in _out)
        {
            if (other != runner && Vector3.DistanceSquared(other.Body.Transform.Position, ahead) < BerthMetres * BerthMetres * 0.5f)
            {
                return other.Body.Transform.Position;
            }
        }

        return null;
    }
}
