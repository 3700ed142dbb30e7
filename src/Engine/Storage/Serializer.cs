/*
 * Turns records into JSON text or UTF-8 bytes and back, through two option sets that differ only
 * in indentation. KeepFields edits the contract of a type when it is built: properties drop out,
 * and setters of reference fields are wrapped so that reading filters nulls. While writing, the
 * two converters replace numbers that are not finite and raise a flag, which ToText and ToBytes
 * clear beforehand and report to the log afterwards.
 */
using System.Collections;
using System.Reflection;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization;
using System.Text.Json.Serialization.Metadata;

namespace Corvane.Engine.Storage;

/// <summary>
/// Plain records as JSON: public fields by name in the order of their class, enumerations as numbers. Unknown members
/// are passed over, absent ones keep the class's own value, and no file can name a type or bring a null where the class
/// has no question mark.
/// </summary>
public sealed class Serializer(Log? log = null)
{
    /// <summary>
    /// Kept for the whole run, because the serializer caches its reflected contracts in the options
    /// object; new options per call would build them again.
    /// </summary>
    private static readonly JsonSerializerOptions s_compact = Options(false);
    private static readonly JsonSerializerOptions s_indented = Options(true);

    /// <summary>
    /// The converters are shared through the static options and can't return anything to the
    /// caller, so they leave word here. One flag per thread keeps simultaneous writes from
    /// reporting each other's numbers.
    /// </summary>
    [ThreadStatic]
    private static bool t_metNoNumber;

    public string ToText<T>(T value, bool indented = false)
    {
        // A call that threw halfway may have left the flag set.
        t_metNoNumber = false;
        string text = JsonSerializer.Serialize(value, indented ? s_indented : s_compact);
        TellNoNumber(typeof(T));
        return text;
    }

    public byte[] ToBytes(object? value, Type type)
    {
        t_metNoNumber = false;
        byte[] bytes = JsonSerializer.SerializeToUtf8Bytes(value, type, s_compact);
        TellNoNumber(type);
        return bytes;
    }

    /// <summary>Raises <see cref="JsonException"/> for broken text.</summary>
    public T? FromText<T>(string text) => JsonSerializer.Deserialize<T>(text, s_compact);

    public object? FromBytes(ReadOnlySpan<byte> bytes, Type type) => JsonSerializer.Deserialize(bytes, type, s_compact);

    /// <summary>Another record with the same values that shares nothing with this one.</summary>
    public T Copy<T>(T value) => FromText<T>(ToText(value))!;

    /// <summary>
    /// Warns once per call, however many numbers were replaced, and names the outermost type rather
    /// than the field.
    /// </summary>
    private void TellNoNumber(Type type)
    {
        if (t_metNoNumber)
        {
            log?.Warning($"[Serializer] A {type.Name} held a number that is not finite; it was written as 0.");
        }
    }

    private static JsonSerializerOptions Options(bool indented) => new()
    {
        IncludeFields = true,
        WriteIndented = indented,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        TypeInfoResolver = new DefaultJsonTypeInfoResolver { Modifiers = { KeepFields } },
        Converters = { new FiniteSingle(), new FiniteDouble() },
    };

    private static void KeepFields(JsonTypeInfo info)
    {
        // Backwards, since RemoveAt moves the later entries down.
        for (int i = info.Properties.Count - 1; i >= 0; i--)
        {
            // A property's provider is a PropertyInfo, so properties fail this test and go.
            if (info.Properties[i].AttributeProvider is not FieldInfo field || field.IsDefined(typeof(NonSerializedAttribute)))
            {
                info.Properties.RemoveAt(i);
            }
            else if (!field.FieldType.IsValueType && info.Properties[i] is { Set: { } set } member)
            {
                // Value types need no guard: null either fails in their converter or is a legal
                // Nullable value.
                NullabilityInfo rule = new NullabilityInfoContext().Create(field);
                // True for List<string>, false for List<string?>, and false for a dictionary,
                // which has two arguments.
                bool hasWholeEntries = rule.GenericTypeArguments is [{ WriteState: NullabilityState.NotNull }];
                member.Set = (record, value) => SetWithoutNull(set, record, value, rule.WriteState == NullabilityState.NotNull, hasWholeEntries);
            }
        }
    }

    private static void SetWithoutNull(Action<object, object?> set, object record, object? value, bool isNeeded, bool hasWholeEntries)
    {
        // Arrays are of fixed size and keep their nulls. In a list, ["a", null, "b"] becomes ["a",
        // "b"], so later entries move up.
        if (hasWholeEntries && value is IList { IsFixedSize: false } list)
        {
            for (int i = list.Count - 1; i >= 0; i--)
            {
                if (list[i] == null)
                {
                    list.RemoveAt(i);
                }
            }
        }

        // Skipping the setter leaves the field with what its constructor or initializer gave it.
        if (value != null || !isNeeded)
        {
            set(record, value);
        }
    }

    private sealed class FiniteSingle : JsonConverter<float>
    {
        public override float Read(ref Utf8JsonReader reader, Type typeToConvert, JsonSerializerOptions options) => reader.GetSingle();

        public override void Write(Utf8JsonWriter writer, float value, JsonSerializerOptions options)
        {
            // Or-ed in, so that a finite number later on doesn't wipe out the finding. The writer
            // itself would throw on NaN or infinity.
            t_metNoNumber |= !float.IsFinite(value);
            writer.WriteNumberValue(float.IsFinite(value) ? value : 0f);
        }
    }

    private sealed class FiniteDouble : JsonConverter<double>
    {
        public override double Read(ref Utf8JsonReader reader, Type typeToConvert, JsonSerializerOptions options) => reader.GetDouble();

        public override void Write(Utf8JsonWriter writer, double value, JsonSerializerOptions options)
        {
            t_metNoNumber |= !double.IsFinite(value);
            writer.WriteNumberValue(double.IsFinite(value) ? value : 0.0);
        }
    }
}
