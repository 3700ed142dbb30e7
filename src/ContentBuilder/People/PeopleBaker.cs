/*
 * Makes one model file for each person and each part of a costume, leaving out those whose stamp
 * still matches. Bake hands over to BakeEverybody, which reads the content, lists the jobs, orders
 * them by the story and lets several threads sculpt them; Everybody and PartsOf decide who and
 * what there is. Stamps under the repository's artifacts tell fresh files from stale ones. A
 * derived class that overrides IsLater makes the parts of the leaders after the first instead.
 */
using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;
using Corvane.ContentBuilder.Baking;
using Corvane.ContentBuilder.Checking;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.People;

/// <summary>Makes everybody of the town from content/people. Who hasn't changed is taken from the last bake.</summary>
internal partial class PeopleBaker : Baker
{
    /// <summary>How many people without a name walk the streets.</summary>
    private const int TownsfolkCount = 40;

    /// <summary>How many sit in the player's class beside the named.</summary>
    private const int PupilCount = 10;

    /// <summary>How many children play in the streets beside those with a name.</summary>
    private const int ChildCount = 8;

    public override string Output => "people";

    public override IReadOnlyList<string> Inputs => ["people/cast.txt", "people/marks.txt", "people/wardrobe.txt", "clips/standing.txt", StoryOrder.File];

    /// <summary>
    /// CodeStamp hashes these as well, so a change to one of them makes every person anew. Of a
    /// folder only the .cs files right inside it count there.
    /// </summary>
    public override IReadOnlyList<string> Sources => 
    [
        "ContentBuilder/People", "Engine/Animation/Bone.cs", "Engine/Animation/Skeleton.cs",
        "Engine/Graphics/FaceCells.cs", "Engine/Graphics/HangingColumn.cs", "Engine/Graphics/MeshData.cs", "Engine/Graphics/MeshPacker.cs", "Engine/Graphics/PersonModel.cs",
    ];

    /// <summary>Names, or beginnings of names, parted by commas: only these people are made.</summary>
    public override string Excerpt => Environment.GetEnvironmentVariable("CORVANE_PEOPLE") ?? "";

    /// <summary>Threads of its own take what the other bakers leave of the cores.</summary>
    public override bool TakesAllCores => false;

    /// <summary>
    /// IsFresh can only skip what is still in the folder from the last bake.
    /// </summary>
    public override bool KeepsOutput => true;

    public override float Effort => 360f;

    public override float FirstEffort => 95f;

    public override int Megabytes => 800;

    public override void Bake(BakeContext context)
    {
        try
        {
            BakeEverybody(context);
        }
        catch (BrokenLineException problem)
        {
            throw new ContentCheckException([new ContentProblem("people/" + Path.GetFileName(problem.File), problem.Line, problem.What)]);
        }
    }

    /// <summary>A part of a costume is made once something in the game is made of it.</summary>
    public override string Wishes(string content) => string.Join(' ', Worn(content));

    /// <summary>
    /// Distinct and in ordinal order, so that the same set of parts gives the same text whatever
    /// the order of the files.
    /// </summary>
    private static IEnumerable<string> Worn(string content) => Directory.EnumerateFiles(content, "*.json", SearchOption.AllDirectories)
        .SelectMany(file => PartName().Matches(File.ReadAllText(file)).Select(match => match.Groups[1].Value)).Distinct().Order(StringComparer.Ordinal);

    /// <summary>
    /// The quotes are part of the match: "hair-bob2" counts, but "hair-bob-red" or "Hair-bob"
    /// doesn't. Ids in the wardrobe need the same small letters and digits to be found.
    /// </summary>
    [GeneratedRegex("\"((?:head|hair|top|bottom|shoes)-[a-z0-9]+)\"")]
    private static partial Regex PartName();

