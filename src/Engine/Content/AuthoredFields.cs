/*
 * Works out by reflection which members of a class content may set, and keeps the answer per type.
 * Of builds the list on first request; after that the ordered All serves whoever goes through
 * every member, and Find whoever has a name from a record. IsData builds on the same list to tell
 * plain data from assets, services and scene parts.
 */
using System.Collections;
using System.Collections.Concurrent;
using System.Numerics;
using System.Reflection;

namespace Corvane.Engine.Content;

/// <summary>What content may set in one class: public fields, properties with a public setter, and private members marked for it.</summary>
internal sealed class AuthoredFields
{
    private static readonly ConcurrentDictionary<Type, AuthoredFields> s_known = new();

    private readonly Dictionary<string, AuthoredField> _byName = [];

    private AuthoredFields(Type type)
    {
        // The stack turns the walk round, so that members of the base class come first in All.
        var line = new Stack<Type>();
        for (Type? at = type; at != null && at != typeof(object) && at != typeof(ValueType) && at != typeof(Transform); at = at.BaseType)
        {
            line.Push(at);
        }

        foreach (Type at in line)
        {
            // Each class is asked for its own members only, since reflection on a derived class
            // leaves out private fields of its bases.
            const BindingFlags own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
            foreach (MemberInfo member in at.GetFields(own).Where(IsOpen).Concat<MemberInfo>(at.GetProperties(own).Where(IsOpen)))
            {
                var field = new AuthoredField(member);
                // The first taker of a name keeps it: a base class wins over a derived one, and
                // within a class a field over a property, so '_speed' hides 'Speed', both being
                // 'speed'.
                if (_byName.TryAdd(field.Name, field))
                {
                    All.Add(field);
                }
            }
        }
    }

    public List<AuthoredField> All { get; } = [];

    public static AuthoredFields Of(Type type) => s_known.GetOrAdd(type, static t => new AuthoredFields(t));

    public AuthoredField? Find(string name) => _byName.GetValueOrDefault(name);

    /// <summary>Whether objects of this class are plain data, which every owner has for himself, and no service or part of a scene.</summary>
    public static bool IsData(Type type) =>
        type.IsClass && !type.IsAbstract && type != typeof(string) && !type.IsArray
        && !typeof(IMortal).IsAssignableFrom(type) && !typeof(Transform).IsAssignableFrom(type) && !typeof(Asset).IsAssignableFrom(type)
        && !typeof(Delegate).IsAssignableFrom(type) && !typeof(IEnumerable).IsAssignableFrom(type) && !typeof(IDisposable).IsAssignableFrom(type)
        && Of(type).All.Count > 0;

    private static bool IsOpen(FieldInfo field) =>
        (field.IsPublic || field.IsDefined(typeof(AuthoredAttribute)))
        && field is { IsInitOnly: false, IsLiteral: false } && !IsClosed(field) && CanBeAuthored(field.FieldType);

    /// <summary>
    /// A getter is required too, because values are also read back through AuthoredField.Get, as
    /// when an asset is restored.
    /// </summary>
    private static bool IsOpen(PropertyInfo property) =>
        (property.SetMethod is { IsPublic: true } || (property.SetMethod != null && property.IsDefined(typeof(AuthoredAttribute))))
        && property.GetMethod != null && property.GetIndexParameters().Length == 0 && !IsClosed(property) && CanBeAuthored(property.PropertyType);

    private static bool IsClosed(MemberInfo member) =>
        member.IsDefined(typeof(NotAuthoredAttribute)) || member.IsDefined(typeof(InjectAttribute)) || member.IsDefined(typeof(NonSerializedAttribute));

    private static bool CanBeAuthored(Type type) =>
        !typeof(Delegate).IsAssignableFrom(type) && !type.IsPointer && !type.IsByRefLike
        && type != typeof(Matrix4x4) && type != typeof(IntPtr) && type != typeof(object) && type != typeof(Host) && type != typeof(Log) && type != typeof(Type);
}
