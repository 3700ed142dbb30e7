/*
 * Turns the game's sound folder into a page for listening, a table of measurements and one large
 * picture of all spectrograms. Run goes through the files in parallel: sound files are read as
 * they are, music pieces are first played through a mixer by Perform. Measure then writes a WAV
 * copy and a picture of each into the target folder and returns an Entry with the numbers. Only
 * when all entries are there are they sorted and handed to Page, Table and WriteOverview, which
 * rely on the files and names that Measure used.
 */
using System.Collections.Concurrent;
using System.Globalization;
using System.Text;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Sound;

namespace Corvane.Desktop.Sound;

/// <summary>The tool <c>--dev --sounds FOLDER</c>: all sounds to listen to, to look at and to compare, on one page.</summary>
internal static class SoundSheet
{
    private const int Width = 300;
    private const int Height = 120;
    private const int Columns = 6;

    /// <summary>
    /// Picture holds Width by Height pixels of three bytes, kept so that the overview needn't read
    /// the PNG files again. Whole and Loudest are in LUFS, Peak is in decibels, and Seam is a
    /// ratio.
    /// </summary>
    private sealed record Entry(string Name, byte[] Picture, float Seconds, float Whole, float Loudest, float Peak, int Clipped, float Seam);

    public static int Run(IReadOnlyList<string> arguments)
    {
        if (arguments.Count is 0 or > 2)
        {
            throw new ArgumentException("usage: --dev --sounds FOLDER [NAME], where NAME is the beginning of the sounds you want.");
        }

        string target = Path.GetFullPath(arguments[0]);
        string source = Path.Combine(ContentFolder.Find(), "sound");
        string beginning = arguments.Count > 1 ? arguments[1] : "";
        var entries = new ConcurrentBag<Entry>();
        Parallel.ForEach(Directory.EnumerateFiles(source, "*.*", SearchOption.AllDirectories), file =>
        {
            // The path below the sound folder without its ending, with forward slashes on every
            // system, because the name serves as a link in the page as well as a file name.
            string name = Path.ChangeExtension(Path.GetRelativePath(source, file).Replace('\\', '/'), null);
            if (!name.StartsWith(beginning, StringComparison.OrdinalIgnoreCase))
            {
                return;
            }

            if (file.EndsWith(SoundFile.Ending, StringComparison.Ordinal))
            {
                using var sound = new SoundFile(file);
                short[] samples = new short[sound.Frames * sound.Channels];
                sound.Read(0, samples);
                entries.Add(Measure(name, sound.Rate, sound.Channels, samples, target));
            }
            else if (MusicClip.Open(name, file) is { HasVersions: false } piece)
            {
                // Pieces that Open doesn't return, and those with versions, are passed over.
                entries.Add(Measure(name, SoundFormat.Rate, 2, Perform(piece), target));
            }
        });

        // The parallel loop fills the bag in no fixed order; sorting by ordinal keeps page, table
        // and overview alike from run to run.
        Entry[] sorted = [.. entries.OrderBy(entry => entry.Name, StringComparer.Ordinal)];
        if (sorted.Length == 0)
        {
            throw new ArgumentException($"No sound begins with '{beginning}'.");
        }

        // The target folder exists by now, since writing the first WAV copy made it. That is why
        // the check for an empty result comes before.
        File.WriteAllText(Path.Combine(target, "index.html"), Page(sorted));
        File.WriteAllText(Path.Combine(target, "sounds.csv"), Table(sorted));
        WriteOverview(sorted, Path.Combine(target, "overview.png"));
        Console.WriteLine($"{sorted.Length} sounds: {Path.Combine(target, "index.html")}");
        return 0;
    }

    /// <summary>A piece in layers as the game plays it when all have joined.</summary>
    private static short[] Perform(MusicClip piece)
    {
        using var mixer = new SoundMixer();
        SoundChannel channel = mixer.MakeChannel();
        channel.Clip = piece;
        channel.Loop = true;
        channel.Play();
        // Two values a frame, left and right, for exactly one pass through the piece. The mixer is
        // read directly, so no sound card takes part.
        float[] heard = new float[piece.Frames * 2];
        mixer.Read(heard);
        return Array.ConvertAll(heard, value => (short)(value * 32767f));
    }

