using System.Diagnostics;
using System.Globalization;
using Corvane.Engine.Animation;
using Corvane.Engine.Cameras;
using Corvane.Engine.Blueprints;
using Corvane.Engine.Content;
using Corvane.Engine.Effects;
using Corvane.Engine.Graphics;
using Corvane.Engine.Input;
using Corvane.Engine.Localisation;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Engine.Sound;
using Corvane.Engine.Storage;

namespace Corvane.Engine;

/// <summary>
/// The running game. It holds all engine state, so one process can play game after game, with a window or without.
/// </summary>
public sealed class Host : IDisposable
{
    private readonly List<Action>[] _rooms = new List<Action>[Enum.GetValues<FrameStep>().Length];
    private readonly List<Func<bool>> _pendingWork = [];
    private readonly SynchronizationContext? _contextBefore = SynchronizationContext.Current;
    private readonly WriteQueue _writes;
    private int _lastId;
    private bool _isDisposed;

    public Host(HostOptions options)
    {
        CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
        CultureInfo.DefaultThreadCurrentCulture = CultureInfo.InvariantCulture;
        Options = options;
        if (options.IsDeterministic)
        {
            Calendar.Source = () => Calendar.SomeMorning.AddSeconds(Time.RealNow);
        }

        MainThread = new MainThread(Log);
        SynchronizationContext.SetSynchronizationContext(MainThread);
        for (int i = 0; i < _rooms.Length; i++)
        {
            _rooms[i] = [];
        }

        Platform = new Platform(Log);
        Chance = new Chance(options.Seed);
        ShowChance = new Chance(options.Seed + 1);
        Services.Bind(this);
        Routines = new RoutineRunner(this);
        World = new World(this);
        Assets = new AssetStore(this);
        Texts = new Texts(this);
        AtomicFile.RemoveLeftovers(options.SavesFolder);
        _writes = new WriteQueue(options.IsDeterministic ? CountWait : null);
        Saves = new SaveFiles(this, _writes);
        Preferences = new Preferences(this, _writes);
        FinishBeforeQuit(() => _writes.IsBusy);
        World.SceneSources.Add(new ContentScenes(Assets));
        Blueprint = new Blueprint(this);
        Physics = new PhysicsWorld(this);
        Navigation = new NavigationWorld(this);
        Tweens = new Tweens(this);
        Sound = new SoundRoom(this);
        Animation = new AnimationRoom(this);
        Cameras = new CameraRoom(this);
        Picture = new PictureRoom(this);
        Effects = new EffectRoom(this);
    }

    public HostOptions Options { get; }

    public bool IsDeterministic => Options.IsDeterministic;

    public Log Log { get; } = new();

    public GameClock Time { get; } = new();

    public Calendar Calendar { get; } = new();

    public Platform Platform { get; }

    /// <summary>Decides what happens in the game.</summary>
    public Chance Chance { get; }

    /// <summary>Decides what is only seen or heard, so that a game goes the same way with and without a picture.</summary>
    public Chance ShowChance { get; }

    public Container Services { get; } = new();

    public World World { get; }

    /// <summary>What the player does with keyboard, mouse, gamepads and fingers.</summary>
    public Devices Devices { get; } = new();

    public AssetStore Assets { get; }

    /// <summary>What physics and navigation know of the world, for makers to look at.</summary>
    public Blueprint Blueprint { get; }

    public PhysicsWorld Physics { get; }

    public NavigationWorld Navigation { get; }

    public Texts Texts { get; }

    public SoundRoom Sound { get; }

    public SaveFiles Saves { get; }

    public Preferences Preferences { get; }

    public RoutineRunner Routines { get; }

    /// <summary>The clips and everybody who plays them.</summary>
    public AnimationRoom Animation { get; }

    public CameraRoom Cameras { get; }

    public EffectRoom Effects { get; }

    /// <summary>Everything that is drawn.</summary>
    public PictureRoom Picture { get; }

    /// <summary>Movements that run by themselves.</summary>
    public Tweens Tweens { get; }

    public MainThread MainThread { get; }

    /// <summary>How long a deterministic game has waited for what else runs beside its frames.</summary>
    public double WaitedMilliseconds { get; private set; }

    public bool IsSuspended { get; private set; }

    public bool IsQuitting { get; private set; }

