/*
 * Keeps the scenes' objects and takes their components through injection, waking, enabling,
 * starting, stepping, disabling and destruction. Changes to the tree or to a switch first update
 * the flags of a whole branch and gather its components in a batch; only then do callbacks run,
 * each through Guard. SwitchOn and SwitchOff are the gate to the phase lists, and SwitchOn also
 * queues a component for StartWaiting, without which it gets no step. Callbacks may call back into
 * the world at any point, so flags are set before the calls and tested again after them.
 */
using System.Diagnostics;

namespace Corvane.Engine;

/// <summary>All scenes and the lives of what is in them.</summary>
public sealed partial class World
{
    /// <summary>
    /// These numbers index both the phase lists and ComponentClass.Steps, so the two must keep the
    /// same order.
    /// </summary>
    private const int FixedPhase = 0, FramePhase = 1, LatePhase = 2;

    private readonly PhaseList[] _phases = [new(FixedPhase), new(FramePhase), new(LatePhase)];
    private readonly Dictionary<Type, ComponentClass> _classes = [];
    /// <summary>
    /// Filled by SwitchOn and emptied by StartWaiting. A component switched off and on again before
    /// its start stands here twice; IsStarted keeps it from starting twice.
    /// </summary>
    private readonly List<Component> _waitingForStart = [];
    private readonly List<(SceneObject Object, double At)> _dying = [];
    /// <summary>
    /// Spare lists for reuse. Several can be out at once, because a callback in one batch may set
    /// off another.
    /// </summary>
    private readonly Stack<List<Component>> _batches = [];
    /// <summary>
    /// Goes up with each phase run, so that RunPhase can tell who was switched on during the run
    /// itself.
    /// </summary>
    private int _phaseNumber;

    internal World(Host host)
    {
        Host = host;
        // Awake from the start, so its objects can be active at once; order -1 puts it ahead of
        // scenes numbered from 0 in searches.
        Persistent = new Scene(this, "Persistent", host.Services) { IsLoaded = true, IsAwake = true, Order = -1 };
        Active = Persistent;
    }

    public Host Host { get; }

    /// <summary>The scene that exists before all others, survives them and is not in their list.</summary>
    public Scene Persistent { get; }

    /// <summary>Where new objects go.</summary>
    public Scene Active { get; private set; }

    /// <summary>Raised when a component is attached, before it wakes, and when it is detached for good.</summary>
    public event Action<Component>? ComponentAdded;

    public event Action<Component>? ComponentRemoved;

    /// <summary>Creates an object. Give <paramref name="active"/> false to fill it before anything wakes.</summary>
    public SceneObject Create(string name, Transform? parent = null, Scene? scene = null, bool active = true, Transform? transform = null)
    {
        // The parent's scene wins over the one passed in, since a tree lies within one scene.
        Scene home = parent?.Object.Scene ?? scene ?? Active;
        var created = new SceneObject(this, home, name, transform ?? new Transform());
        created.AuthorActive(active);
        if (parent != null)
        {
            created.Transform.Link(parent);
        }
        else
        {
            created.Transform.JoinEnd(home.Roots);
        }

        // Set directly, without a batch; components added later wake in AddComponent if this is
        // true. A root depends on its scene being awake, a child on its parent being active.
        created.IsActive = active && (parent == null ? home.IsAwake : parent.Object.IsActive);
        return created;
    }

    /// <summary>
    /// The component is attached, listed and indexed before the event and before it wakes, so its
    /// own callbacks can already find it. On an inactive object it stays asleep until Activate
    /// gathers it.
    /// </summary>
    internal Component AddComponent(SceneObject to, Component component)
    {
        if (to.IsDestroyed)
        {
            throw new InvalidOperationException($"'{to.Name}' is destroyed; nothing can be added to it.");
        }

        component.Attach(to, Host.NextId(), ClassOf(component.GetType()));
        to.ComponentList.Add(component);
        foreach (ComponentIndex index in component.Class.Indexes)
        {
            index.Members.Add(component);
        }

        ComponentAdded?.Invoke(component);
        if (to.IsActive)
        {
            List<Component> batch = TakeBatch();
            batch.Add(component);
            Bring(batch);
        }

        return component;
    }

