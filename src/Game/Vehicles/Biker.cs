/*
 * Puts a motorcycle under an object that something else moves, and reads from that object's
 * position and yaw, frame by frame, how it rides. OnStart builds the model, its lamps, sounds and
 * light; OnLateFrame measures the step since the last frame, smooths it into speed, lean and
 * steering, poses the machine from these, and lets Sound blend the motor last, as it needs the new
 * speed.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Effects;
using Corvane.Engine.Sound;
using Corvane.Game.Core;
using Corvane.Game.Save.Settings;

namespace Corvane.Game.Vehicles;

/// <summary>
/// Somebody else on a motorcycle. Whatever moves him, his wheels roll with it, he leans into corners, brakes with his lamp, and
/// his motor is heard. In the dark his tail light draws a line that one can follow.
/// </summary>
[StepOrder(Late = -20)]
public sealed class Biker : Component
{
    /// <summary>
    /// Degrees of lean for each degree a second of turning times each metre a second: 40 degrees a
    /// second at 10 m/s give 40 * 10 * 0.075 = 30 degrees, at 12 m/s 36, which is held at 32.
    /// </summary>
    private const float LeanForTurn = 0.075f, MostLeanDegrees = 32f, LeanSeconds = 0.14f;
    private const float SteeringForTurn = 0.22f, MostSteeringDegrees = 14f;
    private const float BrakesFrom = 2.5f, PaceSeconds = 0.1f;
    /// <summary>
    /// A step of 4 m or more in one frame counts as none, so that a jump to another place neither
    /// spins the wheels nor drives the speed up.
    /// </summary>
    private const float HeardWithinMetres = 60f, Volume = 0.5f, LongestStep = 4f;

    /// <summary>Metres of light that go in a second once he isn't followed any more.</summary>
    private const float ShortensBy = 24f;

    public MotorcycleDataSO? vehicle;

    /// <summary>Something about what he carries, as an effect over the saddle.</summary>
    public string luggage = "";

    /// <summary>Metres of light that stay behind his tail lamp; 0 for none.</summary>
    public float lightTrail;
    public Color lightColor = new(1f, 0.16f, 0.08f, 0.85f);

    [Inject] private TimeManager _time = null!;
    [Inject] private SettingManager _settings = null!;

    private MotorcycleRig _rig = null!;
    private MotorcycleRiderIK _rider = null!;
    private VehicleVisualFeedback? _lamps;
    private SoundSource? _idle, _driving;
    private Trail? _light;
    /// <summary>
    /// How the pivots stood at the start. Each frame turns them from here and not from where they
    /// are, so the angles don't pile up.
    /// </summary>
    private Quaternion _handle, _front, _rear;
    private Vector3 _was;
    private float _trail, _yaw, _lean, _steering, _frontAngle, _rearAngle, _before;

    /// <summary>Metres a second.</summary>
    public float Speed { get; private set; }

    /// <summary>Whether somebody has to find him. Once nobody has, what hangs in the air behind him goes.</summary>
    internal bool IsFollowed { get; set; } = true;

    protected override void OnStart()
    {
        // Without a template or clips _rider stays null, and OnLateFrame takes that as the sign to
        // do nothing.
        if (vehicle?.vehicleTemplate is not { } template || Get<ClipPlayer>() is not { } clips)
        {
            return;
        }

        // It hangs below this object, so leaning the object's own transform leans the whole
        // machine.
        SceneObject model = World.Copy(template, Transform, Transform.Position, Transform.Rotation, true);
        _rig = model.Get<MotorcycleRig>()!;
        _lamps = model.Get<VehicleVisualFeedback>();
        _rider = model.Add<MotorcycleRiderIK>();
        _rider.Initialize(clips, _rig);
        RidersHelmet.PutOn(vehicle, clips, model);
        (_handle, _front, _rear) = (_rig.handlePivot!.LocalRotation, _rig.frontWheelPivot!.LocalRotation, _rig.rearWheelPivot!.LocalRotation);
        (_was, _yaw) = (Transform.Position, Transform.Yaw);
        _lamps?.LightUp();
        if (luggage.Length > 0)
        {
            Host.Effects.PlayOn(luggage, model.Transform, new Vector3(0f, 1.25f, -0.6f));
        }

        (_idle, _driving) = (Motor(model, vehicle.idleEngineClip), Motor(model, vehicle.drivingEngineClip));
        if (lightTrail > 0f)
        {
            SceneObject lamp = World.Create("Tail light", model.Transform);
            lamp.Transform.LocalPosition = new Vector3(0f, 0.72f, -0.95f);
            // Points of the line lie at least a fiftieth of its length apart: 0.4 m for 20 m. It
            // stays off until OnLateFrame finds it dark and him riding.
            _light = lamp.Add<Trail>();
            (_light.Color, _light.StartWidth, _light.EndWidth, _light.LeastStep, _light.IsEmitting) = (lightColor, 0.07f, 0.015f, lightTrail / 50f, false);
        }
    }

    protected override void OnLateFrame()
    {
        // A frame without length would divide by zero below.
        if (_rider == null || Time.FrameTime <= 0f)
        {
            return;
        }

        float time = Time.FrameTime, yaw = Transform.Yaw;
        Vector3 way = Maths.Level(Transform.Position - _was);
        _was = Transform.Position;

        // Whoever is put somewhere else hasn't ridden there.
        float moved = way.Length() < LongestStep ? way.Length() : 0f, turned = Maths.DeltaAngle(_yaw, yaw) / time;
        _yaw = yaw;
        // The share taken depends on the frame's length, so the speed settles equally fast at any
        // frame rate: about 15% of the way in 1/60 s, 63% after PaceSeconds. Lean and steering
        // follow in the same manner.
        Speed = Maths.Lerp(Speed, moved / time, 1f - MathF.Exp(-time / PaceSeconds));
        float share = 1f - MathF.Exp(-time / LeanSeconds);
        _lean = Maths.Lerp(_lean, Math.Clamp(-turned * Speed * LeanForTurn, -MostLeanDegrees, MostLeanDegrees), share);
        _steering = Maths.Lerp(_steering, Math.Clamp(turned * SteeringForTurn, -MostSteeringDegrees, MostSteeringDegrees), share);
        // Only the yaw is kept from whatever moves him; the rest of the rotation is set anew from
        // the lean.
        Transform.Rotation = Maths.Turn(yaw, 0f, _lean);
        // Wheels roll by the metres really covered, not by the smoothed speed. The remainder keeps
        // the angle small, where a float is still exact enough.
        _frontAngle = (_frontAngle + MotorcycleManager.CalculateWheelRotation(moved, _rig.GetFrontWheelRadius())) % 360f;
        _rearAngle = (_rearAngle + MotorcycleManager.CalculateWheelRotation(moved, _rig.GetRearWheelRadius())) % 360f;
        _rig.handlePivot!.LocalRotation = _handle * Maths.Turn(_steering);
        _rig.frontWheelPivot!.LocalRotation = _front * Maths.Turn(0f, _frontAngle);
        _rig.rearWheelPivot!.LocalRotation = _rear * Maths.Turn(0f, _rearAngle);
        _rider.Follow(Speed, time);
        // Lit when he loses more than 2.5 m/s in a second, nearly stands, or it is dark. From 10
        // to 9.9 m/s in 1/60 s is 6, so he brakes. _before must therefore be renewed only
        // afterwards.
        _lamps?.ShowLamps((_before - Speed) / time > BrakesFrom || Speed < 0.5f || IsDark);
        _before = Speed;
        if (_light != null)
        {
            // While he is followed the length is full; after that 24 m are gone in one second.
            _trail = IsFollowed ? lightTrail : Maths.MoveToward(_trail, 0f, ShortensBy * time);
            _light.IsEmitting = IsDark && Speed > 1f && _trail > 0f;
            // Length becomes time: 24 m at 12 m/s last 2 s. Below 4 m/s it reckons with 4, so the
            // time stays finite when he stops.
            _light.Lifetime = _trail / MathF.Max(Speed, 4f);
        }

        Sound();
    }

    private bool IsDark => _time.CurrentTimeOfDay is TimeOfDay.Evening or TimeOfDay.Night;

    private void Sound()
    {
        // The blend needs both clips; if one is missing, the other stays at the volume of zero
        // that Motor gave it.
        if (_idle == null || _driving == null || vehicle is not { } data)
        {
            return;
        }

        // 0 is the idle clip alone, 1 the driving clip alone. The lower limit of 0.1 keeps equal
        // speeds in the data from dividing by zero. The square roots below hold the loudness
        // steady through the change: halfway both have about 0.71, and their squares add up to 1.
        float driving = Maths.Clamp01((Speed - data.idleToMediumStartSpeed) / MathF.Max(0.1f, data.idleToMediumEndSpeed - data.idleToMediumStartSpeed));
        float pitch = Maths.Lerp(data.minimumEnginePitch, data.maximumEnginePitch, Speed / MathF.Max(1f, data.forwardSpeed));
        float volume = Volume * _settings.SfxVolume;
        (_idle.Volume, _idle.Pitch) = (volume * MathF.Sqrt(1f - driving), pitch);
        (_driving.Volume, _driving.Pitch) = (volume * MathF.Sqrt(driving), pitch);
    }

    /// <summary>
    /// Both loops start at once and silent, and run on all the time; Sound only changes their
    /// volume and pitch.
    /// </summary>
    private static SoundSource? Motor(SceneObject model, SoundClip? clip)
    {
        if (clip == null)
        {
            return null;
        }

        SoundSource source = model.Add<SoundSource>();
        (source.Clip, source.Loop, source.IsPlaced, source.MinDistance, source.MaxDistance, source.Volume) = (clip, true, true, 4f, HeardWithinMetres, 0f);
        source.Play();
        return source;
    }
}
