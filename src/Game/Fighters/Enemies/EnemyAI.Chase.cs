using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Game.Fighters.Enemies;

/// <content>How he follows somebody, also where there is no way to him.</content>
public partial class EnemyAI
{
    /// <summary>A target that has moved less than this is still where the plan leads.</summary>
    private const float SamePlace = 0.3f;
    private const float PlaceBeneath = 1.2f;

    /// <summary>So far past its end somebody walks who goes round a wall, and so much farther than straight it may lead him.</summary>
    private const float PastEnd = 0.8f, LongestRound = 14f;

    private readonly NavigationPath _tried = new();
    private int _failedPlans;
    private int _mostFailedPlans;
    private float _replanTimer;
    private Vector3 _plannedFor;

    /// <summary>Where there last was a way to his target.</summary>
    public Vector3 LastReachablePlayerPos { get; private set; }

    internal bool IsLeaping { get; private set; }

    /// <summary>Plans anew in the next frame.</summary>
    public void ForceReplan()
    {
        _failedPlans = 0;
        _replanTimer = 0f;
        _plannedFor = new Vector3(float.MaxValue);
    }

    /// <summary>Keeps on the way to his target.</summary>
    /// <returns>False when there has been none for too long.</returns>
    internal bool Chase(Vector3 target, float speed)
    {
        _replanTimer -= Time.FrameTime;
        if (_agent == null)
        {
            return false;
        }

        _agent.Speed = speed;
        _agent.IsStopped = false;
        // Whoever stood still in between, for a gesture or a friend in his way, has no way any more.
        if (_replanTimer > 0f || (_agent.HasPath && Vector3.DistanceSquared(target, _plannedFor) <= SamePlace * SamePlace))
        {
            return true;
        }

        _replanTimer = PathfindingConfig.ReplanInterval;
        if (Leads(target, out _))
        {
            GoTo(EndOfWall(target) ?? target, speed);
            (LastReachablePlayerPos, _plannedFor, _failedPlans) = (target, target, 0);
            return true;
        }

        if (FindPlaceNear(target) is { } near)
        {
            GoTo(near, speed);
            (_plannedFor, _failedPlans) = (target, 0);
            return true;
        }

        return ++_failedPlans < _mostFailedPlans;
    }

    /// <summary>Where nothing stands between the two, if something does now: a pole or a table that he has to go round.</summary>
    internal Vector3 SpotWithClearLine(Transform target)
    {
        if (_replanTimer > 0f && _agent is { HasPath: true })
        {
            return _plannedFor;
        }

        Vector3 from = Maths.Level(Transform.Position - target.Position);
        foreach (float turn in (ReadOnlySpan<float>)[40f, -40f, 80f, -80f, 130f, -130f])
        {
            Vector3 wanted = target.Position + Vector3.Transform(from, Maths.Turn(turn));
            if (Host.Navigation.Nearest(wanted, 0.3f, out Vector3 spot) && Leads(spot, out _)
                && !Host.Physics.Ray(spot + Vector3.UnitY, Maths.Normalize(target.Position - spot), Vector3.Distance(target.Position, spot), Layers.Closed, out _))
            {
                return spot;
            }
        }

        return target.Position;
    }

    /// <summary>Whether the way he is on ends at his target, and not only near it.</summary>
    internal bool CanReach(Vector3 target) => Leads(target, out _);

    /// <summary>
    /// What a quest puts up isn't on the map by which people find their way: where a wall of that kind stands between the two, he
    /// first goes to that end of it by which it is nearer.
    /// </summary>
    private Vector3? EndOfWall(Vector3 target)
    {
        Vector3 way = Maths.Level(target - Transform.Position), chest = Transform.Position + Vector3.UnitY;
        float straight = way.Length();
        if (straight < PastEnd || !Host.Physics.Ray(chest, way / straight, straight, 1 << Layers.Obstacle, out Hit hit) || hit.Collider is not BoxCollider wall
            || !Host.Navigation.IsStraight(Transform.Position, target, out _))
        {
            return null;
        }

        bool isAlongX = wall.Size.X > wall.Size.Z;
        Vector3 half = (isAlongX ? Vector3.UnitX * wall.Size.X : Vector3.UnitZ * wall.Size.Z) * 0.5f;
        Vector3 middle = wall.Transform.PointToWorld(wall.Center), along = wall.Transform.PointToWorld(wall.Center + half) - middle;
        along += Maths.Normalize(along) * PastEnd;
        Vector3? best = null;
        float least = straight + LongestRound;
        foreach (Vector3 end in (ReadOnlySpan<Vector3>)[middle + along, middle - along])
        {
            if (Host.Navigation.Nearest(end with { Y = Transform.Position.Y }, PlaceBeneath, out Vector3 ground) && Leads(ground, out _)
                && Vector3.Distance(Transform.Position, ground) + Vector3.Distance(ground, target) is var round && round < least)
            {
                (best, least) = (ground, round);
            }
        }

        return best;
    }

