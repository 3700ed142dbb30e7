/*
 * Runs a play script from the command line and turns its outcome into an exit code: 0 for success,
 * 1 for a script that failed, 2 for wrong use or a problem that is caught. Arguments are read from
 * left to right into an options record, and then the script is played from a file or from standard
 * input.
 */
using System.Globalization;
using Corvane.Desktop.Drawing;

namespace Corvane.Play;

internal static class Program
{
    private static int Main(string[] arguments)
    {
        string? file = null;
        // A record that each switch replaces with a changed copy, so switches add up, and the
        // later one wins where two set the same value.
        var options = new PlayOptions();
        try
        {
            for (int i = 0; i < arguments.Length; i++)
            {
                switch (arguments[i])
                {
                    case "--window":
                        options = options with { HasWindow = true };
                        break;
                    case "--quick":
                        options = options with { HasWindow = true, DrawsOnlyPictures = true };
                        break;
                    // Also fixes the frame at a thirtieth of a second, whatever the options had
                    // before.
                    case "--times":
                        options = options with { HasWindow = true, TimesPictures = true, FrameSeconds = 1.0 / 30.0 };
                        break;
                    case "--fine":
                        // Set on the class itself and not in the options, so it must happen before
                        // the play starts below.
                        Card.IsPretended = true;
                        break;
                    case "--pictures":
                        // Taking the value moves i on, so it isn't read as a switch. If none
                        // follows, the index runs out of the array and the catch below ends with
                        // 2.
                        options = options with { PicturesFolder = arguments[++i] };
                        break;
                    case "--sounds":
                        options = options with { SoundsFolder = arguments[++i] };
                        break;
                    case "--saves":
                        // Made absolute at once, so a later change of the working directory
                        // doesn't move the saves.
                        options = options with { SavesFolder = Path.GetFullPath(arguments[++i]) };
                        break;
                    case "--seed":
                        options = options with { Seed = ulong.Parse(arguments[++i], CultureInfo.InvariantCulture) };
                        break;
                    default:
                        // Anything unknown is taken for the script's name, a mistyped switch too,
                        // and the last one wins.
                        file = arguments[i];
                        break;
                }
            }

            if (file == null)
            {
                Console.Error.WriteLine("usage: Play FILE|- [--window|--quick] [--fine] [--pictures DIR] [--sounds DIR] [--times] [--saves DIR] [--seed N]");
                return 2;
            }

            PlayResult result = file == "-" ? PlayScript.PlayAsWritten(Console.In, options, Console.Out) : PlayScript.PlayFile(file, options, Console.Out);
            Console.WriteLine(result);
            return result.HasSucceeded ? 0 : 1;
        }
        catch (Exception problem) when (problem is IOException or PlatformNotSupportedException or FormatException or IndexOutOfRangeException or InvalidDataException)
        {
            Console.Error.WriteLine(problem.Message);
            return 2;
        }
    }
}
