using System.Diagnostics;
using System.Globalization;
using Corvane.ContentBuilder.Baking;
using Corvane.ContentBuilder.Checking;
using Corvane.ContentBuilder.Town;
using Corvane.Engine.Content;

namespace Corvane.ContentBuilder;

internal static class Program
{
    /// <summary>Every baker of the game; each says which others go before it.</summary>
    internal static IReadOnlyList<Baker> Bakers =>
        [.. typeof(Program).Assembly.GetTypes().Where(type => type.IsSubclassOf(typeof(Baker)) && !type.IsAbstract)
            .OrderBy(type => type.FullName, StringComparer.Ordinal).Select(type => (Baker)Activator.CreateInstance(type)!)];

    private static int Main(string[] arguments)
    {
        CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
        if (arguments.Length == 0)
        {
            Console.Error.WriteLine("usage: Corvane.ContentBuilder REPOSITORY [--force] [--progress] [--first | --behind] [--only OUTPUT...] | town-check | town-signs | town-map FILE.png");
            return 2;
        }

        if (TownTools.Knows(arguments[0]))
        {
            return TownTools.Run(Directory.GetCurrentDirectory(), arguments);
        }

        string repository = Path.GetFullPath(arguments[0]);
        bool isBehindGame = arguments.Contains("--behind");
        if (isBehindGame)
        {
            // Somebody plays meanwhile. Threads take this over from the one that begins them.
            Process.GetCurrentProcess().PriorityClass = ProcessPriorityClass.Idle;
            Errands.Listen(Console.In);
        }

        // Several projects of one build ask for the content at the same time; the first one makes it.
        using IDisposable turn = Turn.Take(Path.Combine(repository, "artifacts", "content.lock"));
        try
        {
            int only = Array.IndexOf(arguments, "--only");
            IEnumerable<Baker> wanted = only < 0 ? Bakers : Bakers.Where(baker => baker is TextFilesBaker || arguments.AsSpan(only + 1).Contains(baker.Output));
            Action<int>? progress = arguments.Contains("--progress") ? static percent => Console.WriteLine($"progress {percent}") : null;
            Action<string>? postpone = arguments.Contains("--first") ? static file => Console.WriteLine($"later {file}") : null;
            new BakeRun(repository, Console.Out) { Progress = progress, Postpone = postpone, IsBehindGame = isBehindGame }.Run(wanted, arguments.Contains("--force"));
            return 0;
        }
        catch (ContentCheckException failure)
        {
            foreach (ContentProblem problem in failure.Problems)
            {
                // The form in which builds and editors recognise the place of an error.
                Console.WriteLine($"content/{problem.File}({problem.Line}): error CONTENT: {problem.Text}");
            }

            return 1;
        }
        catch (Exception failure)
        {
            // A build that is asked to be quiet shows nothing but errors of this form.
            Console.WriteLine($"content: error CONTENT: {failure.GetType().Name}: {failure.Message.ReplaceLineEndings(" ")}");
            Console.Error.WriteLine(failure);
            return 1;
        }
    }
}
