/*
 * Brings the sound folder up to date with the sheets and the code that plays them. Bake reads
 * drums, effects and songs, reports their problems, then records effects side by side and songs
 * one after the other. Every file goes through Make, which compares a fingerprint of its text with
 * a stamp kept outside the output and skips the work if they match. In a hurry, Postpone leaves
 * later songs undone. All names are gathered in _made, so RemoveOld has to run last: it deletes
 * whatever isn't named there.
 */
using System.Collections.Concurrent;
using System.Diagnostics;
using System.Security.Cryptography;
using System.Text;
using Corvane.ContentBuilder.Baking;
using Corvane.ContentBuilder.Sound.Music;
using Corvane.Engine.Content;
using Corvane.Engine.Sound;

namespace Corvane.ContentBuilder.Sound;

/// <summary>Plays all recipes and scores into sound files. What didn't change stays as it is.</summary>
public sealed class SoundBaker : Baker
{
    /// <summary>
    /// Also holds the names of files that were fresh or postponed. It is a concurrent bag because
    /// effects and mixes add to it from several threads.
    /// </summary>
    private readonly ConcurrentBag<string> _made = [];

    public override string Output => "sound";

    public override IReadOnlyList<string> Inputs => ["sound/effects.txt", "sound/drums.txt", "sound/music.txt", StoryOrder.File];

    public override IReadOnlyList<string> Sources =>
        ["ContentBuilder/Sound", "Engine/Sound/Compressor.cs", "Engine/Sound/Loudness.cs", "Engine/Sound/MusicScore.cs", "Engine/Sound/Reverb.cs", "Engine/Sound/SoundFile.cs",
            "Engine/Sound/SoundPacker.cs", "Engine/Sound/SoundBlock.cs", "Engine/Sound/Moments.cs", "Engine/Sound/Tones.cs", "Engine/Sound/ChoiceWriter.cs", "Engine/Sound/ChoiceReader.cs"];

    public override bool KeepsOutput => true;

    public override float Effort => 170f;

    public override float FirstEffort => 25f;

    public override int Megabytes => 1600;

    public override int FirstMegabytes => 400;

    /// <summary>Most of it is one long sum after the other.</summary>
    public override bool TakesAllCores => false;

    public override void Bake(BakeContext context)
    {
        // Goes into the text of every file, so any change in these sources makes all sounds anew.
        // Files of a folder are sorted by ordinal, so the order in which the disk lists them
        // doesn't matter.
        string code = Fingerprint(string.Concat(Sources.Select(source => Path.Combine(context.Repository, "src", source))
            .SelectMany(path => File.Exists(path) ? [path] : Directory.GetFiles(path, "*.cs", SearchOption.AllDirectories).Order(StringComparer.Ordinal).ToArray())
            .Select(File.ReadAllText)));
        var problems = new List<ContentProblem>();
        var drums = new DrumKit(Recipe.Read(Lines(context, "drums.txt"), problems.Add), problems.Add);
        // Read through at once into an array: Recipe.Read is lazy and would otherwise tell its
        // problems only later, and again on each pass.
        Recipe[] effects = [.. Recipe.Read(Lines(context, "effects.txt"), problems.Add)];
        // Such an effect is only reported and still recorded.
        foreach (Recipe effect in effects.Where(effect => drums.Missing(effect) != null))
        {
            problems.Add(new ContentProblem(effect.File, effect.Line, $"{effect.Name} plays without '{drums.Missing(effect)}', which is no drum"));
        }

        IReadOnlyCollection<Song> songs = new ScoreReader(drums, problems.Add).Read(Lines(context, "music.txt"));
        problems.AddRange(songs.SelectMany(ScoreCheck.Look));
        foreach (ContentProblem problem in problems)
        {
            context.Report(problem.ToString());
        }

        var watch = Stopwatch.StartNew();
        string drumText = drums.Text;
        Parallel.ForEach(effects.SelectMany(recipe => Enumerable.Range(1, recipe.Copies).Select(copy => (recipe, copy))), work =>
        {
            (Recipe recipe, int copy) = work;
            // Only effects with a drum step depend on the drum sheet, so a change there leaves the
            // others as they are.
            bool usesDrums = recipe.Steps.Exists(step => step.Kind == "drum");
            Make(context, $"{recipe.Name}/{copy}{SoundFile.Ending}", code + recipe.Text + (usesDrums ? drumText : ""), file => EffectRecorder.Record(recipe, copy, drums).Save(file));
        });
        context.Report($"{effects.Length} effects after {watch.Elapsed.TotalSeconds:0.0} s");
        int done = 0;
        var order = new StoryOrder(context.Content);
        songs = [.. songs.OrderBy(song => order.PlaceOf(NameOf(song)))];
        if (context.IsHurried)
        {
            // Songs that don't come first in the story are taken out here, so the progress below
            // counts only those recorded now.
            Song[] later = [.. songs.Where(song => !order.IsFirst(NameOf(song)))];
            songs = [.. songs.Except(later)];
            foreach (Song song in later)
            {
                Postpone(context, song, drums, code + drumText + song.Text);
            }
        }

        // One at a time: the parts of a song need a lot of memory, and they are played side by side anyway.
        foreach (Song song in songs)
        {
            new SongRecorder(song, drums, (name, write) => Make(context, name, code + drumText + song.Text, write), context.IsSparing).Record();
            context.Advance((float)++done / songs.Count);
        }

        context.Report($"{songs.Count} songs after {watch.Elapsed.TotalSeconds:0.0} s");
        RemoveOld(context);
    }

