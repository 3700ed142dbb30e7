using System.Globalization;

namespace Corvane.ContentBuilder.Sound;

/// <summary>A number of a recipe; written a~b it is a and a random part of b, drawn anew each time.</summary>
internal readonly record struct Amount(float Least, float More)
{
    public static Amount Read(string word)
    {
        int wave = word.IndexOf('~');
        return wave < 0 ? new Amount(Number(word), 0f) : new Amount(Number(word[..wave]), Number(word[(wave + 1)..]));
    }

    public float Draw(Dice dice) => More == 0f ? Least : Least + More * dice.Next();

    public float At(float share) => Least + More * share;

    private static float Number(string word) => float.TryParse(word, NumberStyles.Float, CultureInfo.InvariantCulture, out float value) && float.IsFinite(value)
        ? value
        : throw new FormatException($"'{word}' is no number");
}
