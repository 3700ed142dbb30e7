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

    /// <summary>Nobody who stands so near to where he last looked round has gone anywhere: he has walked up to whom he has talked to.</summary>
    private const float OnTheSpot = 12f;

    /// <summary>So many degrees a view turns by itself to begin where more is seen, and where it only goes on after a talk.</summary>
    private const float Farthest = 75f, Glance = 30f;

    /// <summary>With less behind him the camera would see little else than his back.</summary>
    private const float LeastRoom = 3.5f;

    private readonly List<PersonFigure> _people = [];
    private PlayerMovementConfig? _config;
    private float _yaw;
    private float _pitch;
    private float _sinceLook;
    private Vector3 _lookedFrom;
    private PlayerInputs? _inputs;
    private float? _showsYaw;
    private float _nudged;
    private CombatCenteredCamera? _combatCamera;
    private bool _combatCameraLookedUp;

    public SceneObject? CameraTarget { get; private set; }

    /// <summary>For how many seconds he has stood.</summary>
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
        // After a talk on the spot the street lies where it lay before.
        bool isOnTheSpot = isFree && isSeen && Vector3.Distance(feet, _lookedFrom) < OnTheSpot;
        (yaw, isFree) = isOnTheSpot ? (_yaw, false) : (yaw, isFree);
        (_yaw, _pitch, _showsYaw) = (FindView(feet, yaw, isFree, isSeen, isOnTheSpot && RoomBehind(feet + Vector3.UnitY * HeadHeight, yaw) > LeastRoom ? Glance : Farthest), 0f, null);
        RestsFor = 0f;
        World.Find<CameraObstacleHandler>()?.Snap();
    }

    /// <summary>The view that shows most near the one ahead: with room for the camera, nobody and nothing between it and him, and more than a wall before him.</summary>
    /// <param name="farthest">So many degrees it turns at most from there.</param>
    private float FindView(Vector3 feet, float yaw, bool isFree, bool isSeen, float farthest)
    {
        const float Step = 15f, FarthestFree = 120f, Bearable = 0.4f, Better = 0.2f, ForTurn = 0.4f, InPicture = 40f, ForLosing = 0.2f;
        _people.Clear();
        if (isSeen)
        {
            World.FindAll(_people);
        }

        Vector3 head = feet + Vector3.UnitY * HeadHeight;
        bool isCovered = Host.Physics.Ray(head, Vector3.UnitY, HighestCeiling, Layers.Walls, out _);
        float fault = Fault(yaw), best = yaw, least = fault - Better;
        for (float aside = Step; fault >= Bearable && aside <= (isFree ? FarthestFree : farthest); aside += Step)
        {
            for (int side = 1; side >= -1; side -= 2)
            {
                float other = Fault(yaw + aside * side) + ForTurn * aside / FarthestFree + (isFree && aside > InPicture ? ForLosing : 0f);
                (best, least) = other < least ? (yaw + aside * side, other) : (best, least);
            }
        }

        return best;

        // A room's walls give way to the camera. Who comes out of a door has its wall at his back, and looks ahead all the same.
        float Fault(float view)
        {
            const float ForWall = 1.6f, ForPorch = 0.5f, ForThing = 0.45f, ForPerson = 0.8f, ForBareWall = 1.2f;
            float room = isCovered ? PorchRoom : RoomBehind(head, view), wall = room >= PorchRoom ? 0f : room >= CameraRoom ? ForPorch : isFree || view != yaw ? ForWall * (1f - room / CameraRoom) + ForPorch : 0f;
            return wall + (isFree && IsBehind(head, view, 1 << Layers.Furniture) ? ForThing : 0f) + (IsHidden(feet, view) ? ForPerson : 0f) + (isFree ? ForBareWall * Bareness(head, view) : 0f);
        }
    }

    private bool IsBehind(Vector3 head, float view, int layers) => Host.Physics.Ray(head, -Vector3.Transform(Vector3.UnitZ, Maths.Turn(view)), CameraRoom, layers, out _);

    /// <summary>How much of a view right before him is wall, from 0 to 1.</summary>
    private float Bareness(Vector3 head, float view)
    {
        const float Open = 6f, Spread = 24f;
        float bare = 0f;
        for (int i = -1; i <= 1; i++)
        {
            bare += Host.Physics.Ray(head, Vector3.Transform(Vector3.UnitZ, Maths.Turn(view + i * Spread)), Open, Layers.Walls, out Hit wall) ? (1f - wall.Distance / Open) / 3f : 0f;
        }

        return bare;
    }

    /// <summary>Whether somebody would stand before him in a view that looks this way.</summary>
    private bool IsHidden(Vector3 feet, float yaw)
    {
        const float Near = 0.3f, HalfWidth = 0.55f;
        Vector3 back = -Vector3.Transform(Vector3.UnitZ, Maths.Turn(yaw));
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

    /// <summary>Turns the view there by itself, as long as the player doesn't turn it: only so far that what is near comes into the picture, beside him and not behind his back.</summary>
    public void Show(Vector3 place)
    {
        const float Shoulder = 0.75f, Least = 0.026f, Most = 0.45f, Within = 24f, PastLeft = 14f, Near = 2.2f;
        if (Maths.Level(place - Transform.Position) is var way && way.Length() > Threshold)
        {
            float yaw = Maths.Yaw(way), beside = MathF.Asin(MathF.Min(Most, Least + Shoulder / way.Length())) / Maths.DegreesToRadians, right = Maths.DeltaAngle(_yaw, yaw);

            // He himself is seen a little to the left, and would hide who is near on that side.
            float aside = right > -beside || way.Length() < Near ? Math.Clamp(right, beside, MathF.Max(beside, Within)) : -Math.Clamp(-right, MathF.Min(Within, beside + PastLeft), Within);
            (_showsYaw, _nudged) = (BesideWall(yaw - aside, yaw), 0f);
        }
    }

    /// <summary>Whoever stands before a wall is shown the way past it: the place keeps to one side of the picture, and the camera out of the wall.</summary>
    /// <param name="place">Where the place lies: it stays in the picture, and never behind him.</param>
    private float BesideWall(float yaw, float place)
    {
        const float Step = 12f, Farthest = 72f, Widest = 33f, GardenWall = 1.1f, Past = 0.7f;
        float least = MathF.Abs(Maths.DeltaAngle(yaw, place)) * Past;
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
                if (MathF.Abs(Maths.DeltaAngle(yaw + aside * side, place)) is var off && off <= Widest && off >= least && RoomBehind(head, yaw + aside * side) >= CameraRoom)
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

        _lookedFrom = allowLook ? Transform.Position : _lookedFrom;
        CombatCenteredCamera? fight = _combatCamera is { IsInCombatMode: true } ? _combatCamera : null;
        bool isWalking = (_inputs ??= Get<PlayerInputs>()) is { } inputs && PlayerLocomotion.HasInput(inputs.move);
        RestsFor = isWalking ? 0f : RestsFor + Time.FrameTime;

        // The smallest movement of a mouse counts; a stick at rest trembles.
        if ((isMouseDevice ? look != Vector2.Zero : look.LengthSquared() >= Threshold) && !_config.LockCameraPosition && allowLook)
        {
            Vector2 turn = look * (isMouseDevice ? 1f : Time.FrameTime);
            _nudged += turn.Length();
            _showsYaw = _nudged > Nudge ? null : _showsYaw;
            Turn(turn, fight);
            _sinceLook = 0f;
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
