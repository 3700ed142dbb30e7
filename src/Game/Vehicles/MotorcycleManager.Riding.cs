using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Vehicles;

/// <content>The ride itself: once a frame, without a physics body of its own.</content>
public sealed partial class MotorcycleManager
{
    /// <summary>The key that sat him down doesn't lift him up again.</summary>
    private const double SecondsToSettle = 0.5;

    private const float BodyObstructionSkin = 0.05f, MinimumBodySweepHeight = 0.1f, StillSpeed = 0.05f;

    /// <summary>How high the box is that comes before walls.</summary>
    private const float Top = 1.25f;

    /// <summary>Poles, trunks and parked cars don't stop the whole box: the round body slides past them.</summary>
    private const int Slim = 1 << Layers.Furniture;
    private const float Brushed = 0.85f;

    private const float BounceAgain = 0.45f, BounceTime = 0.3f, BounceFrom = 1.5f, BounceTurn = 70f;

    /// <summary>Degrees a second that a car turns along what it has touched, and how far past it.</summary>
    private const float CarTurn = 60f, PastWall = 4f;

    /// <summary>He is turned no farther than to where so many metres are free: fewer at a crawl, all of them from this speed on.</summary>
    private const float FreeAhead = 4.5f, FreeWhenSlow = 1.8f, FastEnough = 6f, TurnStep = 12f;

    /// <summary>With no hand on the handlebar he never goes farther aside than this from where he was going, along a wall and past a thing.</summary>
    private const float AlongWall = 48f, PastThing = 60f;

    /// <summary>One touch turns him no farther to the side to which he steers; only who hits something again so soon wants to turn round in a lane.</summary>
    private const float ToHisSide = 90f, SoonAgain = 2f;

    /// <summary>Whoever gives gas for so long and gets nowhere pushes himself off, and after two seconds is turned to wherever it is free.</summary>
    private const float HeldLongest = 0.5f, WaitsLongest = 2f;

    /// <summary>So fast he is thrown back at least from a car or a stall, to have room to pass it.</summary>
    private const float RoomToPass = 3f;

    /// <summary>What a leap keeps of the climb before it.</summary>
    private const float KeptClimb = 0.9f, FastestClimb = 6f, LeastClimb = 1.2f;

    private readonly Hit[] _bodyObstructionHits = new Hit[8];
    private RidersHands? _hands;
    private FigurantPool? _people;
    private float _currentSpeed, _verticalVelocity, _climb;
    private Vector3? _impactPoint;
    private Vector3 _wall;
    private bool _bodyObstructed, _isSlim, _isBarred, _wantsOff, _hadThrottle, _hadSteering;
    private Vector3 _push;
    private float _pushLeft, _turnLeft, _heldFor;
    private double _bounceAt, _settledAt;

    /// <summary>Metres a second, below 0 backwards.</summary>
    public float Speed => IsMounted ? _currentSpeed : 0f;

    /// <summary>Whether a wall held it up in this frame; a pole is none.</summary>
    public bool IsTouchingWall { get; private set; }

    /// <summary>Raised when he brakes hard before somebody, with where that one stands.</summary>
    public event Action<Vector3>? BrakedBefore;

    /// <summary>Gets off as soon as the vehicle is slow enough, and brakes until then.</summary>
    public void StopAndGetOff() => _wantsOff = IsMounted;

    /// <summary>What a stick alone asks of the engine. Nothing calls it: riders ease into it with <see cref="RidersHands"/>.</summary>
    public static float ResolveThrottle(float moveX, float moveY) =>
        MathF.Abs(moveY) < 0.01f ? 0f : MathF.Min(1f, new Vector2(moveX, moveY).Length()) * MathF.Sign(moveY);

    public static float CalculateNextSpeed(float current, float throttle, float time, float forwardSpeed, float reverseSpeed, float acceleration, float deceleration, float reverseEngageSpeed = 0.1f)
    {
        throttle = Math.Clamp(throttle, -1f, 1f);
        return throttle switch
        {
            > 0f when current >= 0f => Maths.MoveToward(current, throttle * forwardSpeed, acceleration * time),
            < 0f when current <= reverseEngageSpeed => Maths.MoveToward(current, throttle * reverseSpeed, acceleration * time),
            _ => Maths.MoveToward(current, 0f, deceleration * time),
        };
    }

