/*
 * Checks the way from a written score to sound: ScoreReader turns text into a Song, Arranger turns
 * its parts into notes and strokes, ScoreCheck looks for what would sound wrong, and SongPlayer
 * with Master makes a wave of it. Read feeds a text through a temporary file and collects
 * complaints in _problems, which is fresh for each test; the drum kit is shared by all of them.
 * Most tests start from the Song text and change single spots in it.
 */
using Corvane.ContentBuilder.Sound;
using Corvane.ContentBuilder.Sound.Instruments;
using Corvane.ContentBuilder.Sound.Music;
using Corvane.Engine.Content;
using Corvane.Engine.Sound;

namespace Corvane.Game.Tests.Sound;

public sealed class ScoreTests
{
    /// <summary>
    /// At tempo 120 a beat lasts half a second and a bar of four signs two seconds. The error tests
    /// count lines in this text, so adding or moving one changes the numbers they expect.
    /// </summary>
    private const string Song = """
        song walk "Walk"
        tempo 120
        part melody suling level -20
        part chords epiano level -24 low 52 high 72
        part bass bass level -24 low 28 high 50
        part kit drums level -18
        pattern hold * - - -
        beat steady
          knock X... X... X... X...
        section A
          chords C | Am7 G/B
          melody G5 - E5 F5! | C6? - . .
          bass   1 . 5, > | 1 - 8 .
          kit    @steady
        order A A-kit
        """;

    private readonly List<ContentProblem> _problems = [];

    /// <summary>
    /// Gives null if the song was dropped because of a mistake; the reason is then in _problems.
    /// More than one song in the text would throw.
    /// </summary>
    private Song? Read(string text)
    {
        string path = Path.GetTempFileName();
        File.WriteAllText(path, text);
        try
        {
            // SingleOrDefault reads everything before the file is deleted. The name music.txt is
            // only a label that shows up in problems.
            return new ScoreReader(s_drums, _problems.Add).Read(SheetLine.Read(path, "music.txt")).SingleOrDefault();
        }
        finally
        {
            File.Delete(path);
        }
    }

    private static readonly DrumKit s_drums = new(Drums(), _ => { });

    /// <summary>
    /// A mistake in this recipe throws at once, because a kit without its knock would make the
    /// later tests fail for reasons hard to see.
    /// </summary>
    private static Recipe[] Drums()
    {
        string path = Path.GetTempFileName();
        File.WriteAllText(path, "drum knock\n  noise 0 2600 2400 .6 1 .0003 .02\n  thump 0 240 80 .02 .6 .0005 .05\n");
        try
        {
            return [.. Recipe.Read(SheetLine.Read(path, "drums.txt"), problem => throw new InvalidDataException(problem.ToString()))];
        }
        finally
        {
            File.Delete(path);
        }
    }

    [Fact]
    public void SignsBecomeNotes()
    {
        Song song = Read(Song)!;
        Assert.Empty(_problems);
        var arranger = new Arranger(song);
        List<Note> melody = arranger.Notes(song.Parts["melody"], new Suling(), new Dice(""));
        // G5 with its dash fills two beats, so it lasts 1 second; E5 and F5 take half a second
        // each, and C6 opens the second bar at 2.0. Pitches are MIDI numbers, with C6 as 84.
        Assert.Equal([(0.0, 1.0, 79f), (1.0, 0.5, 76f), (1.5, 0.5, 77f), (2.0, 1.0, 84f)], melody.Take(4).Select(note => (Math.Round(note.Start, 6), Math.Round(note.Length, 6), note.Pitch)));
        // F5 carries an exclamation mark and is louder than the plain E5; C6 carries a question
        // mark and is softer.
        Assert.True(melody[2].Velocity > melody[1].Velocity && melody[3].Velocity < melody[1].Velocity);

        // Root, the fifth below it, half a tone under the next root; then the next chords' own bass notes.
        List<Note> bass = arranger.Notes(song.Parts["bass"], new Organ(), new Dice(""));
        // Over C the signs 1 and 5, give 36 and 31; the > leads with 32 to the 33 of Am7. In the
        // second half of that bar the 8 falls on G/B and gives 43, a G.
        Assert.Equal([36f, 31f, 32f, 33f, 43f], bass.Take(5).Select(note => note.Pitch));

        // Four strokes a bar, and none the second time round.
        Assert.Equal([0.0, 0.5, 1.0, 1.5, 2.0, 2.5, 3.0, 3.5], arranger.Strokes(song.Parts["kit"], new Dice("")).Select(stroke => Math.Round(stroke.Time, 6)));
    }

