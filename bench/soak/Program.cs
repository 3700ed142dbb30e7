using Corvane.Soak.Saving;

namespace Corvane.Soak;

/// <summary>Runs that take too long for the tests: dotnet run --project bench/soak -- saves 200.</summary>
internal static class Program
{
    private static int Main(string[] arguments) => arguments switch
    {
        ["saves"] => KilledGames.Run(200),
        ["saves", var kills] => KilledGames.Run(int.Parse(kills)),
        ["save-until-killed", var folder] => KilledGames.SaveUntilKilled(folder),
        _ => Explain(),
    };

    private static int Explain()
    {
        Console.Error.WriteLine("saves [KILLS]   kills the game again and again while it saves");
        return 2;
    }
}
