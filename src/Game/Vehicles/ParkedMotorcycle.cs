using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Interaction;

namespace Corvane.Game.Vehicles;

/// <summary>The player's own motorcycle, where he left it. The interact key sits him on it.</summary>
public sealed class ParkedMotorcycle : Interactable
{
    /// <summary>Degrees by which it leans on its stand, to the left.</summary>
    public const float StandLean = 5f;

    private const float LeansWithin = 0.35f, HalfWidth = 0.3f, HalfLength = 0.95f, High = 1.1f, Body = 0.32f, Berth = 0.75f;

    [Inject] private MotorcycleManager _ride = null!;

    private SceneObject? _model;
    private MotorcycleDataSO? _vehicle;
    private BoxCollider? _solid;
    private float _stoodFor;

    public static ParkedMotorcycle Place(Scene scene, MotorcycleDataSO vehicle, Vector3 place, float yaw, bool hasJustStopped)
    {
        ParkedMotorcycle parked = Place<ParkedMotorcycle>(scene, "Own motorcycle", place, yaw, made => (made._vehicle, made.objName) = (vehicle, "RIDE_GET_ON"));
        BoxCollider reach = parked.Get<BoxCollider>()!;
        reach.Size = new Vector3(2.4f, 2f, 3f);
        parked._stoodFor = hasJustStopped ? 0f : LeansWithin;
        parked.Show();
        return parked;
    }

    protected override bool IsOpen() => base.IsOpen() && _ride.CanMountVehicle(_vehicle);

    protected override bool Act()
    {
        Leave();
        return _ride.TryMount(_vehicle!, Transform.Position, Transform.Yaw);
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

    private void Show()
    {
        _model = World.Copy(_vehicle!.vehicleTemplate!, Transform, Transform.Position, Transform.Rotation, true);
        Lean();
        SceneObject body = World.Create("Solid", Transform, active: false);
        body.Layer = Layers.Prop;
        _solid = body.Add<BoxCollider>();
        (_solid.Center, _solid.Size, _solid.Enabled) = (new Vector3(0f, High * 0.5f, 0f), new Vector3(HalfWidth * 2f, High, HalfLength * 2f), false);
        NavigationAgent berth = body.Add<NavigationAgent>();
        (berth.MovesObject, berth.Radius, berth.Priority) = (false, Berth, 0);
        body.SetActive(true);
    }

    private void Lean() => _model!.Transform.LocalRotation = Maths.Turn(0f, 0f, StandLean * Maths.SmoothStep(0f, LeansWithin, _stoodFor));

    private bool IsClearOf(Vector3 place)
    {
        Vector3 local = Transform.PointToLocal(place);
        return MathF.Abs(local.X) > HalfWidth + Body || MathF.Abs(local.Z) > HalfLength + Body || MathF.Abs(local.Y) > High;
    }
}