    public static float CalculateVerticalVelocity(float current, bool grounded, float gravity, float groundedDownwardVelocity, float time) =>
        grounded && current <= 0f ? -groundedDownwardVelocity : current - gravity * time;

    public static bool IsBraking(float speedBefore, float throttle, float reverseEngageSpeed) =>
        (throttle < 0f && speedBefore > reverseEngageSpeed) || (speedBefore < -reverseEngageSpeed && throttle > 0f);

    public static bool IsPredominantlyHorizontal(Vector3 direction) => direction.X * direction.X + direction.Z * direction.Z > direction.Y * direction.Y;

    protected override void OnFrame()
    {
        LookAfterOwn();
        if (!IsMounted)
        {
            return;
        }

        if (_game.CurrentScene is { allowsMotorcycle: false })
        {
            Dismount();
            return;
        }

        if (_playerRegistry.PlayerManager is { } player && player != _mountedPlayer)
        {
            BindToPlayer(player, false);
        }

        if (!_mountedPlayer.IsAlive() || !_body.IsAlive() || _activeMotorcycle is not { } bike)
        {
            StopEngineAudio();
            return;
        }

        // Whoever wants to get off while he rides stops first.
        _wantsOff |= Time.Now > _settledAt && _interface.Actions[Actions.Player]["Interact"].WasPressed && _placesInReach.Offered == null && _off is { IsMeant: true } && _game.TryClaimInteract();
        if (_wantsOff && CanDismount)
        {
            TryDismount();
            return;
        }

        PlayerInputs inputs = _mountedPlayer.Input;
        inputs.specialAttack = inputs.combatToggle = inputs.dodge = inputs.guard = inputs.jump = inputs.sprint = inputs.fire = false;
        if (_game.IsLoading || _game.IsInteractionLocked || _rider!.IsGettingOn)
        {
            if (!_rider!.IsGettingOn)
            {
                StopEngineAudio();

                // Whoever has talked meanwhile sets off anew.
                _currentSpeed = _game.IsLoading ? _currentSpeed : 0f;
            }

            return;
        }

        if (_interface is { IsGameCovered: true, TopScreen.SilencesPlayer: true })
        {
            // Nobody rolls on who can't see where to, nor steer.
            StopEngineAudio();
            return;
        }

        Ride(_mountedPlayer.Transform, _body, bike, _mountedPlayer.IsHeldBeside(RideHold) ? Vector2.Zero : inputs.move, inputs.look, Time.FrameTime);
    }