    /// <summary>From a stage or a wall no way leads down: whoever has lost somebody below leaps off the edge towards him.</summary>
    internal void LeapDownTo(Vector3 target)
    {
        const float Lowest = 0.4f, Highest = 2.6f, Farthest = 7f, Step = 0.5f, Even = 0.35f;
        Vector3 way = Maths.Level(target - Transform.Position);
        if (!IsLeaping && Transform.Position.Y - target.Y is > Lowest and < Highest && way.LengthSquared() > 0.01f && Body.IsFree)
        {
            way = Vector3.Normalize(way);
            for (float off = Step; off < Farthest; off += Step)
            {
                Vector3 over = Transform.Position + way * off + Vector3.UnitY;
                if (Host.Physics.Ray(Transform.Position + Vector3.UnitY, way, off, Layers.Closed, out _))
                {
                    break;
                }

                if (Host.Physics.Ray(over, -Vector3.UnitY, Highest + 1f, Layers.Closed, out Hit ground) && MathF.Abs(ground.Point.Y - target.Y) < Even
                    && Host.Navigation.Nearest(ground.Point, Even, out Vector3 landing) && Host.Navigation.Nearest(target, PlaceBeneath, out Vector3 below) && Host.Navigation.CanReach(landing, below))
                {
                    Run(LeapTo(landing));
                    break;
                }
            }
        }
    }

    private IEnumerator LeapTo(Vector3 landing)
    {
        const float Seconds = 0.45f, Rise = 0.5f;
        IsLeaping = true;
        StandStill();
        CharacterBody? body = Get<CharacterBody>();
        body?.Enabled = false;
        Transform.Rotation = Maths.Look(Maths.Level(landing - Transform.Position));
        IEnumerator flight = Fly(landing, Seconds, Rise);
        while (flight.MoveNext())
        {
            yield return flight.Current;
        }

        body?.Enabled = true;
        IsLeaping = false;
        ForceReplan();
    }

    /// <summary>Through the air to there, unless somebody hits him on the way.</summary>
    internal IEnumerator Fly(Vector3 landing, float seconds, float rise)
    {
        Vector3 from = Transform.Position;
        for (float passed = 0f; passed < seconds && Body.IsFree; passed += Time.FrameTime)
        {
            float share = passed / seconds;
            Transform.Position = Vector3.Lerp(from, landing, share) + (Vector3.UnitY * (rise * 4f * share * (1f - share)));
            yield return null;
        }
    }

    private void PrepareChase()
    {
        LastReachablePlayerPos = Transform.Position;
        _mostFailedPlans = PathfindingConfig.GiveUpThreshold + Host.Chance.WholeThrough(0, PathfindingConfig.GiveUpJitter);
        ForceReplan();
    }

    private bool Leads(Vector3 target, out Vector3 ground) =>
        Host.Navigation.Nearest(target, PlaceBeneath, out ground) && MathF.Abs(ground.Y - target.Y) < PlaceBeneath
        && Host.Navigation.CanReach(Transform.Position, ground);

    /// <summary>The nearest of some places around somebody who can't be reached himself: on a car, behind a fence.</summary>
    private Vector3? FindPlaceNear(Vector3 target)
    {
        EnemyPathfindingConfig config = PathfindingConfig;
        Vector3? best = null;
        float least = float.MaxValue;
        foreach (float radius in (ReadOnlySpan<float>)[config.AltGoalRadiusNear, config.AltGoalRadiusMid, config.AltGoalRadiusFar])
        {
            for (int i = 0; i < config.GoalsOnEachRing; i++)
            {
                Vector3 candidate = target + Vector3.Transform(Vector3.UnitZ, Maths.Turn(360f / config.GoalsOnEachRing * i)) * radius;
                if (Host.Navigation.Nearest(candidate, config.SampleSnapRadius, out Vector3 place) && Vector3.DistanceSquared(place, target) is var distance && distance < least
                    && Host.Navigation.FindPath(Transform.Position, place, _tried) && _tried.Status == PathStatus.Complete)
                {
                    (best, least) = (place, distance);
                }
            }
        }

        return best;
    }
}
