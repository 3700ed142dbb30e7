using System.Diagnostics;
using System.Globalization;
using System.Runtime.InteropServices;
using System.Text;

namespace Corvane.Play;

/// <summary>
/// What pictures took, the game's own step included: work of the thread that plays and draws, so that other programs don't
/// count. Pictures behind a loading screen may take longer.
/// </summary>
public sealed partial class PictureTimes
{
    private const double Long = 33.0, TooLong = 50.0, LongCovered = 300.0;
    private const int Told = 40;

    private readonly List<(double Milliseconds, double Step, bool IsCovered, double Second, string Line)> _pictures = [];

    private readonly Stopwatch _clock = Stopwatch.StartNew();

    /// <summary>Milliseconds of work of this thread so far; of the clock where the system doesn't tell.</summary>
    public double Now
    {
        get
        {
            const int ThisThread = 3;
            return OperatingSystem.IsLinux() && ReadClock(ThisThread, out Moment moment) == 0
                ? moment.Seconds * 1e3 + moment.Nanoseconds / 1e6
                : _clock.Elapsed.TotalMilliseconds;
        }
    }

    /// <param name="milliseconds">The whole picture.</param>
    /// <param name="step">What of that the game's step took.</param>
    /// <param name="isCovered">Whether a loading screen hid the world.</param>
    /// <param name="second">When, in the game's seconds.</param>
    /// <param name="line">What the script was doing.</param>
    public void Add(double milliseconds, double step, bool isCovered, double second, string line) => _pictures.Add((milliseconds, step, isCovered, second, line));

    public override string ToString()
    {
        var shown = _pictures.Where(static picture => !picture.IsCovered).ToList();
        var text = new StringBuilder();
        foreach ((double milliseconds, double step, _, double second, string line) in shown.Where(static picture => picture.Milliseconds > Long).OrderByDescending(static picture => picture.Milliseconds).Take(Told).OrderBy(static picture => picture.Second))
        {
            text.Append(CultureInfo.InvariantCulture, $"{milliseconds,6:0.0} ms, {step,5:0.0} of them the game's step, at {second:0.0} s: {line}").AppendLine();
        }

        foreach ((double milliseconds, _, _, double second, string line) in _pictures.Where(static picture => picture.IsCovered && picture.Milliseconds > LongCovered))
        {
            text.Append(CultureInfo.InvariantCulture, $"{milliseconds,6:0.0} ms behind a loading screen at {second:0.0} s: {line}").AppendLine();
        }

        double[] sorted = [.. shown.Select(static picture => picture.Milliseconds).Order().DefaultIfEmpty()];
        return text.Append(CultureInfo.InvariantCulture, $"{shown.Count} pictures, {sorted[sorted.Length / 2]:0.0} ms in the middle, {sorted.Count(static time => time > Long)} over {Long:0} ms, {sorted.Count(static time => time > TooLong)} over {TooLong:0}; {_pictures.Count - shown.Count} behind loading screens, at most {_pictures.Where(static picture => picture.IsCovered).Select(static picture => picture.Milliseconds).DefaultIfEmpty().Max():0}").ToString();
    }

    [LibraryImport("libc.so.6", EntryPoint = "clock_gettime")]
    private static partial int ReadClock(int clock, out Moment moment);

    private struct Moment
    {
        public long Seconds, Nanoseconds;
    }
}