    private static IReadOnlyList<SheetLine> Lines(BakeContext context, string name) => SheetLine.Read(Path.Combine(context.Content, "sound", name), $"content/sound/{name}");

    private static string Fingerprint(string text) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(text)));

    private static string NameOf(Song song) => "music/" + song.Name;

    /// <summary>Leaves a song for later, unless all of it is there.</summary>
    private void Postpone(BakeContext context, Song song, DrumKit drums, string text)
    {
        var files = new ConcurrentBag<string>();
        // Runs the recorder with a callback that only notes names. Mixing happens inside the write
        // action, which is never called here, so no music is played.
        new SongRecorder(song, drums, (name, _) => files.Add(name), true).Record();
        // Without this, RemoveOld would delete a later song that is still fresh.
        files.ToList().ForEach(_made.Add);
        // All or nothing: if one of five files is stale, all five are deleted and postponed.
        if (files.All(name => IsFresh(context, name, text)))
        {
            return;
        }

        foreach (string name in files)
        {
            // Whoever found a part of it would take it for the whole.
            string file = Path.Combine(context.Output, name);
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            File.Delete(file);
            context.Postpone(file);
        }
    }

    private static string StampFileOf(BakeContext context, string name) => Path.Combine(context.Repository, "artifacts", "stamps", "sound", name + ".txt");

    /// <summary>
    /// The output must exist as well as the stamp, so a file deleted by hand or by Postpone is made
    /// again even though its stamp still matches.
    /// </summary>
    private static bool IsFresh(BakeContext context, string name, string text) =>
        File.Exists(Path.Combine(context.Output, name)) && File.Exists(StampFileOf(context, name)) && File.ReadAllText(StampFileOf(context, name)) == Fingerprint(text);

    /// <summary>Writes one file, unless it was made from the same text before.</summary>
    private void Make(BakeContext context, string name, string text, Action<string> write)
    {
        // Noted before the check, so that a file that needs no work survives RemoveOld too.
        _made.Add(name);
        if (IsFresh(context, name, text))
        {
            return;
        }

        string file = Path.Combine(context.Output, name), stampFile = StampFileOf(context, name);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        Directory.CreateDirectory(Path.GetDirectoryName(stampFile)!);
        // The old stamp goes before the work starts and the new one is written after the move. If
        // writing fails in between, no stamp vouches for the file and the next bake makes it
        // again.
        File.Delete(stampFile);

        // Whole at once: the game plays it as soon as it is there.
        string draft = Path.Combine(Path.GetDirectoryName(stampFile)!, Path.GetFileName(file));
        // The draft lies beside the stamp and not in the output folder, where a half-written file
        // could be found.
        write(draft);
        File.Move(draft, file, true);
        File.WriteAllText(stampFile, Fingerprint(text));
    }

    private void RemoveOld(BakeContext context)
    {
        var made = _made.ToHashSet();
        foreach (string file in Directory.EnumerateFiles(context.Output, "*.*", SearchOption.AllDirectories))
        {
            // Names in _made are written with forward slashes, so Windows paths are turned round
            // before they are compared.
            if (!made.Contains(Path.GetRelativePath(context.Output, file).Replace('\\', '/')))
            {
                File.Delete(file);
            }
        }
    }
}
