using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Town;

namespace Corvane.Game.Player.Cameras;

/// <summary>Keeps the camera behind the player out of walls: in quickly, out again slowly. It has the last word on the distance.</summary>
[StepOrder(Late = 100)]
public sealed class CameraObstacleHandler : Component
{
    /// <summary>A pivot that comes farther than this in a frame was put somewhere else.</summary>
    private const float Jump = 5f;

    [MustBeSet] public VirtualCamera? camera;
    [MustBeSet] public ThirdPersonStage? follow;
    [MustBeSet] public CombatCenteredCamera? rig;

    public float sphereRadius = 0.2f;
    [LayerMask] public int obstacleLayers = Layers.Cover;
    public float minDistance = 0.3f;

    /// <summary>In a fight the camera would rather stand in a wall than in the player's neck.</summary>
    public float minCameraToPlayerDistance = 1.5f;

    /// <summary>From the pivot to the start of a second probe to the camera, which sees what would hide the legs.</summary>
    public float lowCastVerticalOffset = -0.8f;

    /// <summary>A post with free sight on both sides may hide the player for so many seconds: he runs past more of them than he stops behind.</summary>
    public float patienceWithPosts = 0.4f;
    public float postWidth = 0.7f;

    /// <summary>Farther behind a room's wall the camera would see over its ceiling.</summary>
    public float behindOpenWalls = 1.2f;

    public float approachSpeed = 10f;
    public float retreatSpeed = 2.5f;

    public float nearClipActivationDistance = 1.5f;
    public float nearClipMin = 0.01f;
    public float nearClipDefault = 0.1f;

    private float _currentDistance = -1f;
    private float _sideShare = 1f;
    private Vector3 _lastPivot;
    private float _hiddenFor;

    private Transform? Pivot => camera?.Follow is { Object.IsDestroyed: false } pivot ? pivot : null;

    /// <summary>Takes the camera at once to where it has room, instead of moving it there.</summary>
    public void Snap()
    {
        _currentDistance = -1f;
        follow?.Snap();
    }

    /// <summary>How far behind the pivot the way is clear if it were turned to this yaw.</summary>
    public float ComputeYawObstructionDistance(float yaw) =>
        Pivot is { } pivot ? ClearDistance(pivot, pivot.Position, Maths.DeltaAngle(pivot.Yaw, yaw)) : float.MaxValue;

    /// <summary>The nearest yaw with enough room behind it, else the one with the most.</summary>
    public float FindBestYaw(float currentYaw, float requiredClearance, float searchStep)
    {
        float best = currentYaw, most = ComputeYawObstructionDistance(currentYaw);
        if (searchStep <= 0f)
        {
            return best;
        }

        for (float step = searchStep; step <= 180f && most < requiredClearance; step += searchStep)
        {
            for (int side = 1; side >= -1 && most < requiredClearance; side -= 2)
            {
                float distance = ComputeYawObstructionDistance(currentYaw + step * side);
                if (distance > most)
                {
                    (best, most) = (currentYaw + step * side, distance);
                }
            }
        }

        return best;
    }

    /// <summary>Whether a turn in a fight would bring the camera from the open behind something.</summary>
    public bool WouldYawBeObstructed(float predictedYaw) =>
        rig is { IsInCombatMode: true, IsTransitioning: false, IsAutomationSuspended: false } && Pivot is { } pivot
        && ComputeYawObstructionDistance(predictedYaw) < rig.CombatDistance && ComputeYawObstructionDistance(pivot.Yaw) >= rig.CombatDistance;

    public bool IsDirectionClear(Vector3 origin, Vector3 direction, float maxDistance) =>
        maxDistance <= 0f || direction.LengthSquared() < 1e-4f || !Host.Physics.SweepSphere(origin, sphereRadius, direction, maxDistance, obstacleLayers, out _);

