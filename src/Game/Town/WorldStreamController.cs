using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;

namespace Corvane.Game.Town;

/// <summary>
/// Loads the parts of the town around the player and unloads those left behind, one at a time, and tells the game in
/// which place the player is as the borders go by.
/// </summary>
public sealed class WorldStreamController : Component
{
    /// <summary>A part that can't be loaded is left alone for so long, so that it holds up no other.</summary>
    private const double SecondsAfterFailure = 5.0;

    private const double BetweenEnemyLooks = 0.25;

    public string persistentSceneName = "BaseScene";
    public string persistentCollisionSceneName = "World_Collision";

    /// <summary>The parts; empty for those of the town's plan.</summary>
    public Chunk[] chunks = [];

    /// <summary>Whoever rides needs the parts that he will reach in so many seconds, at most so many metres ahead.</summary>
    public float preloadLookAheadSeconds = 1.5f;
    public float maximumLookAheadDistance = 30f;

    private readonly Dictionary<string, double> _failedUntil = [];

    [Inject] private GameManager _game = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private TownScenes _town = null!;
    [Inject] private SceneGraphSO _sceneGraph = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private EnemyAIManager _enemies = null!;

    private SceneOperation? _operation;
    private Vector3 _placeBefore;
    private string? _preparedSceneToUnload;
    private long _scenePreparedFrame;
    private int _unloadPinCount;
    private double _nextEnemyLook;

    /// <summary>A piece of the town: the scene that is loaded, and the place that the game takes it for.</summary>
    public sealed class Chunk
    {
        /// <summary>The place; several chunks may share one.</summary>
        public SceneSO? scene;

        /// <summary>The scene that is loaded, where it is not the place's own.</summary>
        public string sceneName = "";

        /// <summary>Its ground; heights don't count.</summary>
        public Box bounds;

        public Vector2 loadDistance = new(80f, 80f);
        public Vector2 unloadDistance = new(120f, 120f);
        public bool keepLoaded;

        public string SceneName => string.IsNullOrWhiteSpace(sceneName) ? scene?.sceneName ?? "" : sceneName;

        public string LogicalSceneName => scene?.sceneName ?? SceneName;

        public bool IsValid => !string.IsNullOrWhiteSpace(SceneName);

        /// <summary>How far a point lies outside, along X and along Z; 0 inside.</summary>
        internal Vector2 DistanceTo(Vector3 point) => new(
            MathF.Max(0f, MathF.Max(bounds.Min.X - point.X, point.X - bounds.Max.X)),
            MathF.Max(0f, MathF.Max(bounds.Min.Z - point.Z, point.Z - bounds.Max.Z)));

        internal bool IsWithin(Vector3 point, Vector2 margin)
        {
            Vector2 distance = DistanceTo(point);
            return distance.X <= margin.X && distance.Y <= margin.Y;
        }
    }

    /// <summary>Nothing goes while somebody holds a pin, nor in a fight, which may cross any border.</summary>
    private bool MayUnload => _unloadPinCount == 0 && !_fights.IsCombatModeEnabled;

    /// <summary>Whether every part that belongs around a point is there. Away from the town, as in the school yard, none does.</summary>
    public bool IsReadyAround(Vector3 point)
    {
        if (!IsInTown(_game.CurrentScene))
        {
            return true;
        }

        foreach (Chunk chunk in chunks)
        {
            if (chunk.IsValid && chunk.IsWithin(point, chunk.loadDistance) && World.GetScene(chunk.SceneName) == null && !IsBroken(chunk.SceneName))
            {
                return false;
            }
        }

        return true;
    }

    /// <summary>While somebody holds a pin nothing is unloaded.</summary>
    public void AcquireUnloadPin() => _unloadPinCount++;

    public void ReleaseUnloadPin() => _unloadPinCount = Math.Max(0, _unloadPinCount - 1);

    public bool TryGetChunkCenter(string sceneName, out Vector3 center) =>
        TryGetCenter(Array.Find(chunks, chunk => chunk.IsValid && chunk.SceneName == sceneName), out center);

