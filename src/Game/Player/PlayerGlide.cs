using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Game.Player;

/// <summary>
/// Leads the player past what stands alone in his way, a pole, a parked scooter or a friend, without his help; and knows when he
/// only runs against a wall.
/// </summary>
public sealed class PlayerGlide(PhysicsWorld physics, NavigationWorld ways, CharacterBody body, GameClock time, Func<bool> isReadyToFight)
{
    private const int Solid = Layers.Closed | (1 << Layers.Prop), Others = Layers.Fighters & ~(1 << Layers.Player);

    /// <summary>How high what stops him is looked for: above what he steps over.</summary>
    private const float Knee = 0.5f;

    /// <summary>So much lower is what nobody steps over either.</summary>
    private const float Ledge = 0.15f;

    /// <summary>Room ahead that makes a way worth taking, and how far to the side it is looked for.</summary>
    private const float Ahead = 1.1f;

    private static readonly float[] s_sides = [0.42f, 0.7f, 1f];

    /// <summary>Degrees off his way; the body slides the rest. Between two chairs he first steps back past one of them.</summary>
    private const float Turn = 62f, TurnBack = 140f;

    /// <summary>How far back and aside he does, how near something is on both sides then, after how long, and for how long.</summary>
    private const float Back = 0.6f, PastChair = 1.4f, Beside = 0.7f, SecondsToBack = 0.5f, SecondsBack = 0.6f;

    private const float SecondsToStop = 0.12f, SecondsOfGliding = 0.25f;

    /// <summary>
    /// Whoever has run for so many seconds and hasn't got so far is led out of where he is, to whatever lies so far ahead; not round
    /// a whole house, and only as long as he wants to go about there.
    /// </summary>
    private const float SecondsToSeek = 1.4f, LeastMetres = 0.6f, LongestWayOut = 7f, SameWay = 45f, Reached = 0.35f, Pauses = 0.3f, OntoWay = 1.2f, LongestLead = 4f;

    private static readonly float[] s_ahead = [2.5f, 4f, 6f];

    private readonly NavigationPath _wayOut = new();
    private int _corner;
    private Vector3 _triedFrom, _triedWay;
    private float _secondsTried;
    private double _ledAt;

    private float _secondsHeld;
    private float _secondsLeft;
    private float _side, _turn = Turn;

    /// <summary>He has been kept from going on for so long that nobody would run any more.</summary>
    public bool IsStopped => _secondsHeld > SecondsToStop;

    /// <param name="way">Where he wants to go, level and of length 1.</param>
    /// <param name="speed">How fast he would.</param>
    /// <returns>The way that he takes.</returns>
    public Vector3 Lead(Vector3 way, float speed)
    {
        if (LeadOut(way, speed) is { } wayOut)
        {
            (_secondsHeld, _secondsLeft) = (0f, 0f);
            return wayOut;
        }

        float moved = Vector3.Dot(Maths.Level(body.Velocity), way);
        bool isHeld = body.TouchedSide && speed > 0.2f && moved < speed * 0.35f && IsAhead(way, Solid | Others);
        _secondsHeld = isHeld ? _secondsHeld + time.FrameTime : 0f;
        _secondsLeft = MathF.Max(0f, _secondsLeft - time.FrameTime);

        // Whoever runs into an opponent wants to.
        if (isHeld && (!isReadyToFight() || IsAhead(way, Solid)))
        {
            float side = OpenSide(way);
            (_side, _secondsLeft, _turn) = side != 0f ? (side, SecondsOfGliding, Turn)
                : _secondsHeld > SecondsToBack && SideBehind(way) is var behind && behind != 0f ? (behind, SecondsBack, TurnBack) : (_side, 0f, Turn);
        }

        return _secondsLeft > 0f ? Vector3.Transform(way, Maths.Turn(_side * _turn)) : way;
    }

