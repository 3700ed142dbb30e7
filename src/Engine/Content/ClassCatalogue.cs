/*
 * Scans the given assemblies and the engine's own once, in the constructor, and fills tables of
 * classes, transform kinds and layers by name. Find then looks up a name from a record and checks
 * that the class fits where it is used, giving back either the type or a problem to tell.
 */
using System.Reflection;

namespace Corvane.Engine.Content;

/// <summary>The classes that content may name, and the names of the layers.</summary>
public sealed class ClassCatalogue
{
    private readonly Dictionary<string, Type> _classes = [];
    /// <summary>
    /// Names met more than once; _classes holds the first type found under each.
    /// </summary>
    private readonly HashSet<string> _ambiguous = [];
    private readonly Dictionary<string, int> _layers = [];
    private readonly Dictionary<string, Type> _places = [];

    public ClassCatalogue(IEnumerable<Assembly> assemblies)
    {
        foreach (Type type in assemblies.Append(typeof(ClassCatalogue).Assembly).Distinct().SelectMany(a => a.GetTypes()))
        {
            if (type.IsDefined(typeof(LayerNamesAttribute)))
            {
                AddLayers(type);
            }

            if (type.IsSubclassOf(typeof(Transform)))
            {
                // The key has a small first letter, as files write it; a class 'DoorPlace' would
                // be found under 'doorPlace'.
                _places.TryAdd(AuthoredField.NameOf(type), type);
            }

            if (!type.IsAbstract && !type.ContainsGenericParameters && type.Name[0] != '<' && !_classes.TryAdd(type.Name, type))
            {
                _ambiguous.Add(type.Name);
            }
        }
    }

    public IReadOnlyDictionary<string, int> Layers => _layers;

    /// <summary>Transforms of special kinds, by the name under which an object's record describes one.</summary>
    public IReadOnlyDictionary<string, Type> Places => _places;

    public IEnumerable<Type> Classes => _classes.Values;

    /// <summary>Finds the class that a record names, if it is one that fits there.</summary>
    public Type? Find(string name, Type fits, out string? problem)
    {
        problem = null;
        if (!_classes.TryGetValue(name, out Type? found))
        {
            problem = $"there is no class '{name}'" + Suggestion.For(name, _classes.Where(c => fits.IsAssignableFrom(c.Value)).Select(c => c.Key));
        }
        else if (_ambiguous.Contains(name))
        {
            // What fits may still settle it: if one assembly has two classes 'Door', one an Asset
            // and one a Component, asking for an Asset gives the first of these.
            Type[] fitting = [.. _classes[name].Assembly.GetTypes().Where(type => type.Name == name && !type.IsAbstract && fits.IsAssignableFrom(type))];
            if (fitting.Length == 1)
            {
                return fitting[0];
            }

            problem = $"more than one class is called '{name}'";
        }
        else if (!fits.IsAssignableFrom(found))
        {
            problem = $"'{name}' does not fit here; a {fits.Name} is needed";
        }

        return problem == null ? found : null;
    }

    private void AddLayers(Type type)
    {
        foreach (FieldInfo field in type.GetFields(BindingFlags.Public | BindingFlags.Static))
        {
            // Only int constants count, under their unchanged names: 'public const int Water = 4'
            // gives 'Water' the layer 4. A name already taken keeps its earlier number.
            if (field is { IsLiteral: true } && field.FieldType == typeof(int))
            {
                _layers.TryAdd(field.Name, (int)field.GetRawConstantValue()!);
            }
        }
    }
}
