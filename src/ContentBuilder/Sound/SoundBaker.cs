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
    private readonly ConcurrentBag<string> _made = [];

    public override string Output => "sound";

    public override IReadOnlyList<string> Inputs => ["sound/effects.txt", "sound/drums.txt", "sound/music.txt"];

    public override IReadOnlyList<string> Sources =>
        ["ContentBuilder/Sound", "Engine/Sound/Compressor.cs", "Engine/Sound/Loudness.cs", "Engine/Sound/MusicScore.cs", "Engine/Sound/Reverb.cs", "Engine/Sound/SoundFile.cs",
            "Engine/Sound/SoundPacker.cs", "Engine/Sound/SoundBlock.cs", "Engine/Sound/Moments.cs", "Engine/Sound/Tones.cs", "Engine/Sound/ChoiceWriter.cs", "Engine/Sound/ChoiceReader.cs"];

    public override bool KeepsOutput => true;

    public override float Effort => 170f;

    public override void Bake(BakeContext context)
    {
        string code = Fingerprint(string.Concat(Sources.Select(source => Path.Combine(context.Repository, "src", source))
            .SelectMany(path => File.Exists(path) ? [path] : Directory.GetFiles(path, "*.cs", SearchOption.AllDirectories).Order(StringComparer.Ordinal).ToArray())
            .Select(File.ReadAllText)));
        var problems = new List<ContentProblem>();
        var drums = new DrumKit(Recipe.Read(Lines(context, "drums.txt"), problems.Add), problems.Add);
        Recipe[] effects = [.. Recipe.Read(Lines(context, "effects.txt"), problems.Add)];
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
            bool usesDrums = recipe.Steps.Exists(step => step.Kind == "drum");
            Make(context, $"{recipe.Name}/{copy}{SoundFile.Ending}", code + recipe.Text + (usesDrums ? drumText : ""), file => EffectRecorder.Record(recipe, copy, drums).Save(file));
        });
        context.Report($"{effects.Length} effects after {watch.Elapsed.TotalSeconds:0.0} s");
        int done = 0;
        // One at a time: the parts of a song need a lot of memory, and they are played side by side anyway.
        foreach (Song song in songs)
        {
            new SongRecorder(song, drums, (name, write) => Make(context, name, code + drumText + song.Text, write)).Record();
            context.Advance((float)++done / songs.Count);
        }
        context.Report($"{songs.Count} songs after {watch.Elapsed.TotalSeconds:0.0} s");
        RemoveOld(context);
    }

    private static IReadOnlyList<SheetLine> Lines(BakeContext context, string name) => SheetLine.Read(Path.Combine(context.Content, "sound", name), $"content/sound/{name}");

    private static string Fingerprint(string text) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(text)));

    /// <summary>Writes one file, unless it was made from the same text before.</summary>
    private void Make(BakeContext context, string name, string text, Action<string> write)
    {
        string file = Path.Combine(context.Output, name);
        string stampFile = Path.Combine(context.Repository, "artifacts", "stamps", "sound", name + ".txt");
        string stamp = Fingerprint(text);
        _made.Add(name);
        if (File.Exists(file) && File.Exists(stampFile) && File.ReadAllText(stampFile) == stamp)
        {
            return;
        }

        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        Directory.CreateDirectory(Path.GetDirectoryName(stampFile)!);
        File.Delete(stampFile);
        write(file);
        File.WriteAllText(stampFile, stamp);
    }

    private void RemoveOld(BakeContext context)
    {
        var made = _made.ToHashSet();
        foreach (string file in Directory.EnumerateFiles(context.Output, "*.*", SearchOption.AllDirectories))
        {
            if (!made.Contains(Path.GetRelativePath(context.Output, file).Replace('\\', '/')))
            {
                File.Delete(file);
            }
        }
    }
}
