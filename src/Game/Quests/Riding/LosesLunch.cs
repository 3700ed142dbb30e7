using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Effects;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Riding;

/// <summary>
/// Whoever is followed on his motorcycle loses something at every bump. It rolls towards the player, who catches it by running into
/// it, and gives it back at the next crossing. What he misses stays in the road. Calls: the name of each thing, when=caught, missed,
/// and back1, back2 … for each time that he brings something.
/// </summary>
public sealed class LosesLunch : StepPart
{
    private const float JumpSpeed = 2.6f, Gravity = 11f, KeptByBounce = 0.55f, SpinsDegrees = 420f;
    private const float FallsFromHeight = 0.9f, FallsBehindMetres = 0.8f;

    /// <summary>So fast somebody runs who has a reason to.</summary>
    private const float RunSpeed = 5.5f;

    private const float PassedByMetres = 3f, LostFromMetres = 25f, GroundSearch = 1.2f, BackWithinMetres = 6f;

    /// <summary>What falls, things for hands; it begins again with the first.</summary>
    public List<string> things = [];

    /// <summary>Metres that he rides before something falls, and how large it looks: an egg has to be seen in the road, too.</summary>
    public float every = 24f;
    public float size = 0.65f;

    /// <summary>How fast it comes back to him, how far beside the player it passes him, and how near he has to come.</summary>
    public float rolls = 0.6f;
    public float aside = 2.6f;
    public float within = 1.2f;
    public string trail = "ThrownTrail";

    public string falls = "Drop", caught = "Coin", back = "Click";

    [Inject] private AudioManager _audio = null!;
    [Inject] private HandThings _things = null!;

    private readonly List<Falling> _all = [];
    private RidesAhead? _rider;
    private HeldThing? _held;
    private Vector3 _was;
    private float _ridden;
    private int _next, _missed;

    /// <summary>How many he has caught, and how often he has brought something back.</summary>
    public int Caught { get; private set; }

    public int Returned { get; private set; }

    public override bool IsUnderWay => Step.IsOpen;

    /// <summary>What rolls towards him now.</summary>
    public Vector3? Rolling => _all.Find(static one => !one.IsMissed)?.Thing.Transform.Position;

    protected override void OnStart() => Step.BelongToTown(Object);

    protected override void OnDisable()
    {
        Clear();
        base.OnDisable();
    }

    private protected override void OnInterrupted() => Clear();