    private static Entry Measure(string name, int rate, int channels, short[] samples, string target)
    {
        int frames = samples.Length / channels;
        float[] left = new float[frames];
        float[] right = new float[frames];
        float[] mono = new float[frames];
        int clipped = 0;
        float peak = 0f;
        for (int i = 0; i < left.Length; i++)
        {
            left[i] = samples[i * channels] / 32768f;
            // The last channel of the frame: the second in stereo, and in mono the same sample as
            // on the left.
            right[i] = samples[i * channels + channels - 1] / 32768f;
            mono[i] = (left[i] + right[i]) * 0.5f;
            float now = Math.Max(Math.Abs(left[i]), Math.Abs(right[i]));
            peak = Math.Max(peak, now);
            // Counts frames, not single samples: one is added if either side reaches about 32703
            // of 32768.
            clipped += now > 0.998f ? 1 : 0;
        }

        string copy = Path.Combine(target, name + ".wav");
        // Has to come before the picture, because it creates the folder that a name such as
        // "town/bell" needs.
        WaveFile.Write(copy, rate, channels, samples);
        byte[] picture = Spectrogram.Draw(mono, rate, Width, Height);
        using (FileStream image = File.Create(Path.ChangeExtension(copy, ".png")))
        {
            PngWriter.Write(image, Width, Height, 3, picture);
        }

        // The peak is held at 1e-5 or more, so silence gives -100 dB instead of minus infinity; a
        // peak of 0.5 gives about -6 dB.
        return new Entry(name, picture, (float)frames / rate, Loudness.Whole(left, right), Loudness.Loudest(left, right),
            20f * MathF.Log10(Math.Max(peak, 1e-5f)), clipped, Seam(mono));
    }

    /// <summary>The step from the end back to the beginning against the largest ordinary steps; above 1 a loop would click.</summary>
    private static float Seam(float[] mono)
    {
        if (mono.Length < 3)
        {
            return 0f;
        }

        float[] steps = new float[mono.Length - 1];
        for (int i = 0; i < steps.Length; i++)
        {
            steps[i] = Math.Abs(mono[i + 1] - mono[i]);
        }

        Array.Sort(steps);
        // Takes the step at 99.9 percent as the ordinary one, so that a few sharp clicks inside
        // the sound don't hide a bad seam: of 10000 sorted steps it is number 9990, with nine
        // above it. A jump of 0.2 against 0.05 gives 4. The lower limit avoids a division by zero
        // in silence.
        return Math.Abs(mono[0] - mono[^1]) / Math.Max(steps[(int)(steps.Length * 0.999)], 1e-5f);
    }

    private static string Table(Entry[] entries)
    {
        var text = new StringBuilder("name,seconds,LUFS,loudest 0.4 s,peak dB,clipped samples,seam\n");
        foreach (Entry entry in entries)
        {
            // Invariant culture keeps the decimal point; a decimal comma would split a number into
            // two columns.
            text.AppendLine(CultureInfo.InvariantCulture,
                $"{entry.Name},{entry.Seconds:0.00},{entry.Whole:0.0},{entry.Loudest:0.0},{entry.Peak:0.0},{entry.Clipped},{entry.Seam:0.00}");
        }

        return text.ToString();
    }

    private static string Page(Entry[] entries)
    {
        var text = new StringBuilder("""
            <!doctype html><meta charset="utf-8"><title>Sounds</title>
            <style>body{background:#15181f;color:#dde;font:14px sans-serif}td{padding:2px 10px}audio{height:30px}img{display:block}</style>
            <table><tr><th>name<th>listen<th>40 Hz to 18 kHz<th>seconds<th>LUFS<th>loudest 0.4 s<th>peak dB<th>seam

            """);
        foreach (Entry entry in entries)
        {
            // Links are relative to the page and match the copies that Measure wrote beside it.
            // With preload=none the browser needn't fetch every sound on opening.
            text.AppendLine(CultureInfo.InvariantCulture,
                $"<tr><td>{entry.Name}<td><audio controls preload=none src=\"{entry.Name}.wav\"></audio><td><img src=\"{entry.Name}.png\"><td>{entry.Seconds:0.00}<td>{entry.Whole:0.0}<td>{entry.Loudest:0.0}<td>{entry.Peak:0.0}<td>{entry.Seam:0.00}");
        }

        return text.Append("</table>\n").ToString();
    }

    private static void WriteOverview(Entry[] entries, string path)
    {
        const int gap = 4;
        // Rounds up, so that a last row that isn't full gets its place: 7 entries make 2 rows.
        int rows = (entries.Length + Columns - 1) / Columns;
        int width = Columns * (Width + gap);
        int height = rows * (Height + gap);
        byte[] pixels = new byte[width * height * 3];
        // The grey stays visible in the gaps and in the empty cells of the last row.
        Array.Fill(pixels, (byte)70);
        for (int i = 0; i < entries.Length; i++)
        {
            int left = i % Columns * (Width + gap);
            int top = i / Columns * (Height + gap);
            for (int y = 0; y < Height; y++)
            {
                // Copied line by line, because a line of the overview is 1824 pixels long and one
                // of the picture only 300. Entry 7 starts at left 304, top 124.
                Array.Copy(entries[i].Picture, y * Width * 3, pixels, ((top + y) * width + left) * 3, Width * 3);
            }
        }

        using FileStream image = File.Create(path);
        PngWriter.Write(image, width, height, 3, pixels);
    }
}
