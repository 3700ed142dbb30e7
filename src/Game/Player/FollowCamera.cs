using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Game.Player;

/// <summary>Looks over the player's shoulder, and comes nearer where something is in the way.</summary>
public sealed class FollowCamera : Component
{
    public float distance = 5f;
    public float pivotHeight = 1.75f;
    public float shoulder = 0.55f;
    public float fieldOfView = 52f;

    [Inject] private ViewPoint? _view = null;
    [Inject] private UserInterface? _interface = null;

    private PlayerManager? _player;
    private float _yaw;
    private float _pitch = 4f;

    protected override void OnStart()
    {
        _player = Get<PlayerManager>();
        _yaw = Transform.Yaw;
    }

    protected override void OnLateFrame()
    {
        Vector2 look = _interface?.Actions[Actions.Player]["Look"].Value ?? Vector2.Zero;
        _yaw += look.X;
        _pitch = Math.Clamp(_pitch + look.Y, -20f, 60f);
        if (_player != null)
        {
            _player.ViewYaw = _yaw;
        }

        Quaternion turn = Maths.Turn(_yaw, _pitch);
        Vector3 pivot = Transform.Position + Vector3.UnitY * pivotHeight + Vector3.Transform(Vector3.UnitX, Maths.Turn(_yaw)) * shoulder;
        Vector3 back = Vector3.Transform(-Vector3.UnitZ, turn);
        float reach = Host.Physics.Ray(pivot, back, distance, Layers.Cover, out Hit hit) ? Math.Max(0.4f, hit.Distance - 0.25f) : distance;
        if (_view != null)
        {
            _view.View = new CameraView(pivot + back * reach, turn, fieldOfView);
        }
    }
}
