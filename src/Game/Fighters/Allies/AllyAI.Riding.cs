using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.Game.Fighters.Allies;

/// <content>While the player rides, whoever is on foot runs beside or behind him, never before his wheel, and jumps out of its way in time.</content>
public sealed partial class AllyAI
{
    /// <summary>Half the width that a rider needs, with bags on both sides; and how far ahead of him, in metres and seconds, and behind his middle.</summary>
    private const float HalfLane = 1.3f, LaneMetres = 3.4f, LaneSeconds = 1f, LaneBehind = 1.2f;

    /// <summary>So fast he jumps aside, and at least so much faster than the wheel comes on.</summary>
    private const float Jumps = 3.6f;

    /// <summary>Whoever is so far ahead of the rider's middle waits until he has passed.</summary>
    private const float LetsPass = 0.6f;

    /// <summary>Places of those on foot: metres beside the rider and ahead of him.</summary>
    private static readonly Vector2[] s_besideRider = [new(1.9f, -0.3f), new(1.6f, -1.9f), new(0.7f, -3f)];

    private static Vector3 VelocityOf(Transform rider) => rider.Object.Get<CharacterBody>() is { } body ? Maths.Level(body.Velocity) : Vector3.Zero;

    private void FollowRider(Transform rider)
    {
        if (!ShouldFollowPlayer || !Body.IsFree)
        {
            return;
        }

        Vector3 ahead = Maths.Normalize(Maths.Level(rider.Forward)), own = Maths.Level(Transform.Position - rider.Position);
        float speed = VelocityOf(rider).Length(), along = Vector3.Dot(own, ahead);
        Vector3 place = PlaceBeside(rider, ahead, own);
        float left = Maths.Level(place - Transform.Position).Length();
        (Place, _hasPlace) = (default, false);
        if (own.Length() > Lost)
        {
            // From behind, or he would turn up right before the wheel.
            ComeBack(_sight.FindHidden(rider.Position - ahead * (Lost * 0.4f)) is { } hidden && Vector3.Dot(hidden - rider.Position, ahead) < 0f ? hidden : place);
            return;
        }

        if ((Time.Now < _arrivesUntil && left > Arrived) || (Time.Now < _noticedAt && OutOfLane(rider) != Vector3.Zero))
        {
            ComeBack(place);
            return;
        }

        _isFollowing = (speed < LeastStep || along < LetsPass) && left > (_isFollowing ? Arrived : Beside);
        if (!_isFollowing)
        {
            _followSpeed = 0f;
            StandStill();
            TurnTo(-own, 240f);
            return;
        }

        float wanted = Math.Clamp(speed + left * CatchUp, 0.9f, speed < LeastStep && left < Strolls ? Strolling : Fastest);
        _followSpeed += (wanted - _followSpeed) * (1f - MathF.Exp(-SpeedRate * Time.FrameTime));
        if (Time.Now >= _nextPlanAt)
        {
            _nextPlanAt = Time.Now + PlanInterval;
            GoTo(Host.Navigation.Nearest(place, 1f, out Vector3 ground) ? BesideWalls(ground) : Transform.Position, _followSpeed);
        }

        TurnTo(PlanarVelocity.LengthSquared() > 0.09f ? PlanarVelocity : -own, 300f);
    }

    /// <summary>On the side where he is, if there is room.</summary>
    private Vector3 PlaceBeside(Transform rider, Vector3 ahead, Vector3 own)
    {
        int others = _allies.IndexOf(this);
        float side = Vector3.Dot(own, rider.Right) < 0f ? -1f : 1f;
        foreach (Vector2 place in s_besideRider)
        {
            for (int turn = 0; turn < 2; turn++, side = -side)
            {
                Vector3 there = rider.Position + rider.Right * (place.X * side) + ahead * (place.Y - Outside * others);
                if (_besides.IsFree(rider.Position, there))
                {
                    return there;
                }
            }
        }

        return rider.Position - ahead * (StartsAt + Outside * others);
    }

    /// <summary>To the nearer side of where the vehicle goes, or to the other where a wall stands on this one.</summary>
    private Vector3 OutOfLane(Transform rider)
    {
        Vector3 velocity = VelocityOf(rider), right = rider.Right, own = Maths.Level(Transform.Position - rider.Position);
        float pace = Vector3.Dot(velocity, rider.Forward), along = Vector3.Dot(own, rider.Forward) * (pace < -LeastStep ? -1f : 1f), off = Vector3.Dot(own, right);
        if (along < -LaneBehind || along > LaneMetres + MathF.Abs(pace) * LaneSeconds || MathF.Abs(off) > HalfLane)
        {
            return Vector3.Zero;
        }

        float side = off < 0f ? -1f : 1f;
        side = HasRoom(side) || !HasRoom(-side) ? side : -side;
        return right * (side * MathF.Max(Jumps, MathF.Abs(pace) * 0.5f));

        bool HasRoom(float to) => Host.Navigation.IsStraight(Transform.Position, Transform.Position + right * (to * HalfLane - off), out _);
    }
}
