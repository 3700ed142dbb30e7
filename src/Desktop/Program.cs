namespace Corvane.Desktop;

internal static class Program
{
    private static int Main(string[] arguments)
    {
        try
        {
            return DesktopGame.Run(StartOptions.Read(arguments));
        }
        catch (Exception problem) when (problem is PlatformNotSupportedException or ArgumentException or FormatException or IOException or InvalidDataException)
        {
            Console.Error.WriteLine(problem.Message);
            return 2;
        }
    }
}
