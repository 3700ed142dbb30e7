/*
 * Replaces placeholders in braces, such as {0}, {name} or {0:N1}, with the values handed in. Fill
 * walks the text once and lets TryValue look up what stands between the braces, by position first
 * and then by name. Placeholders reads the same notation without values and keeps the names alone.
 */
using System.Globalization;
using System.Text;

namespace Corvane.Engine.Localisation;

/// <summary>Puts values into texts. Nothing in a text can make it fail: a placeholder without a value stays as written.</summary>
public static class TextFormat
{
    public static string Fill(string text, params ReadOnlySpan<object?> values)
    {
        if (values.Length == 0 || !text.Contains('{'))
        {
            return text;
        }

        var filled = new StringBuilder(text.Length + 16);
        for (int at = 0; at < text.Length; at++)
        {
            // A brace that leads to no value is copied alone and the scan goes on right behind it,
            // so in "{a{0}" the inner {0} is still filled. Inserted values are not scanned again.
            int end = text[at] == '{' ? text.IndexOf('}', at) : -1;
            if (end > 0 && TryValue(text.AsSpan(at + 1, end - at - 1), values, out string? value))
            {
                filled.Append(value);
                at = end;
            }
            else
            {
                filled.Append(text[at]);
            }
        }

        return filled.ToString();
    }

    /// <summary>The placeholders of a text without their formats, in order of their names.</summary>
    public static IReadOnlyList<string> Placeholders(string text)
    {
        var names = new SortedSet<string>(StringComparer.Ordinal);
        // Starting again one character on lets "{a{b}" give b, though "a{b" is refused as a name.
        // Ordinal order puts "10" before "2".
        for (int at = text.IndexOf('{'); at >= 0; at = text.IndexOf('{', at + 1))
        {
            int end = text.IndexOf('}', at);
            string name = end < 0 ? "" : text[(at + 1)..end].Split(':')[0];
            if (name.Length > 0 && name.All(char.IsLetterOrDigit))
            {
                names.Add(name);
            }
        }

        return [.. names];
    }

    private static bool TryValue(ReadOnlySpan<char> placeholder, ReadOnlySpan<object?> values, out string? text)
    {
        int colon = placeholder.IndexOf(':');
        ReadOnlySpan<char> name = colon < 0 ? placeholder : placeholder[..colon];
        text = null;
        object? value = null;
        // Only plain digits count as a position, so place can't be negative. A TextValue standing
        // there is left to the search by name below.
        bool found = int.TryParse(name, NumberStyles.None, CultureInfo.InvariantCulture, out int place) && place < values.Length && values[place] is not TextValue;
        if (found)
        {
            value = values[place];
        }

        for (int i = 0; !found && i < values.Length; i++)
        {
            if (values[i] is TextValue named && name.SequenceEqual(named.Name))
            {
                found = true;
                value = named.Value;
            }
        }

        if (!found)
        {
            return false;
        }

        try
        {
            text = value is IFormattable formattable
                ? formattable.ToString(colon < 0 ? null : placeholder[(colon + 1)..].ToString(), CultureInfo.InvariantCulture) : value?.ToString() ?? "";
        }
        catch (FormatException)
        {
            // A format that the value refuses costs only the format; the value is still written.
            text = value!.ToString();
        }

        return true;
    }
}
