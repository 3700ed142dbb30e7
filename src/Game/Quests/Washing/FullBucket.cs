using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Quests.Washing;

/// <summary>
/// A bucket of water, on the ground or in a hanging hand. It swings as its carrier moves, and what swings over its rim is
/// gone: whoever walks arrives with all of it, whoever runs with half.
/// </summary>
[StepOrder(Late = 55)]
public sealed class FullBucket : Component
{
    private const int HookOrder = 60;

    /// <summary>From the fist to the bucket's foot, and from the wrist to the middle of the fist.</summary>
    private const float HangsMetres = 0.36f, FistMetres = 0.08f;

    /// <summary>How long the arm hangs, and how far beside the body.</summary>
    private const float ArmMetres = 0.52f, BesideMetres = 0.13f;

    /// <summary>A pendulum of that length, how quickly it comes to rest, and how far it can swing.</summary>
    private const float Gravity = 9.8f, Damping = 2.2f, WidestSwing = 0.7f;

    /// <summary>Above that pace every step shakes it, so much for each metre a second.</summary>
    private const float CalmSpeed = 1.9f, ShakeForSpeed = 0.2f;

    /// <summary>How far a brimful bucket may swing, how much farther an emptier one, and how quickly the rest runs out.</summary>
    private const float Brimful = 0.15f, Emptier = 0.55f, Runs = 0.7f;

    private const float HighestPush = 12f, SplashFrom = 0.05f, SecondsBetweenSplashes = 0.3f;
    private const float BottomHeight = 0.03f, WaterDepth = 0.19f;

    public string mesh = "props/pail";
    public string water = "props/pailwater";

    [Inject] private AudioManager _audio = null!;

    private ClipPlayer? _carrier;
    private Transform _surface = null!;
    private Action<BodyGoals>? _hang;
    private Vector3 _wasAt, _pace, _swing, _turning;
    private float _spilled;
    private double _splashAt;

    /// <summary>How full it is, from 0 to 1.</summary>
    [NotAuthored]
    public float Level { get; set; }

    public bool IsCarried => _carrier != null;

    /// <summary>How far it hangs from straight down, in radians.</summary>
    public float Swing => _swing.Length();

    /// <summary>Puts it into somebody's hand.</summary>
    public void TakeUp(ClipPlayer carrier)
    {
        PutDown();
        _carrier = carrier;
        _wasAt = carrier.Transform.Position;
        _pace = _swing = _turning = Vector3.Zero;
        carrier.AddHook(_hang ??= Hang, HookOrder);
    }

    public void PutDown()
    {
        _carrier?.RemoveHook(_hang!);
        _carrier = null;
    }

    protected override void OnWake()
    {
        Object.Add<MeshRenderer>().Meshes = [mesh];
        SceneObject surface = World.Create("Water", Transform);
        surface.Add<MeshRenderer>().Meshes = [water];
        _surface = surface.Transform;
    }

    protected override void OnDisable() => PutDown();

    protected override void OnLateFrame()
    {
        if (_carrier is { Object.IsDestroyed: false } carrier)
        {
            if (Time.FrameTime > 0f)
            {
                Swings(carrier.Transform.Position);
            }

            Transform hand = carrier.SocketOf(Bone.RightHand).Transform;
            Vector3 up = Maths.Normalize(Vector3.UnitY - _swing);
            Transform.Place(hand.Position - Vector3.UnitY * FistMetres - up * HangsMetres, Maths.Look(Maths.Level(carrier.Transform.Forward), up));
        }

        _surface.Object.SetActive(Level > 0.02f);
        _surface.LocalPosition = new Vector3(0f, BottomHeight + WaterDepth * Level, 0f);
    }

    private void Swings(Vector3 place)
    {
        float frame = MathF.Min(Time.FrameTime, 0.05f);
        Vector3 pace = Maths.Level(place - _wasAt) / frame, push = (pace - _pace) / frame;
        _wasAt = place;
        if (pace.Length() > 20f)
        {
            // He was put somewhere else.
            return;
        }

        _pace = Vector3.Lerp(_pace, pace, MathF.Min(1f, frame * 12f));
        push = push.Length() > HighestPush ? Maths.Normalize(push) * HighestPush : push;
        _turning += (-_swing * (Gravity / HangsMetres) - _turning * Damping - push * (12f * frame / HangsMetres)) * frame;
        _swing += _turning * frame;
        _swing = _swing.Length() > WidestSwing ? Maths.Normalize(_swing) * WidestSwing : _swing;
        float over = _swing.Length() + MathF.Max(0f, _pace.Length() - CalmSpeed) * ShakeForSpeed - Brimful - (1f - Level) * Emptier;
        if (over > 0f && Level > 0f)
        {
            Spill(MathF.Min(Level, over * Runs * frame));
        }
    }

    private void Spill(float amount)
    {
        Level -= amount;
        _spilled += amount;
        if (_spilled > SplashFrom && Time.Now >= _splashAt)
        {
            (_spilled, _splashAt) = (0f, Time.Now + SecondsBetweenSplashes);
            _audio.PlaySFXAtPosition("Splash", Transform.Position);
            Host.Effects.Play("Slosh", Transform.Position + Vector3.UnitY * 0.22f, Maths.Normalize(_pace));
        }
    }

    private void Hang(BodyGoals goals)
    {
        Vector3 aside = _carrier!.Transform.Right;
        goals.RightHand.Place = goals.RightHand.Start + aside * BesideMetres - Vector3.UnitY * ArmMetres;
        goals.RightHand.PlaceWeight = 1f;

        // The other shoulder comes up against the weight.
        goals.Bend(Bone.Spine, Maths.Turn(0f, 0f, 5f * Level));
    }
}