    private void Ride(Transform place, CharacterBody body, MotorcycleDataSO bike, Vector2 stick, Vector2 look, float time)
    {
        if (time <= 0f)
        {
            return;
        }

        Vector2 wanted = RidersHands.Unfold(stick);
        _wantsOff &= wanted.Y <= 0f || _hadThrottle;
        _hadThrottle = wanted.Y > 0f;
        float before = _currentSpeed, throttle = _wantsOff ? -1f : Math.Clamp(wanted.Y, -1f, 1f);
        bool isCar = IsCar(bike);
        if (wanted.X != 0f)
        {
            // What he was still being turned by isn't stronger than his own hand.
            _steeredAt = Time.Now;
            _turnLeft = _turnLeft * wanted.X * (throttle < 0f || _currentSpeed < 0f ? -1f : 1f) < 0f ? 0f : _turnLeft;
        }
        else if (_hadSteering && !isCar)
        {
            // And what his hand has begun ends with it.
            _turnLeft = 0f;
        }

        _hadSteering = wanted.X != 0f;

        KeepWay(place, time);
        _hands!.Steer(wanted.X == 0f && isCar ? KeepToStreet(place) : Math.Clamp(wanted.X, -1f, 1f), throttle > 0f, bike, place, _way, _currentSpeed, time);
        float steering = _hands.Steering;
        LetOut(place, bike, throttle);
        _currentSpeed = _hands.Drive(throttle, _currentSpeed, bike, SpeedBeforePeople(place, bike), time);
        if (_isBarred)
        {
            StandBeforeWall(place, bike, wanted.X, throttle, time);
        }

        float turn = MathF.Abs(_currentSpeed) > StillSpeed ? steering * bike.turnSpeed * time * MathF.Sign(_currentSpeed) : 0f;
        float bounced = Maths.MoveToward(0f, _turnLeft, (isCar ? CarTurn : BounceTurn / BounceTime) * time);
        _turnLeft -= bounced;
        place.Rotation = Maths.Turn(place.Yaw + turn + bounced);
        _turnedTo = place.Yaw;
        UpdateCameraFollow(look, turn + bounced, time);

        bool wasGrounded = body.IsGrounded;
        _verticalVelocity = CalculateVerticalVelocity(_verticalVelocity, wasGrounded, bike.gravity, bike.groundedDownwardVelocity, time);
        Vector3 start = place.Position;
        (_impactPoint, _bodyObstructed) = (null, false);
        Vector3 step = ClampMotionToBody(place, bike, place.Forward * (_currentSpeed * time)) + Push(time);
        body.Move(KeepFromPeople(place, bike, step) + Vector3.UnitY * (_verticalVelocity * time));
        Leap(body, bike, wasGrounded, (place.Position.Y - start.Y) / time);

        bool isSideCollision = _bodyObstructed || (body.TouchedSide && _impactPoint != null);
        IsTouchingWall = _isBarred || (isSideCollision && (_bodyObstructed || !_isSlim));
        float strength = isSideCollision ? Maths.Clamp01(MathF.Abs(before) / MathF.Max(bike.forwardSpeed, 0.01f)) * Squareness(place) : 0f;
        _heldFor = throttle > 0f && MathF.Abs(_currentSpeed) < BounceFrom ? _heldFor + (isSideCollision || _isBarred ? time : 0f) : 0f;
        if (isSideCollision)
        {
            _currentSpeed = Maths.MoveToward(_currentSpeed, 0f, bike.deceleration * time);
            Bounce(place, bike, stick.X);
        }

        if (isCar && _slipsPast == null)
        {
            Free(place, throttle, time);
        }
        else
        {
            SlipOut(place, throttle, time);
        }

        float share = MathF.Abs(_currentSpeed) / MathF.Max(bike.forwardSpeed, 0.01f);
        UpdateImpactAudio(isSideCollision, strength, time);
        UpdateMotorcycleVisuals(steering, Vector3.Dot(place.Position - start, place.Forward), time);
        _camera?.UpdateVehicleProfileSpeed(share);
        bool isBraking = IsBraking(before, throttle, bike.reverseEngageSpeed) && share >= bike.visualSkidBrakeThreshold;
        _feedback!.UpdateVisuals(share, (_currentSpeed - before) / time, steering, isBraking, body.IsGrounded, strength, _impactPoint, time);
        _rider!.Follow(MathF.Abs(_currentSpeed), time);
        UpdateEngineAudio(MathF.Abs(_currentSpeed), time);
    }

    /// <summary>The wheels leave the ground with what they climbed at.</summary>
    private void Leap(CharacterBody body, MotorcycleDataSO bike, bool wasGrounded, float climbed)
    {
        if (body.IsGrounded)
        {
            _verticalVelocity = MathF.Min(_verticalVelocity, -bike.groundedDownwardVelocity);
            _climb = Maths.Lerp(_climb, climbed, 0.25f);
        }
        else if (wasGrounded)
        {
            _verticalVelocity = _climb > LeastClimb ? MathF.Min(_climb * KeptClimb, FastestClimb) : 0f;
            _climb = 0f;
        }
    }

    /// <summary>A hit straight on counts in full, a graze hardly.</summary>
    private float Squareness(Transform place) => _wall == Vector3.Zero ? 1f : Maths.Clamp01(MathF.Abs(Vector3.Dot(place.Forward, _wall)));

