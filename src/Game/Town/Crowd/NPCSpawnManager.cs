using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Player;

namespace Corvane.Game.Town.Crowd;

/// <summary>
/// Owns the paths of one part of the town. It offers places on them to the people of the streets, and shows and hides
/// those who belong to this part alone.
/// </summary>
public sealed class NPCSpawnManager : Component
{
    public List<NPCPath> allPaths = [];

    /// <summary>Its direct children are the followers of this part.</summary>
    public SceneObject? npcContainer;

    public float revealRadius = 45f;
    public float hideRadius = 55f;
    public float proximityCheckInterval = 0.5f;

    private readonly List<NPCPathFollower> _followers = [];

    [Inject] private NPCSpawnRegistry _paths = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private Sight _sight = null!;

    /// <summary>How many of its own people are out, and how many would be if somebody made room for them.</summary>
    public int FollowersOut { get; private set; }

    public int FollowersAwaited { get; private set; }

    /// <summary>Offers every waypoint that lies far enough from the player and near enough to the eye.</summary>
    /// <param name="ahead">Where it has to lie, seen from the player; nothing for anywhere.</param>
    /// <param name="narrowness">The cosine of how far aside of that it may lie.</param>
    public void OfferSpawnPoints(Vector3 player, Vector3 eye, float minSpawnDistance, float maxSpawnDistance, Vector3 ahead, float narrowness, ref SpawnChoice choice)
    {
        foreach (NPCPath path in allPaths)
        {
            for (int i = 0; i < path.waypoints.Length; i++)
            {
                if (path.waypoints[i] is { } waypoint
                    && Vector3.DistanceSquared(waypoint.Position, player) >= minSpawnDistance * minSpawnDistance
                    && Vector3.DistanceSquared(waypoint.Position, eye) <= maxSpawnDistance * maxSpawnDistance
                    && (ahead == Vector3.Zero || Vector3.Dot(Maths.Normalize(waypoint.Position - player), ahead) >= narrowness))
                {
                    choice.Offer(path, i, Host.Chance);
                }
            }
        }
    }

    public void EvaluateProximity()
    {
        if (_fights.IsCombatModeEnabled || _players.PlayerTransform is not { } player)
        {
            return;
        }

        bool isNear = IsPathWithin(revealRadius, player.Position);
        FollowersOut = FollowersAwaited = 0;
        foreach (NPCPathFollower follower in _followers)
        {
            if (follower.IsActivated && (Vector3.Distance(player.Position, follower.Transform.Position) >= hideRadius || !follower.IsOut) && !_sight.Sees(follower.Transform.Position))
            {
                follower.Deactivate();
            }
            else if (!follower.IsActivated && isNear && follower.IsOut)
            {
                follower.Activate();
            }

            FollowersOut += follower.IsActivated ? 1 : 0;
            FollowersAwaited += !follower.IsActivated && isNear && follower.IsOut ? 1 : 0;
        }
    }

    protected override void OnWake()
    {
        foreach (NPCPath path in allPaths)
        {
            if (!IsWay(path))
            {
                Log.Warning($"[NPCSpawnManager] Nobody walks the path '{path.pathName}' in scene '{Object.Scene.Name}': it needs two waypoints apart from each other.");
            }
        }

        allPaths.RemoveAll(static path => !IsWay(path));
    }

    protected override void OnEnable() => _paths.Register(this);

    protected override void OnStart()
    {
        if (npcContainer == null)
        {
            return;
        }

        foreach (Transform child in npcContainer.Transform.Children)
        {
            if (child.Object.Get<NPCPathFollower>() is { } follower)
            {
                _followers.Add(follower);
                child.Object.SetActive(false);
            }
        }

        Host.Routines.Repeat(this, 0f, MathF.Max(0.1f, proximityCheckInterval), EvaluateProximity);
    }

    protected override void OnDisable() => _paths.Unregister(this);

    private bool IsPathWithin(float radius, Vector3 place)
    {
        foreach (NPCPath path in allPaths)
        {
            foreach (Transform? waypoint in path.waypoints)
            {
                if (waypoint != null && Vector3.DistanceSquared(waypoint.Position, place) < radius * radius)
                {
                    return true;
                }
            }
        }

        return false;
    }

    private static bool IsWay(NPCPath path)
    {
        Transform? first = Array.Find(path.waypoints, static waypoint => waypoint != null);
        return first != null && Array.Exists(path.waypoints, waypoint => waypoint != null && Vector3.Distance(waypoint.Position, first.Position) > 1f);
    }
}
