using System.Collections.Concurrent;
using System.Diagnostics;
using System.Security.Cryptography;
using System.Text;

namespace Corvane.ContentBuilder.Baking;

/// <summary>Runs the bakers whose inputs changed and remembers, in a stamp file each, what they were made from.</summary>
public sealed class BakeRun(string repository, TextWriter output)
{
    private const double SecondsWorthKeeping = 3.0;
    private const int MillisecondsBetweenLooks = 20;

    /// <summary>So many megabytes all may take side by side while somebody waits for the game. On a full computer they are fewer.</summary>
    private const int BeforeGame = 1900;

    /// <summary>Whoever takes so many megabytes leaves a lot to be cleared away, and has no other of his kind beside him while the game is played.</summary>
    private const int Much = 400;

    /// <summary>What the stamp of a baker ends in that has left out what can wait.</summary>
    private const string Begun = ".begun";

    private readonly string _content = Path.Combine(repository, "content");
    private readonly string _built = Path.Combine(repository, "artifacts", "content");
    private readonly string _stamps = Path.Combine(repository, "artifacts", "stamps");
    private readonly SharedResults _shared = new();
    private readonly ConcurrentDictionary<Baker, float> _shares = new();
    private float _effort;
    private int _percent;

    /// <summary>Hears in whole per cent how far all that has to be baked is.</summary>
    public Action<int>? Progress { get; init; }

    /// <summary>Set where the game waits: it hears which files will come later, and only what it needs at once is made.</summary>
    public Action<string>? Postpone { get; init; }

    /// <summary>Set where the game is played meanwhile: what takes less comes first, and whatever the game waits for at once.</summary>
    public bool IsBehindGame { get; init; }

    /// <summary>When the code that bakes was compiled.</summary>
    private readonly DateTime _compiled = Directory.EnumerateFiles(AppContext.BaseDirectory, "Corvane.*.dll").Max(File.GetLastWriteTimeUtc);