    /// <summary>No wall holds a motorcycle fast: it is thrown off and turns to the nearest way past it. Whoever backs into something only stops.</summary>
    private void Bounce(Transform place, MotorcycleDataSO bike, float key)
    {
        if (bike.bounce <= 0f || _wall == Vector3.Zero || _currentSpeed < 0f || (MathF.Abs(_currentSpeed) < BounceFrom && _heldFor < HeldLongest) || Time.Now < _bounceAt)
        {
            return;
        }

        if (IsCar(bike) && Squareness(place) < Brushed)
        {
            // Along the wall, to the side to which it already goes.
            Vector3 along = RightOf(_wall) * (Vector3.Dot(RightOf(_wall), place.Forward) < 0f ? -1f : 1f);
            float turn = Maths.DeltaAngle(place.Yaw, Maths.Yaw(along));
            _turnLeft = turn * key < 0f ? 0f : turn + PastWall * MathF.Sign(turn);
            return;
        }

        float square = Squareness(place), speed = MathF.Abs(_currentSpeed), ahead = float.Lerp(FreeWhenSlow, FreeAhead, Maths.Clamp01(speed / FastEnough));
        bool isThing = !_bodyObstructed && _isSlim;
        _push = _wall * (2f * Math.Clamp(0.8f + 0.3f * speed * square, isThing ? RoomToPass : 0f, 4f) * bike.bounce);
        _pushLeft = BounceTime;
        float? past = key != 0f ? null : FindWayOn(place, bike, ahead, isThing ? PastThing : AlongWall) ?? (isThing ? FindWayOn(place, bike, FreeWhenSlow, PastThing) : null);
        if (past == null && (key != 0f || IsCar(bike)))
        {
            past = FindWayOut(place, bike, MathF.Sign(key), ahead, Time.Now < _bounceAt + SoonAgain ? 180f : ToHisSide);
        }

        _bounceAt = Time.Now + BounceAgain;
        _isBarred = past == null;
        _heldFor = _isBarred ? _heldFor : 0f;
        _currentSpeed *= _isBarred ? 0f : 1f - 0.55f * square;
        _turnLeft = past ?? 0f;
    }

    /// <summary>A wall right across his way stops him until he steers or backs off: nobody is sent elsewhere. Only who goes on giving gas doesn't know what to do.</summary>
    private void StandBeforeWall(Transform place, MotorcycleDataSO bike, float key, float throttle, float time)
    {
        _currentSpeed = MathF.Min(_currentSpeed, 0f);
        _isBarred = throttle >= 0f;
        if (throttle > 0f && (key != 0f || _heldFor > WaitsLongest))
        {
            (_isBarred, _heldFor) = (false, 0f);
            _turnLeft = FindWayOut(place, bike, MathF.Sign(key), FreeWhenSlow, 180f);
            _way = place.Yaw + _turnLeft;
        }
    }

    /// <summary>By how many degrees he has to turn to get past and go on where he was going, if he can.</summary>
    private float? FindWayOn(Transform place, MotorcycleDataSO bike, float ahead, float farthest)
    {
        for (float aside = 0f; aside <= farthest; aside += TurnStep)
        {
            foreach (float to in (ReadOnlySpan<float>)[_way + aside, _way - aside])
            {
                if (Maths.DeltaAngle(place.Yaw, to) is var turn && IsFree(place, bike, turn, ahead))
                {
                    return turn;
                }
            }
        }

        return null;
    }

    /// <summary>By how many degrees he has to turn to where it is free, on the side to which he steers.</summary>
    private float FindWayOut(Transform place, MotorcycleDataSO bike, int key, float ahead, float farthest)
    {
        int side = key != 0 ? key : Vector3.Dot(place.Right, _wall) >= 0f ? 1 : -1;
        for (float turn = TurnStep; turn <= farthest; turn += TurnStep)
        {
            foreach (int to in (ReadOnlySpan<int>)[side, -side])
            {
                if ((key == 0 || to == key) && IsFree(place, bike, turn * to, ahead))
                {
                    return turn * to;
                }
            }
        }

        return farthest * side;
    }

