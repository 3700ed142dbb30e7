using System.Runtime.InteropServices;

namespace Corvane.Desktop;

/// <summary>Functions of the player's system that aren't there everywhere.</summary>
internal static class SystemLibrary
{
    /// <returns>The function's address; 0 where this system has no such library, or the library no such function.</returns>
    public static nint Find(string library, string function) =>
        NativeLibrary.TryLoad(library, out nint loaded) && NativeLibrary.TryGetExport(loaded, function, out nint found) ? found : 0;
}