    protected override void OnLateFrame()
    {
        if (Pivot is not { } pivot || follow == null || rig == null)
        {
            return;
        }

        if (Vector3.Distance(pivot.Position, _lastPivot) > Jump)
        {
            Snap();
        }

        _lastPivot = pivot.Position;
        float side = SideShare(pivot, out Vector3 start);
        float clear = ClearDistance(pivot, start, 0f);
        _hiddenFor = clear < _currentDistance && IsPost(pivot, start) ? _hiddenFor + Time.FrameTime : 0f;
        clear = _hiddenFor > 0f && _hiddenFor < patienceWithPosts ? _currentDistance : clear;
        float wanted = MathF.Max(rig.IsInCombatMode ? minCameraToPlayerDistance : minDistance, clear);
        if (_currentDistance < 0f)
        {
            (_currentDistance, _sideShare) = (wanted, side);
        }

        _currentDistance = Approach(_currentDistance, wanted);
        _sideShare = Approach(_sideShare, side);
        follow.Distance = _currentDistance;
        follow.OpenDistance = rig.GetIdealDistance;
        follow.SideShare = _sideShare;
        camera!.Near = Maths.Lerp(nearClipMin, nearClipDefault, Maths.InverseLerp(minDistance, nearClipActivationDistance, _currentDistance));
    }

    private float Approach(float current, float wanted) =>
        Maths.Lerp(current, wanted, 1f - MathF.Exp(-(wanted < current ? approachSpeed : retreatSpeed) * Time.FrameTime));

    /// <summary>How far the camera may stand beside the pivot, and the point from which its arm then goes back.</summary>
    private float SideShare(Transform pivot, out Vector3 start)
    {
        Vector3 side = follow!.Beside(pivot);
        float length = side.Length(), share = length <= Maths.SmallestLength ? 1f : Clear(pivot.Position, side, length) / length;
        start = pivot.Position + side * share;
        return share;
    }

    private float ClearDistance(Transform pivot, Vector3 start, float turn)
    {
        Vector3 away = follow!.Away(pivot);
        away = turn == 0f ? away : Vector3.Transform(away, Maths.Turn(turn));
        float ideal = rig!.GetIdealDistance;
        Vector3 low = Vector3.UnitY * lowCastVerticalOffset, fromLow = away * ideal - low;
        float length = fromLow.Length();
        return MathF.Min(Clear(start, away, ideal), ideal * Clear(start + low, fromLow, length) / length);
    }

    private bool IsPost(Transform pivot, Vector3 start)
    {
        Vector3 away = follow!.Away(pivot), aside = Maths.Normalize(Vector3.Cross(Vector3.UnitY, away)) * postWidth;
        return Clear(start + aside, away, _currentDistance) >= _currentDistance && Clear(start - aside, away, _currentDistance) >= _currentDistance;
    }

    private float Clear(Vector3 from, Vector3 way, float length) =>
        !Host.Physics.SweepSphere(from, sphereRadius, way, length, obstacleLayers, out Hit hit) ? length
            : IsOpenWall(hit) ? MathF.Min(MathF.Min(length, hit.Distance + behindOpenWalls), BetweenFloorAndCeiling(from, way)) : hit.Distance;

    /// <summary>Rooms are small: their walls let the camera through, and vanish before it.</summary>
    private static bool IsOpenWall(in Hit hit) => MathF.Abs(hit.Normal.Y) < 0.7f && hit.Object.Get<Scenery>() is { hasOpenWalls: true };

    private float BetweenFloorAndCeiling(Vector3 from, Vector3 way)
    {
        const float Highest = 8f;
        float climb = MathF.Abs(way.Y) / way.Length();
        return climb > 0.01f && Host.Physics.Ray(from, Vector3.UnitY * MathF.Sign(way.Y), Highest, obstacleLayers, out Hit level)
            ? MathF.Max(0f, level.Distance - sphereRadius) / climb : float.MaxValue;
    }
}
