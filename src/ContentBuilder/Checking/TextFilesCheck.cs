/*
 * Runs the bakers' own reading code over the authored text folders, side by side, and gathers what
 * goes wrong as ContentProblems. Each folder has a reader in s_readers that adds problems to a
 * list or throws; Read turns a throw into problems as well, so one folder's failure does not stop
 * the others. Where an exception names no place, the line last noted in TextLines on that thread
 * stands in. Problems of different folders come in no fixed order.
 */
using System.Text.RegularExpressions;
using Corvane.ContentBuilder.Animals;
using Corvane.ContentBuilder.Fonts;
using Corvane.ContentBuilder.Interface;
using Corvane.ContentBuilder.People;
using Corvane.ContentBuilder.Props;
using Corvane.ContentBuilder.Rooms;
using Corvane.ContentBuilder.Sound;
using Corvane.ContentBuilder.Sound.Music;
using Corvane.ContentBuilder.Town;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Painting;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine.Content;
using Corvane.Engine.Effects;

namespace Corvane.ContentBuilder.Checking;

/// <summary>Reads the text files as their bakers do, and builds from them what shows mistakes between one file and the next.</summary>
internal static partial class TextFilesCheck
{
    /// <summary>
    /// The key is the folder under the content, the name Run selects by and the front of the paths
    /// in ProblemsOf; through Folders it also becomes an input of TextFilesBaker. What a reader
    /// builds is dropped, only its problems and exceptions count. Readers run at the same time, so
    /// they must not share state that changes.
    /// </summary>
    private static readonly Dictionary<string, Action<string, List<ContentProblem>>> s_readers = new()
    {
        ["animals"] = AnimalBaker.Check,
        ["effects"] = static (content, _) => EffectFile.Read(Path.Combine(content, EffectFile.Path)),
        ["interface"] = static (content, _) =>
        {
            LetterBaker.CheckIcons(content);
            ShapeFile.Read(content, "interface/signs.txt");
            ShapeFile.Read(content, "interface/things.txt");
        },
        ["people"] = static (content, problems) =>
        {
            PeopleBaker.Check(content);
            FindDoubles(content, problems);
        },
        ["props"] = static (content, _) => PropBaker.Check(content),
        ["rooms"] = static (content, _) => RoomBaker.Check(content),
        ["shaders"] = static (content, problems) => problems.AddRange(ShaderCheck.Run(content)),
        ["sound"] = CheckSound,
        ["town"] = static (content, _) =>
        {
            string folder = Path.Combine(content, "town");
            IReadOnlyList<Sign> signs = Sign.Read(Path.Combine(folder, "signs.txt"));
            new SheetPainter(InterFont.Load("Bold"), InterFont.Load("SemiBold")).Paint(signs, Goods.Read(Path.Combine(folder, "goods.txt")));
            TownPlan plan = TownPlan.Read(Path.Combine(folder, "plan.txt"));
            new PlacesWriter(new TownLayout(plan, signs, Trades.Read(folder))).Write([]);
            foreach (PlanLine line in plan.Lines.Where(line => line.Keyword != "style"))
            {
                line.CheckOptions();
            }
        },
    };

    public static IEnumerable<string> Folders => s_readers.Keys;

    /// <param name="content">The authored content.</param>
    /// <param name="folders">Only these; all where none is named.</param>
    public static IReadOnlyList<ContentProblem> Run(string content, params string[] folders) =>
        [.. s_readers.Where(reader => folders.Length == 0 || folders.Contains(reader.Key)).AsParallel().SelectMany(reader => Read(reader.Key, content, reader.Value))];

    /// <summary>Of two people with one name the second would stand wherever the first is meant.</summary>
    private static void FindDoubles(string content, List<ContentProblem> problems)
    {
        const string Person = "person ";
        var known = new HashSet<string>();
        foreach ((int i, string line) in File.ReadLines(Path.Combine(content, "people", "cast.txt")).Index())
        {
            if (line.StartsWith(Person, StringComparison.Ordinal) && line[Person.Length..].Split(' ')[0] is var id && !known.Add(id))
            {
                problems.Add(new ContentProblem("people/cast.txt", i + 1, $"there is a person '{id}' above already"));
            }
        }
    }

    private static void CheckSound(string content, List<ContentProblem> problems)
    {
        IReadOnlyList<SheetLine> drumLines = Lines("drums.txt"), effectLines = Lines("effects.txt");
        foreach (SheetLine line in drumLines.Concat(effectLines).Where(line => !line.IsIndented && line.Words[0] is not ("sound" or "drum")))
        {
            problems.Add(new ContentProblem(line.File, line.Number, $"'{line.Words[0]}' begins nothing; write 'sound NAME' or 'drum NAME'"));
        }

        // Drums are read first because both the effects and the score are checked against the kit.
        var drums = new DrumKit(Recipe.Read(drumLines, problems.Add), problems.Add);
        foreach (Recipe effect in Recipe.Read(effectLines, problems.Add))
        {
            if (drums.Missing(effect) is string missing)
            {
                problems.Add(new ContentProblem(effect.File, effect.Line, $"{effect.Name} plays without '{missing}', which is no drum"));
            }
        }

        // ToList finishes the reading first: the score reader itself reports into problems, which
        // AddRange is about to grow.
        problems.AddRange(new ScoreReader(drums, problems.Add).Read(Lines("music.txt")).SelectMany(ScoreCheck.Look).ToList());

        IReadOnlyList<SheetLine> Lines(string name) => SheetLine.Read(Path.Combine(content, "sound", name), $"sound/{name}");
    }

    private static List<ContentProblem> Read(string folder, string content, Action<string, List<ContentProblem>> read)
    {
        List<ContentProblem> problems = [];
        // Threads of the pool are used again, and the place is kept per thread: without this a
        // failure before the first line could be told at a line of another folder.
        TextLines.Return("", 0);
        try
        {
            read(content, problems);
        }
        catch (Exception failure)
        {
            // What the reader added before it failed is kept. Of several failures bundled in one
            // AggregateException only the first is told.
            problems.AddRange(ProblemsOf(folder, failure is AggregateException several ? several.Flatten().InnerExceptions[0] : failure));
        }

        return problems;
    }

    /// <summary>
    /// Goes from the surest place to the vaguest: exceptions that carry one, a message that begins
    /// with one, then the line last at work.
    /// </summary>
    private static IReadOnlyList<ContentProblem> ProblemsOf(string folder, Exception failure)
    {
        switch (failure)
        {
            case ContentCheckException check:
                return check.Problems;
            case ContentException mistake:
                return [mistake.Problem];
            case BrokenLineException broken:
                return [new ContentProblem($"{folder}/{Path.GetFileName(broken.File)}", broken.Line, broken.What)];
        }

        if (PlaceInFront().Match(failure.Message) is { Success: true } told)
        {
            return [new ContentProblem($"{folder}/{told.Groups["file"].Value}", int.Parse(told.Groups["line"].ValueSpan), told.Groups["text"].Value.TrimEnd('.'))];
        }

        (string file, int number) = TextLines.At;
        string text = failure is IndexOutOfRangeException or ArgumentOutOfRangeException ? "a word or a number is missing here" : failure.Message.TrimEnd('.');
        return [new ContentProblem(file.Length > 0 ? $"{folder}/{file}" : folder, Math.Max(1, number), text)];
    }

    [GeneratedRegex(@"^(?<file>[\w-]+\.txt):(?<line>\d+): (?<text>.*)$", RegexOptions.Singleline)]
    private static partial Regex PlaceInFront();
}