    /// <summary>True once the game was asked to quit and nothing is left to write.</summary>
    public bool HasQuit { get; private set; }

    /// <summary>Raised with true when the window is minimised, with false when it is back.</summary>
    public event Action<bool>? SuspendedChanged;

    public event Action? Quitting;

    internal int NextId() => Interlocked.Increment(ref _lastId);

    internal void CountWait(long since) => WaitedMilliseconds += Stopwatch.GetElapsedTime(since).TotalMilliseconds;

    /// <summary>Lets an engine room take part in each frame.</summary>
    public void On(FrameStep step, Action action) => _rooms[(int)step].Add(action);

    /// <summary>Keeps a quitting game alive while the question is answered with true.</summary>
    public void FinishBeforeQuit(Func<bool> isBusy) => _pendingWork.Add(isBusy);

    /// <summary>One frame in the settled order. Drawing comes after it.</summary>
    public void Frame(double realSeconds)
    {
        if (IsSuspended || HasQuit)
        {
            return;
        }

        // Whoever plays may do so from another thread than the one that opened the game.
        SynchronizationContext? outside = SynchronizationContext.Current;
        SynchronizationContext.SetSynchronizationContext(MainThread);
        Log.BeginFrame(Time.FrameNumber + 1);
        Devices.BeginFrame();
        Run(FrameStep.Input);
        Time.Advance(realSeconds);
        while (Time.TakeFixedStep())
        {
            World.FixedStep();
            Run(FrameStep.Fixed);
            Routines.Resume(WaitKind.FixedStep);
        }

        Run(FrameStep.Navigation);
        Run(FrameStep.Animation);
        long begun = Effort.Begin();
        World.AdvanceLoading();
        Effort.End(begun, "loading scenes");
        World.StartWaiting();
        World.FrameStep();
        Run(FrameStep.Tweens);
        Routines.Frame();
        MainThread.RunPosted();
        Run(FrameStep.Solvers);
        World.LateStep();
        Run(FrameStep.Cameras);
        World.DestroyDue();
        World.UnloadDue();
        Routines.Resume(WaitKind.EndOfFrame);
        Run(FrameStep.EndOfFrame);
        if (IsQuitting && !_pendingWork.Exists(static isBusy => isBusy()))
        {
            HasQuit = true;
        }

        SynchronizationContext.SetSynchronizationContext(outside);
    }

    /// <summary>Starts and ends the sleep of a minimised window.</summary>
    public void Suspend(bool suspended)
    {
        if (IsSuspended != suspended)
        {
            IsSuspended = suspended;
            Tell(SuspendedChanged, suspended);
        }
    }

    /// <summary>Announces the end; frames go on, with time standing still, until everything is written.</summary>
    public void Quit()
    {
        if (IsQuitting)
        {
            return;
        }

        IsQuitting = true;
        foreach (Action listener in Delegate.EnumerateInvocationList(Quitting))
        {
            Guard(listener);
        }

        Time.TakeHold("quit");
    }

    public void Dispose()
    {
        if (_isDisposed)
        {
            return;
        }

        _isDisposed = true;
        Routines.StopEverything();
        World.DestroyEverything();
        Physics.Dispose();
        Services.End(Log);
        Sound.Dispose();
        Preferences.Flush();
        _writes.Drain();
        Log.Flush(true);
        if (SynchronizationContext.Current == MainThread)
        {
            SynchronizationContext.SetSynchronizationContext(_contextBefore);
        }
    }

    private void Run(FrameStep step)
    {
        foreach (Action action in _rooms[(int)step])
        {
            Guard(action);
        }
    }

    private void Guard(Action action)
    {
        long begun = Effort.Begin();
        try
        {
            action();
        }
        catch (Exception failure)
        {
            Log.Error($"[Host] {action.Method.DeclaringType?.Name}.{action.Method.Name} failed: {failure}");
        }

        if (begun != 0L)
        {
            Effort.End(begun, "engine", action.Target?.GetType().Name ?? "");
        }
    }

    internal void Tell<T>(Action<T>? listeners, T news)
    {
        foreach (Action<T> listener in Delegate.EnumerateInvocationList(listeners))
        {
            try
            {
                listener(news);
            }
            catch (Exception failure)
            {
                Log.Error($"[Host] {listener.Method.DeclaringType?.Name}.{listener.Method.Name} failed: {failure}");
            }
        }
    }
}
