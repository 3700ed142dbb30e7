/*
 * Once per late frame, takes yaw and pitch from the PlayerCameraController on the same object,
 * sets a pivot beside the player's shoulder and places the view behind it, nearer where a ray
 * meets cover.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Game.Player;

/// <summary>Looks over the player's shoulder, and comes nearer where something is in the way.</summary>
[StepOrder(Late = 100)]
public sealed class FollowCamera : Component
{
    public float distance = 5f;
    public float pivotHeight = 1.75f;
    public float shoulder = 0.55f;
    public float fieldOfView = 52f;

    [Inject] private ViewPoint? _view = null;

    private PlayerCameraController? _look;

    protected override void OnStart() => _look = Get<PlayerCameraController>();

    protected override void OnLateFrame()
    {
        if (_look == null)
        {
            return;
        }

        float yaw = _look.GetYaw();
        Quaternion turn = Maths.Turn(yaw, _look.GetPitch() + 4f);
        // The shoulder offset turns with yaw alone, so looking up or down doesn't shift the pivot.
        Vector3 pivot = Transform.Position + Vector3.UnitY * pivotHeight + Vector3.Transform(Vector3.UnitX, Maths.Turn(yaw)) * shoulder;
        Vector3 back = Vector3.Transform(-Vector3.UnitZ, turn);
        // Stops 0.25 short of cover but never nearer than 0.4: a hit at 3 gives 2.75, one at 0.5
        // gives 0.4.
        float reach = Host.Physics.Ray(pivot, back, distance, Layers.Cover, out Hit hit) ? Math.Max(0.4f, hit.Distance - 0.25f) : distance;
        if (_view != null)
        {
            _view.View = new CameraView(pivot + back * reach, turn, fieldOfView);
        }
    }
}
