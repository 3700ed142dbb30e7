using System.Diagnostics;
using System.Security.Cryptography;
using System.Text;

namespace Corvane.ContentBuilder.Baking;

/// <summary>Runs the bakers whose inputs changed and remembers, in a stamp file each, what they were made from.</summary>
public sealed class BakeRun(string repository, TextWriter output)
{
    private readonly string _content = Path.Combine(repository, "content");
    private readonly string _built = Path.Combine(repository, "artifacts", "content");
    private readonly string _stamps = Path.Combine(repository, "artifacts", "stamps");

    public int Run(IEnumerable<Baker> bakers, bool force = false)
    {
        Directory.CreateDirectory(_built);
        Directory.CreateDirectory(_stamps);
        var done = new HashSet<Type>();
        int baked = 0;
        foreach (Baker baker in InOrder(bakers.ToList()))
        {
            string stampFile = Path.Combine(_stamps, baker.Output.Replace('/', '-') + ".txt");
            string stamp = Stamp(baker);
            bool fresh = !force && !baker.After.Any(done.Contains) && File.Exists(stampFile) && File.ReadAllText(stampFile) == stamp;
            if (fresh)
            {
                continue;
            }

            var watch = Stopwatch.StartNew();
            string folder = Path.Combine(_built, baker.Output);
            if (Directory.Exists(folder) && (force || !baker.KeepsOutput))
            {
                Directory.Delete(folder, true);
            }

            File.Delete(stampFile);
            Directory.CreateDirectory(folder);
            output.WriteLine($"content: {baker.Output} ...");
            baker.Bake(new BakeContext(repository, _content, _built, folder, text => output.WriteLine($"content: {baker.Output}: {text}")));
            File.WriteAllText(stampFile, stamp);
            done.Add(baker.GetType());
            baked++;
            output.WriteLine($"content: {baker.Output} done in {watch.Elapsed.TotalSeconds:0.0} s");
        }

        if (baked > 0 || !File.Exists(Path.Combine(_built, "content.list")))
        {
            File.WriteAllLines(Path.Combine(_built, "content.list"), Directory.EnumerateFiles(_built, "*", SearchOption.AllDirectories)
                .Select(file => Path.GetRelativePath(_built, file).Replace('\\', '/')).Where(file => file != "content.list").Order(StringComparer.Ordinal));
        }

        return baked;
    }

    private static IEnumerable<Baker> InOrder(List<Baker> bakers)
    {
        var done = new HashSet<Type>();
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
        foreach (string file in baker.Inputs.SelectMany(input => Files(Path.Combine(_content, input), "*"))
            .Concat(baker.Sources.SelectMany(source => Files(Path.Combine(repository, "src", source), "*.cs"))))
        {
            hash.AppendData(Encoding.UTF8.GetBytes(Path.GetRelativePath(repository, file).Replace('\\', '/')));
            hash.AppendData(File.ReadAllBytes(file));
        }

        return Convert.ToHexString(hash.GetHashAndReset());
    }

    private static IEnumerable<string> Files(string path, string pattern) =>
        File.Exists(path) ? [path]
        : Directory.Exists(path) ? Directory.EnumerateFiles(path, pattern, SearchOption.AllDirectories).Order(StringComparer.Ordinal)
        : [];
}
