/*
 * Moves scenes in and out through a queue in which the first operation of each name is worked on
 * and later ones wait. Load starts reading on a pool thread; AdvanceLoading then lets Advance
 * build in slices until Arrive makes the scene a loaded one. Unload only queues, and UnloadDue
 * does the work, while LoadNow drives both kinds inside one call. A scene stands in _building
 * until Arrive moves it to _scenes.
 */
using System.Collections;
using System.Diagnostics;

namespace Corvane.Engine;

/// <summary>Scenes come and go step by step; one operation at a time for each name.</summary>
public sealed partial class World
{
    /// <summary>What building may take of a frame, so that a large scene never makes the picture jerk.</summary>
    private const double BuildingMilliseconds = 3.0;

    private readonly List<Scene> _scenes = [];
    /// <summary>
    /// Scenes that GetScene doesn't find yet; kept so that DestroyEverything reaches them too.
    /// </summary>
    private readonly List<Scene> _building = [];
    /// <summary>
    /// Unfinished operations in order of asking. Loads and unloads of one name alternate, because
    /// asking for the same kind as the last one returns that one.
    /// </summary>
    private readonly List<SceneOperation> _operations = [];
    private int _loadCount;

    /// <summary>Loaded scenes in load order, without the persistent one.</summary>
    public IReadOnlyList<Scene> Scenes => _scenes;

    public List<ISceneSource> SceneSources { get; } = [];

    /// <summary>Raised after everything in the scene woke and was enabled, before anything starts.</summary>
    public event Action<Scene>? SceneLoaded;

    /// <summary>Raised with the name once the scene's objects are gone.</summary>
    public event Action<string>? SceneUnloaded;

    /// <summary>The old and the new active scene.</summary>
    public event Action<Scene, Scene>? ActiveSceneChanged;

    public bool CanLoad(string name) => SceneSources.Exists(source => source.Has(name));

    /// <summary>A loaded scene. Whoever streams asks in every frame, so it makes nothing.</summary>
    public Scene? GetScene(string name)
    {
        foreach (Scene scene in _scenes)
        {
            if (scene.Name == name)
            {
                return scene;
            }
        }

        return null;
    }

