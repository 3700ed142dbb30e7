using System.Reflection;

namespace Corvane.Engine.Content;

/// <summary>A field or property that content may set.</summary>
internal sealed class AuthoredField
{
    private readonly FieldInfo? _field;
    private readonly PropertyInfo? _property;

    public AuthoredField(MemberInfo member)
    {
        _field = member as FieldInfo;
        _property = member as PropertyInfo;
        Type = _field?.FieldType ?? _property!.PropertyType;
        Name = NameOf(member);
        MustBeSet = member.IsDefined(typeof(MustBeSetAttribute));
        IsUnique = member.IsDefined(typeof(UniqueAttribute));
        IsShorthand = member.IsDefined(typeof(ShorthandAttribute));
        IsLayer = member.IsDefined(typeof(LayerAttribute));
        IsLayerMask = member.IsDefined(typeof(LayerMaskAttribute));
        Least = member.GetCustomAttribute<AtLeastAttribute>()?.Least;
        Declarer = member.DeclaringType!;
        TextTable = member.GetCustomAttribute<TextKeyAttribute>()?.Table;
    }

    public string Name { get; }

    public Type Type { get; }

    public bool MustBeSet { get; }

    public bool IsUnique { get; }

    /// <summary>The smallest number that a record may give.</summary>
    public double? Least { get; }

    /// <summary>The class that has it; what is unique there is so among all that come from it.</summary>
    public Type Declarer { get; }

    /// <summary>Whether copies pass it over.</summary>
    public bool IsShorthand { get; }

    public bool IsLayer { get; }

    public bool IsLayerMask { get; }

    /// <summary>The table that the text in this field is a key of.</summary>
    public string? TextTable { get; }

    public object? Get(object of) => _field != null ? _field.GetValue(of) : _property!.GetValue(of, BindingFlags.DoNotWrapExceptions, null, null, null);

    public void Set(object of, object? value)
    {
        if (_field != null)
        {
            _field.SetValue(of, value);
        }
        else
        {
            _property!.SetValue(of, value, BindingFlags.DoNotWrapExceptions, null, null, null);
        }
    }

    /// <summary>Files write every name with a small first letter.</summary>
    public static string NameOf(MemberInfo member)
    {
        string name = member.Name.TrimStart('_');
        return char.ToLowerInvariant(name[0]) + name[1..];
    }
}