    public bool TryGetChunkCenter(SpawnArea area, out Vector3 center) =>
        TryGetCenter(Array.Find(chunks, chunk => chunk.scene?.sceneArea == area && chunk.SceneName == chunk.LogicalSceneName), out center);

    protected override void OnWake()
    {
        if (chunks.Length == 0)
        {
            chunks = _town.Chunks();
            if (_sceneGraph.edges.Count == 0)
            {
                TownRoutes.Write(_sceneGraph, _town.Places, World.CanLoad);
            }
        }

        if (persistentCollisionSceneName.Length > 0)
        {
            World.Load(persistentCollisionSceneName);
        }
    }

    protected override void OnStart()
    {
        if (World.Find<GameManager>() is { } game)
        {
            game.AreSurroundingsReady = () => _players.PlayerTransform is not { } player || IsReadyAround(player.Position);
        }
    }

    protected override void OnFrame()
    {
        if (Time.RealNow >= _nextEnemyLook)
        {
            _nextEnemyLook = Time.RealNow + BetweenEnemyLooks;
            KeepEnemiesWhereTheyStand();
        }

        if (_operation is { IsDone: false })
        {
            return;
        }

        if (_operation is { Failed: true } failed)
        {
            _failedUntil[failed.Name] = Time.RealNow + SecondsAfterFailure;
        }

        _operation = null;
        if (CompleteUnload())
        {
            return;
        }

        SceneSO? current = _game.CurrentScene;
        if (!IsInTown(current))
        {
            UnloadLeftOver();
            return;
        }

        if (_players.PlayerTransform is not { } player)
        {
            return;
        }

        Vector3 place = player.Position, way = Maths.Level(place - _placeBefore);
        _placeBefore = place;
        if (!_game.IsLoading)
        {
            UpdateLogicalScene(place, current!);
        }

        if (_players.PlayerManager is { IsRiding: true } && Time.UnscaledFrameTime > 0f)
        {
            place += Maths.Normalize(way) * MathF.Min(way.Length() / Time.UnscaledFrameTime * preloadLookAheadSeconds, maximumLookAheadDistance);
        }

        // While a switch is under way the player still stands where he came from.
        if (!LoadNear(place) && !_game.IsLoading)
        {
            UnloadFar(place);
        }
    }

    /// <summary>Whoever has followed the player over a border belongs to the part he stands in now: nobody goes with the one he came from.</summary>
    private void KeepEnemiesWhereTheyStand()
    {
        IReadOnlyList<EnemyAI> enemies = _enemies.GetActiveEnemies();
        for (int i = 0; i < enemies.Count; i++)
        {
            SceneObject enemy = enemies[i].Object;
            if (enemy.Transform.Parent != null || FindChunk(enemy.Scene.Name) is not { } home || home.IsWithin(enemy.Transform.Position, Vector2.Zero))
            {
                continue;
            }

            foreach (Chunk chunk in chunks)
            {
                if (chunk.IsWithin(enemy.Transform.Position, Vector2.Zero) && World.GetScene(chunk.SceneName) is { } scene)
                {
                    World.MoveToScene(enemy, scene);
                    break;
                }
            }
        }
    }

