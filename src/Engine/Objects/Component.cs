namespace Corvane.Engine;

/// <summary>
/// A part of a scene object. Its life: injected, woken once, enabled, started before its first frame step, stepped,
/// disabled, destroyed. A failure in any of these is logged with the object's name and stops nobody else.
/// </summary>
public abstract class Component : IMortal
{
    private SceneObject? _object;
    private Host? _host;
    private bool _enabled = true;

    public int Id { get; private set; }

    public SceneObject Object => _object ?? throw new InvalidOperationException($"{GetType().Name} is on no object yet.");

    public Transform Transform => Object.Transform;

    public string Name => Object.Name;

    public Host Host => _host ?? Object.World.Host;

    public World World => Host.World;

    public GameClock Time => Host.Time;

    public Log Log => Host.Log;

    public bool IsDestroyed { get; internal set; }

    /// <summary>Whether it takes part while its object is active. Methods and handlers work all the same when it is off.</summary>
    public bool Enabled
    {
        get => _enabled;
        set
        {
            if (_enabled == value)
            {
                return;
            }

            _enabled = value;
            if (_object is { IsDestroyed: false } && IsWoken)
            {
                _object.World.SwitchComponent(this);
            }
        }
    }

    public bool IsActiveAndEnabled => IsOn;

    internal ComponentClass Class { get; private set; } = null!;

    /// <summary>False for a service whose scene isn't there yet.</summary>
    internal bool HasObject => _object != null;

    internal bool IsInjected { get; set; }

    internal bool IsWoken { get; set; }

    /// <summary>From its destroy callback on.</summary>
    internal bool IsEnding { get; set; }

    /// <summary>Between its enable and its disable callback.</summary>
    internal bool IsOn { get; set; }

    internal bool IsStarted { get; set; }

    /// <summary>The phase in which it was last switched on: it joins at the next one.</summary>
    internal int JoinedPhase { get; set; }

    internal bool[] InPhase { get; } = new bool[3];

    internal void Attach(SceneObject to, int id, ComponentClass info)
    {
        _object = to;
        _host = to.World.Host;
        Id = id;
        Class = info;
    }

    /// <summary>Lets a service answer before a scene has given it its place.</summary>
    internal void Serve(Host host) => _host = host;

    /// <summary>Once, inside the call that first makes it active.</summary>
    protected internal virtual void OnWake() { }

    protected internal virtual void OnEnable() { }

    /// <summary>Before its first frame step.</summary>
    protected internal virtual void OnStart() { }

    protected internal virtual void OnFixedStep() { }

    protected internal virtual void OnFrame() { }

    protected internal virtual void OnLateFrame() { }

    protected internal virtual void OnDisable() { }

    protected internal virtual void OnDestroy() { }

    public T? Get<T>() where T : class => Object.Get<T>();

    public T? GetBelow<T>(bool includeInactive = false) where T : class => Object.GetBelow<T>(includeInactive);

    public T? GetAbove<T>(bool includeInactive = false) where T : class => Object.GetAbove<T>(includeInactive);

    /// <summary>Starts a routine that ends with this component's object.</summary>
    public Routine Run(System.Collections.IEnumerator steps) => Host.Routines.Run(this, steps);

    public void StopRoutines() => Host.Routines.StopAll(this);

    /// <summary>Destroys only this component.</summary>
    public void Destroy() => Object.World.DestroyComponent(this);

    public override string ToString() => _object == null ? GetType().Name : $"{GetType().Name} on '{_object.Name}'";
}
