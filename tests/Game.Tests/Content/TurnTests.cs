/*
 * Checks that Turn.Take gives a lock path to one holder at a time and reports a path that cannot
 * exist. Take blocks its caller while it waits, so the helper runs it on the thread pool and the
 * tests put a time limit on the task.
 */
using Corvane.ContentBuilder.Baking;

namespace Corvane.Game.Tests.Content;

public sealed class TurnTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-turn-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public async Task One_build_goes_first_even_where_none_has_been_and_the_next_waits()
    {
        string path = Path.Combine(_folder, "missing", "content.lock");
        IDisposable first = await Take(path).WaitAsync(TimeSpan.FromSeconds(60));
        Task<IDisposable> second = Take(path);
        // The delay has to win: a second Take unfinished after 300 ms is waiting for the first to
        // be disposed.
        Assert.NotSame(second, await Task.WhenAny(second, Task.Delay(300)));
        first.Dispose();
        (await second.WaitAsync(TimeSpan.FromSeconds(60))).Dispose();
    }

    [Fact]
    public async Task Where_no_file_can_be_it_says_so_instead_of_waiting()
    {
        string file = Path.Combine(_folder, "file");
        // A plain file stands where a folder is needed, so no lock can be made below it.
        File.WriteAllText(file, "");
        await Assert.ThrowsAnyAsync<IOException>(() => Take(Path.Combine(file, "content.lock")).WaitAsync(TimeSpan.FromSeconds(60)));
    }

    private static Task<IDisposable> Take(string path) => Task.Run(() => Turn.Take(path));
}