    private bool IsInTown(SceneSO? place)
    {
        foreach (Chunk chunk in chunks)
        {
            if (place != null && chunk.IsValid && (chunk.SceneName == place.sceneName || chunk.LogicalSceneName == place.sceneName))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>The player has left the town through a door: it goes, part by part.</summary>
    private void UnloadLeftOver()
    {
        foreach (Chunk chunk in chunks)
        {
            if (!_game.IsLoading && chunk.IsValid && World.GetScene(chunk.SceneName) != null)
            {
                PrepareUnload(chunk.SceneName);
                return;
            }
        }
    }

    private static bool TryGetCenter(Chunk? chunk, out Vector3 center)
    {
        center = chunk?.bounds.Center ?? Vector3.Zero;
        return chunk != null;
    }

    private void UpdateLogicalScene(Vector3 place, SceneSO current)
    {
        Chunk? nearest = null;
        float shortest = float.PositiveInfinity;
        foreach (Chunk chunk in chunks)
        {
            if (!chunk.IsValid || !chunk.IsWithin(place, Vector2.Zero))
            {
                continue;
            }

            if (chunk.LogicalSceneName == current.sceneName)
            {
                return;
            }

            float distance = Maths.Level(chunk.bounds.Center - place).LengthSquared();
            if (distance < shortest)
            {
                (nearest, shortest) = (chunk, distance);
            }
        }

        if (nearest?.scene != null && World.GetScene(nearest.SceneName) != null)
        {
            _game.UpdateCurrentSceneForStreaming(nearest.scene);
        }
    }

    private bool LoadNear(Vector3 place)
    {
        Chunk? best = null;
        float bestScore = float.PositiveInfinity;
        foreach (Chunk chunk in chunks)
        {
            if (!chunk.IsValid || World.GetScene(chunk.SceneName) != null || IsBroken(chunk.SceneName) || (!chunk.keepLoaded && !chunk.IsWithin(place, chunk.loadDistance)))
            {
                continue;
            }

            float score = chunk.keepLoaded ? -1f : chunk.DistanceTo(place).LengthSquared();
            if (score < bestScore)
            {
                (best, bestScore) = (chunk, score);
            }
        }

        if (best == null)
        {
            return false;
        }

        _operation = World.Load(best.SceneName);
        return true;
    }

    private void UnloadFar(Vector3 place)
    {
        Chunk? farthest = null;
        float greatest = -1f;
        foreach (Chunk chunk in chunks)
        {
            if (IsFar(chunk, place) && World.GetScene(chunk.SceneName) != null && chunk.DistanceTo(place).LengthSquared() > greatest)
            {
                (farthest, greatest) = (chunk, chunk.DistanceTo(place).LengthSquared());
            }
        }

        if (farthest != null)
        {
            PrepareUnload(farthest.SceneName);
        }
    }

    private static bool IsFar(Chunk chunk, Vector3 place) =>
        chunk is { IsValid: true, keepLoaded: false } && !chunk.IsWithin(place, chunk.unloadDistance);

    private void PrepareUnload(string sceneName)
    {
        if (!MayUnload || !LeaveScene(sceneName))
        {
            return;
        }

        _game.PrepareSceneForUnload(sceneName);
        _preparedSceneToUnload = sceneName;
        _scenePreparedFrame = Time.FrameNumber;
    }

    /// <summary>Unloads what was prepared in an earlier frame, unless the player has come back meanwhile.</summary>
    private bool CompleteUnload()
    {
        if (_preparedSceneToUnload is not { } sceneName || !MayUnload)
        {
            return false;
        }

        if (Time.FrameNumber <= _scenePreparedFrame)
        {
            return true;
        }

        _preparedSceneToUnload = null;
        bool isStillFar = !IsInTown(_game.CurrentScene) || _players.PlayerTransform is not { } player || FindChunk(sceneName) is not { } chunk || IsFar(chunk, player.Position);
        if (World.GetScene(sceneName) == null || !isStillFar || !LeaveScene(sceneName))
        {
            return false;
        }

        _operation = World.Unload(sceneName);
        return true;
    }

    private Chunk? FindChunk(string sceneName)
    {
        foreach (Chunk chunk in chunks)
        {
            if (chunk.SceneName == sceneName)
            {
                return chunk;
            }
        }

        return null;
    }

    /// <summary>Takes the player and the active scene out of a part before it goes.</summary>
    private bool LeaveScene(string sceneName)
    {
        if (_players.PlayerTransform?.Object is { } player && player.Scene.Name == sceneName)
        {
            _game.MovePlayerToBaseScene();
            if (player.Scene.Name == sceneName)
            {
                Log.Warning($"[WorldStreamController] Keeping '{sceneName}' loaded because the player could not be moved to '{persistentSceneName}'.");
                return false;
            }
        }

        if (World.Active.Name != sceneName)
        {
            return true;
        }

        if (World.GetScene(persistentSceneName) is { } home && World.SetActive(home))
        {
            return true;
        }

        Log.Warning($"[WorldStreamController] Keeping active chunk '{sceneName}' loaded because persistent scene '{persistentSceneName}' is unavailable.");
        return false;
    }

    private bool IsBroken(string sceneName) => _failedUntil.TryGetValue(sceneName, out double until) && Time.RealNow < until;
}
