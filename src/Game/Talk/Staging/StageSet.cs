using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Effects;
using Corvane.Engine.Graphics;
using Corvane.Game.Core;
using Corvane.Game.Social;
using Corvane.Game.Things;
using Corvane.Game.Town;

namespace Corvane.Game.Talk.Staging;

/// <summary>A place that is built for one talk and goes with it, like the inside of a bus. Its front is open: all pictures are taken from there.</summary>
public sealed class StageSet : Component
{
    /// <summary>How much higher or lower than its mark the ground may be: less than an awning or a bough.</summary>
    private const float Above = 1.6f;

    /// <summary>Where each stands, from left to right as the cameras see it: metres to the right, up, and towards them.</summary>
    public List<Vector3> marks = [];

    /// <summary>Who isn't found standing on his mark and turned to the others: at work, in a chair, behind a sack of rice.</summary>
    public List<StagePlace> places = [];

    /// <summary>How they are found after <see cref="GoOn"/>, what is there only until then, and what only from then on.</summary>
    public List<StagePlace> later = [];
    public SceneObject? earlierThings, laterThings;

    /// <summary>How far around nobody else is seen meanwhile.</summary>
    public float emptyWithin;

    /// <summary>Meshes of the town that stand there otherwise: something here takes their place.</summary>
    public List<string> insteadOf = [];

    /// <summary>Whether its height is counted from the sea, and not from where the player stands.</summary>
    public bool isAboveSea;

    /// <summary>Whether it stands in a street that climbs: everybody has the ground under his feet.</summary>
    public bool isOnSlope;

    /// <summary>Metres a second that everybody walks on meanwhile, to the left as the cameras see it.</summary>
    public float pace;

    /// <summary>Whether it stands before a room's window: what is seen in there has walls, and doesn't go on to the camera.</summary>
    public bool isOutside;

    private readonly List<Scenery> _rooms = [];
    private List<StageActor> _actors = [];

    /// <summary>How far everybody has walked so far.</summary>
    internal Vector3 Walked { get; private set; }

    /// <summary>Between two pictures everybody has gone to where he is found later. There they stay.</summary>
    [Callable]
    public void GoOn()
    {
        pace = 0f;
        Put(later);
        TakeAway(earlierThings);
        laterThings?.SetActive(true);
    }

    /// <summary>Everybody is found again as in the beginning.</summary>
    [Callable]
    public void GoBack()
    {
        Put(places);
        earlierThings?.SetActive(true);
        TakeAway(laterThings);
    }

    /// <summary>Lets something on the stage be seen from now on, by its name.</summary>
    [Callable]
    public void Show(string part) => Transform.Find(part)?.Object.SetActive(true);

    [Callable]
    public void Hide(string part) => TakeAway(Transform.Find(part)?.Object);

    private static void TakeAway(SceneObject? thing)
    {
        // What shone there would stay for seconds.
        var lights = new List<EffectEmitter>();
        thing?.GetAllBelow(lights);
        lights.ForEach(static light => light.Stop(true, false));
        thing?.SetActive(false);
    }

    /// <summary>What stands in a street stands on it, however much higher or lower the player is.</summary>
    internal void Settle()
    {
        if (isOnSlope)
        {
            Transform.Position = PointOf(Vector3.Zero);
        }
    }

    /// <summary>Lets everybody walk on.</summary>
    /// <returns>How far they have come in this picture.</returns>
    internal Vector3 Walk()
    {
        Vector3 step = Vector3.Cross(Vector3.UnitY, Transform.Forward) * (pace * Time.FrameTime), before = Transform.Position;
        Transform.Position += step;
        Settle();
        step.Y = Transform.Position.Y - before.Y;
        Walked += step;
        _actors.ForEach(actor => actor.Transform.Position += step);
        return step;
    }

    internal Vector3 MarkOf(int index) => PointOf(marks[index]);

    protected override void OnWake()
    {
        if (isOutside)
        {
            World.FindAll(_rooms);
            _rooms.RemoveAll(static room => !room.hasOpenWalls);
            _rooms.ForEach(static room => room.hasOpenWalls = false);
        }
    }

    protected override void OnDestroy() => _rooms.ForEach(static room => room.hasOpenWalls = true);

    internal void Prepare(List<StageActor> actors)
    {
        _actors = actors;
        Put(places);
    }

    /// <summary>Where somebody looks who looks at a thing of this place, which bears that name.</summary>
    internal Vector3? SpotOf(string thing)
    {
        foreach (Transform child in Transform.Children)
        {
            if (child.Object.Name.Equals(thing, StringComparison.OrdinalIgnoreCase))
            {
                return child.Position;
            }
        }

        return null;
    }

    internal void Put(List<StagePlace> found)
    {
        foreach (StagePlace place in found)
        {
            if (_actors.Find(actor => actor.Person == place.who && !actor.IsDestroyed) is not { } actor)
            {
                continue;
            }

            actor.Transform.Place(PointOf(place.at), Transform.Rotation * Maths.Turn(place.turn));
            if (place.wears.Length > 0)
            {
                SceneObject worn = World.Create(place.wears, actor.Head);
                worn.Transform.LocalPosition = StageActor.BetweenEyes;
                worn.Add<MeshRenderer>().Meshes = [$"{HoldList.Folder}/{place.wears}"];
            }

            if (place.does.Length > 0 && actor.Get<SimpleClipPlayer>() is { } body)
            {
                body.SetAnimationClip(new ClipTransition(Host.Animation.ClipOf(place.holds.Length > 0 ? place.does : Stances.VaryHands(place.does, _actors.IndexOf(actor))), 0f));
                body.Play();
                actor.LayHandsOn(null);
            }

            actor.SetThing(place.holds, keepsArms: true);
        }

        foreach (StagePlace place in found)
        {
            if (place.does.Length > 0 && Host.Animation.ClipOf(place.does)?.Partner != null && ActorAt(place) is { } holder && ActorAt(NextTo(place, found)) is { } held)
            {
                holder.LayHandsOn(held);
                held.LayHandsOn(holder);
            }
        }
    }

    private StageActor? ActorAt(StagePlace? place) => _actors.Find(actor => actor.Person == place?.who && !actor.IsDestroyed);

    private static StagePlace? NextTo(StagePlace place, List<StagePlace> found) =>
        found.Where(other => other != place).MinBy(other => Vector3.DistanceSquared(other.at, place.at));

    private Vector3 PointOf(Vector3 mark)
    {
        Vector3 point = Transform.Position + Vector3.Cross(Vector3.UnitY, -Transform.Forward) * mark.X + Vector3.UnitY * mark.Y + Transform.Forward * mark.Z;
        return isOnSlope ? Host.Physics.OnGround(point, Above, Layers.Ground) : point;
    }
}

/// <summary>Where somebody is found on a stage, and at what.</summary>
public sealed class StagePlace
{
    public string who = "";

    /// <summary>Metres to the right as the cameras see it, up, and towards them.</summary>
    public Vector3 at;

    /// <summary>Degrees to his right from looking at the cameras.</summary>
    public float turn;

    /// <summary>What his body does; nothing for standing or sitting as he came.</summary>
    public string does = "";

    /// <summary>What his right hand has while his body does that: a pen over a paper.</summary>
    public string holds = "";

    /// <summary>A thing that he has before his eyes: dark glasses.</summary>
    public string wears = "";
}
