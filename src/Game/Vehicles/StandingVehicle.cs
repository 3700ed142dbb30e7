using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Interaction;

namespace Corvane.Game.Vehicles;

/// <summary>A vehicle that stands in the street and can be ridden from there by the interact key.</summary>
public abstract class StandingVehicle : Interactable
{
    /// <summary>Degrees by which a motorcycle leans on its stand, to the left.</summary>
    public const float StandLean = 5f;

    private const float LeansWithin = 0.35f, High = 1.1f, Body = 0.32f, Berth = 0.75f;

    public MotorcycleDataSO? vehicle;

    [Inject] private MotorcycleManager _ride = null!;

    private SceneObject? _model;
    private BoxCollider? _solid;
    private float _stoodFor = LeansWithin;

    protected MotorcycleManager Ride => _ride;

    private Vector2 Half => HalfOf(vehicle!) is var (wide, length) ? new Vector2(wide, length) : default;

    /// <summary>Half its width, without the mirrors, and half its length.</summary>
    public static (float Wide, float Length) HalfOf(MotorcycleDataSO vehicle) => vehicle.vehicleKind == VehicleKind.Car ? (0.8f, 1.9f) : (0.34f, 0.98f);

    internal override bool ComesBeforeDoors => true;

    /// <summary>Between two bags that he loads nobody wants to ride off.</summary>
    internal override bool WantsLook => true;

    protected override bool IsOpen() => base.IsOpen() && _model != null && _ride.CanMountVehicle(vehicle);

    /// <summary>Nobody climbs onto it from three steps away.</summary>
    protected sealed override bool Act()
    {
        const float Stride = 0.9f, Haste = 2f;
        if (Player is not { } player || _model == null)
        {
            return false;
        }

        Vector3 at = Transform.PointToLocal(player.Transform.Position);
        Vector3 beside = Transform.PointToWorld(new Vector3((Half.X + Body) * (at.X < 0f ? -1f : 1f), 0f, Math.Clamp(at.Z, -0.3f, 0.3f)));
        if (Maths.Level(beside - player.Transform.Position).Length() < Stride)
        {
            return GetOn();
        }

        player.MoveToPosition(beside, () =>
        {
            if (this.IsAlive() && _ride.CanMountVehicle(vehicle))
            {
                GetOn();
            }
        }, Haste);
        return true;
    }

    protected virtual bool GetOn()
    {
        Leave();
        return _ride.TryMount(vehicle!, Transform.Position, Transform.Yaw);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_stoodFor < LeansWithin)
        {
            _stoodFor += Time.FrameTime;
            Lean();
        }

        // Whoever stands in it, because there was no room beside it, walks out of it first.
        if (_solid is { Enabled: false } solid && (Player is not { } player || IsClearOf(player.Transform.Position)))
        {
            solid.Enabled = true;
        }
    }

    /// <param name="hasJustStopped">Whether it still has to be put on its stand.</param>
    protected void Show(bool hasJustStopped)
    {
        Hide();
        if (vehicle?.vehicleTemplate is not { } template)
        {
            return;
        }

        _stoodFor = hasJustStopped ? 0f : LeansWithin;
        _model = World.Copy(template, Transform, Transform.Position, Transform.Rotation, true);
        Lean();
        SceneObject body = World.Create("Solid", _model.Transform, active: false);
        body.Layer = Layers.Prop;
        _solid = body.Add<BoxCollider>();
        (_solid.Center, _solid.Size, _solid.Enabled) = (new Vector3(0f, High * 0.5f, 0f), new Vector3(Half.X * 2f, High, Half.Y * 2f), Player is not { } player || IsClearOf(player.Transform.Position));
        NavigationAgent berth = body.Add<NavigationAgent>();
        (berth.MovesObject, berth.Radius, berth.Priority) = (false, Berth + Half.X, 0);
        body.SetActive(true);
    }

    protected void Hide()
    {
        if (_model.IsAlive())
        {
            _model.Destroy();
        }

        (_model, _solid) = (null, null);
    }

    private void Lean() =>
        _model!.Transform.LocalRotation = Maths.Turn(0f, 0f, vehicle!.vehicleKind == VehicleKind.Car ? 0f : StandLean * Maths.SmoothStep(0f, LeansWithin, _stoodFor));

    private bool IsClearOf(Vector3 place)
    {
        Vector3 local = Transform.PointToLocal(place);
        return MathF.Abs(local.X) > Half.X + Body || MathF.Abs(local.Z) > Half.Y + Body || MathF.Abs(local.Y) > High;
    }
}
