/*
 * Copies the authored fields of one object to another and gathers the assets that a thing refers
 * to. CopyFields hands each field to Copy, which decides by the value's own type whether to share
 * or copy it, and calls CopyFields again for data objects. The dictionary of copies runs through
 * the whole walk, so that two references to one data object lead to one copy. CollectAssets walks
 * the same kind of fields without copying.
 */
using System.Collections;
using System.Runtime.CompilerServices;

namespace Corvane.Engine.Content;

/// <summary>Copies authored values: data is copied, assets and services are shared, and objects that are copied along are replaced by their copies.</summary>
internal sealed class Copier(AssetStore assets)
{
    /// <summary>
    /// Remembers the answer of IsFixed for each type, since finding it takes reflection. The weak
    /// keys don't keep a type alive.
    /// </summary>
    private static readonly ConditionalWeakTable<Type, object> s_fixed = [];

    /// <summary><paramref name="copies"/> tells what became of each object.</summary>
    public void CopyFields(object from, object to, Dictionary<object, object> copies)
    {
        foreach (AuthoredField field in AuthoredFields.Of(from.GetType()).All)
        {
            if (field.IsShorthand)
            {
                continue;
            }

            object? value = field.Get(from);
            // The declared type settles the quick case. A field declared as object is not fixed,
            // so Copy looks at what it really holds.
            field.Set(to, IsFixed(field.Type) ? value : Copy(value, copies));
        }
    }

    public object? Copy(object? value, Dictionary<object, object> copies)
    {
        if (value == null || IsFixed(value.GetType()))
        {
            return value;
        }

        // Must come before the cases below: a component or transform that was copied along is
        // found here, while one from outside stays shared.
        if (copies.TryGetValue(value, out object? known))
        {
            return known;
        }

        Type type = value.GetType();
        switch (value)
        {
            case IMortal or Transform or Delegate:
                return value;
            case CallList calls:
                return CopyCalls(calls, copies);
            case Array array:
                // Clone copies just the references, so the items are then replaced one by one.
                // Arrays of more than one dimension keep their items as they are.
                var copiedArray = (Array)array.Clone();
                for (int i = 0; array.Rank == 1 && i < array.Length; i++)
                {
                    copiedArray.SetValue(Copy(array.GetValue(i), copies), i);
                }

                return copiedArray;
            case IList list when type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>):
                var copiedList = (IList)Activator.CreateInstance(type, list.Count)!;
                foreach (object? item in list)
                {
                    copiedList.Add(Copy(item, copies));
                }

                return copiedList;
            case IDictionary map when type.IsGenericType && type.GetGenericTypeDefinition() == typeof(Dictionary<,>):
                var copiedMap = (IDictionary)Activator.CreateInstance(type)!;
                foreach (DictionaryEntry entry in map)
                {
                    // Keys are copied too, so a key that was copied along is found under its copy.
                    copiedMap[Copy(entry.Key, copies)!] = Copy(entry.Value, copies);
                }

                return copiedMap;
            case IEnumerable when type.IsGenericType && type.GetGenericTypeDefinition() == typeof(HashSet<>):
                // The set is new, its items are the same as before.
                return Activator.CreateInstance(type, value);
        }

        // Assets and objects that are not data are shared; structs go on, as they may hold
        // references that need copies.
        if (assets.IsAssetType(type) || (!type.IsValueType && !AuthoredFields.IsData(type)))
        {
            return value;
        }

        // Without a parameterless constructor the object is made raw: no initializer runs, and its
        // fields are empty until CopyFields sets the authored ones.
        object copy = type.IsValueType || type.GetConstructor(Type.EmptyTypes) != null
            ? Activator.CreateInstance(type)! : RuntimeHelpers.GetUninitializedObject(type);
        if (!type.IsValueType)
        {
            // Noted before the fields are filled. If A refers to B and B back to A, the second
            // visit to A finds its copy here instead of recursing forever. Boxed structs have no
            // identity worth noting.
            copies[value] = copy;
        }

        CopyFields(value, copy, copies);
        return copy;
    }

    /// <summary>Notes all assets that a thing refers to, and what these refer to in turn.</summary>
    public void CollectAssets(object? value, HashSet<object> into)
    {
        if (value == null || IsFixed(value.GetType()))
        {
            return;
        }

        Type type = value.GetType();
        bool isAsset = assets.IsAssetType(type);
        // An asset seen before ends the walk here, which also stops circles between assets.
        if (isAsset && !into.Add(value))
        {
            return;
        }

        if (value is IEnumerable items)
        {
            foreach (object? item in items)
            {
                CollectAssets(item, into);
            }
        }
        else if (value is Component || value is Asset || type.IsValueType || (!isAsset && AuthoredFields.IsData(type)))
        {
            foreach (AuthoredField field in AuthoredFields.Of(type).All)
            {
                // Fields that are declared as components or scene objects are not followed, so the
                // walk stays with one thing and does not wander through the scene.
                if (!IsFixed(field.Type) && !typeof(Component).IsAssignableFrom(field.Type) && !typeof(SceneObject).IsAssignableFrom(field.Type))
                {
                    CollectAssets(field.Get(value), into);
                }
            }
        }
    }

    private static CallList CopyCalls(CallList calls, Dictionary<object, object> copies)
    {
        var copy = new CallList();
        foreach (AuthoredCall call in calls.Authored)
        {
            // Targets and arguments are swapped only if they were copied along; others are kept,
            // and nothing new is copied for a call.
            object? target = call.Target == null ? null : copies.GetValueOrDefault(call.Target, call.Target);
            object?[] arguments = [.. call.Arguments.Select(argument => argument == null ? null : copies.GetValueOrDefault(argument, argument))];
            copy.Authored.Add(new AuthoredCall(call.Type, target, call.Method, arguments));
        }

        return copy;
    }

    /// <summary>Whether values of a type have nothing inside that a copy would have to have for itself.</summary>
    private static bool IsFixed(Type type) => (bool)s_fixed.GetValue(type, static t =>
        t == typeof(string) || t.IsPrimitive || t.IsEnum || t == typeof(Curve)
        || (t.IsValueType && !(bool)typeof(RuntimeHelpers).GetMethod(nameof(RuntimeHelpers.IsReferenceOrContainsReferences))!.MakeGenericMethod(t).Invoke(null, null)!));
}
