/*
 * Reads the arguments, then runs the game and returns its exit code. Expected problems in either
 * step become a message on the error output and code 2, while other exceptions pass through.
 */
using Corvane.Desktop.Drawing;

namespace Corvane.Desktop;

internal static class Program
{
    private static int Main(string[] arguments)
    {
        StartOptions options;
        try
        {
            options = StartOptions.Read(arguments);
            Card.IsPretended = options.IsFine;
        }
        catch (Exception problem) when (problem is ArgumentException or FormatException)
        {
            Console.Error.WriteLine(problem.Message);
            return 2;
        }

        try
        {
            return DesktopGame.Run(options);
        }
        catch (Exception problem) when (problem is PlatformNotSupportedException or ArgumentException or FormatException or IOException or UnauthorizedAccessException or InvalidDataException)
        {
            Console.Error.WriteLine(problem.Message);
            // Only options that were read can ask for a window, so bad arguments reach the console
            // alone.
            if (options.IsForPlayer)
            {
                FailureWindow.Show(problem.Message);
            }

            return 2;
        }
    }
}
