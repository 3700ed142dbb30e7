using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Town;

namespace Corvane.Game.Cameras;

/// <summary>Keeps the camera behind the player out of walls: in quickly, out again slowly. It has the last word on the distance.</summary>
[StepOrder(Late = 100)]
public sealed class CameraObstacleHandler : Component
{
    /// <summary>A pivot that comes farther than this in a frame was put somewhere else.</summary>
    private const float Jump = 5f;

    /// <summary>A probe doesn't see what it starts at, so the arm starts this far from the wall beside the player.</summary>
    private const float Gap = 0.05f;

    /// <summary>From so near a fight can't be followed.</summary>
    private const float TooNear = 2f;

    /// <summary>For each metre that its end of the arm swings it may come in by so many.</summary>
    private const float WithSwing = 2.5f;

    /// <summary>Seconds in which what it stands in vanishes: a wall half gone is worse than either.</summary>
    private const float OpeningTime = 0.05f;

    /// <summary>What doesn't stop the camera, but fills its picture.</summary>
    private const int Standing = (1 << Layers.Furniture) | (1 << Layers.Fence) | (1 << Layers.Prop);

    private const float HiddenWithin = 40f, WorthWhenHidden = 0.4f;

    /// <summary>The same for an opponent whom the player's back hides: that is not as bad.</summary>
    private const float OpponentHiddenWithin = 28f, WorthWhenOpponentHidden = 0.8f;

    [MustBeSet] public VirtualCamera? camera;
    [MustBeSet] public ThirdPersonStage? follow;
    [MustBeSet] public CombatCenteredCamera? rig;

    public float sphereRadius = 0.2f;
    [LayerMask] public int obstacleLayers = Layers.Walls | (1 << Layers.Lens);

    /// <summary>With the back to a wall the camera looks over his shoulder. Nearer than this it rather stands in the wall, and what is before the player vanishes.</summary>
    public float minDistance = 2.7f;

    /// <summary>Right behind the player the camera stands so much higher in a room, and so much lower in the street.</summary>
    public float closeLift = 0.35f, closeDrop = 0.5f;

    public float minCameraToPlayerDistance = 1.5f;

    /// <summary>Nearer than this a player would fill the picture, or vanish from it: in a fight, and while he explores a room.</summary>
    public float leastInRoomFight = 1f, leastInRoom = 2f;

    /// <summary>From the pivot to the start of a second probe to the camera: over bins, benches and hedges, which hide legs at most.</summary>
    public float lowCastVerticalOffset = -0.2f;

    /// <summary>A post with free sight on both sides may hide the player for so many seconds: he runs past more of them than he stops behind.</summary>
    public float patienceWithPosts = 0.4f;
    public float postWidth = 0.45f;

    /// <summary>The camera passes a room's wall unless it looks so many degrees aside from it: then the wall is what the player sees beside him, and stays.</summary>
    public float passesWalls = 68f;

    /// <summary>While the player explores, walls beside the camera keep this far off, where there is room on its other side.</summary>
    public float roomBeside = 0.6f;

    /// <summary>What stands so near before the lens in the street is in the way, and how many metres of room behind him a picture full of it costs: from beside a wall one sees little else.</summary>
    public float nearLens = 4.2f, nearCost = 7f;
    public float houseTime = 0.45f;

    /// <summary>The same on a ride: there the view is calmer.</summary>
    public float nearCostRiding = 5f, houseTimeRiding = 0.7f;

    /// <summary>So much better another place has to be before it leaves its own.</summary>
    private const float Settled = 0.2f;

    /// <summary>At most so much of its distance it stands beside the player: he stays in the middle third of the picture.</summary>
    private const float MostBeside = 0.29f, MostBesideRiding = 0.27f;

    /// <summary>The same where it also turns away from a wall: there he walks at the edge of that third, and the street has the rest.</summary>
    private const float MostTurnedBeside = 0.37f, MostTurnedBesideRiding = 0.32f;

    /// <summary>So many degrees it turns at most from a wall along which he walks, and how long that takes.</summary>
    public float mostTurn = 15f;
    public float turnTime = 0.9f;

    /// <summary>So far it steps aside where that leaves it at its full distance: rather across the street than into a house, and rather off a room's wall than behind it.</summary>
    public float mostShift = 2.7f;
    public float shiftTime = 0.22f;

