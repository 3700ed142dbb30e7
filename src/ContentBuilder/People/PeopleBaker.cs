using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Corvane.ContentBuilder.Baking;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.People;

/// <summary>Makes everybody of the town from content/people. Who hasn't changed is taken from the last bake.</summary>
internal sealed class PeopleBaker : Baker
{
    /// <summary>How many people without a name walk the streets.</summary>
    private const int TownsfolkCount = 40;

    public override string Output => "people";

    public override IReadOnlyList<string> Inputs => ["people", "clips/standing.txt"];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/People", "Engine/Graphics", "Engine/Animation"];

    public override void Bake(BakeContext context)
    {
        string folder = Path.Combine(context.Content, "people");
        HashSet<string> poses = [.. File.ReadLines(Path.Combine(context.Content, "clips", "standing.txt")).Where(line => line.StartsWith("clip stand_", StringComparison.Ordinal)).Select(line => line[11..].Split(' ')[0])];
        var cast = new CastFile(Path.Combine(folder, "cast.txt"), poses);
        Dictionary<string, Mark> marks = Mark.ReadAll(Path.Combine(folder, "marks.txt"));
        string cache = Path.Combine(context.Repository, "artifacts", "people-cache");
        Directory.CreateDirectory(cache);
        string code = CodeStamp(context);
        Person[] everybody = Everybody(cast);

        // A name or the beginning of one, to try out a single person.
        string[]? only = Environment.GetEnvironmentVariable("CORVANE_PEOPLE")?.Split(',');
        if (only != null)
        {
            everybody = [.. everybody.Where(person => Array.Exists(only, word => person.Id.StartsWith(word, StringComparison.Ordinal)))];
        }

        Sculptor.Report = only?.Length == 1 ? context.Report : null;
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
                PersonModel model = new Sculptor(new Tailor(person, marks), !cast.People.Contains(person)).Build();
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

        File.WriteAllLines(Path.Combine(context.Output, "people.txt"), everybody.Select(person => $"{GroupOf(cast, person)} {person.Id}"));
        context.Report($"{everybody.Length} people, {made} of them new");
    }

    /// <summary>The named, the members of each gang (corvane-1 to corvane-8, two a rank), and the townsfolk.</summary>
    internal static Person[] Everybody(CastFile cast)
    {
        var everybody = new List<Person>(cast.People);
        foreach (Gang gang in cast.Gangs)
        {
            for (int i = 0; i < cast.Members.Count; i++)
            {
                everybody.Add(MemberOf(cast, gang, i));
            }
        }

        var townsfolk = new Townsfolk(cast);
        everybody.AddRange(Enumerable.Range(1, TownsfolkCount).Select(townsfolk.Make));
        return [.. everybody];
    }

    private static string GroupOf(CastFile cast, Person person) =>
        cast.People.Contains(person) ? "named" : person.Id.StartsWith("townsfolk", StringComparison.Ordinal) ? "townsfolk" : "gang";

    private static Person MemberOf(CastFile cast, Gang gang, int number)
    {
        Person body = cast.Members[number];
        // Skirts and blouses are for women; apart from that the leaders wear the first suit, and the others take turns.
        bool forWomen = gang.Suits.Count > 1 && cast.ReadWear(gang.Suits[1]).Exists(garment => garment.Name is "skirt" or "kebaya");
        int suit = gang.Suits.Count > 1 && (body.Woman || !forWomen && number % 2 == 0 && number < 6) ? 1 : 0;
        return new Person
        {
            Id = $"{gang.Id}-{(number + 1).ToString(CultureInfo.InvariantCulture)}", Name = $"{gang.Name}: {body.Name}",
            Woman = body.Woman, Height = body.Height, Heavy = body.Heavy, Strong = body.Strong, Skin = body.Skin, Age = body.Age,
            Face = body.Face, HairStyle = body.HairStyle, HairColor = body.HairColor, Pose = body.Pose,
            Wear = cast.ReadWear(gang.Suits[suit]), Source = body.Source + gang.Suits[suit],
        };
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
