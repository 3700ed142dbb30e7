/*
 * Checks the sound builder by its output: instruments are played into a wave and measured for
 * pitch, and effect recipes are read from text, recorded by EffectRecorder and compared sample by
 * sample. Read turns a text into recipes by way of a temporary file, and Answer measures how
 * strongly one frequency is present in a wave. The dice are seeded by name or copy number, so
 * equal input has to give equal sound.
 */
using Corvane.ContentBuilder.Sound;
using Corvane.ContentBuilder.Sound.Instruments;
using Corvane.Engine.Content;
using Corvane.Engine.Sound;

namespace Corvane.Game.Tests.Sound;

public sealed class SynthesiserTests
{
    private const int Rate = SoundFormat.Rate;

    /// <summary>
    /// The recipes here use no drums, so an empty kit will do.
    /// </summary>
    private static readonly DrumKit s_noDrums = new([], _ => { });

    /// <summary>
    /// Without a list, problems are dropped, and a faulty recipe shows only by being missing from
    /// the result.
    /// </summary>
    private static Recipe[] Read(string text, List<ContentProblem>? problems = null)
    {
        string path = Path.GetTempFileName();
        File.WriteAllText(path, text);
        try
        {
            // The spread reads all recipes before the file is deleted below.
            return [.. Recipe.Read(SheetLine.Read(path, "effects.txt"), problem => (problems ?? []).Add(problem))];
        }
        finally
        {
            File.Delete(path);
        }
    }

    [Theory]
    [InlineData("bass", 33)]
    [InlineData("bass", 45)]
    [InlineData("guitar", 50)]
    [InlineData("guitar", 64)]
    [InlineData("cuk", 76)]
    [InlineData("organ", 60)]
    [InlineData("epiano", 67)]
    public void InstrumentsAreInTune(string name, int pitch)
    {
        Wave wave = Wave.OfLength(2 * Rate);
        Instrument.Find(name)!.Play([new Note(0, 2, pitch, 0.74f)], wave, new Dice("tuner"));

        // The pitch at which the fundamental answers loudest.
        double note = 440 * Math.Pow(2, (pitch - 69) / 12.0);
        // Tries 81 pitches from 40 cents below to 40 above the right one, in steps of one cent,
        // and takes the loudest. Pitch 69 is 440 Hz, so 33 is three octaves lower at 55 Hz. Three
        // cents either way are allowed.
        double best = Enumerable.Range(-40, 81).MaxBy(cents => Answer(wave.Left, note * Math.Pow(2, cents / 1200.0)));
        Assert.InRange(best, -3, 3);
    }

    /// <summary>
    /// Works out a single frequency of a Fourier transform. Sine and cosine are both summed and
    /// squared, so the phase of the tone doesn't matter.
    /// </summary>
    private static double Answer(float[] samples, double frequency)
    {
        double real = 0;
        double imaginary = 0;
        // Skips the first 1000 samples, where the attack would blur the pitch, and stops after one
        // second.
        for (int i = 1000; i < Rate; i++)
        {
            double window = 0.5 - 0.5 * Math.Cos(2 * Math.PI * (i - 1000) / (Rate - 1000));
            real += samples[i] * window * Math.Cos(2 * Math.PI * frequency * i / Rate);
            imaginary += samples[i] * window * Math.Sin(2 * Math.PI * frequency * i / Rate);
        }

        return real * real + imaginary * imaginary;
    }

    [Fact]
    public void ARecipeSoundsTheSameEachTimeAndEachCopyDiffers()
    {
        Recipe knock = Read("sound Knock copies 2 level -30 vary 8\n  noise 0 900 600 .8 .6~.2 .0005 .02\n  ping 0 .4 300:1:.1\n  room .3 .5 .1 4000\n").Single();
        // The copy number alone decides the variation: copy 1 recorded twice is equal to the last
        // sample, copy 2 differs within the first 2000.
        Wave first = EffectRecorder.Record(knock, 1, s_noDrums);
        Wave again = EffectRecorder.Record(knock, 1, s_noDrums);
        Wave other = EffectRecorder.Record(knock, 2, s_noDrums);
        Assert.Equal(first.Left, again.Left);
        Assert.NotEqual(first.Left.Take(2000), other.Left.Take(2000));
        // Whatever the layers add up to, the finished sound is brought to the level of -30 named
        // in the recipe.
        Assert.Equal(-30f, Loudness.Loudest(first.Left.AsSpan(0, first.Length), first.Right.AsSpan(0, first.Length)), 0.1f);
    }

    [Fact]
    public void LoopsHaveNoSeam()
    {
        Recipe[] loops = Read("""
            sound Wind loop 2 level -30
              noise 0 400 900 .7 .4 .3 .4 hold 2 wide .6
            sound Motor loop 2 level -24
              motor 0 4500 4500 .5 2.4 1
            """);
        foreach (Recipe loop in loops)
        {
            Wave wave = EffectRecorder.Record(loop, 1, s_noDrums);
            Assert.Equal(2 * Rate, wave.Length);
            // The largest step between two neighbouring samples anywhere in the loop. The jump
            // from the last sample back to the first may not exceed it, or the seam would click.
            float largest = Enumerable.Range(1, wave.Length - 1).Max(i => Math.Abs(wave.Left[i] - wave.Left[i - 1]));
            Assert.InRange(Math.Abs(wave.Left[0] - wave.Left[wave.Length - 1]), 0f, largest);

            // Nor does it swell or sag where the end lies over the beginning.
            double Power(int from) => Enumerable.Range(from, Rate / 4).Sum(i => (double)wave.Left[i] * wave.Left[i]);
            // Compares a quarter of a second at the start with one from the middle of the loop;
            // the power may at most halve or double.
            Assert.InRange(Power(0) / Power(Rate), 0.5, 2.0);
        }
    }

    [Theory]
    [InlineData("  nose 0 1 2", "there is no layer 'nose'")]
    [InlineData("  noise 0 900", "'noise' needs 7 values")]
    [InlineData("  thump 0 400 1x0 .01 .4 .001 .01", "'1x0' is no number")]
    [InlineData("  ping 0 .4", "'ping' has no frequencies")]
    [InlineData("  play 0 lute 60 .5 1 1", "there is no instrument 'lute'")]
    [InlineData("  thump 0 400 100 .01 .4 .001 .01 louder 2", "'louder' is nothing that 'thump' knows")]
    public void AWrongLineIsToldAndOnlyItsSoundIsMissing(string line, string expected)
    {
        var problems = new List<ContentProblem>();
        // The tested line is the fourth. Bad holds a second mistake after it, yet only one problem
        // may be told, so reading of a sound must stop at its first mistake and go on with the
        // next sound.
        Recipe[] read = Read($"sound Good level -20\n  ping 0 .4 300:1:.1\nsound Bad level -20\n{line}\n  thump 0 400 oops\nsound Late level -20\n  ping 0 .4 300:1:.1\n", problems);
        Assert.Equal(["Good", "Late"], read.Select(recipe => recipe.Name));
        Assert.Equal($"effects.txt(4): Bad stays silent: {expected}", Assert.Single(problems).ToString());
    }
}
