/*
 * Takes one text line apart on construction, so that its parts can be asked for by name or index.
 * What stands before the first " : " gives the word, the options and the names; what follows gives
 * rows of numbers. File name and line number are kept so that a fault can say where the text went
 * wrong.
 */
using System.Globalization;
using System.Numerics;

namespace Corvane.ContentBuilder.Vehicles;

/// <summary>One line of the shapes: a word, a colour, options and, after the colon, points.</summary>
public sealed class VehicleLine
{
    private readonly string _file;
    private readonly int _number;
    private readonly Dictionary<string, string> _options = [];

    public VehicleLine(string file, int number, string text)
    {
        (_file, _number) = (file, number);
        string[] halves = text.Split(" : ", 2);
        string[] words = halves[0].Split(' ', StringSplitOptions.RemoveEmptyEntries);
        Word = words[0];
        foreach (string word in words.AsSpan(1))
        {
            int sign = word.IndexOf('=', StringComparison.Ordinal);
            // Splits at the first '=', so 'a=b=c' gives 'a' the value 'b=c', and a repeated option
            // keeps its last value. A word that begins with '=' counts as a name.
            if (sign > 0)
            {
                _options[word[..sign]] = word[(sign + 1)..];
            }
            else
            {
                Names.Add(word);
            }
        }

        Points = halves.Length < 2 ? [] : [.. halves[1].Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(point => point.Split(',').Select(Parse).ToArray())];
    }

    public string Word { get; }

    public List<string> Names { get; } = [];

    public float[][] Points { get; }

    public bool Has(string name) => Names.Contains(name);

    public string Text(string name, string otherwise = "") => _options.GetValueOrDefault(name, otherwise);

    public float Value(string name, float otherwise) => _options.TryGetValue(name, out string? text) ? Parse(text) : otherwise;

    /// <summary>
    /// The cast cuts towards zero: 2.9 gives 2.
    /// </summary>
    public int Count(string name, int otherwise) => (int)Value(name, otherwise);

    /// <summary>
    /// The index counts from zero, the message from one; numbers after the third are ignored.
    /// </summary>
    public Vector3 Point(int index) => index < Points.Length && Points[index].Length >= 3
        ? new Vector3(Points[index][0], Points[index][1], Points[index][2]) : throw Fault($"point {index + 1} of '{Word}' needs three numbers.");

    public InvalidDataException Fault(string text) => new($"{_file}({_number}): {text}");

    public float Parse(string text) => float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float number)
        ? number : throw Fault($"'{text}' is no number.");
}
