using System.Security.Cryptography;
using System.Text;
using Corvane.ContentBuilder.Baking;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.People;

/// <summary>Makes everybody of the town from content/people. Who hasn't changed is taken from the last bake.</summary>
internal sealed class PeopleBaker : Baker
{
    public override string Output => "people";

    public override IReadOnlyList<string> Inputs => ["people"];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/People", "Engine/Graphics", "Engine/Animation"];

    public override void Bake(BakeContext context)
    {
        string folder = Path.Combine(context.Content, "people");
        var cast = new CastFile(Path.Combine(folder, "cast.txt"));
        Dictionary<string, Mark> marks = Mark.ReadAll(Path.Combine(folder, "marks.txt"));
        string cache = Path.Combine(context.Repository, "artifacts", "people-cache");
        Directory.CreateDirectory(cache);
        string code = CodeStamp(context);
        string? only = Environment.GetEnvironmentVariable("CORVANE_PEOPLE");
        Person[] everybody = [.. cast.People.Where(person => only == null || only.Split(',').Contains(person.Id))];
        Sculptor.Report = only == null ? null : context.Report;
        int made = 0;
        var used = new HashSet<string>();
        Parallel.ForEach(everybody, person =>
        {
            string stamp = Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes($"{code}\n{person.Id}\n{person.Name}\n{person.Source}")))[..24];
            string kept = Path.Combine(cache, $"{person.Id}-{stamp}.person");
            lock (used)
            {
                used.Add(kept);
            }

            if (!File.Exists(kept))
            {
                PersonModel model = new Sculptor(new Tailor(person, marks)).Build();
                string part = kept + ".part";
                using (var writer = new BinaryWriter(File.Create(part)))
                {
                    model.Write(writer);
                }

                File.Move(part, kept, overwrite: true);
                Interlocked.Increment(ref made);
            }

            File.Copy(kept, Path.Combine(context.Output, person.Id + ".person"), overwrite: true);
        });
        if (only == null)
        {
            foreach (string old in Directory.EnumerateFiles(cache).Where(file => !used.Contains(file)).ToArray())
            {
                File.Delete(old);
            }
        }

        File.WriteAllLines(Path.Combine(context.Output, "named.txt"), cast.People.Where(everybody.Contains).Select(person => person.Id));
        context.Report($"{everybody.Length} people, {made} of them new");
    }

    private string CodeStamp(BakeContext context)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (string file in Sources.SelectMany(source => Directory.EnumerateFiles(Path.Combine(context.Repository, "src", source), "*.cs")).Order(StringComparer.Ordinal)
            .Append(Path.Combine(context.Content, "people", "marks.txt")))
        {
            hash.AppendData(File.ReadAllBytes(file));
        }

        return Convert.ToHexString(hash.GetHashAndReset());
    }
}