    private bool IsFree(Transform place, MotorcycleDataSO bike, float turn, float ahead)
    {
        const float Thin = 0.2f;
        (float halfWidth, float halfLength) = StandingVehicle.HalfOf(bike);
        float half = Top * 0.25f;
        Quaternion way = Maths.Turn(place.Yaw + turn);
        Vector3 from = place.Position + _push * (MathF.Max(0f, _pushLeft) * 0.5f);
        int found = Host.Physics.SweepBox(from + Vector3.UnitY * (Top - half), new Vector3(halfWidth, half, Thin), way, Vector3.Transform(Vector3.UnitZ, way), ahead + halfLength, bike.dismountObstructionMask, _bodyObstructionHits);
        bool isFree = true;
        for (int i = 0; i < found; i++)
        {
            isFree &= _bodyObstructionHits[i].Distance <= 0f || _bodyObstructionHits[i].Root == place.Object || !IsPredominantlyHorizontal(_bodyObstructionHits[i].Normal);
        }

        return isFree;
    }

    private Vector3 Push(float time)
    {
        Vector3 step = _push * (MathF.Max(0f, _pushLeft) / BounceTime * time);
        _pushLeft -= time;
        return _pushLeft > 0f ? step : Vector3.Zero;
    }

    /// <summary>Stops the step short of walls, and keeps both ends out of those that it turned into.</summary>
    private Vector3 ClampMotionToBody(Transform place, MotorcycleDataSO bike, Vector3 step)
    {
        int mask = bike.dismountObstructionMask & ~Slim;
        float bottom = bike.mountedControllerStepOffset + 0.05f, half = MathF.Max(MinimumBodySweepHeight, Top - bottom) * 0.5f;
        (float halfWidth, float halfLength) = StandingVehicle.HalfOf(bike);
        Vector3 middle = place.Position + Vector3.UnitY * (bottom + half);
        _wall = Vector3.Zero;
        float length = step.Length();
        if (length > 1e-6f)
        {
            int found = Host.Physics.SweepBox(middle, new Vector3(halfWidth, half, halfLength), place.Rotation, step, length, mask, _bodyObstructionHits);
            float nearest = length;
            for (int i = 0; i < found; i++)
            {
                ref readonly Hit hit = ref _bodyObstructionHits[i];
                if (hit.Distance > 0f && hit.Distance < nearest && IsPredominantlyHorizontal(hit.Normal) && hit.Root != place.Object)
                {
                    (nearest, _bodyObstructed, _impactPoint, _wall) = (hit.Distance, true, hit.Point, Maths.Normalize(Maths.Level(hit.Normal)));
                }
            }

            Vector3 left = step;
            step = _bodyObstructed ? step / length * MathF.Max(nearest - BodyObstructionSkin, 0f) : step;
            if (_bodyObstructed && IsCar(bike))
            {
                left -= step;
                step += left - _wall * MathF.Min(0f, Vector3.Dot(left, _wall));
            }
        }

        foreach (int end in (ReadOnlySpan<int>)[1, -1])
        {
            if (Host.Physics.Ray(middle, place.Forward * end, halfLength, mask, out Hit hit) && IsPredominantlyHorizontal(hit.Normal) && hit.Root != place.Object)
            {
                Vector3 out1 = Maths.Normalize(Maths.Level(hit.Normal));
                step += out1 * ((halfLength - hit.Distance) * MathF.Abs(Vector3.Dot(out1, place.Forward)) * 0.5f);
            }
        }

        return step;
    }

    private void NoteContact(CharacterContact contact)
    {
        bool isBrushed = (Slim & (1 << contact.Collider.Object.Layer)) != 0 && MathF.Abs(Vector3.Dot(contact.Normal, contact.Character.Transform.Forward)) < Brushed;
        if (!isBrushed && IsPredominantlyHorizontal(contact.Direction) && IsPredominantlyHorizontal(contact.Normal) && contact.Collider.Body is null or { IsKinematic: true })
        {
            _isSlim = (Slim & (1 << contact.Collider.Object.Layer)) != 0;
            _held = _isSlim ? contact.Collider : _held;
            _impactPoint ??= contact.Point;
            _wall = _wall == Vector3.Zero ? Maths.Normalize(Maths.Level(contact.Normal)) : _wall;
        }
    }
}
