/*
 * Checks that waiting for a file blocks only while the file is expected, and ends when it appears
 * or when no more are expected. The waiting runs on another thread, and the event Awaited tells
 * the test that it has begun. Both the event and the expected files are static, so the finally
 * block has to clear them for later tests.
 */
using Corvane.Engine.Content;

namespace Corvane.Engine.Tests.Content;

// What is still being made is known to the whole program: whoever expects files is tested alone.
[Collection("Coming files")]
public class ComingFilesTests
{
    [Fact]
    public async Task Whoever_needs_a_file_that_is_still_being_made_waits_for_it_and_for_no_other()
    {
        string folder = Directory.CreateTempSubdirectory().FullName, coming = Path.Combine(folder, "coming"), never = Path.Combine(folder, "never");
        List<string> awaited = [];
        var isAwaited = new TaskCompletionSource();
        ComingFiles.Awaited += Note;
        try
        {
            // Not expected yet, so this returns at once; it also leaves no entry in 'awaited', as
            // the comparison below shows.
            ComingFiles.Await(never);
            ComingFiles.Expect(coming);
            // An expected file counts as existing before it is on the disk.
            Assert.Equal((true, false), (ComingFiles.Exists(coming), ComingFiles.Exists(never)));
            Task waiting = Task.Run(() => ComingFiles.Await(coming));
            await isAwaited.Task.WaitAsync(TimeSpan.FromSeconds(30));
            // After 100 ms the delay must have won, which shows that the wait really blocks.
            Assert.NotSame(waiting, await Task.WhenAny(waiting, Task.Delay(100)));
            File.WriteAllText(coming, "");
            await waiting.WaitAsync(TimeSpan.FromSeconds(30));
            Assert.Equal([coming], awaited);

            // Whoever makes it may also break off.
            ComingFiles.Expect(never);
            waiting = Task.Run(() => ComingFiles.Await(never));
            ComingFiles.ExpectNoMore();
            await waiting.WaitAsync(TimeSpan.FromSeconds(30));
            Assert.False(ComingFiles.Exists(never));
        }
        finally
        {
            ComingFiles.Awaited -= Note;
            ComingFiles.ExpectNoMore();
            Directory.Delete(folder, true);
        }

        void Note(string file)
        {
            awaited.Add(file);
            // Note is called again for the second file, where SetResult would throw.
            isAwaited.TrySetResult();
        }
    }
}
