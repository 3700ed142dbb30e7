/*
 * Turns each .play file in the Scripts folder beside the built tests into one test case. A case
 * plays its script through PlayScript with a saves folder of its own and fails with the result and
 * the whole output.
 */
using Corvane.Play;

namespace Corvane.Game.Tests.Flow;

[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class PlayScriptTests : IDisposable
{
    /// <summary>A script of this ending goes on from the saves of the one before.</summary>
    private const string Again = "-again";

    private static readonly string s_folder = Path.Combine(AppContext.BaseDirectory, "Scripts");

    /// <summary>
    /// xUnit makes a new instance for each case, so no case finds the saves of another.
    /// </summary>
    private readonly string _saves = Directory.CreateTempSubdirectory("corvane-scripts-").FullName;

    public static TheoryData<string> Scripts => [.. Directory.GetFiles(s_folder, "*.play").Select(file => Path.GetFileNameWithoutExtension(file)).Order(StringComparer.Ordinal)];

    public void Dispose() => Directory.Delete(_saves, true);

    [Theory]
    [MemberData(nameof(Scripts))]
    public void Every_step_of_every_script_holds(string script)
    {
        if (script.EndsWith(Again, StringComparison.Ordinal))
        {
            // For "market-again" this plays "market" first, into the same folder; if that fails,
            // the second isn't begun.
            Play(script[..^Again.Length]);
        }

        Play(script);
    }

    private void Play(string script)
    {
        var output = new StringWriter();
        PlayResult result = PlayScript.PlayFile(Path.Combine(s_folder, script + ".play"), new PlayOptions { SavesFolder = _saves }, output);
        Assert.True(result.HasSucceeded, $"{script}:\n{result}\n{output}");
    }
}
