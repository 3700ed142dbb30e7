/*
 * Plays a song on paper and reports what a listener would notice. Look has the Arranger turn the
 * parts without drums into notes, then tests their range, the breaths of wind instruments and, for
 * melodies, sour notes and wide jumps. Problems are yielded as they are found and point to the
 * line where the song begins.
 */
using System.Globalization;
using Corvane.ContentBuilder.Sound.Instruments;
using Corvane.Engine.Content;

namespace Corvane.ContentBuilder.Sound.Music;

/// <summary>Looks through a song for what would sound wrong: impossible notes, sour melodies, flutes without air.</summary>
internal static class ScoreCheck
{
    private const double MostSourTime = 0.05;
    /// <summary>
    /// At least two of three steps must be small, counted over neighbouring notes; a repeated pitch
    /// counts as small.
    /// </summary>
    private const double LeastSmallSteps = 2.0 / 3;
    private const int SmallStep = 4;
    private const int MostBarsOfBreath = 4;

    private static readonly string[] s_melodies = ["melody", "lead"];

    public static IEnumerable<ContentProblem> Look(Song song)
    {
        var arranger = new Arranger(song);
        foreach (SongPart part in song.Parts.Values.Where(part => !part.IsDrums))
        {
            // The instrument has to exist already; ScoreReader refuses a part whose instrument it
            // cannot find.
            Instrument instrument = Instrument.Find(part.Instrument)!;
            List<Note> notes = arranger.Notes(part, instrument, new Dice(song.Name));
            // The cast to a nullable note makes an empty result null instead of a default note,
            // which would look like a real one. Only the first wrong note is told.
            Note? wrong = notes.Where(note => note.Pitch < instrument.Range.Low || note.Pitch > instrument.Range.High).Select(note => (Note?)note).FirstOrDefault();
            if (wrong is { } outside)
            {
                // The hundredth of a bar keeps a note played slightly early in the bar it was
                // written for. Bars are told counting from 1.
                yield return Problem($"the {part.Instrument} has no note {outside.Pitch} (bar {(int)(outside.Start / song.BarSeconds + 0.01) + 1})");
            }

            if (instrument.Breathes && LongestBreath(notes) > MostBarsOfBreath * song.BarSeconds + 0.1)
            {
                yield return Problem($"the {part.Instrument} gets no breath for {LongestBreath(notes) / song.BarSeconds:0.0} bars");
            }

            if (!s_melodies.Contains(part.Name) || notes.Count < 2)
            {
                continue;
            }

            // Weighed by length, so a short passing note hardly counts. The 0.03 s make an early
            // note meet the chord it belongs to.
            double sour = notes.Where(note => IsSour(note, arranger.ChordAt(note.Start + 0.03))).Sum(note => note.Length) / notes.Sum(note => note.Length);
            if (sour > MostSourTime)
            {
                yield return Problem($"the melody rubs against the chords for {sour * 100:0} % of its time");
            }

            double small = notes.Zip(notes.Skip(1)).Average(pair => Math.Abs(pair.First.Pitch - pair.Second.Pitch) <= SmallStep ? 1.0 : 0.0);
            if (small < LeastSmallSteps)
            {
                yield return Problem($"the melody jumps: only {small * 100:0} % of its steps are small");
            }

            ContentProblem Problem(FormattableString text) => new(song.Line.File, song.Line.Number, $"'{song.Name}', {part.Name}: {text.ToString(CultureInfo.InvariantCulture)}");
        }
    }

    private static double LongestBreath(List<Note> notes)
    {
        double longest = 0;
        double start = 0;
        for (int i = 0; i < notes.Count; i++)
        {
            // A gap of more than 0.05 s counts as a chance to breathe and starts a new stretch;
            // shorter gaps belong to the breath.
            if (i == 0 || notes[i].Start - (notes[i - 1].Start + notes[i - 1].Length) > 0.05)
            {
                start = notes[i].Start;
            }

            longest = Math.Max(longest, notes[i].Start + notes[i].Length - start);
        }

        return longest;
    }

    /// <summary>A half tone above a note of the chord, and itself none.</summary>
    private static bool IsSour(Note note, Chord chord) => !chord.Contains((int)note.Pitch) && chord.Contains((int)note.Pitch - 1);
}
