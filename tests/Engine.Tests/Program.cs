/*
 * Runs SavingProcess on a folder when started with "save" and that folder's path.
 */
using Corvane.Engine.Tests.Storage;

namespace Corvane.Engine.Tests;

internal static class Program
{
    private static void Main(string[] arguments)
    {
        if (arguments is ["save", var folder])
        {
            SavingProcess.Run(folder);
        }
    }
}