    /// <summary>The way from corner to corner while he is led out of somewhere; nothing while he gets on by himself.</summary>
    private Vector3? LeadOut(Vector3 way, float speed)
    {
        Vector3 place = body.Transform.Position;
        if (time.Now - _ledAt > Pauses || speed < 0.2f || Maths.Angle(way, _triedWay) > SameWay || isReadyToFight())
        {
            (_triedFrom, _triedWay, _secondsTried, _corner) = (place, way, 0f, 0);
        }

        _ledAt = time.Now;
        if (_corner == 0)
        {
            bool hasMoved = Maths.Level(place - _triedFrom).Length() > LeastMetres;
            (_triedFrom, _secondsTried) = hasMoved ? (place, 0f) : (_triedFrom, _secondsTried + time.FrameTime);
            if (_secondsTried < SecondsToSeek)
            {
                return null;
            }

            _secondsTried = 0f;
            _corner = FindWayOut(place, way) ? 1 : 0;
        }
        else if ((_secondsTried += time.FrameTime) > LongestLead)
        {
            (_triedFrom, _secondsTried, _corner) = (place, 0f, 0);
        }

        while (_corner > 0 && Maths.Level(_wayOut.Corners[_corner] - place).Length() < Reached)
        {
            _corner = _corner + 1 < _wayOut.Corners.Count ? _corner + 1 : 0;
        }

        return _corner > 0 ? Maths.Normalize(Maths.Level(_wayOut.Corners[_corner] - place)) : null;
    }

    private bool FindWayOut(Vector3 place, Vector3 way)
    {
        if (!ways.Nearest(place, OntoWay, out Vector3 start))
        {
            return false;
        }

        foreach (float ahead in s_ahead)
        {
            if (ways.Nearest(place + way * ahead, Reached, out Vector3 end) && ways.FindPath(start, end, _wayOut) && _wayOut.Status == PathStatus.Complete && _wayOut.Length < LongestWayOut && _wayOut.Corners.Count > 1)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>What is loose gives way, and stops nobody.</summary>
    private bool IsAhead(Vector3 way, int layers) =>
        physics.SweepSphere(body.Transform.Position + Vector3.UnitY * Knee, body.Radius * 0.7f, way, body.Radius, layers, out Hit hit) && hit.Body is null or { IsKinematic: true };

    /// <summary>−1 for left, 1 for right, 0 where neither is open.</summary>
    private float OpenSide(Vector3 way)
    {
        Vector3 from = body.Transform.Position + Vector3.UnitY * Knee, right = Vector3.Cross(Vector3.UnitY, way);
        float onRight = Opening(from, right, way), left = Opening(from, -right, way);
        if (_secondsLeft > 0f && (_side > 0f ? onRight : left) < float.MaxValue)
        {
            // Whoever has begun to pass on one side goes on there.
            return _side;
        }

        return onRight == float.MaxValue && left == float.MaxValue ? 0f : onRight <= left ? 1f : -1f;
    }

    /// <summary>The same for whoever would take a step back first. Before a counter, with room on one side of him, nobody does.</summary>
    private float SideBehind(Vector3 way)
    {
        Vector3 from = body.Transform.Position + Vector3.UnitY * Knee, right = Vector3.Cross(Vector3.UnitY, way), behind = from - way * Back;
        return !physics.Ray(from, right, Beside, Solid, out _) || !physics.Ray(from, -right, Beside, Solid, out _) ? 0f
            : IsOpen(behind, right, way, PastChair) ? 1f : IsOpen(behind, -right, way, PastChair) ? -1f : 0f;
    }

    /// <summary>How far to a side it is to the next way past.</summary>
    private float Opening(Vector3 from, Vector3 aside, Vector3 way)
    {
        foreach (float away in s_sides)
        {
            if (IsOpen(from, aside, way, away))
            {
                return away;
            }
        }

        return float.MaxValue;
    }

    private bool IsOpen(Vector3 from, Vector3 aside, Vector3 way, float away) =>
        !physics.Ray(from, aside, away + body.Radius * 0.5f, Solid | Others, out _) && !physics.Ray(from - Vector3.UnitY * Ledge, aside, away + body.Radius * 0.5f, Solid, out _)
        && !physics.SweepSphere(from + aside * away, body.Radius * 0.7f, way, Ahead, Solid | Others, out _);
}
