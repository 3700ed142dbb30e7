namespace Corvane.ContentBuilder.Sound.Music;

/// <summary>Names of notes.</summary>
internal static class Pitches
{
    /// <summary>The step of a letter with its sign above C, 0 to 11.</summary>
    public static int Letter(string name, out int length)
    {
        int step = name.Length == 0 ? -1 : name[0] switch { 'C' => 0, 'D' => 2, 'E' => 4, 'F' => 5, 'G' => 7, 'A' => 9, 'B' => 11, _ => -1 };
        if (step < 0)
        {
            throw new FormatException($"'{name}' is no note");
        }

        length = name.Length > 1 && (name[1] is '#' or 'b') ? 2 : 1;
        return length == 1 ? step : (step + (name[1] == '#' ? 1 : 11)) % 12;
    }

    /// <summary>A note with its octave, such as Bb4; A4 is 69.</summary>
    public static int Read(string name)
    {
        int step = Letter(name, out int length);
        if (name.Length != length + 1 || !char.IsAsciiDigit(name[length]))
        {
            throw new FormatException($"'{name}' is no note with an octave");
        }

        // Cb belongs to the octave it is written in.
        int octave = name[length] - '0' + 1;
        return octave * 12 + step - (name[0] == 'C' && step == 11 ? 12 : 0);
    }
}