    /// <summary>
    /// Works out the effective state from the object's own switch and what is above it. Switching
    /// on an object below an inactive parent gives false as before, so nothing happens.
    /// </summary>
    internal void SwitchObject(SceneObject changed)
    {
        bool active = changed.ActiveSelf && (changed.Transform.Parent?.Object.IsActive ?? changed.Scene.IsAwake);
        if (active == changed.IsActive)
        {
            return;
        }

        List<Component> batch = TakeBatch();
        if (active)
        {
            Activate(changed, batch);
            Bring(batch);
        }
        else
        {
            // Flags of the whole branch fall before the first OnDisable runs, so callbacks already
            // see it as inactive.
            Deactivate(changed, batch);
            Rest(changed, batch);
        }
    }

    /// <summary>
    /// An enabled component on an inactive object matches neither case; Bring switches it on when
    /// the object becomes active.
    /// </summary>
    internal void SwitchComponent(Component component)
    {
        if (component.Enabled && component.Object.IsActive)
        {
            SwitchOn(component);
        }
        else if (!component.Enabled)
        {
            SwitchOff(component);
        }
    }

    internal void Reparent(Transform moved, Transform? parent)
    {
        SceneObject thing = moved.Object;
        if (moved.Parent == null)
        {
            thing.Scene.Roots.Remove(moved);
        }

        moved.Link(parent);
        if (parent == null)
        {
            moved.JoinEnd(thing.Scene.Roots);
        }
        else if (parent.Object.Scene != thing.Scene)
        {
            SetScene(moved, parent.Object.Scene);
        }

        // The new parent or scene root may change the effective state, so this must follow the
        // linking.
        SwitchObject(thing);
    }

    /// <summary>Moves the top of a tree to another scene, without any callback.</summary>
    public void MoveToScene(SceneObject thing, Scene scene)
    {
        if (thing.Transform.Parent != null)
        {
            Host.Log.Error($"[World] '{thing.Name}' is below '{thing.Transform.Parent.Object.Name}'; only the top of a tree can move to scene '{scene.Name}'.");
            return;
        }

        // Must come before SetScene, while the object still names the scene it leaves.
        thing.Scene.Roots.Remove(thing.Transform);
        thing.Transform.JoinEnd(scene.Roots);
        SetScene(thing.Transform, scene);
    }

    internal void Destroy(SceneObject thing)
    {
        // Whoever is on the way out may well ask for the same again.
        if (thing.IsDestroyed || thing.IsEnding)
        {
            return;
        }

        thing.IsEnding = true;
        List<Component> batch = TakeBatch();
        if (thing.IsActive)
        {
            Deactivate(thing, batch);
            Rest(thing, batch);
            // Rest has cleared the first batch and handed it back, so a new one is needed.
            batch = TakeBatch();
        }

        // Takes inactive branches too, which Deactivate passes over; they may hold components that
        // have woken and are owed OnDestroy.
        Collect(thing, batch);
        // Everyone is told before anyone is forgotten, so during OnDestroy the rest of the branch
        // is still linked and indexed.
        foreach (Component component in batch)
        {
            SayFarewell(component);
        }

        // A callback may have taken everything above along with it.
        if (thing.IsDestroyed)
        {
            batch.Clear();
            _batches.Push(batch);
            return;
        }

        // Off the tree first, so that whoever refills a list never meets the old rows.
        if (thing.Transform.Parent == null)
        {
            thing.Scene.Roots.Remove(thing.Transform);
        }
        else
        {
            thing.Transform.Link(null);
        }

        foreach (Component component in batch)
        {
            Forget(component);
        }

        batch.Clear();
        _batches.Push(batch);
        MarkDestroyed(thing);
    }

    /// <summary>
    /// OnDisable comes before OnDestroy, and both run while the component is still in the object's
    /// list.
    /// </summary>
    internal void DestroyComponent(Component component)
    {
        if (component.IsDestroyed || component.IsEnding)
        {
            return;
        }

        SwitchOff(component);
        SayFarewell(component);
        Forget(component);
        component.Object.ComponentList.Remove(component);
        Host.Routines.StopAll(component);
    }

    /// <summary>
    /// With the time at 10 and 2.5 seconds given, the object goes at the first DestroyDue from 12.5
    /// on.
    /// </summary>
    internal void DestroyAfter(SceneObject thing, float seconds) => _dying.Add((thing, Host.Time.Now + seconds));

    /// <summary>Carries out destructions whose time has come.</summary>
    internal void DestroyDue()
    {
        for (int i = 0; i < _dying.Count; i++)
        {
            if (_dying[i].At <= Host.Time.Now)
            {
                SceneObject thing = _dying[i].Object;
                // Removed before Destroy, whose callbacks may add entries. Stepping back keeps the
                // entry that slides into this place from being skipped.
                _dying.RemoveAt(i--);
                Destroy(thing);
            }
        }
    }

