using System.Reflection;
using System.Runtime.CompilerServices;

namespace Corvane.Engine;

/// <summary>
/// Singletons by class and by interface. What is not bound here is asked of the container above; what nobody
/// binds is nothing until <see cref="Check"/> complains at the start. Injecting twice fills only empty fields and repeats no method.
/// </summary>
public sealed class Container(Container? above = null)
{
    private static readonly System.Collections.Concurrent.ConcurrentDictionary<Type, Plan> s_plans = new();

    private readonly Dictionary<Type, object> _bound = [];
    private readonly List<object> _owned = [];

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

    public T? Resolve<T>() where T : class => (T?)Resolve(typeof(T));

    public object? Resolve(Type type) => _bound.TryGetValue(type, out object? instance) ? instance : above?.Resolve(type);

    public IEnumerable<object> Bound => _owned;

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