    private protected override void OnEnded() => Clear();

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!Step.IsOpen || Time.FrameTime <= 0f || Player is not { } player)
        {
            return;
        }

        _rider = _rider.IsAlive() ? _rider : World.Find<RidesAhead>();
        Vector3 here = player.Transform.Position;
        for (int i = _all.Count - 1; i >= 0; i--)
        {
            Roll(_all[i], here, player);
        }

        if (_rider.IsAlive())
        {
            Ride(_rider, here);
        }
    }

    private void Ride(RidesAhead rider, Vector3 player)
    {
        Vector3 place = rider.Transform.Position;
        _ridden += rider.IsWaiting ? 0f : Maths.Level(place - _was).Length();
        _was = place;
        if (rider.IsWaiting && _held.IsAlive() && Maths.Level(place - player).Length() < BackWithinMetres)
        {
            PutAway();
            _audio.PlaySFXAtPosition(back, place);
            Say($"back{++Returned}");
        }
        else if (_ridden > every && !rider.IsLeaving && things.Count > 0 && Maths.Level(place - player).Length() < LostFromMetres)
        {
            _ridden = 0f;
            Lose(rider.Transform, player);
        }
    }

    /// <summary>It comes to one side of the player, and to the other the next time: he has to want it.</summary>
    private void Lose(Transform rider, Vector3 player)
    {
        string name = things[_next % things.Count];
        SceneObject thing = World.Create(name, active: false);
        World.MoveToScene(thing, Object.Scene);
        MeshRenderer look = thing.Add<MeshRenderer>();
        look.Meshes = [_things.MeshOf(name)];
        Vector3 extent = look.LocalBounds.Size;
        thing.Transform.Position = rider.Position - rider.Forward * FallsBehindMetres + Vector3.UnitY * FallsFromHeight;
        thing.Transform.LocalScale = new Vector3(size / MathF.Max(0.05f, MathF.Max(extent.X, MathF.Max(extent.Y, extent.Z))));
        thing.Add<EffectEmitter>().Effect = trail;
        thing.SetActive(true);
        Vector3 way = Maths.Level(player - thing.Transform.Position), across = Vector3.Cross(Vector3.UnitY, Maths.Normalize(way));
        across *= _next++ % 2 == 0 ? 1f : -1f;
        across *= Host.Physics.Ray(player + Vector3.UnitY * 0.5f, across, aside + 0.5f, Layers.Closed, out _) ? -1f : 1f;
        float side = aside * (rolls + RunSpeed) / MathF.Max(4f, way.Length());
        _all.Add(new Falling(thing) { Speed = Maths.Normalize(way) * rolls + across * side + Vector3.UnitY * JumpSpeed });
        _audio.PlaySFXAtPosition(falls, thing.Transform.Position);
        if (_next <= things.Count)
        {
            // What falls a second time he has asked for already.
            Say(name);
        }
    }

    private void Roll(Falling one, Vector3 player, Player.PlayerManager catcher)
    {
        Transform thing = one.Thing.Transform;
        float time = Time.FrameTime, away = Maths.Level(thing.Position - player).Length();
        if (away < within)
        {
            _all.Remove(one);
            Catch(one, catcher);
            return;
        }

        one.Speed -= Vector3.UnitY * (Gravity * time);
        thing.Position += one.Speed * time;
        if (one.Speed.Y < 0f && Host.Physics.Ray(thing.Position + Vector3.UnitY, -Vector3.UnitY, GroundSearch, Layers.Ground, out Hit ground) && thing.Position.Y < ground.Point.Y + 0.1f)
        {
            thing.Position = ground.Point + Vector3.UnitY * 0.1f;
            one.Speed = one.Speed with { Y = -one.Speed.Y * KeptByBounce };
        }

        one.Turned += SpinsDegrees * time;

        // It rolls like a wheel whose round side he sees.
        thing.Rotation = Maths.Turn(Maths.Yaw(Maths.Level(player - thing.Position)), 90f) * Maths.Turn(one.Turned);
        one.Nearest = MathF.Min(one.Nearest, away);
        if (!one.IsMissed && away > one.Nearest + PassedByMetres)
        {
            one.IsMissed = true;
            if (_missed++ == 0)
            {
                Say("missed");
            }
        }

        if (away > LostFromMetres)
        {
            _all.Remove(one);
            one.Thing.Destroy();
        }
    }

    private void Catch(Falling one, Player.PlayerManager player)
    {
        string name = one.Thing.Name;
        one.Thing.Destroy();
        PutAway();
        _held = player.Animator?.Playback is { } body ? HeldThing.Give(body, name, Bone.LeftHand) : null;
        _audio.PlaySFXAtPosition(caught, player.Transform.Position);
        if (Caught++ == 0)
        {
            Say("caught");
        }
    }

    private void PutAway()
    {
        if (_held.IsAlive())
        {
            _held.Object.Destroy();
        }

        _held = null;
    }

    private void Clear()
    {
        PutAway();
        _all.ForEach(static one => one.Thing.Destroy());
        _all.Clear();
        _ridden = 0f;
    }

    /// <summary>Something on its way from the rack to the player's feet.</summary>
    private sealed class Falling(SceneObject thing)
    {
        public SceneObject Thing { get; } = thing;

        public Vector3 Speed { get; set; }

        public float Turned { get; set; }

        public float Nearest { get; set; } = float.PositiveInfinity;

        public bool IsMissed { get; set; }
    }
}