    /// <summary>Starts whoever waits, and whoever they bring along.</summary>
    internal void StartWaiting()
    {
        // Counted by number, since OnStart may switch on more components, which join the end and
        // start in this same call.
        for (int i = 0; i < _waitingForStart.Count; i++)
        {
            Component component = _waitingForStart[i];
            // One that is off by now is dropped with the list; SwitchOn queues it again, as it is
            // still not started.
            if (component is { IsOn: true, IsStarted: false, IsDestroyed: false })
            {
                component.IsStarted = true;
                if (component.Class.HasStart)
                {
                    Guard(component, static c => c.OnStart(), "starting");
                }
            }
        }

        _waitingForStart.Clear();
    }

    internal void FixedStep() => RunPhase(FixedPhase, static c => c.OnFixedStep(), "stepping");

    internal void FrameStep() => RunPhase(FramePhase, static c => c.OnFrame(), "stepping");

    internal void LateStep() => RunPhase(LatePhase, static c => c.OnLateFrame(), "stepping late");

    private void RunPhase(int phase, Action<Component> step, string doing)
    {
        _phaseNumber++;
        foreach (Component component in _phases[phase].Settle())
        {
            // Someone switched on during run 41 carries 41 and is passed over; run 42 takes them,
            // provided they have started by then.
            if (component is { IsOn: true, IsStarted: true } && component.JoinedPhase != _phaseNumber)
            {
                Guard(component, step, doing);
            }
        }
    }

    /// <summary>Wakes a scene as one batch once all of its objects stand.</summary>
    internal void Wake(Scene scene)
    {
        // Set first, because searches and the effective state of roots depend on it while the
        // batch wakes.
        scene.IsAwake = true;
        List<Component> batch = TakeBatch();
        foreach (Transform root in scene.Roots)
        {
            if (root.Object.ActiveSelf)
            {
                Activate(root.Object, batch);
            }
        }

        Bring(batch);
    }

    /// <summary>One batch: everybody is given what they need, then all wake, then all are enabled.</summary>
    private void Bring(List<Component> batch)
    {
        foreach (Component component in batch)
        {
            if (!component.IsInjected)
            {
                component.IsInjected = true;
                Guard(component, static c => c.Object.Scene.Services.Inject(c), "injecting");
            }
        }

        foreach (Component component in batch)
        {
            if (component is { IsWoken: false, IsDestroyed: false })
            {
                component.IsWoken = true;
                Guard(component, static c => c.OnWake(), "waking");
            }
        }

        foreach (Component component in batch)
        {
            // Tested afresh, since an OnWake in this batch may have disabled, deactivated or
            // destroyed it.
            if (component is { Enabled: true, IsDestroyed: false } && component.Object.IsActive)
            {
                SwitchOn(component);
            }
        }

        batch.Clear();
        _batches.Push(batch);
    }

    /// <summary>
    /// A component that never woke gets no OnDestroy, and IsEnding keeps a nested destruction from
    /// calling it twice.
    /// </summary>
    private void SayFarewell(Component component)
    {
        if (component is { IsWoken: true, IsEnding: false, IsDestroyed: false })
        {
            component.IsEnding = true;
            Guard(component, static c => c.OnDestroy(), "destroying");
        }
    }

    private void Rest(SceneObject top, List<Component> batch)
    {
        foreach (Component component in batch)
        {
            SwitchOff(component);
        }

        // Comes after the OnDisable calls, so routines begun in them are stopped as well.
        StopRoutines(top);
        batch.Clear();
        _batches.Push(batch);
    }

    private void StopRoutines(SceneObject thing)
    {
        // A callback may have switched the object on again; then its routines are left running.
        if (thing is { RoutineCount: > 0, IsActive: false })
        {
            Host.Routines.StopAllOf(thing);
        }

        for (int i = 0; i < thing.Transform.ChildCount; i++)
        {
            StopRoutines(thing.Transform.Children[i].Object);
        }
    }

    private void SwitchOn(Component component)
    {
        if (component.IsOn)
        {
            return;
        }

        // State and lists are settled before OnEnable, so a component that disables itself there
        // passes through SwitchOff properly.
        component.IsOn = true;
        component.JoinedPhase = _phaseNumber;
        for (int phase = 0; phase < _phases.Length; phase++)
        {
            if (component.Class.Steps[phase])
            {
                _phases[phase].Add(component);
            }
        }

        if (!component.IsStarted)
        {
            _waitingForStart.Add(component);
        }

        Guard(component, static c => c.OnEnable(), "enabling");
    }