    /// <summary>Whether a scene of that name is on its way in.</summary>
    public bool IsLoading(string name)
    {
        foreach (SceneOperation operation in _operations)
        {
            if (operation.IsLoad && operation.Name == name)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Loads a scene beside the others. Asking twice gives the same operation, a loaded scene one that is done.</summary>
    public SceneOperation Load(string name)
    {
        // The last operation of the name tells how things will stand once the queue is through. If
        // that is an unload, the new load has to line up behind it, although the scene is still
        // loaded now.
        SceneOperation? last = _operations.FindLast(o => o.Name == name);
        if (last is { IsLoad: true })
        {
            return last;
        }

        var operation = new SceneOperation(name, true);
        if (last == null && GetScene(name) is { } loaded)
        {
            operation.Scene = loaded;
            operation.Finish(false);
            return operation;
        }

        if (!CanLoad(name))
        {
            Host.Log.Error($"[World] There is no scene '{name}'.");
            operation.Finish(true);
            return operation;
        }

        _operations.Add(operation);
        // Reading starts at once, even behind a pending unload; only building waits its turn.
        Begin(operation);
        return operation;
    }

    /// <summary>Loads a scene inside this call.</summary>
    public Scene? LoadNow(string name)
    {
        SceneOperation operation = Load(name);
        while (!operation.IsDone)
        {
            // Works through the name's queue from the front, so an unload that stands before the
            // load is carried out too. Something is always found, because an unfinished operation
            // is still listed.
            SceneOperation next = _operations.Find(o => o.Name == name)!;
            Advance(next, double.PositiveInfinity, true);
            if (!next.IsLoad && !next.IsDone)
            {
                Unload(next);
            }
        }

        return operation.Failed ? null : operation.Scene;
    }

    /// <summary>
    /// Only queues: the objects live on until UnloadDue or LoadNow gets to it. A scene still
    /// loading can be unloaded as well; that waits until the load has ended.
    /// </summary>
    public SceneOperation Unload(string name)
    {
        SceneOperation? last = _operations.FindLast(o => o.Name == name);
        if (last is { IsLoad: false })
        {
            return last;
        }

        var operation = new SceneOperation(name, false);
        if (last == null && GetScene(name) == null)
        {
            Host.Log.Error($"[World] Scene '{name}' is not loaded and can't be unloaded.");
            operation.Finish(true);
            return operation;
        }

        _operations.Add(operation);
        return operation;
    }

    /// <summary>Chooses where new objects go; refused for a scene that is not loaded.</summary>
    public bool SetActive(Scene scene)
    {
        if (!scene.IsLoaded || scene == Persistent)
        {
            Host.Log.Error($"[World] Scene '{scene.Name}' is not loaded and can't become the active one.");
            return false;
        }

        ChangeActive(scene);
        return true;
    }

    /// <summary>Brings every scene on its way a little further.</summary>
    internal void AdvanceLoading()
    {
        long start = Stopwatch.GetTimestamp();
        for (int i = 0; i < _operations.Count; i++)
        {
            SceneOperation operation = _operations[i];
            if (!operation.IsLoad || _operations.FindIndex(o => o.Name == operation.Name) != i)
            {
                continue;
            }

            // All loads share one budget: if the first takes 2 ms, the next gets 1. With nothing
            // left, Advance still takes one building step, so none stands still.
            double left = BuildingMilliseconds - Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            // A deterministic host waits for the reading and builds to the end, so the frame in
            // which a scene arrives doesn't depend on speed.
            Advance(operation, Host.IsDeterministic ? double.PositiveInfinity : left, Host.IsDeterministic);
            if (operation.IsDone)
            {
                // The finished operation has left the list, so the next one now stands at this
                // index.
                i--;
            }
        }
    }

    internal void UnloadDue()
    {
        for (int i = 0; i < _operations.Count; i++)
        {
            SceneOperation operation = _operations[i];
            if (!operation.IsLoad && _operations.FindIndex(o => o.Name == operation.Name) == i)
            {
                Unload(operation);
                i--;
            }
        }
    }

    internal void DestroyEverything()
    {
        // Works on a copy, so the lists may change while objects are destroyed; the persistent
        // scene comes last.
        foreach (Scene scene in _building.Concat(_scenes).Append(Persistent).ToArray())
        {
            DestroyAllIn(scene);
            if (scene != Persistent)
            {
                scene.Services.End(Host.Log);
            }
        }
    }

    /// <summary>
    /// Expects that CanLoad was true, or there is no source to find. What Read throws stays in the
    /// task until Advance asks for the result.
    /// </summary>
    private void Begin(SceneOperation operation)
    {
        ISceneSource source = SceneSources.Find(s => s.Has(operation.Name))!;
        string name = operation.Name;
        operation.Reading = Task.Run(() => source.Read(name));
    }

    /// <summary>
    /// Takes a load one stretch further: reading first, then building until the time is used up.
    /// With wait set it blocks until the reading is done.
    /// </summary>
    private void Advance(SceneOperation operation, double milliseconds, bool wait)
    {
        if (!operation.IsLoad)
        {
            return;
        }

        if (GetScene(operation.Name) is { } loaded)
        {
            operation.Scene = loaded;
            End(operation, false);
            return;
        }

        try
        {
            if (operation.Building == null)
            {
                if (!wait && !operation.Reading!.IsCompleted)
                {
                    operation.Progress = 0.1f;
                    return;
                }

                long asked = Stopwatch.GetTimestamp();
                // Raises the reader's own exception, not an AggregateException, so the log below
                // shows its message.
                Func<Scene, IEnumerator> build = operation.Reading!.GetAwaiter().GetResult();
                Host.CountWait(asked);
                operation.Scene = new Scene(this, operation.Name, new Container(Host.Services)) { Order = ++_loadCount };
                _building.Add(operation.Scene);
                operation.Building = build(operation.Scene);
            }

            long start = Stopwatch.GetTimestamp();
            do
            {
                if (!operation.Building.MoveNext())
                {
                    Arrive(operation);
                    return;
                }

                // A yielded float is the built share: 0.5 gives 0.2 + 0.35 = 0.55, and 1 gives
                // 0.9. Anything else leaves the progress as it was.
                operation.Progress = operation.Building.Current is float share ? 0.2f + 0.7f * share : operation.Progress;
            }
            while (Stopwatch.GetElapsedTime(start).TotalMilliseconds < milliseconds);
        }
        catch (Exception failure)
        {
            Host.Log.Error($"[World] Scene '{operation.Name}' can't be loaded: {failure.Message}");
            // After a failed reading there is no scene yet; after a failed building step, the
            // objects made so far have to go.
            if (operation.Scene is { } half)
            {
                DestroyAllIn(half);
                _building.Remove(half);
                operation.Scene = null;
            }

            End(operation, true);
        }
    }

    /// <summary>
    /// The scene is listed, loaded and, if only the persistent one was active, made active before
    /// its objects wake, so they can already find it. The operation ends last, after the listeners
    /// have heard.
    /// </summary>
    private void Arrive(SceneOperation operation)
    {
        Scene scene = operation.Scene!;
        _building.Remove(scene);
        _scenes.Add(scene);
        scene.IsLoaded = true;
        if (Active == Persistent)
        {
            ChangeActive(scene);
        }

        Wake(scene);
        Announce(SceneLoaded, scene);
        End(operation, false);
    }

    /// <summary>
    /// Objects go while the scene is still listed and its services still work; the services end
    /// only afterwards. If it was the active scene, the earliest loaded of the rest takes over, or
    /// the persistent one. When the load before it failed, there is no scene and the unload fails
    /// too.
    /// </summary>
    private void Unload(SceneOperation operation)
    {
        Scene? scene = GetScene(operation.Name);
        if (scene == null)
        {
            End(operation, true);
            return;
        }

        DestroyAllIn(scene);
        scene.IsLoaded = false;
        scene.IsAwake = false;
        _scenes.Remove(scene);
        if (Active == scene)
        {
            ChangeActive(_scenes.Count > 0 ? _scenes[0] : Persistent);
        }

        scene.Services.End(Host.Log);
        Announce(SceneUnloaded, operation.Name);
        End(operation, false);
    }

    private void End(SceneOperation operation, bool failed)
    {
        // Removed before finishing, because a continuation may ask for the same name at once and
        // must not be given this finished operation.
        _operations.Remove(operation);
        operation.Finish(failed);
    }

    private void DestroyAllIn(Scene scene)
    {
        // Starts from the front each time, because destroying may change the list; roots added
        // meanwhile go too. The explicit removal makes sure that each round gets further.
        while (scene.Roots.Count > 0)
        {
            Transform root = scene.Roots[0];
            Destroy(root.Object);
            scene.Roots.Remove(root);
        }
    }

    private void ChangeActive(Scene scene)
    {
        if (Active == scene)
        {
            return;
        }

        Scene old = Active;
        // Set before the listeners are called, so they find the new scene when they look at
        // Active.
        Active = scene;
        foreach (Action<Scene, Scene> listener in Delegate.EnumerateInvocationList(ActiveSceneChanged))
        {
            try
            {
                listener(old, scene);
            }
            catch (Exception failure)
            {
                Host.Log.Error($"[World] A listener to the active scene failed: {failure}");
            }
        }
    }

    /// <summary>Tells each listener by itself, so that one failure keeps nobody else from hearing.</summary>
    private void Announce<T>(Action<T>? listeners, T news)
    {
        // Without listeners the event is null, which enumerates as nothing.
        foreach (Action<T> listener in Delegate.EnumerateInvocationList(listeners))
        {
            try
            {
                listener(news);
            }
            catch (Exception failure)
            {
                Host.Log.Error($"[World] A listener to scene '{news}' failed: {failure}");
            }
        }
    }
}
