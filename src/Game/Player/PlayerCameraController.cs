using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Cameras;
using Corvane.Game.Core;

namespace Corvane.Game.Player;

/// <summary>Turns the object that the player's camera follows.</summary>
public sealed class PlayerCameraController : Component
{
    private const float Threshold = 0.01f;

    /// <summary>Degrees that the pitch may leave the one that the camera holds in a fight.</summary>
    private const float CombatPitchSlack = 0.5f;

    /// <summary>The share of the way that the view turns by itself in a second, as a rate, and how near is there.</summary>
    private const float ShowRate = 4.5f, Shown = 1f;

    /// <summary>Whoever turns the view by fewer degrees meanwhile has only touched the mouse.</summary>
    private const float Nudge = 4f;

    private const float HeadHeight = 1.7f, HighestCeiling = 6f;

    /// <summary>What the camera needs behind somebody who arrives, alone and with a porch behind it.</summary>
    private const float CameraRoom = 5f, PorchRoom = 8.5f;

    /// <summary>Whoever walks on without looking sees the street ahead again: after so many seconds, and so much of the rest in each.</summary>
    private const float HomeAfter = 1.5f, HomeRate = 1.6f;

    private readonly List<PersonFigure> _people = [];
    private PlayerMovementConfig? _config;
    private float _yaw;
    private float _pitch;
    private float _sinceLook;
    private Vector2 _turnedStanding;
    private PlayerInputs? _inputs;
    private float? _showsYaw;
    private float _nudged;
    private CombatCenteredCamera? _combatCamera;
    private bool _combatCameraLookedUp;

    public SceneObject? CameraTarget { get; private set; }

    /// <summary>For how many seconds he has stood with a view that he has left alone: what he has turned where he stands stays as it is.</summary>
    public float RestsFor { get; private set; }

    public void Initialize(PlayerMovementConfig config, SceneObject? cameraTarget)
    {
        _config = config;
        CameraTarget = cameraTarget;
        _yaw = cameraTarget?.Transform.Yaw ?? 0f;
    }

    public float GetYaw() => _yaw;

    public float GetPitch() => _pitch;

    public void SetYaw(float yaw) => _yaw = yaw;

    public void SetPitch(float pitch) => _pitch = pitch;

    /// <summary>
    /// Looks where somebody faces who has just arrived. Where the view would begin under the porch of the house behind
    /// him, it begins beside it; with a wall right at his back it turns aside.
    /// </summary>
    /// <param name="isFree">It need not be just where he faces: a wall right at his back turns the view, too.</param>
    /// <param name="isSeen">It begins where nobody stands between him and the camera.</param>
    public void LookAhead(Vector3 feet, float yaw, bool isFree = false, bool isSeen = false)
    {
        (_yaw, _pitch, _showsYaw) = (FindAhead(feet, yaw, isFree, isSeen), 0f, null);
        (RestsFor, _turnedStanding) = (0f, Vector2.Zero);
        if (CameraTarget != null && isFree)
        {
            CameraTarget.Transform.Rotation = Maths.Turn(_yaw);
            _yaw = World.Find<CombatCenteredCamera>()?.FreeView(_yaw) ?? _yaw;
        }

        World.Find<CameraObstacleHandler>()?.Snap();
    }

    private float FindAhead(Vector3 feet, float yaw, bool isFree, bool isSeen)
    {
        const float Step = 15f, Farthest = 75f, FarthestFree = 120f;
        Vector3 head = feet + Vector3.UnitY * HeadHeight;
        float room = RoomBehind(head, yaw), needed = room < CameraRoom ? CameraRoom : PorchRoom;
        _people.Clear();
        if (isSeen)
        {
            World.FindAll(_people);
        }

        if (room >= PorchRoom || (room < CameraRoom && !isFree) || Host.Physics.Ray(head, Vector3.UnitY, HighestCeiling, Layers.Walls, out _))
        {
            if (!IsHidden(feet, yaw, isFree))
            {
                return yaw;
            }

            needed = MathF.Min(needed, room);
        }

        for (float aside = Step; aside <= (isFree ? FarthestFree : Farthest); aside += Step)
        {
            for (int side = 1; side >= -1; side -= 2)
            {
                if (RoomBehind(head, yaw + aside * side) >= needed && !IsHidden(feet, yaw + aside * side, isFree))
                {
                    return yaw + aside * side;
                }
            }
        }

        return yaw;
    }

