/*
 * Uses reflection to check that a record survives saving without naming its fields in a test. Fill
 * changes the public fields and dictionary properties of an object, going down into nested
 * records, and List flattens the same members into lines of path and value. Two records hold the
 * same values when their lists are equal, so both methods have to visit members through the same
 * FieldsOf and MapsOf.
 */
using System.Collections;
using System.Reflection;

namespace Corvane.Game.Tests.Save;

/// <summary>Fills whatever a record can hold with values of its own, and lists them by name.</summary>
internal static class RecordValues
{
    public static void Fill(object whole)
    {
        // Shared by the nested calls and raised on each call of Another, so values differ by
        // position: on the fifth call a string becomes "text5" and an int 105.
        int count = 0;
        FillMembers(whole);

        void FillMembers(object owner)
        {
            foreach (FieldInfo field in FieldsOf(owner.GetType()))
            {
                field.SetValue(owner, Another(field.FieldType, field.GetValue(owner)));
            }

            foreach (PropertyInfo map in MapsOf(owner.GetType()))
            {
                Another(map.PropertyType, map.GetValue(owner));
            }
        }

        object Another(Type type, object? old)
        {
            count++;
            switch (old)
            {
                case bool value:
                    return !value;
                case Array list:
                    Type entry = type.GetElementType()!;
                    // An empty array gets one entry, so that its element type is covered too;
                    // longer ones keep their length.
                    Array made = Array.CreateInstance(entry, Math.Max(1, list.Length));
                    for (int i = 0; i < made.Length; i++)
                    {
                        made.SetValue(Another(entry, i < list.Length ? list.GetValue(i) : null), i);
                    }

                    return made;
                case IDictionary map:
                    // The key is built before the inner call raises the count: at 5 the key is
                    // "key5" and an int value 106. Maps need string keys, as others would make Add
                    // throw.
                    map.Add("key" + count, Another(type.GetGenericArguments()[1], null));
                    return map;
                case IList list:
                    list.Add(Another(type.GetGenericArguments()[0], null));
                    return list;
            }

            if (type == typeof(string))
            {
                return "text" + count;
            }

            if (type.IsPrimitive)
            {
                // ChangeType throws when the number does not fit the type, which for a byte
                // happens once the count passes 155.
                return type == typeof(bool) ? true : Convert.ChangeType(count + 100, type);
            }

            // A missing record needs a constructor without parameters. A type with a field of its
            // own type would recurse without end.
            object record = old ?? Activator.CreateInstance(type)!;
            FillMembers(record);
            return record;
        }
    }

    public static List<string> List(object whole)
    {
        var values = new List<string>();
        Add("", whole);
        return values;

        void Add(string name, object? value)
        {
            // Dictionaries are enumerable too, so they are tested first to get their keys into the
            // path, as in ".gameFlags[key5] = True".
            if (value is IDictionary map)
            {
                foreach (DictionaryEntry entry in map)
                {
                    Add($"{name}[{entry.Key}]", entry.Value);
                }
            }
            else if (value is IEnumerable list and not string)
            {
                int index = 0;
                foreach (object? entry in list)
                {
                    Add($"{name}[{index++}]", entry);
                }
            }
            else if (value is null or string || value.GetType().IsPrimitive)
            {
                values.Add($"{name} = {value}");
            }
            else
            {
                foreach (FieldInfo field in FieldsOf(value.GetType()))
                {
                    Add($"{name}.{field.Name}", field.GetValue(value));
                }

                foreach (PropertyInfo property in MapsOf(value.GetType()))
                {
                    Add($"{name}.{property.Name}", property.GetValue(value));
                }
            }
        }
    }

    private static FieldInfo[] FieldsOf(Type type) => type.GetFields(BindingFlags.Public | BindingFlags.Instance);

    private static IEnumerable<PropertyInfo> MapsOf(Type type) => type.GetProperties().Where(property => typeof(IDictionary).IsAssignableFrom(property.PropertyType));
}
