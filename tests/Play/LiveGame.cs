/*
 * Turns a name from a script into a type, and that type into a living object of the running host.
 * Find goes through TypeNamed, which remembers its answers, while AssetNamed separately turns a
 * string key into an asset where one is wanted.
 */
using System.Reflection;
using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Play;

/// <summary>Finds what a play script names: the first living component of a type, else the service of that type.</summary>
internal sealed class LiveGame(Host host)
{
    private readonly Dictionary<string, Type?> _types = new(StringComparer.OrdinalIgnoreCase);

    public Host Host { get; } = host;

    public Type? TypeNamed(string name)
    {
        // Names that match nothing are kept as null too, so the assemblies are searched once per
        // name.
        if (!_types.TryGetValue(name, out Type? type))
        {
            IEnumerable<Assembly> assemblies = Host.Options.Assemblies.Append(typeof(Host).Assembly).Append(typeof(LiveGame).Assembly);
            // The first match wins, so a type of the host's listed assemblies hides one of the
            // same name in the engine or here.
            type = assemblies.SelectMany(assembly => assembly.GetTypes()).FirstOrDefault(t => string.Equals(t.Name, name, StringComparison.OrdinalIgnoreCase));
            _types.Add(name, type);
        }

        return type;
    }

    /// <summary>Where an asset is wanted its key will do.</summary>
    public object? AssetNamed(object? value, Type wanted) => value is string key && typeof(Asset).IsAssignableFrom(wanted)
        ? typeof(AssetStore).GetMethod(nameof(AssetStore.Get), [typeof(string)])!.MakeGenericMethod(wanted).Invoke(Host.Assets, [key])
        : value;

    public object? Find(string name)
    {
        Type? type = TypeNamed(name);
        if (type == null)
        {
            return null;
        }

        // The last resort matches bound services by what they are, so a base type or interface
        // finds them too.
        return (typeof(Component).IsAssignableFrom(type) || type.IsInterface ? Host.World.Find(type) : null)
            ?? Host.Services.Resolve(type)
            ?? Host.Services.Bound.FirstOrDefault(type.IsInstanceOfType);
    }
}
