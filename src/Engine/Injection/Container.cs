using System.Reflection;
using System.Runtime.CompilerServices;

namespace Corvane.Engine;

/// <summary>
/// Singletons by class and by interface, made here or bound ready made. What is not bound here is asked of the container above; what nobody
/// binds is nothing until <see cref="Check"/> complains at the start. Injecting twice fills only empty fields and repeats no method.
/// </summary>
public sealed class Container(Container? above = null)
{
    private static readonly System.Collections.Concurrent.ConcurrentDictionary<Type, Plan> s_plans = new();

    private readonly Dictionary<Type, object> _bound = [];
    private readonly List<object> _owned = [];
    private readonly List<Type> _unmade = [];

    /// <summary>Shared by all containers of a game: whoever was called by one of them is not called by another.</summary>
    private readonly ConditionalWeakTable<object, object> _called = above?._called ?? [];

    private sealed record Plan(FieldInfo[] Fields, MethodInfo[] Methods);

    /// <summary>Binds an object under the type that consumers ask for: its class or an interface.</summary>
    public Container Bind<T>(T instance) where T : class
    {
        _bound[typeof(T)] = instance;
        if (!_owned.Contains(instance))
        {
            _owned.Add(instance);
        }

        return this;
    }

    /// <summary>Adds a class of which <see cref="MakeAll"/> makes the one that everybody gets, under its name and its interfaces.</summary>
    public Container Add<T>() where T : class
    {
        _unmade.Add(typeof(T));
        return this;
    }

    /// <summary>
    /// Makes what was added, in that order; only what a constructor asks for is made before it. A component among them
    /// answers at once, and the first scene that names its class gives it its place.
    /// </summary>
    public void MakeAll()
    {
        while (_unmade.Count > 0)
        {
            Make(_unmade[0]);
        }

        foreach (object made in _owned)
        {
            if (made is Component { HasObject: false })
            {
                Inject(made);
            }
        }
    }

    public T? Resolve<T>() where T : class => (T?)Resolve(typeof(T));

    public object? Resolve(Type type) => _bound.TryGetValue(type, out object? instance) ? instance : above?.Resolve(type);

    public IEnumerable<object> Bound => _owned;

    /// <summary>The service of a class that still waits for its place in a scene.</summary>
    internal Component? Unplaced(Type type) => _bound.GetValueOrDefault(type) is Component { HasObject: false } waiting ? waiting : null;

    /// <summary>Fills the marked fields of an object and calls its marked methods.</summary>
    public void Inject(object target)
    {
        Plan plan = s_plans.GetOrAdd(target.GetType(), static type => MakePlan(type));
        foreach (FieldInfo field in plan.Fields)
        {
            if (field.GetValue(target) == null && Resolve(field.FieldType) is { } service)
            {
                field.SetValue(target, service);
            }
        }

        if (plan.Methods.Length == 0 || !_called.TryAdd(target, target))
        {
            return;
        }

        foreach (MethodInfo method in plan.Methods)
        {
            object?[] arguments = method.GetParameters().Select(parameter => Resolve(parameter.ParameterType)).ToArray();
            method.Invoke(target, BindingFlags.DoNotWrapExceptions, null, arguments, null);
        }
    }

    /// <summary>Fails, and names them, when types of an assembly mark fields that nobody fills. A nullable field may stay empty.</summary>
    public void Check(Assembly assembly)
    {
        var nullability = new NullabilityInfoContext();
        string[] missing = [.. assembly.GetTypes().SelectMany(type => MakePlan(type).Fields)
            .Where(field => Resolve(field.FieldType) == null && nullability.Create(field).WriteState != NullabilityState.Nullable)
            .Select(field => $"{field.FieldType.Name} (for {field.DeclaringType!.Name}.{field.Name})").Distinct()];
        if (missing.Length > 0)
        {
            throw new InvalidOperationException($"Nobody binds {string.Join(", ", missing)}.");
        }
    }

    /// <summary>Injects every component of an object and of all below it, inactive ones too.</summary>
    public void InjectTree(SceneObject root)
    {
        foreach (Component component in root.Components)
        {
            Inject(component);
        }

        foreach (Transform child in root.Transform.ChildList)
        {
            InjectTree(child.Object);
        }
    }

    /// <summary>Disposes what is bound, the last first; one that fails keeps none of the others.</summary>
    internal void End(Log log)
    {
        for (int i = _owned.Count - 1; i >= 0; i--)
        {
            try
            {
                (_owned[i] as IDisposable)?.Dispose();
            }
            catch (Exception failure)
            {
                log.Error($"[Container] Ending {_owned[i].GetType().Name} failed: {failure}");
            }
        }

        _owned.Clear();
        _bound.Clear();
    }

    private object Make(Type type)
    {
        _unmade.Remove(type);
        ConstructorInfo constructor = type.GetConstructors().Single();
        object?[] arguments = [.. constructor.GetParameters().Select(parameter => Resolve(parameter.ParameterType)
            ?? (_unmade.Find(parameter.ParameterType.IsAssignableFrom) is { } needed ? Make(needed)
                : throw new InvalidOperationException($"{type.Name} needs {parameter.ParameterType.Name}, which nobody adds or which needs {type.Name} itself.")))];
        object made = constructor.Invoke(BindingFlags.DoNotWrapExceptions, null, arguments, null);
        (made as Component)?.Serve(Resolve<Host>()!);
        _owned.Add(made);
        _bound[type] = made;
        foreach (Type face in type.GetInterfaces().Where(face => face.Assembly == type.Assembly))
        {
            _bound.TryAdd(face, made);
        }

        return made;
    }

    private static Plan MakePlan(Type type)
    {
        var fields = new List<FieldInfo>();
        var methods = new List<MethodInfo>();
        for (Type? at = type; at != null && at != typeof(object); at = at.BaseType)
        {
            const BindingFlags own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
            fields.InsertRange(0, at.GetFields(own).Where(field => field.IsDefined(typeof(InjectAttribute))));
            methods.InsertRange(0, at.GetMethods(own).Where(method => method.IsDefined(typeof(InjectAttribute))));
        }

        return new Plan([.. fields], [.. methods]);
    }
}
