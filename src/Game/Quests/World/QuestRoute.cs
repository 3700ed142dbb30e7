using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Town;

namespace Corvane.Game.Quests.World;

/// <summary>Tells how to get to another place from here: straight there, or through which door.</summary>
public sealed class QuestRoute
{
    private const float GroundSearch = 4f;

    /// <summary>So far behind the border of a part of the town lies the point that stands for it.</summary>
    private const float BehindBorder = 8f;

    /// <summary>So much nearer another door has to be before it takes the place of the one he is already led to.</summary>
    private const float Nearer = 3f;

    private readonly Host _host;
    private readonly GameManager _game;
    private readonly IPlayerService _players;
    private readonly SceneGraphSO _graph;
    private readonly Lazy<(string Scene, SpawnArea Area, Box Ground)[]> _streets;
    private readonly List<Teleport> _doors = [];
    private Vector3? _door;

    public QuestRoute(Host host, GameManager game, IPlayerService player, SceneGraphSO graph, TownScenes town)
    {
        (_host, _game, _players, _graph) = (host, game, player, graph);
        var border = new Vector3(BehindBorder, 0f, BehindBorder);
        _streets = new(() => [.. town.Places.chunks.Select(chunk =>
            (chunk.name, Enum.Parse<SpawnArea>(chunk.area), new Box(chunk.min + border, chunk.max - border)))]);
    }

    /// <summary>Where the last way that was asked for ends.</summary>
    public QuestPlaces.Spot? Goal { get; private set; }

    /// <summary>Another way is asked for.</summary>
    internal void Forget() => Goal = null;

    /// <summary>Where to go next on the way to a spot of another or of this scene.</summary>
    public bool TryLead(QuestPlaces.Spot goal, out Vector3 next)
    {
        Goal = goal;
        next = goal.Position;
        return IsWalkable(goal.Position) || (AreaOf(goal.Scene) is { } area && TryLead(area, out next));
    }

    /// <summary>The same for a place in the streets.</summary>
    public bool TryLead(Vector3 street, out Vector3 next)
    {
        next = street;
        SpawnArea? area = null;
        float nearest = 2f * BehindBorder;
        foreach ((_, SpawnArea other, Box ground) in _streets.Value)
        {
            // At a corner of an area both of its borders are near.
            float away = Maths.Level(ground.ClosestPoint(street) - street).Length();
            if (away < nearest)
            {
                (area, nearest) = (other, away);
            }
        }

        return area is { } found && TryLead(found, out next);
    }

    /// <summary>Where to go next on the way to an area; nothing when one is there.</summary>
    public bool TryLead(SpawnArea area, out Vector3 next)
    {
        next = Vector3.Zero;
        if (_game.CurrentScene is not { } here || _players.PlayerTransform is not { } body || here.sceneArea == area)
        {
            return false;
        }

        if (TryFindStreet(area, body.Position, out next))
        {
            return true;
        }

        SpawnArea hop = _graph.TryGetFirstHop(here.sceneArea, area, out SpawnArea first) ? first : area;
        return TryFindDoor(hop, body.Position, out next) || TryFindDoor(area, body.Position, out next);
    }

    private SpawnArea? AreaOf(string scene)
    {
        foreach ((string name, SpawnArea area, _) in _streets.Value)
        {
            if (name == scene)
            {
                return area;
            }
        }

        return _game.GetSceneData(scene)?.sceneArea;
    }

    /// <summary>Whether one can walk there without going through a door.</summary>
    public bool IsWalkable(Vector3 place) => _players.PlayerTransform is { } body
        && _host.Navigation.Nearest(body.Position, GroundSearch, out Vector3 from) && _host.Navigation.Nearest(place, GroundSearch, out Vector3 to)
        && _host.Navigation.CanReach(from, to);

    /// <summary>The nearest part of an area that one can simply walk into.</summary>
    private bool TryFindStreet(SpawnArea wanted, Vector3 from, out Vector3 place)
    {
        place = Vector3.Zero;
        float nearest = float.PositiveInfinity;
        foreach ((_, SpawnArea area, Box ground) in _streets.Value)
        {
            Vector3 entry = ground.ClosestPoint(from);
            float distance = (entry - from).LengthSquared();
            if (area == wanted && distance < nearest && _host.Navigation.Nearest(entry with { Y = from.Y }, 30f, out Vector3 foot)
                && Maths.Level(ground.ClosestPoint(foot) - foot).Length() < BehindBorder && IsWalkable(foot))
            {
                (place, nearest) = (foot, distance);
            }
        }

        return nearest < float.PositiveInfinity;
    }

    /// <summary>The nearest door into an area: one that stands here, else one that the town's plan knows.</summary>
    private bool TryFindDoor(SpawnArea area, Vector3 from, out Vector3 place)
    {
        place = Vector3.Zero;
        float nearest = float.PositiveInfinity;
        _doors.Clear();
        _host.World.FindAll(_doors);
        foreach (Teleport door in _doors)
        {
            if (door.TargetScene?.sceneArea == area && !door.comingSoon)
            {
                Consider(door.Transform.Position, ref place);
            }
        }

        if (nearest == float.PositiveInfinity && _graph.TryGetDoors(area, out _, out List<Vector3>? known))
        {
            foreach (Vector3 door in known)
            {
                Consider(door, ref place);
            }
        }

        if (nearest == float.PositiveInfinity)
        {
            return false;
        }

        _door = place;
        return true;

        void Consider(Vector3 door, ref Vector3 best)
        {
            float distance = (door - from).Length() - (door == _door ? Nearer : 0f);
            if (distance < nearest)
            {
                (best, nearest) = (door, distance);
            }
        }
    }
}
