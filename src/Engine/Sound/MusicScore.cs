using System.Globalization;

namespace Corvane.Engine.Sound;

/// <summary>How the recordings of one piece of music belong together. It is written by the build, beside them.</summary>
/// <param name="AreLayers">Recordings join one after the other; otherwise only one of them is heard at a time.</param>
/// <param name="BarFrames">The length of a bar: changes begin at its lines.</param>
/// <param name="Gain">How much louder the recordings are played than they are stored.</param>
/// <param name="Glue">The ratio at which their sum is held together, or 1.</param>
/// <param name="Makeup">What holding it together takes away.</param>
public sealed record MusicScore(bool AreLayers, double BarFrames, float Gain, float Glue, float Makeup, IReadOnlyList<string> Tracks)
{
    public const string Ending = ".music";

    public void Write(string path) => File.WriteAllLines(path,
    [
        string.Create(CultureInfo.InvariantCulture, $"{(AreLayers ? "layers" : "versions")} {BarFrames:R} {Gain:R} {Glue:R} {Makeup:R}"),
        .. Tracks,
    ]);

    /// <exception cref="InvalidDataException">The file says something else.</exception>
    public static MusicScore Read(string path)
    {
        string[] lines = File.ReadAllLines(path);
        string[] head = lines.Length > 1 ? lines[0].Split(' ') : [];
        Span<double> numbers = stackalloc double[4];
        for (int i = 0; i < 4; i++)
        {
            if (head.Length != 5 || !double.TryParse(head[i + 1], CultureInfo.InvariantCulture, out numbers[i]) || !(numbers[i] > 0))
            {
                throw new InvalidDataException($"{path}(1): this is no piece of music.");
            }
        }

        return new MusicScore(head[0] == "layers", numbers[0], (float)numbers[1], (float)numbers[2], (float)numbers[3], lines[1..]);
    }
}
