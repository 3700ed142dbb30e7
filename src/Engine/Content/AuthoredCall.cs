using System.Reflection;

namespace Corvane.Engine.Content;

/// <summary>A call that a content file asks for: which operation, with what, and of whom. Without a target it is whoever of that class lives then.</summary>
public sealed class AuthoredCall
{
    internal AuthoredCall(Type type, object? target, MethodInfo method, object?[] arguments)
    {
        Type = type;
        Target = target;
        Method = method;
        Arguments = arguments;
    }

    public Type Type { get; }

    public object? Target { get; }

    public MethodInfo Method { get; }

    internal object?[] Arguments { get; }

    /// <summary>Calls it and gives back its answer. Where nobody can answer, that is logged and the answer is nothing.</summary>
    public object? Invoke(World world)
    {
        object? target = Target ?? (Method.IsStatic ? null : FindLiving(world));
        if (!Method.IsStatic && !target.IsAlive())
        {
            world.Host.Log.Warning($"[AuthoredCall] Nobody is there for {Type.Name}.{Method.Name}.");
            return null;
        }

        try
        {
            return Method.Invoke(target, BindingFlags.DoNotWrapExceptions, null, Arguments, null);
        }
        catch (Exception failure)
        {
            world.Host.Log.Error($"[AuthoredCall] {Type.Name}.{Method.Name} failed: {failure}");
            return null;
        }
    }

    private object? FindLiving(World world) =>
        typeof(Component).IsAssignableFrom(Type) ? world.Find(Type) : world.Host.Services.Resolve(Type);
}
