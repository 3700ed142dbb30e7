using System.Diagnostics;
using Corvane.Engine.Storage;

namespace Corvane.Engine.Tests.Storage;

/// <summary>A game that does nothing but save, in a process of its own that can be killed.</summary>
internal static class SavingProcess
{
    public const string SaveFile = "slot" + SaveFiles.Ending;

    public static Process Start(string folder) => Process.Start(new ProcessStartInfo("dotnet", ["exec", typeof(SavingProcess).Assembly.Location, "save", folder])
    {
        RedirectStandardOutput = true,
    })!;

    /// <summary>Writes ever higher numbers, each under two names, and says which one is on the disk.</summary>
    public static void Run(string folder)
    {
        using var host = new Host(new HostOptions { SavesFolder = folder, ContentFolder = folder });
        SynchronizationContext.SetSynchronizationContext(null);
        int number = host.Saves.Exists(SaveFile) ? host.Saves.Load<int>(SaveFile, "first") : 0;
        string filling = new('x', 50_000);
        while (true)
        {
            number++;
            host.Saves.Save(SaveFile, [SaveEntry.Of("first", number), SaveEntry.Of("filling", filling), SaveEntry.Of("second", number)]).Wait();
            Console.WriteLine(number);
        }
    }
}