    private void SwitchOff(Component component)
    {
        if (!component.IsOn)
        {
            return;
        }

        // Clearing the flag is enough to stop the steps at once, even in the middle of a run, as
        // RunPhase tests it for each component.
        component.IsOn = false;
        for (int phase = 0; phase < _phases.Length; phase++)
        {
            if (component.Class.Steps[phase])
            {
                _phases[phase].MarkGap();
            }
        }

        Guard(component, static c => c.OnDisable(), "disabling");
    }

    /// <summary>
    /// A failing callback is logged and the others go on. With a debugger attached the filter lets
    /// the exception through, so it also ends the operation under way.
    /// </summary>
    private void Guard(Component component, Action<Component> call, string doing)
    {
        long begun = Effort.Begin();
        try
        {
            call(component);
        }
        catch (Exception failure) when (!Debugger.IsAttached)
        {
            Host.Log.Error($"[{component.GetType().Name}] failed while {doing} on '{component.Name}': {failure}");
        }

        if (begun != 0L)
        {
            // A type forgets its name when garbage is collected, and makes a new one.
            Effort.End(begun, doing, component.GetType().Name);
        }
    }

    private static void Activate(SceneObject thing, List<Component> batch)
    {
        thing.IsActive = true;
        batch.AddRange(thing.ComponentList);
        foreach (Transform child in thing.Transform.ChildList)
        {
            // A child whose own switch is off stays inactive with all below it. Parents enter the
            // batch before their children.
            if (child.Object.ActiveSelf)
            {
                Activate(child.Object, batch);
            }
        }
    }

    /// <summary>
    /// Leaves ActiveSelf alone, so that Activate can later bring back just those children that were
    /// switched on themselves.
    /// </summary>
    private static void Deactivate(SceneObject thing, List<Component> batch)
    {
        thing.IsActive = false;
        batch.AddRange(thing.ComponentList);
        foreach (Transform child in thing.Transform.ChildList)
        {
            if (child.Object.IsActive)
            {
                Deactivate(child.Object, batch);
            }
        }
    }

    /// <summary>
    /// Pays no heed to switches, as destruction and new indexes need inactive components too.
    /// </summary>
    private static void Collect(SceneObject thing, List<Component> batch)
    {
        batch.AddRange(thing.ComponentList);
        foreach (Transform child in thing.Transform.ChildList)
        {
            Collect(child.Object, batch);
        }
    }

    private void Forget(Component component)
    {
        // A nested destruction may have been here already; the event and the removal from the
        // indexes must happen once.
        if (component.IsDestroyed)
        {
            return;
        }

        component.IsDestroyed = true;
        foreach (ComponentIndex index in component.Class.Indexes)
        {
            index.Remove(component);
        }

        ComponentRemoved?.Invoke(component);
    }

    private void MarkDestroyed(SceneObject thing)
    {
        thing.IsDestroyed = true;
        thing.IsActive = false;
        Retag(thing, thing.Tag, "");
        foreach (Transform child in thing.Transform.ChildList)
        {
            MarkDestroyed(child.Object);
        }
    }

    /// <summary>
    /// Each object holds its own scene, so the whole branch has to be rewritten.
    /// </summary>
    private static void SetScene(Transform moved, Scene scene)
    {
        moved.Object.Scene = scene;
        foreach (Transform child in moved.ChildList)
        {
            SetScene(child, scene);
        }
    }

    /// <summary>
    /// A list in use is off the stack, so nested work cannot change one that is being walked
    /// through.
    /// </summary>
    private List<Component> TakeBatch() => _batches.TryPop(out List<Component>? batch) ? batch : [];

    private ComponentClass ClassOf(Type type)
    {
        if (!_classes.TryGetValue(type, out ComponentClass? info))
        {
            info = new ComponentClass(type);
            _classes.Add(type, info);
            // The counterpart of the linking in IndexOf: a class first met now joins the indexes
            // that already exist for its base types and interfaces.
            foreach (ComponentIndex index in _indexes.Values)
            {
                if (index.Type.IsAssignableFrom(type))
                {
                    info.Indexes.Add(index);
                }
            }
        }

        return info;
    }
}