    public float approachSpeed = 10f;
    public float retreatSpeed = 4f;

    public float nearClipActivationDistance = 1.2f;
    public float nearClipMin = 0.01f;
    public float nearClipDefault = 0.1f;

    private float _currentDistance = -1f;
    private float _sideShare = 1f;
    private Vector3 _lastPivot, _lastEnd;
    private float _hiddenFor;
    private int _side = -1;
    private Vector3 _shiftVelocity;
    private float _distanceVelocity;
    private float _fromHouses, _fromHousesVelocity, _houseGoal;
    private float _turn, _turnVelocity, _turnGoal, _stillFor;
    private (Vector3 Shift, float Turn)? _held;
    private double _nextLook;

    /// <summary>How far everything before the player has to vanish, because the camera stands in something or behind it.</summary>
    public float Opened { get; private set; }

    private Transform? Pivot => camera?.Follow is { Object.IsDestroyed: false } pivot ? pivot : null;

    /// <summary>Takes the camera at once to where it has room, instead of moving it there.</summary>
    public void Snap()
    {
        _currentDistance = -1f;
        follow?.Snap();
    }

    /// <summary>How far behind the pivot the way is clear if it were turned to this yaw.</summary>
    /// <param name="aside">So far to the right the camera would stand.</param>
    public float ComputeYawObstructionDistance(float yaw, float aside = 0f) =>
        Pivot is { } pivot ? ClearDistance(pivot, pivot.Position + Vector3.Transform(Vector3.UnitX * aside, Maths.Turn(yaw)), Maths.DeltaAngle(pivot.Yaw, yaw)) : float.MaxValue;

    public static bool IsHiddenFrom(float yaw, float? behindOpponent) => behindOpponent is { } hidden && MathF.Abs(Maths.DeltaAngle(yaw, hidden)) < HiddenWithin;

    public static bool HidesOpponent(float yaw, float? behindPlayer) => behindPlayer is { } hiding && MathF.Abs(Maths.DeltaAngle(yaw, hiding)) < OpponentHiddenWithin;

    /// <summary>The nearest yaw with enough room behind it, else the one with the most.</summary>
    /// <param name="behindOpponent">From there somebody stands before the player: a near view from elsewhere shows more.</param>
    /// <param name="behindPlayer">From there it is the other way round.</param>
    public float FindBestYaw(float currentYaw, float requiredClearance, float searchStep, float? behindOpponent = null, float? behindPlayer = null)
    {
        float best = currentYaw, most = RoomAt(currentYaw, behindOpponent, behindPlayer);
        if (searchStep <= 0f)
        {
            return best;
        }

        for (float step = searchStep; step <= 180f && most < requiredClearance; step += searchStep)
        {
            for (int side = 1; side >= -1 && most < requiredClearance; side -= 2)
            {
                float distance = RoomAt(currentYaw + step * side, behindOpponent, behindPlayer);
                if (distance > most)
                {
                    (best, most) = (currentYaw + step * side, distance);
                }
            }
        }

        return best;
    }

    private float RoomAt(float yaw, float? behindOpponent, float? behindPlayer) =>
        ComputeYawObstructionDistance(yaw) * (IsHiddenFrom(yaw, behindOpponent) ? WorthWhenHidden : HidesOpponent(yaw, behindPlayer) ? WorthWhenOpponentHidden : 1f);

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
        float way = Swung(pivot), side = SideShare(pivot, out Vector3 start, out bool isAtFurniture);
        Vector3 shift = Rest(pivot, start, way) ?? KeepAway(pivot, start);
        start += shift;
        float clear = ClearDistance(pivot, start, 0f);
        if (rig.IsInCombatMode && rig.IsInRoom && clear < TooNear && ClearDistance(pivot, pivot.Position, 0f) is var straight && straight > clear + Gap)
        {
            // What hangs or stands beside him is in the way: straight behind him there is more room.
            (side, start, clear) = (0f, pivot.Position, straight);
        }

