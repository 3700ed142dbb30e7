/*
 * Checks that a LogFile also writes what the Log received before it was attached, in the order it
 * came.
 */
using Corvane.Desktop;
using Corvane.Engine;

namespace Corvane.Game.Tests.Core;

public sealed class LogFileTests
{
    [Fact]
    public void What_went_wrong_before_the_file_was_there_stands_in_it_too()
    {
        string folder = Directory.CreateTempSubdirectory("corvane-log-").FullName;
        var log = new Log();
        log.Error("The settings are damaged.");
        using (new LogFile(log, folder))
        {
            log.Warning("It rains.");
        }

        string[] lines = File.ReadAllLines(Assert.Single(Directory.GetFiles(folder)));
        // Drops the 16 characters that stand before the text of each line; a changed prefix length
        // breaks this comparison.
        Assert.Equal(["The settings are damaged.", "It rains."], lines.Select(line => line[16..]));
        Directory.Delete(folder, true);
    }
}