    /// <summary>Dresses everybody without sculpting him.</summary>
    internal static void Check(string content)
    {
        (Dictionary<string, Mark> marks, CastFile cast, WardrobeFile _) = Read(content);
        foreach (Person person in Everybody(cast))
        {
            // Only made for the exceptions it may throw; the Tailor itself is dropped.
            _ = new Tailor(person, marks);
        }
    }

    private static (Dictionary<string, Mark> Marks, CastFile Cast, WardrobeFile Wardrobe) Read(string content)
    {
        string folder = Path.Combine(content, "people");
        // A line such as "clip stand_proud 2" gives "proud": the first 11 characters are cut off
        // and the rest ends at the first space.
        HashSet<string> poses = [.. File.ReadLines(Path.Combine(content, "clips", "standing.txt")).Where(line => line.StartsWith("clip stand_", StringComparison.Ordinal)).Select(line => line[11..].Split(' ')[0])];
        Dictionary<string, Mark> marks = Mark.ReadAll(Path.Combine(folder, "marks.txt"));
        var cast = new CastFile(Path.Combine(folder, "cast.txt"), poses, marks.Keys.ToHashSet());
        return (marks, cast, new WardrobeFile(Path.Combine(folder, "wardrobe.txt"), cast));
    }

    private void BakeEverybody(BakeContext context)
    {
        (Dictionary<string, Mark> marks, CastFile cast, WardrobeFile wardrobe) = Read(context.Content);
        string stamps = Path.Combine(context.Repository, "artifacts", "stamps", Output);
        Directory.CreateDirectory(stamps);
        string code = CodeStamp(context);
        Person[] everybody = Everybody(cast);

        // With "ida,corvane" everybody whose id begins with ida or corvane is made. Words aren't
        // trimmed, so a space after the comma would count.
        string[]? only = Excerpt.Length > 0 ? Excerpt.Split(',') : null;
        if (only != null)
        {
            everybody = [.. everybody.Where(person => Array.Exists(only, word => person.Id.StartsWith(word, StringComparison.Ordinal)))];
        }

        List<Job> jobs = [.. everybody.Select(person => new Job(person.Id, person, person.Source, cast.People.Contains(person) ? Kind.Named : Kind.Crowd, null)).Where(_ => !IsLater)];
        HashSet<string> worn = [.. Worn(context.Content)];
        // A full bake makes only parts named in the JSON files. An excerpt makes them whether worn
        // or not, but needs the leader's whole id, since a hyphen must follow the word.
        jobs.AddRange(PartsOf(wardrobe, IsLater).Where(job => only == null ? worn.Contains(PartOf(job)) : Array.Exists(only, word => job.Id.StartsWith(word + "-", StringComparison.Ordinal))));
        int made = 0, done = 0;
        Directory.CreateDirectory(Path.GetDirectoryName(FileOf(context.Output, "", Part.Head))!);
        // Gathered before a hurried bake shortens the list, so that fresh files of those who can
        // wait aren't swept away as old ones below.
        var wanted = jobs.Select(job => FileOf(context.Output, job.Id, job.Part)).ToHashSet();
        var order = new StoryOrder(context.Content);
        jobs = [.. jobs.OrderBy(job => order.PlaceOf(NameOf(job)))];
        if (context.IsHurried)
        {
            // Has to come before the jobs are removed. Fresh files stay, stale ones are deleted
            // and reported as postponed; a stamp left behind doesn't make them fresh, as IsFresh
            // also asks for the file.
            foreach (Job job in jobs.Where(job => !order.IsFirst(NameOf(job)) && !IsFresh(job)))
            {
                // What was made of him before may not fit the game any more.
                string file = FileOf(context.Output, job.Id, job.Part);
                File.Delete(file);
                context.Postpone(file);
            }

            jobs.RemoveAll(job => !order.IsFirst(NameOf(job)));
        }

        var errands = new Errands<Job>(jobs, job => FileOf(context.Output, job.Id, job.Part));
        // One thread for each core, taking jobs until none is left. GetResult throws the first
        // failure as it is and not in an AggregateException, so Bake can still catch a
        // BrokenLineException from a thread; the other threads work through the remaining jobs
        // first.
        Task.WhenAll(Enumerable.Range(0, Environment.ProcessorCount).Select(_ => Task.Factory.StartNew(
            () =>
            {
                while (errands.Take() is { } next)
                {
                    Make(next);
                    context.Advance((float)Interlocked.Increment(ref done) / jobs.Count);
                }
            },
            CancellationToken.None, TaskCreationOptions.LongRunning, TaskScheduler.Default))).GetAwaiter().GetResult();

        void Make(Job job)
        {
            if (IsFresh(job))
            {
                return;
            }

            string draft = Path.Combine(stamps, job.Id + ".draft"), stampFile = StampFileOf(job);
            // Deleted before the work and written after it: if the bake breaks off in between, the
            // person has no stamp and is made again.
            File.Delete(stampFile);
            using (var writer = new BinaryWriter(File.Create(draft)))
            {
                PersonModel model = new Sculptor(new Tailor(job.Person, marks), job.Kind == Kind.Crowd, job.Part).Build();
                Growth.Apply(model, job.Person);
                model.Write(writer);
            }

            // Whole at once: somebody may be waiting for it.
            File.Move(draft, FileOf(context.Output, job.Id, job.Part), true);
            File.WriteAllText(stampFile, StampOf(job));
            Interlocked.Increment(ref made);
        }

        string StampFileOf(Job job) => Path.Combine(stamps, job.Id + ".txt");

        // Whatever shapes a person has to be in the source, the name or the code stamp, or a
        // change to it leaves the old file in place.
        string StampOf(Job job) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes($"{code}\n{job.Id}\n{job.Person.Name}\n{job.Source}")));

        bool IsFresh(Job job) => File.Exists(FileOf(context.Output, job.Id, job.Part)) && File.Exists(StampFileOf(job)) && File.ReadAllText(StampFileOf(job)) == StampOf(job);

        // After an excerpt the wanted files are only a few, and everybody else's would be deleted.
        if (only == null)
        {
            foreach (string old in Directory.EnumerateFiles(context.Output, "*.person", SearchOption.AllDirectories).Where(file => !wanted.Contains(file)).ToArray())
            {
                File.Delete(old);
            }
        }

        if (!IsLater)
        {
            File.WriteAllLines(Path.Combine(context.Output, "people.txt"), everybody.Select(person => $"{GroupOf(cast, person)} {person.Id}"));
        }

        int parts = jobs.Count(job => job.Part != null);
        context.Report($"{jobs.Count - parts} people and {parts} parts of costumes, {made} of them new");
    }

    /// <summary>Whether it makes what can wait: the clothes of everybody who can be played after the first.</summary>
    protected virtual bool IsLater => false;

    /// <summary>
    /// ID.person for whole people, parts/ID.person for parts: an empty piece adds nothing in
    /// Path.Combine.
    /// </summary>
    protected virtual string FileOf(string folder, string id, Part? part) => Path.Combine(folder, part == null ? "" : "parts", id + ".person");

    /// <summary>
    /// Asks PartsOf for the same leaders as a bake with IsLater set, so a derived class can learn
    /// the ids without baking.
    /// </summary>
    protected static IEnumerable<string> LaterParts(string content)
    {
        HashSet<string> worn = [.. Worn(content)];
        return PartsOf(Read(content).Wardrobe, true).Where(job => worn.Contains(PartOf(job))).Select(job => job.Id);
    }

    /// <summary>How he is called among all that is baked.</summary>
    private static string NameOf(Job job) => job.Part == null ? "people/" + job.Id : "people/parts/" + job.Id;

    /// <summary>
    /// Cuts at the first hyphen, so ida-top-own gives top-own; a leader's id must not contain a
    /// hyphen itself.
    /// </summary>
    private static string PartOf(Job job) => job.Id[(job.Id.IndexOf('-') + 1)..];

    private enum Kind
    {
        Named, Crowd, Part,
    }

    /// <summary>One file to make.</summary>
    private sealed record Job(string Id, Person Person, string Source, Kind Kind, Part? Part);

    /// <summary>Head, hair, top, bottom and shoes of each leader, his own and those of the wardrobe: ID-PART-NAME.</summary>
    private static IEnumerable<Job> PartsOf(WardrobeFile wardrobe, bool ofLater)
    {
        foreach (Person leader in ofLater ? wardrobe.Leaders.Skip(1) : wardrobe.Leaders.Take(1))
        {
            foreach (Part part in Enum.GetValues<Part>())
            {
                // A head that may wear any hair shows no trace of its own.
                Person own = part == Part.Head ? leader.With(leader.Wear, "none", leader.HairColor) : leader;
                yield return new Job(Name(leader, part, "own"), own, leader.Source, Kind.Part, part);
            }

            foreach (WardrobeFile.Item item in wardrobe.Items)
            {
                // An item with a style is hair and leaves the clothes alone; any other replaces
                // the garments of its part and keeps the hair. Both sources go into the stamp, so
                // a change to either makes the part anew.
                Person dressed = item.Style.Length > 0 ? leader.With(leader.Wear, item.Style, item.Color) : leader.With(WithPart(leader, item), leader.HairStyle, leader.HairColor);
                yield return new Job(Name(leader, item.Part, item.Id), dressed, leader.Source + item.Source, Kind.Part, item.Part);
            }
        }

        static string Name(Person leader, Part part, string id) => $"{leader.Id}-{part.ToString().ToLowerInvariant()}-{id}";
    }

    /// <summary>Tops are cut to hang over the leader's trousers, trousers to stand on his shoes.</summary>
    private static List<Garment> WithPart(Person leader, WardrobeFile.Item item) =>
        [.. leader.Wear.Where(garment => Tailor.PartOf(garment.Name) != item.Part), .. leader.Woman ? item.WomensWear : item.Wear];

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
        everybody.AddRange(Enumerable.Range(1, PupilCount).Select(townsfolk.MakePupil));
        everybody.AddRange(Enumerable.Range(1, ChildCount).Select(townsfolk.MakeChild));
        return [.. everybody];
    }

    /// <summary>
    /// Person defines no equality of its own, so this looks for the very same object; a copy made
    /// by With would not count as named.
    /// </summary>
    private static string GroupOf(CastFile cast, Person person) =>
        cast.People.Contains(person) ? "named" : Townsfolk.IsOne(person.Id) ? "townsfolk" : "gang";

    private static Person MemberOf(CastFile cast, Gang gang, int number)
    {
        Person body = cast.Members[number];
        // Skirts and blouses are for women; apart from that the leaders wear the first suit, and the others take turns.
        bool forWomen = gang.Suits.Count > 1 && cast.ReadWear(gang.Suits[1]).Exists(garment => garment.Name is "skirt" or "kebaya");
        // With a second suit, women wear it. Men do too at numbers 0, 2 and 4, unless it holds a
        // skirt or kebaya; from 6 on they keep the first. So a man at number 2 becomes ID-3 in the
        // second suit.
        int suit = gang.Suits.Count > 1 && (body.Woman || !forWomen && number % 2 == 0 && number < 6) ? 1 : 0;
        // Traits are copied one by one: one added to Person has to be named here too, or gang
        // members get its default.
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
        // Sorted, so that the order in which the disk lists files doesn't change the hash. The
        // marks go in as well, so a change to them makes everybody anew.
        foreach (string file in Sources.Select(source => Path.Combine(context.Repository, "src", source))
            .SelectMany(source => File.Exists(source) ? [source] : Directory.GetFiles(source, "*.cs")).Order(StringComparer.Ordinal)
            .Append(Path.Combine(context.Content, "people", "marks.txt")))
        {
            hash.AppendData(File.ReadAllBytes(file));
        }

        return Convert.ToHexString(hash.GetHashAndReset());
    }
}