    /// <summary>Whether somebody would stand before him in a view that looks this way, or a gate or a trunk would.</summary>
    private bool IsHidden(Vector3 feet, float yaw, bool byThings)
    {
        const float Near = 0.3f, HalfWidth = 0.55f;
        Vector3 back = -Vector3.Transform(Vector3.UnitZ, Maths.Turn(yaw));
        if (byThings && Host.Physics.Ray(feet + Vector3.UnitY * HeadHeight, back, CameraRoom, 1 << Layers.Furniture, out _))
        {
            return true;
        }

        foreach (PersonFigure person in _people)
        {
            Vector3 apart = Maths.Level(person.Transform.Position - feet);
            float along = Vector3.Dot(apart, back);
            if (along is > Near and < CameraRoom && (apart - back * along).Length() < HalfWidth && person.GetAbove<PlayerCameraController>(true) != this)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Turns the view there by itself, as long as the player doesn't turn it: so that what is near lies beside him, not behind his back.</summary>
    public void Show(Vector3 place)
    {
        const float Shoulder = 0.75f, Least = 0.026f, Most = 0.4f;
        if (Maths.Level(place - Transform.Position) is var way && way.Length() > Threshold)
        {
            float yaw = Maths.Yaw(way), beside = MathF.Asin(MathF.Min(Most, Least + Shoulder / way.Length())) / Maths.DegreesToRadians;
            (_showsYaw, _nudged) = (BesideWall(yaw - beside, yaw), 0f);
        }
    }

    /// <summary>Whoever stands before a wall is shown the way past it: the place keeps to one side of the picture, and the camera out of the wall.</summary>
    /// <param name="place">Where the place lies: it stays in the picture.</param>
    private float BesideWall(float yaw, float place)
    {
        const float Step = 12f, Farthest = 36f, Widest = 33f, GardenWall = 1.1f;
        if (World.Find<CombatCenteredCamera>() is { IsInRoom: true })
        {
            // There it looks through the wall.
            return yaw;
        }

        Vector3 head = Transform.Position + Vector3.UnitY * GardenWall;
        for (float aside = 0f; aside <= Farthest; aside += Step)
        {
            for (int side = 1; side >= -1; side -= 2)
            {
                if (MathF.Abs(Maths.DeltaAngle(yaw + aside * side, place)) <= Widest && RoomBehind(head, yaw + aside * side) >= CameraRoom)
                {
                    return yaw + aside * side;
                }
            }
        }

        return yaw;
    }

    public void UpdateRotation(Vector2 look, bool isMouseDevice, bool allowLook)
    {
        if (CameraTarget == null || _config == null)
        {
            return;
        }

        if (!_combatCameraLookedUp)
        {
            _combatCamera = World.Find<CombatCenteredCamera>();
            _combatCameraLookedUp = true;
        }

        if (_combatCamera is { HoldsPivot: true })
        {
            _showsYaw = null;
            return;
        }

        CombatCenteredCamera? fight = _combatCamera is { IsInCombatMode: true } ? _combatCamera : null;
        bool isWalking = (_inputs ??= Get<PlayerInputs>()) is { } inputs && PlayerLocomotion.HasInput(inputs.move);
        _turnedStanding = isWalking ? Vector2.Zero : _turnedStanding;
        RestsFor = isWalking || _turnedStanding.Length() > Nudge ? 0f : RestsFor + Time.FrameTime;

        // The smallest movement of a mouse counts; a stick at rest trembles.
        if ((isMouseDevice ? look != Vector2.Zero : look.LengthSquared() >= Threshold) && !_config.LockCameraPosition && allowLook)
        {
            Vector2 turn = look * (isMouseDevice ? 1f : Time.FrameTime);
            _nudged += turn.Length();
            _showsYaw = _nudged > Nudge ? null : _showsYaw;
            Turn(turn, fight);
            (_sinceLook, RestsFor) = (0f, 0f);
            _turnedStanding += turn;
        }

        if (_showsYaw is { } shows)
        {
            float left = Maths.DeltaAngle(_yaw, shows);
            _yaw += left * (1f - MathF.Exp(-ShowRate * Time.FrameTime));
            _showsYaw = fight != null || MathF.Abs(left) < Shown ? null : shows;
        }

        if (fight == null && allowLook && isWalking)
        {
            _sinceLook += Time.FrameTime;
            _pitch *= _sinceLook > HomeAfter ? MathF.Exp(-HomeRate * Time.FrameTime) : 1f;
        }

        _yaw = Wrap(_yaw);
        _pitch = fight == null ? Math.Clamp(Wrap(_pitch), _config.BottomClamp, _config.TopClamp) : _pitch;
        CameraTarget.Transform.Rotation = Maths.Turn(_yaw, _pitch + _config.CameraAngleOverride);
    }

    private float RoomBehind(Vector3 head, float yaw) =>
        Host.Physics.Ray(head, Vector3.Transform(-Vector3.UnitZ, Maths.Turn(yaw)), PorchRoom, Layers.Walls, out Hit wall) ? wall.Distance : PorchRoom;

    private void Turn(Vector2 degrees, CombatCenteredCamera? fight)
    {
        if (fight != null)
        {
            fight.NotifyManualCameraInput();
        }
        else
        {
            _combatCamera?.LeaveView();
        }

        // Where a wall is behind it the camera comes nearer, and while he strikes it rests: the hand is never held.
        _yaw += degrees.X;

        // In a fight the camera holds the pitch: the hand may nudge it, but neither take it away nor bring it there in one jump.
        float held = fight?.CombatPitchTarget ?? 0f;
        _pitch = fight == null ? _pitch + degrees.Y
            : Math.Clamp(_pitch + degrees.Y, MathF.Min(_pitch, held - CombatPitchSlack), MathF.Max(_pitch, held + CombatPitchSlack));
    }

    private static float Wrap(float angle) => angle < -360f ? angle + 360f : angle > 360f ? angle - 360f : angle;
}