    [Theory]
    [InlineData("melody G5 - E5 F5!", "melody G5 - E5 H5!", 12, "'H5' is no note")]
    [InlineData("@steady", "@stedy", 14, "there is no beat 'stedy'")]
    [InlineData("C | Am7", "C | Amx", 11, "there is no chord 'Amx'")]
    [InlineData("part bass bass", "part bass brass", 5, "there is no instrument 'brass'")]
    [InlineData("order A", "order B", 15, "there is no section 'B' with chords")]
    [InlineData("X... X... X... X...", "X... X... X...", 9, "a beat has 16 signs out of X x o : and ., not 'X...X...X...'")]
    [InlineData("1 . 5, > | 1 - 8 .", "1 | 1 | 1", 13, "'bass' has 3 bars where section A has 2")]
    public void AWrongScoreIsToldWithItsLine(string right, string wrong, int line, string expected)
    {
        string text = Song;
        // Without this check a mistyped spot would leave the score unchanged, and the test would
        // seem to fail in the reader.
        Assert.Contains(right, text);
        Assert.Null(Read(text.Replace(right, wrong)));
        // Just one problem is expected: a wrong line silences the whole song and brings no further
        // complaints after it.
        Assert.Equal($"music.txt({line}): 'walk' stays silent: {expected}", Assert.Single(_problems).ToString());
    }

    [Fact]
    public void WhatWouldSoundWrongIsFound()
    {
        // C7 is note 96, and G#6 to C4 to C7 are leaps of 32 and 36 half tones. The score is still
        // well formed, so Read accepts it and only ScoreCheck objects.
        string text = Song.Replace("G5 - E5 F5! | C6? - . .", "F5 - - - | G#6 - C4 C7");
        string[] found = [.. ScoreCheck.Look(Read(text)!).Select(problem => problem.Text)];
        Assert.Contains(found, problem => problem.Contains("the suling has no note 96"));
        Assert.Contains(found, problem => problem.Contains("rubs against the chords"));
        Assert.Contains(found, problem => problem.Contains("jumps"));
    }

    [Fact]
    public void ADrumIsHeardWhereItWasWritten()
    {
        Song song = Read("""
            song beat "Beat"
            tempo 120
            once
            glue 1
            part kit drums level -18
            beat steady
              knock X... X... X... X...
            section A
              chords C | C | C | C
              kit    @steady
            order A
            """)!;
        Wave wave = Master.Finish(new SongPlayer(song, s_drums).Mix(new SongVariant(""), 0), -15f, 1f, false);

        // What a rhythm game sees: the moments at which a spectrum suddenly has more in it.
        const int hop = 512;
        float[] real = new float[hop * 2];
        float[] imaginary = new float[hop * 2];
        float[] before = new float[hop];
        var flux = new List<float>();
        for (int start = 0; start + hop * 2 <= wave.Length; start += hop)
        {
            for (int i = 0; i < hop * 2; i++)
            {
                // Windows of 1024 samples overlap by half. A Hann window fades their ends, so that
                // the cut itself doesn't spread over the spectrum.
                real[i] = wave.Left[start + i] * (0.5f - 0.5f * MathF.Cos(2f * MathF.PI * i / (hop * 2 - 1)));
                // Transform works in place, so the imaginary part still holds the last result and
                // must be cleared.
                imaginary[i] = 0f;
            }

            Spectrogram.Transform(real, imaginary);
            float more = 0f;
            // The spectrum of a real signal is mirrored, so the lower half says it all.
            for (int i = 0; i < hop; i++)
            {
                float now = MathF.Sqrt(real[i] * real[i] + imaginary[i] * imaginary[i]);
                // Only growth counts; a band that dies away must not cancel out one that begins.
                more += Math.Max(0f, now - before[i]);
                before[i] = now;
            }

            flux.Add(more);
        }

        float high = flux.Max() * 0.4f;
        // A hit is a local peak above 40 percent of the strongest. With >= on the left and > on
        // the right, two equal neighbours count once.
        double[] hits = [.. Enumerable.Range(1, flux.Count - 2).Where(i => flux[i] > high && flux[i] >= flux[i - 1] && flux[i] > flux[i + 1]).Select(i => (double)i * hop / SoundFormat.Rate)];
        // Four bars hold 16 strokes, but the one at 0 falls into the first window, which has no
        // left neighbour to be compared with. The first of the 15 is therefore due at 0.5 seconds.
        Assert.Equal(15, hits.Length);
        Assert.All(hits.Select((time, i) => Math.Abs(time - 0.5 * (i + 1))), miss => Assert.InRange(miss, 0, 0.025));
    }
}