        _hiddenFor = clear < _currentDistance && IsPost(pivot.Position, start + follow.Away(pivot) * _currentDistance - pivot.Position, clear) ? _hiddenFor + Time.FrameTime : 0f;
        clear = _hiddenFor > 0f && _hiddenFor < patienceWithPosts ? _currentDistance : clear;
        float wanted = MathF.Max(Least(start, follow.Away(pivot)), clear);
        if (_currentDistance < 0f)
        {
            Opened = wanted > clear + Gap ? 1f : 0f;
            (_held, _stillFor) = (null, 0f);
            (_currentDistance, _sideShare, follow.Shift, _shiftVelocity, _distanceVelocity) = (wanted, side, shift, Vector3.Zero, 0f);
        }

        // As fast as the other approaches, but it sets off gently. Where the view swings past a corner it comes in with the swing, before the wall is seen from behind.
        float rate = wanted < _currentDistance ? approachSpeed : retreatSpeed;
        float swung = WithSwing * way;
        _currentDistance = MathF.Min(Maths.SmoothDamp(_currentDistance, wanted, ref _distanceVelocity, 1.2f / rate, Time.FrameTime), MathF.Max(wanted, _currentDistance - swung));
        _sideShare = rig.IsInRoom && !isAtFurniture ? MathF.Min(side, Approach(_sideShare, side)) : Approach(_sideShare, side);
        follow.Distance = _currentDistance;
        follow.OpenDistance = rig.GetIdealDistance;
        follow.SideShare = _sideShare;
        follow.Shift = Maths.SmoothDamp(follow.Shift, shift, ref _shiftVelocity, shiftTime, Time.FrameTime);
        rig.aim!.Turn = _turn + ToHim(pivot);
        follow.Lift = Lift(pivot, start);
        rig.ShowFeet(_currentDistance, pivot.Position.Y + follow.Lift + follow.ArmLength / 5f * _currentDistance, pivot.Position.Y + follow.ArmLength / 5f * rig.GetIdealDistance);
        bool isBehind = IsBehindCorner(pivot) || _currentDistance > clear + Gap;
        Opened = Maths.MoveToward(Opened, isBehind ? 1f : 0f, Time.FrameTime / OpeningTime);
        camera!.Near = Math.Clamp(nearClipDefault * _currentDistance / nearClipActivationDistance, nearClipMin, nearClipDefault);
    }

    /// <summary>
    /// Whoever has stopped and leaves the view alone keeps his picture: it comes to rest where it is, or, where something is in its
    /// way there, where it was going; and stays there until he walks or looks round.
    /// </summary>
    /// <param name="way">How far the end of the arm has moved.</param>
    private Vector3? Rest(Transform pivot, Vector3 start, float way)
    {
        const float Still = 0.002f, After = 0.1f, RollsOut = 0.15f, Bearable = 0.85f;
        _stillFor = way > Still ? 0f : _stillFor + Time.FrameTime;
        if (_stillFor < After || rig!.IsInCombatMode || _currentDistance < 0f)
        {
            _held = null;
            return null;
        }

        if (_held == null)
        {
            Vector3 here = follow!.Shift + _shiftVelocity * RollsOut, there = KeepAway(pivot, start);
            bool isFree = ClearDistance(pivot, start + here, 0f) >= Bearable * ClearDistance(pivot, start + there, 0f);
            _held = isFree ? (here, _turn + _turnVelocity * RollsOut) : (there, _turnGoal);
        }

        TurnTo(_held.Value.Turn);
        return _held.Value.Shift;
    }

    /// <summary>On its way aside the camera may still be behind a corner that it will pass: meanwhile it comes nearer.</summary>
    private bool IsBehindCorner(Transform pivot)
    {
        const float Fastest = 24f;
        Vector3 sight = follow!.PlaceBehind(pivot) - pivot.Position;
        if (rig!.IsInRoom || _hiddenFor > 0f || !Host.Physics.Ray(pivot.Position, sight, sight.Length(), obstacleLayers, out Hit corner) || IsPost(pivot.Position, sight, corner.Distance))
        {
            return false;
        }

        float free = _currentDistance * MathF.Max(0f, corner.Distance - sphereRadius) / sight.Length();
        float least = MathF.Min(_currentDistance, Least(pivot.Position, follow.Away(pivot)));
        follow.Distance = _currentDistance = MathF.Max(MathF.Max(free, least), _currentDistance - Fastest * Time.FrameTime);
        return _currentDistance > free + Gap;
    }

    /// <summary>How far the end of a whole arm has moved since the last frame, by the player's steps and his looking about.</summary>
    private float Swung(Transform pivot)
    {
        Vector3 end = pivot.Position + follow!.Away(pivot) * rig!.GetIdealDistance;
        float way = Vector3.Distance(end, _lastEnd);
        _lastEnd = end;
        return way > Jump ? 0f : way;
    }

    /// <summary>How near it comes before it rather stands in something. In the corner of a room it would rather show a strip of what lies outside than his head alone.</summary>
    private float Least(Vector3 start, Vector3 away) => (rig!.IsInRoom, rig.IsInCombatMode) switch
    {
        (true, false) => MathF.Min(leastInRoom, BetweenFloorAndCeiling(start, away)),
        (true, true) => MathF.Min(leastInRoomFight, BetweenFloorAndCeiling(start, away)),
        (false, true) => minCameraToPlayerDistance,
        _ => MathF.Min(minDistance, BetweenFloorAndCeiling(start, away)),
    };

    private float Approach(float current, float wanted) =>
        Maths.Lerp(current, wanted, 1f - MathF.Exp(-(wanted < current ? approachSpeed : retreatSpeed) * Time.FrameTime));

    /// <summary>How far the camera may stand beside the pivot, and the point from which its arm then goes back.</summary>
    /// <param name="isAtFurniture">Of that it may keep off gently; a wall it must not enter for a moment.</param>
    private float SideShare(Transform pivot, out Vector3 start, out bool isAtFurniture)
    {
        Vector3 side = follow!.Beside(pivot);
        float length = side.Length();
        bool isBlocked = Host.Physics.SweepSphere(pivot.Position, sphereRadius, side, length + Gap, obstacleLayers, out Hit hit);
        isAtFurniture = isBlocked && IsFurniture(hit);
        float share = isBlocked && length > Maths.SmallestLength ? MathF.Max(0f, hit.Distance - Gap) / length : 1f;
        start = pivot.Position + side * share;
        return share;
    }

    /// <summary>Who explores along a wall or round a corner has it beside him, not behind: the camera steps aside before it comes in.</summary>
    private Vector3 KeepAway(Transform pivot, Vector3 start)
    {
        const float Step = 0.3f, Wider = 1.4f;
        if (rig!.IsInCombatMode)
        {
            TurnTo(0f);
            return Vector3.Zero;
        }

        Vector3 away = follow!.Away(pivot), right = Vector3.Transform(Vector3.UnitX, Maths.Turn(Maths.Yaw(pivot.Forward)));
        Vector3 shift = Centre(start, right);
        shift += right * FromHouses(pivot.Position, start + shift, away, right);
        float ideal = rig.GetIdealDistance;
        Vector3 way = start + shift + away * ideal - pivot.Position;
        if (!SweepBack(pivot.Position, way, way.Length(), out Hit hit, out _) || MayPass(hit, away))
        {
            return shift;
        }

        for (float aside = Step; aside <= mostShift; aside = MathF.Max(aside + Step, aside * Wider))
        {
            for (int turn = 0; turn < 2; turn++, _side = -_side)
            {
                Vector3 other = start + shift + right * (aside * _side);
                Vector3 sight = other + away * ideal - pivot.Position;
                if (IsBeside(other - pivot.Position, right, ideal) && Clear(start + shift, right * _side, aside + Gap) > aside && Clear(other, away, ideal) >= ideal
                    && Clear(pivot.Position, sight, sight.Length()) >= sight.Length())
                {
                    return other - start;
                }
            }
        }

        return shift;
    }

    private bool IsBeside(Vector3 shoulder, Vector3 right, float distance) => MathF.Abs(Vector3.Dot(shoulder, right)) <= (rig!.IsRiding ? MostBesideRiding : MostBeside) * distance;

    /// <summary>Away from the nearer of the walls on both sides, at most into the middle between them.</summary>
    private Vector3 Centre(Vector3 start, Vector3 right)
    {
        float toRight = Clear(start, right, 2f * roomBeside), toLeft = Clear(start, -right, 2f * roomBeside);
        float wanted = MathF.Min(roomBeside, (toRight + toLeft) * 0.5f);
        return right * (MathF.Max(0f, wanted - toLeft) - MathF.Max(0f, wanted - toRight));
    }

    /// <summary>How far to the right it goes, so that no house stands right beside its own end of the arm. It takes its time: fronts have porches and gaps.</summary>
    private float FromHouses(Vector3 pivot, Vector3 start, Vector3 away, Vector3 right)
    {
        const float Step = 0.55f, Again = 0.15f;
        if (rig!.IsInRoom)
        {
            TurnTo(0f);
            return _fromHouses = _houseGoal = 0f;
        }

        float wallTurn = 0f;
        if (_currentDistance < 0f || Time.Now >= _nextLook)
        {
            _nextLook = Time.Now + Again;
            wallTurn = WallTurn(pivot, away, right);
            float best = Worth(_houseGoal, float.MinValue) + Settled, goal = _houseGoal;
            for (float aside = 0f; aside <= mostShift; aside += Step)
            {
                for (int side = -1; side <= (aside > 0f ? 1 : -1); side += 2)
                {
                    if (aside * side != _houseGoal && Worth(aside * side, best) is var worth && worth > best)
                    {
                        (best, goal) = (worth, aside * side);
                    }
                }
            }

            _houseGoal = goal;
            _turnGoal = TurnAt(start + right * goal);
        }

        TurnTo(_turnGoal);
        (_fromHouses, _fromHousesVelocity) = _currentDistance < 0f ? (_houseGoal, 0f) : (Maths.SmoothDamp(_fromHouses, _houseGoal, ref _fromHousesVelocity, rig.IsRiding ? houseTimeRiding : houseTime, Time.FrameTime), _fromHousesVelocity);
        return _fromHouses;

        // He stays in the picture's middle, however far beside him it stands.
        float TurnAt(Vector3 from)
        {
            float beside = -Vector3.Dot(from - pivot, right) / rig.GetIdealDistance, sign = MathF.Sign(wallTurn);
            return sign * Math.Clamp(MathF.Atan(MathF.Max(0f, (rig!.IsRiding ? MostTurnedBesideRiding : MostTurnedBeside) + sign * beside)) / Maths.DegreesToRadians, 0f, MathF.Abs(wallTurn));
        }

        // Whatever stands before the lens only makes a place worse: one that can't beat the best isn't looked at any closer.
        float Worth(float aside, float best)
        {
            // A probe doesn't see the wall that it touches.
            const float Before = 0.4f, Hair = 0.001f;
            float ideal = rig.GetIdealDistance, cost = rig.IsRiding ? nearCostRiding : nearCost;
            if (aside != 0f && Clear(start, right * MathF.Sign(aside), MathF.Abs(aside) + Gap) <= MathF.Abs(aside))
            {
                return float.MinValue;
            }

            Vector3 from = start + right * aside;
            if (aside != 0f && !IsBeside(from - pivot, right, ideal))
            {
                return float.MinValue;
            }

            float back = Clear(from, away, ideal), most = back - ideal - 0.12f * MathF.Abs(aside) - best;
            if (most < -Hair)
            {
                return float.MinValue;
            }

            Vector3 eye = from + away * MathF.Max(0f, back - Before), sight = eye - pivot;
            return Host.Physics.Ray(pivot, sight, sight.Length(), obstacleLayers, out _) ? float.MinValue : back - ideal - cost * NearLens(eye, Maths.Turn(TurnAt(from)), -away, right, (most + Hair) / cost) - 0.12f * MathF.Abs(aside);
        }
    }

    /// <summary>By how much the picture would turn from the wall on one side of him, if the other side is open.</summary>
    private float WallTurn(Vector3 pivot, Vector3 away, Vector3 right)
    {
        const int Places = 4;
        const float Between = 2.2f, Behind = 2f, Reach = 3.6f, Enough = 0.55f;
        Vector3 ahead = -Maths.Level(away);
        float more = 0f;
        for (int i = 0; i < Places; i++)
        {
            for (int side = -1; side <= 1; side += 2)
            {
                more -= Host.Physics.Ray(pivot + ahead * (i * Between - Behind), right * side, Reach, obstacleLayers, out Hit wall) ? side * (1f - wall.Distance / Reach) / Places : 0f;
            }
        }

        return mostTurn * Math.Clamp(more / Enough, -1f, 1f);
    }

    /// <summary>Where it stands farther beside him to see somebody past him, it turns back to him.</summary>
    private float ToHim(Transform pivot)
    {
        if (rig!.IsInCombatMode || rig.IsInRoom)
        {
            return 0f;
        }

        float beside = Vector3.Dot(follow!.Beside(pivot) * _sideShare + follow.Shift, Vector3.Transform(Vector3.UnitX, Maths.Turn(Maths.Yaw(pivot.Forward)))) / rig.GetIdealDistance;
        return -MathF.Sign(beside) * MathF.Max(0f, MathF.Atan(MathF.Abs(beside)) - MathF.Atan(rig.IsRiding ? MostBesideRiding : MostBeside)) / Maths.DegreesToRadians;
    }

    private void TurnTo(float degrees) =>
        _turn = _currentDistance < 0f ? degrees : Maths.SmoothDamp(_turn, degrees, ref _turnVelocity, turnTime, Time.FrameTime);

    /// <summary>How much of the picture from there is house, hedge, stall or van right before the lens, the nearer the more. Posts don't count: it would sway past a row of them.</summary>
    /// <param name="most">Nobody wants to know how much more than this it is.</param>
    private float NearLens(Vector3 eye, Quaternion turn, Vector3 ahead, Vector3 right, float most)
    {
        const int Columns = 3;
        const float Between = 0.27f, Wall = 0.7f, OverHedge = 0.3f, OfFence = 0.5f, AllOfIt = 1.5f;
        const float Rays = 2f * (2 * Columns + 1);
        bool isRiding = rig!.IsRiding;
        float near = 0f, allOfIt = isRiding ? 0f : AllOfIt;
        (ahead, right) = (Vector3.Transform(Maths.Level(ahead), turn), Vector3.Transform(right, turn));
        foreach (float rise in (ReadOnlySpan<float>)[0.08f, -0.28f])
        {
            // What begins at the picture's edge goes on beyond it.
            float last = 1f;
            for (int column = -Columns; column <= Columns && near / Rays <= most; column++)
            {
                float here = 0f;
                if (Host.Physics.Ray(eye, ahead + right * (column * Between) + Vector3.UnitY * rise, nearLens, obstacleLayers | Standing, out Hit hit) && hit.Normal.Y < Wall)
                {
                    // What nobody climbs ends far above the leaves or the chain that one sees.
                    here = MathF.Min(1f, (nearLens - hit.Distance) / (nearLens - allOfIt)) * (hit.Object.Layer != Layers.Fence ? 1f : hit.Point.Y < _lastPivot.Y - OverHedge ? OfFence : 0f);
                }

                near += isRiding ? here : MathF.Min(last, here);
                last = here;
            }

            near += isRiding ? 0f : last;
        }

        return near / Rays;
    }

    private float Lift(Transform pivot, Vector3 start)
    {
        float near = 1f - Maths.Clamp01(_currentDistance / rig!.GetIdealDistance), wanted = closeLift * near;
        if (!rig.IsInRoom && !rig.IsInCombatMode)
        {
            const float OverGround = 0.3f;
            float drop = closeDrop * near;
            return drop > 0f && Host.Physics.Ray(start + follow!.Away(pivot) * _currentDistance, -Vector3.UnitY, drop + OverGround, obstacleLayers | Layers.Ground, out Hit ground) ? -MathF.Max(0f, ground.Distance - OverGround) : -drop;
        }

        float risen = MathF.Max(0f, follow!.Away(pivot).Y) * _currentDistance + sphereRadius;
        return Host.Physics.Ray(start, Vector3.UnitY, risen + wanted, obstacleLayers, out Hit ceiling) ? Math.Clamp(ceiling.Distance - risen, 0f, wanted) : wanted;
    }

    /// <summary>How far back the way is clear. Whatever pushes the camera in brings it nearer to the middle too, so its way begins at the pivot.</summary>
    private float ClearDistance(Transform pivot, Vector3 start, float turn)
    {
        Vector3 away = follow!.Away(pivot);
        away = turn == 0f ? away : Vector3.Transform(away, Maths.Turn(turn));
        float ideal = rig!.GetIdealDistance;
        Vector3 way = start + away * ideal - pivot.Position, low = Vector3.UnitY * lowCastVerticalOffset;
        return ideal * MathF.Min(ShareClear(pivot.Position, way), ShareClear(pivot.Position + low, way - low));
    }

    private float ShareClear(Vector3 from, Vector3 way)
    {
        float length = way.Length(), clear = ClearBehind(from, way, length);

        // Whoever brushes against a corner touches it with the probe, which doesn't see it then.
        return (!rig!.IsInRoom && Host.Physics.Ray(from, way, clear, obstacleLayers, out Hit corner) ? MathF.Max(0f, corner.Distance - sphereRadius) : clear) / length;
    }

    /// <summary>Whether what hides him is slender, from the side and along the view: a wall that one sees from its end is none.</summary>
    private bool IsPost(Vector3 from, Vector3 sight, float clear)
    {
        const float Deepest = 0.8f;
        float length = sight.Length();
        Vector3 aside = Maths.Normalize(Vector3.Cross(Vector3.UnitY, sight)) * postWidth;
        return Host.Physics.Ray(from + sight, -sight, length, obstacleLayers, out Hit front) && length - front.Distance - clear < Deepest
            && Clear(from + aside, sight, length) >= length && Clear(from - aside, sight, length) >= length;
    }

    private float Clear(Vector3 from, Vector3 way, float length) =>
        Host.Physics.SweepSphere(from, sphereRadius, way, length, obstacleLayers, out Hit hit) ? hit.Distance : length;

    /// <summary>The same for the way back from the player, on which a room's wall may be passed, and its furniture while he explores.</summary>
    private float ClearBehind(Vector3 from, Vector3 way, float length) =>
        !SweepBack(from, way, length, out Hit hit, out float distance) ? length
            : MayPass(hit, way) ? MathF.Min(length, BetweenFloorAndCeiling(from, way)) : distance;

    /// <summary>The first thing behind the player that stands in the camera's way for good.</summary>
    private bool SweepBack(Vector3 from, Vector3 way, float length, out Hit hit, out float distance)
    {
        const float Into = 0.02f;
        const int MostThings = 6;
        Vector3 ahead = Maths.Normalize(way);
        distance = 0f;
        for (int i = 0; i < MostThings; i++)
        {
            if (!Host.Physics.SweepSphere(from + ahead * distance, sphereRadius, way, length - distance, obstacleLayers, out hit))
            {
                return false;
            }

            distance += hit.Distance;
            if (!IsFurniture(hit))
            {
                return true;
            }

            // A probe doesn't see what it starts in, so the next one goes on through it.
            distance += Into;
        }

        hit = default;
        return false;
    }

    /// <summary>The picture leaves out furniture that would hide the player, so the camera keeps its distance; in a fight it is to see what he runs into.</summary>
    private bool IsFurniture(in Hit hit)
    {
        // A floor of wood stops it all the same.
        const float OffFloor = 1f;
        return !rig!.IsInCombatMode && hit.Ground == GroundKind.Wood && (hit.Normal.Y < 0.7f || hit.Point.Y > _lastPivot.Y - OffFloor) && hit.Object.Get<Scenery>() is { hasOpenWalls: true };
    }

    /// <summary>
    /// Rooms are small: the wall behind the player and what stands at it let the camera through, and vanish before it; floor,
    /// ceiling and the other walls go on to where it stands. What stands free doesn't let it through.
    /// </summary>
    private bool MayPass(in Hit hit, Vector3 way)
    {
        const float AtWall = 1.2f;
        Vector3 behind = hit.Point - hit.Normal * AtWall;
        return MathF.Abs(hit.Normal.Y) < 0.7f && !hit.Collider.Bounds.Contains(behind with { Y = hit.Point.Y }) && hit.Object.Get<Scenery>() is { hasOpenWalls: true }
            && Maths.Angle(Maths.Level(hit.Normal), Maths.Level(-way)) < passesWalls;
    }

    private float BetweenFloorAndCeiling(Vector3 from, Vector3 way)
    {
        const float Highest = 8f;
        float climb = MathF.Abs(way.Y) / way.Length();
        return climb > 0.01f && Host.Physics.Ray(from, Vector3.UnitY * MathF.Sign(way.Y), Highest, obstacleLayers, out Hit level)
            ? MathF.Max(0f, level.Distance - sphereRadius) / climb : float.MaxValue;
    }
}