    public int Run(IEnumerable<Baker> bakers, bool force = false)
    {
        Directory.CreateDirectory(_built);
        Directory.CreateDirectory(_stamps);
        var tasks = new Dictionary<Type, Task<bool>>();
        var first = new List<Task<bool>>();
        Task turn = Task.CompletedTask, largeTurn = Task.CompletedTask;
        var memory = new MemoryShares(IsBehindGame ? int.MaxValue : Postpone != null ? Math.Min(BeforeGame, FreeMegabytes()) : FreeMegabytes() / 2);
        List<Baker> inOrder = [.. InOrder(bakers.ToList())];
        HashSet<Type> outdated = [], postponed = [];

        // What nobody has changed since it was handed out holds no mistakes that its authors haven't heard of.
        bool isNew = !File.Exists(Path.Combine(_built, "content.list"));
        foreach (Baker baker in inOrder)
        {
            if (force || baker.After.Any(outdated.Contains) || !IsFresh(baker, Stamp(baker)))
            {
                outdated.Add(baker.GetType());
                if (Postpone != null && (baker.After.Any(postponed.Contains) || baker.Later(_content).Any() || (baker.TellsFirst && isNew)))
                {
                    postponed.Add(baker.GetType());
                    continue;
                }

                _effort += IsBegun(baker) ? 0f : EffortOf(baker);
            }
        }

        inOrder.RemoveAll(baker => postponed.Contains(baker.GetType()));
        foreach (Baker baker in bakers.Where(baker => postponed.Contains(baker.GetType())))
        {
            PostponeFilesOf(baker);
        }

        if (_effort > 0f)
        {
            Progress?.Invoke(0);
        }

        foreach (Baker baker in inOrder)
        {
            Task<bool>[] before = [.. baker.After.Where(tasks.ContainsKey).Select(type => tasks[type])];
            int share = Postpone == null ? baker.Megabytes : baker.FirstMegabytes;
            bool isLarge = IsBehindGame && share >= Much;
            Task mine = Task.WhenAll(baker.TakesAllCores ? turn : Task.CompletedTask, isLarge ? largeTurn : Task.CompletedTask);
            Task<bool> task = tasks[baker.GetType()] = Task.Factory.StartNew(() =>
            {
                bool isOutdated = Task.WhenAll(before).GetAwaiter().GetResult().Contains(true);
                if (!force && !isOutdated && IsFresh(baker, Stamp(baker)))
                {
                    return false;
                }

                // One after the other, and only while there is memory for it; but whatever the game waits for begins at once.
                bool isWanted = false;
                while (!(mine.IsCompleted || isWanted) || !memory.TryTake(share, isWanted))
                {
                    Thread.Sleep(MillisecondsBetweenLooks);
                    isWanted = Errands.IsAnyWanted(Path.Combine(_built, baker.Output));
                }

                try
                {
                    if (mine.IsCompleted)
                    {
                        // Whoever comes after something that failed fails in the same way.
                        mine.GetAwaiter().GetResult();
                    }

                    try
                    {
                        BakeAnew(baker, force);
                    }
                    catch (Exception failure) when (IsShortOfMemory(failure))
                    {
                        // Once more, when nobody else takes any.
                        memory.GiveBack(share);
                        share = 0;
                        while (!memory.TryTake(MemoryShares.All))
                        {
                            Thread.Sleep(MillisecondsBetweenLooks);
                        }

                        share = MemoryShares.All;
                        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, true, true);
                        BakeAnew(baker, force);
                    }

                    if (share >= Much)
                    {
                        // The next one wants as much memory.
                        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, true, true);
                    }
                }
                finally
                {
                    memory.GiveBack(share);
                }

                return true;
            }, CancellationToken.None, TaskCreationOptions.LongRunning, TaskScheduler.Default);
            turn = baker.TakesAllCores ? Task.WhenAll(turn, task) : turn;
            largeTurn = isLarge ? Task.WhenAll(largeTurn, task) : largeTurn;
            if (baker.TellsFirst)
            {
                first.Add(task);
            }
        }

        Task.WhenAll(first).GetAwaiter().GetResult();
        int baked = Task.WhenAll(tasks.Values).GetAwaiter().GetResult().Count(isNew => isNew);
        if (baked > 0 || postponed.Count > 0 || !File.Exists(Path.Combine(_built, "content.list")))
        {
            File.WriteAllLines(Path.Combine(_built, "content.list"), Directory.EnumerateFiles(_built, "*", SearchOption.AllDirectories)
                .Select(file => Path.GetRelativePath(_built, file).Replace('\\', '/')).Where(file => file != "content.list").Order(StringComparer.Ordinal));
        }

        return baked;
    }

    private void PostponeFilesOf(Baker baker)
    {
        string folder = Path.Combine(_built, baker.Output);
        if (!baker.KeepsOutput && Directory.Exists(folder))
        {
            // What it made from other content doesn't fit the rest any more.
            Directory.Delete(folder, true);
        }

        foreach (string file in baker.Later(_content).Select(file => Path.Combine(folder, file)).Where(file => !File.Exists(file)))
        {
            Postpone!(file);
        }
    }

    private static bool IsShortOfMemory(Exception failure) =>
        failure is OutOfMemoryException || (failure is AggregateException several && several.Flatten().InnerExceptions.Any(IsShortOfMemory));

    /// <summary>What nobody on this computer uses at the moment.</summary>
    private static int FreeMegabytes()
    {
        GC.Collect();
        GCMemoryInfo memory = GC.GetGCMemoryInfo();
        return (int)((memory.TotalAvailableMemoryBytes - memory.MemoryLoadBytes) >> 20);
    }

    private void BakeAnew(Baker baker, bool force)
    {
        string stampFile = StampFileOf(baker), stamp = Stamp(baker);
        File.Delete(stampFile);
        File.Delete(stampFile + Begun);
        bool isWhole = Bake(baker, force);
        Tell(baker, 1f);
        if (IsCompiled(baker))
        {
            File.WriteAllText(isWhole ? stampFile : stampFile + Begun, stamp);
        }
    }

    private string StampFileOf(Baker baker) => Path.Combine(_stamps, baker.Output.Replace('/', '-') + ".txt");

    private bool IsFresh(Baker baker, string stamp) => File.Exists(StampFileOf(baker)) && File.ReadAllText(StampFileOf(baker)) == stamp && IsWhole(baker);

    /// <summary>Whether all that the game needs of it at once was made by a start that ended before the rest.</summary>
    private bool IsBegun(Baker baker) => Postpone != null && File.Exists(StampFileOf(baker) + Begun) && File.ReadAllText(StampFileOf(baker) + Begun) == Stamp(baker) && IsWhole(baker);

    private float EffortOf(Baker baker) => Postpone == null ? baker.Effort : baker.FirstEffort;

    private void Tell(Baker baker, float share)
    {
        if (Progress == null || _effort <= 0f)
        {
            return;
        }

        _shares[baker] = share;
        int percent = (int)(100f * _shares.Sum(one => EffortOf(one.Key) * one.Value) / Math.Max(1f, _effort));
        lock (_shares)
        {
            if (percent > _percent)
            {
                Progress(_percent = Math.Min(percent, 100));
            }
        }
    }

    /// <summary>Whether all that it made is still there.</summary>
    private bool IsWhole(Baker baker)
    {
        string list = Path.Combine(_built, "content.list");
        return !File.Exists(list) || File.ReadLines(list).Where(file => file.StartsWith(baker.Output + "/", StringComparison.Ordinal)).All(file => File.Exists(Path.Combine(_built, file)));
    }

    /// <returns>Whether nothing of it comes later.</returns>
    private bool Bake(Baker baker, bool force)
    {
        var watch = Stopwatch.StartNew();
        string folder = Path.Combine(_built, baker.Output);
        string[] shared = [folder, Path.Combine(_stamps, baker.Output)];
        string key = Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(string.Concat(
            baker.After.Select(type => Stamp((Baker)Activator.CreateInstance(type)!)).Prepend(Stamp(baker))))))[..32];

        // What is there already is taken without waiting for whoever makes something else of it.
        bool isThere = !force && _shared.TryFetch(baker.Output, key, shared);
        using IDisposable? turn = isThere ? null : _shared.TakeTurn(baker.Output);
        if (isThere || (!force && _shared.TryFetch(baker.Output, key, shared)))
        {
            output.WriteLine($"content: {baker.Output} taken over from another build in {watch.Elapsed.TotalSeconds:0.0} s");
            return true;
        }

        if (Directory.Exists(folder) && (force || !baker.KeepsOutput))
        {
            Directory.Delete(folder, true);
        }

        Directory.CreateDirectory(folder);
        output.WriteLine($"content: {baker.Output} ...");
        bool isWhole = true;
        Action<string>? postpone = Postpone == null ? null : file =>
        {
            isWhole = false;
            Postpone(file);
        };
        baker.Bake(new BakeContext(repository, _content, _built, folder, text => output.WriteLine($"content: {baker.Output}: {text}"), share => Tell(baker, share), postpone) { IsSparing = IsBehindGame || Postpone != null });
        output.WriteLine($"content: {baker.Output} done in {watch.Elapsed.TotalSeconds:0.0} s");
        if (isWhole && Math.Max(watch.Elapsed.TotalSeconds, baker.KeepsOutput ? baker.Effort : 0f) > SecondsWorthKeeping && IsCompiled(baker))
        {
            _shared.Keep(baker.Output, key, shared);
        }

        return isWhole;
    }

    /// <summary>Each after those whose output it reads, and first those for whom most others wait.</summary>
    private IEnumerable<Baker> InOrder(List<Baker> bakers)
    {
        var done = new HashSet<Type>();
        bakers = [.. bakers.OrderByDescending(baker => bakers.Count(other => other.After.Contains(baker.GetType()))).ThenBy(baker => IsBehindGame ? baker.FirstEffort : 0f)];
        while (bakers.Count > 0)
        {
            Baker next = bakers.Find(b => b.After.All(type => done.Contains(type) || bakers.TrueForAll(other => other.GetType() != type)))
                ?? throw new InvalidOperationException("Bakers wait for each other: " + string.Join(", ", bakers.Select(b => b.Output)));
            bakers.Remove(next);
            done.Add(next.GetType());
            yield return next;
        }
    }

    private string Stamp(Baker baker)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        hash.AppendData(Encoding.UTF8.GetBytes(baker.Excerpt + baker.Wishes(_content)));
        foreach (string file in baker.Inputs.SelectMany(input => Files(Path.Combine(_content, input), "*")).Concat(SourcesOf(baker)))
        {
            hash.AppendData(Encoding.UTF8.GetBytes(Path.GetRelativePath(repository, file).Replace('\\', '/')));
            hash.AppendData(File.ReadAllBytes(file));
        }

        return Convert.ToHexString(hash.GetHashAndReset());
    }

    private IEnumerable<string> SourcesOf(Baker baker) => baker.Sources.SelectMany(source => Files(Path.Combine(repository, "src", source), "*.cs"));

    /// <summary>Code that changed since would be credited with what the old one baked.</summary>
    private bool IsCompiled(Baker baker) => SourcesOf(baker).All(file => File.GetLastWriteTimeUtc(file) <= _compiled);

    private static IEnumerable<string> Files(string path, string pattern) =>
        File.Exists(path) ? [path]
        : Directory.Exists(path) ? Directory.EnumerateFiles(path, pattern, SearchOption.AllDirectories).Order(StringComparer.Ordinal)
        : [];
}
