/*
 * Measures each picture of a played script and tells which were slow and why. Begin and End stand
 * around one picture and have to come in turn, as Begin leaves starting values in fields from
 * which End reckons the difference. End adds the picture to a list and now and then takes a sample
 * of memory; AreShort and ToString judge and word what has gathered. Pictures behind a loading
 * screen lie in the same list but are told apart, by a far higher limit.
 */
using System.Diagnostics;
using System.Globalization;
using System.Runtime;
using System.Text;
using Corvane.Desktop;
using Corvane.Engine;

namespace Corvane.Play;

/// <summary>
/// What pictures took, the game's own step included, and why: work of the thread that plays and draws, so that other programs
/// don't count, and beside it the clock, which is what a player waits for. Pictures behind a loading screen may take longer.
/// </summary>
public sealed class PictureTimes
{
    /// <summary>
    /// Milliseconds, but for MuchMore, which goes with the memory figures. A shown picture of 40 ms
    /// is long and one of 51 too long; a covered one is told from above 300.
    /// </summary>
    private const double Long = 33.0, TooLong = 50.0, LongCovered = 300.0, WorthTelling = 2.0, MuchMore = 5.0;
    private const int MostLong = 5, Told = 40, PicturesForMemory = 10, MostContents = 25, Causes = 4, ManyPages = 250;

    private readonly List<Picture> _pictures = [];
    private readonly List<double> _memory = [];
    /// <summary>
    /// The sample at which the card's contents were last listed; _contents belongs to the same
    /// moment.
    /// </summary>
    private HeldMemory _most;
    private IReadOnlyList<string> _contents = [];
    private double _work, _collected, _compiled;
    private long _began, _pages;

    /// <summary>Notes from now on what pictures are spent with.</summary>
    public PictureTimes() => Effort.Watch();

    /// <summary>Whether no picture that the player sees took too long, and few took long.</summary>
    public bool AreShort => Shown.Count(static picture => picture.Work > Long) <= MostLong && Shown.All(static picture => picture.Work <= TooLong);

    private IEnumerable<Picture> Shown => _pictures.Where(static picture => !picture.IsCovered);

    public void Begin()
    {
        // Thrown away, since what gathered between two pictures would otherwise be blamed on the
        // next one.
        _ = Effort.Take();
        (_collected, _compiled) = (GC.GetTotalPauseDuration().TotalMilliseconds, Compiled);
        (_pages, _began, _work) = (Effort.NewPages, Stopwatch.GetTimestamp(), Effort.Now);
    }

    /// <param name="isInStreet">Whether what the program holds in memory now counts: rooms are small.</param>
    /// <param name="isCovered">Whether a loading screen hid the world.</param>
    /// <param name="second">When, in the game's seconds.</param>
    /// <param name="line">What the script was doing.</param>
    public void End(bool isInStreet, bool isCovered, double second, string line)
    {
        // Read before all else, so that the search for causes and the memory sample below don't
        // count for this picture.
        double work = Effort.Now - _work, clock = Stopwatch.GetElapsedTime(_began).TotalMilliseconds;
        string why = "";
        if (work > Long)
        {
            // A piece that came once goes by its name alone, one that came three times begins with
            // "3 ×".
            var causes = Effort.Take().Select(static piece => (Name: piece.Times == 1 ? $"{piece.What} {piece.Whose}".Trim() : $"{piece.Times} × {piece.What} {piece.Whose}".Trim(), piece.Milliseconds)).ToList();
            // Garbage pauses are totals of the whole process, compiling is a total of this thread;
            // the values from Begin come off both.
            causes.Add(("garbage collected meanwhile", GC.GetTotalPauseDuration().TotalMilliseconds - _collected));
            causes.Add(("code compiled meanwhile", Compiled - _compiled));
            // Small causes drop out, then the four largest stay: of 20, 9, 6, 3, 2.5 and 1 ms the
            // last two aren't told.
            why = string.Join(", ", causes.Where(static cause => cause.Milliseconds > WorthTelling).OrderByDescending(static cause => cause.Milliseconds).Take(Causes)
                .Select(static cause => FormattableString.Invariant($"{cause.Name} {cause.Milliseconds:0}")));
            long pages = Effort.NewPages - _pages;
            why += pages > ManyPages ? FormattableString.Invariant($"; {pages} new pages of memory") : "";
        }

        _pictures.Add(new Picture(work, clock, isCovered, second, line, why));
        // Covered pictures count towards the ten as well. If the tenth is covered or not in the
        // street, there is no sample until ten more have passed.
        if (isInStreet && !isCovered && _pictures.Count % PicturesForMemory == 0)
        {
            _memory.Add(HeldMemory.AllNow());
            // After a listing at 400, a sample of 404 changes nothing and one of 406 lists anew.
            // So the "at most" in the report can lie up to 5 below the highest sample.
            if (_memory[^1] > _most.All + MuchMore)
            {
                (_most, _contents) = (HeldMemory.Now(), GameWindow.TellCardContents());
            }
        }
    }

    public override string ToString()
    {
        List<Picture> shown = [.. Shown];
        var text = new StringBuilder();
        // The forty worst are picked by their work and then put back into the order in which they
        // happened.
        foreach (Picture picture in shown.Where(static picture => picture.Work > Long).OrderByDescending(static picture => picture.Work).Take(Told).OrderBy(static picture => picture.Second))
        {
            text.Append(CultureInfo.InvariantCulture, $"{picture.Work,6:0.0} ms ({picture.Clock:0} by the clock) at {picture.Second:0.0} s, {picture.Line}: {picture.Why}").AppendLine();
        }

        foreach (Picture picture in _pictures.Where(static picture => picture.IsCovered && picture.Work > LongCovered))
        {
            text.Append(CultureInfo.InvariantCulture, $"{picture.Work,6:0.0} ms behind a loading screen at {picture.Second:0.0} s, {picture.Line}: {picture.Why}").AppendLine();
        }

        Tell("work of the game's thread", shown.ConvertAll(static picture => picture.Work));
        Tell("by the clock, which other programs hold up", shown.ConvertAll(static picture => picture.Clock));
        // Sorts the field itself. End isn't disturbed by it, as it reads the last sample right
        // after adding it.
        _memory.Sort();
        text.Append(CultureInfo.InvariantCulture, $"memory in the street: {_memory.ElementAtOrDefault(_memory.Count / 2):0} MB in the middle, at most {_most}").AppendLine();
        text.AppendLine("on the graphics card, without one also in this memory:").AppendJoin(Environment.NewLine, _contents.Take(MostContents)).AppendLine();
        return text.Append(CultureInfo.InvariantCulture, $"{shown.Count} pictures; {_pictures.Count - shown.Count} behind loading screens, at most {_pictures.Where(static picture => picture.IsCovered).Select(static picture => picture.Work).DefaultIfEmpty().Max():0} ms").ToString();

        void Tell(string what, List<double> times)
        {
            // The lists come from ConvertAll, so sorting them leaves the pictures in their order.
            // Of four times the third is the middle; of none, zeros are told.
            times.Sort();
            text.Append(CultureInfo.InvariantCulture, $"{what}: {times.ElementAtOrDefault(times.Count / 2):0.0} ms in the middle, {times.LastOrDefault():0.0} at most, {times.Count(static time => time > Long)} over {Long:0}, {times.Count(static time => time > TooLong)} over {TooLong:0}").AppendLine();
        }
    }

    private static double Compiled => JitInfo.GetCompilationTime(currentThread: true).TotalMilliseconds;

    private readonly record struct Picture(double Work, double Clock, bool IsCovered, double Second, string Line, string Why);
}
