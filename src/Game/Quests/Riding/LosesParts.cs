using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Effects;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Quests.Riding;

/// <summary>
/// A motorcycle that isn't quite finished: now and then something falls off it, overtakes it and rolls on ahead. The player picks it
/// up in passing or on foot. Each part counts for the step. Calls: a number, or its word, for each that falls, and when=home.
/// </summary>
public sealed class LosesParts : StepPart
{
    private const float Gravity = 12f, KeptByBounce = 0.45f, RollingDrag = 0.35f;

    /// <summary>What falls off is so much quicker than the ride, jumps up and a little to one side.</summary>
    private const float QuickerBy = 9f, JumpSpeed = 3.2f, AsideSpeed = 0.5f, FallsFromHeight = 0.5f;

    /// <summary>Degrees a second that it spins while it slides that fast.</summary>
    private const float SpinsDegrees = 900f, SpinsAtSpeed = 12f;
    private const float LeastSpeed = 4f, ThereWithinMetres = 15f;

    /// <summary>Nobody picks up what is still flying past him.</summary>
    private const double SecondsToFall = 1.4;

    /// <summary>What falls off, things for hands, and how many metres after the one before.</summary>
    public List<string> parts = [];
    public List<float> after = [];

    /// <summary>How much larger than life they are, so that one sees them in the road.</summary>
    public float size = 2.6f;

    /// <summary>How near one has to come.</summary>
    public float within = 3.4f;

    /// <summary>Where he is sent meanwhile, in metres from here; and back again.</summary>
    public Vector3 towards;

    public string falls = "", found = "", trail = "ThrownTrail";

    [Inject] private MotorcycleManager _ride = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private HandThings _things = null!;

    private SceneObject? _part;
    private Transform _ahead = null!;
    private bool _isBack;
    private Vector3 _speed, _was;
    private float _ridden, _turned;
    private double _fellAt;

    /// <summary>How many he has found again.</summary>
    public int Found => Step.Progress?.current ?? 0;

    public override bool IsUnderWay => Step.IsOpen;

    /// <summary>What lies in the road now.</summary>
    public Transform? Part => _part.IsAlive() ? _part.Transform : null;

    public override bool MayLeave => !Step.IsOpen;

    public override Transform? Target => Part ?? (_ride.IsMounted ? _ahead : _ride.Parked ?? _ahead);

    protected override void OnWake()
    {
        _ahead = World.Create("Ahead", Transform).Transform;
        _ahead.Position = Transform.Position + towards;
    }

    protected override void OnStart() => Step.BelongToTown(Object);

    private protected override void OnInterrupted() => PickUp();

    protected override void OnDisable()
    {
        base.OnDisable();
        PickUp();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!Step.IsOpen || Time.FrameTime <= 0f || Player is not { } player)
        {
            return;
        }

        Vector3 here = player.Transform.Position;
        if (_part.IsAlive())
        {
            Fall(_part.Transform);
            if (Time.Now - _fellAt > SecondsToFall && Maths.Level(here - _part.Transform.Position).Length() < within)
            {
                PickUp();
                _audio.PlaySFXAtPosition(found, here);
                _ridden = 0f;
                Step.Count();
                if (Step.IsDone)
                {
                    Say("home");
                }
            }
        }
        else if (_ride.IsMounted && Found < parts.Count)
        {
            float moved = Maths.Level(here - _was).Length();
            _ridden += moved < LeastSpeed ? moved : 0f;
            if (_ridden > after[Math.Min(Found, after.Count - 1)] && _ride.Speed > LeastSpeed)
            {
                Lose(player.Transform);
            }
        }

        if (Maths.Level(_ahead.Position - here).Length() < ThereWithinMetres)
        {
            _isBack = !_isBack;
            _ahead.Position = Transform.Position + (_isBack ? Vector3.Zero : towards);
        }

        _was = here;
    }

    private void Lose(Transform rider)
    {
        string name = parts[Found];
        _part = World.Create(name, active: false);
        World.MoveToScene(_part, Object.Scene);
        _part.Add<MeshRenderer>().Meshes = [_things.MeshOf(name)];
        _part.Transform.Position = rider.Position + rider.Forward * 1.2f + Vector3.UnitY * FallsFromHeight;
        _part.Transform.LocalScale = new Vector3(size);
        _part.Add<EffectEmitter>().Effect = trail;
        _part.SetActive(true);
        _speed = rider.Forward * (_ride.Speed + QuickerBy) + rider.Right * ((Found % 2 == 0 ? 1f : -1f) * AsideSpeed) + Vector3.UnitY * JumpSpeed;
        (_fellAt, _turned) = (Time.Now, 0f);
        _audio.PlaySFXAtPosition(falls, _part.Transform.Position);
        SayAll(Found + 1);
    }

    /// <summary>It jumps along the road, lower each time, until it lies there.</summary>
    private void Fall(Transform part)
    {
        if (_speed == Vector3.Zero)
        {
            return;
        }

        float time = Time.FrameTime;
        _speed -= Vector3.UnitY * (Gravity * time);
        Vector3 step = _speed * time, level = Maths.Level(step);
        if (level != Vector3.Zero && Host.Physics.Ray(part.Position + Vector3.UnitY * 0.2f, level, level.Length() + 0.3f, Layers.Closed, out Hit wall))
        {
            _speed = Vector3.Reflect(_speed, wall.Normal) * KeptByBounce;
            step = Vector3.Zero;
        }

        part.Position += step;
        _turned += SpinsDegrees * time * Maths.Level(_speed).Length() / SpinsAtSpeed;
        part.Rotation = Maths.Turn(_turned, _turned * 0.7f);
        if (!Host.Physics.Ray(part.Position + Vector3.UnitY, -Vector3.UnitY, 1.06f, Layers.Ground, out Hit ground) || _speed.Y > 0f)
        {
            return;
        }

        part.Position = ground.Point + Vector3.UnitY * 0.05f;
        bool isLying = -_speed.Y < 1f;
        _speed = Maths.Level(_speed) * MathF.Exp(-RollingDrag * (isLying ? time : 0.3f)) + Vector3.UnitY * (isLying ? 0f : -_speed.Y * KeptByBounce);
        if (Maths.Level(_speed).Length() < 0.5f)
        {
            _speed = Vector3.Zero;
            part.Rotation = Maths.Turn(_turned, 20f);
        }
    }

    private void PickUp()
    {
        if (_part.IsAlive())
        {
            _part.Destroy();
        }

        _part = null;
    }
}
