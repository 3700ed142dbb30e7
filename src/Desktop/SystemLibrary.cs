using System.Runtime.InteropServices;

namespace Corvane.Desktop;

/// <summary>Functions of the player's system that aren't there everywhere.</summary>
internal static unsafe class SystemLibrary
{
    private static readonly delegate* unmanaged<nint, nint, int, int> s_advise = (delegate* unmanaged<nint, nint, int, int>)Find("libc.so.6", "madvise");

    /// <summary>Whether this system can be told what memory is needed for.</summary>
    public static bool CanAdvise => s_advise != null;

    /// <summary>The library that draws.</summary>
    public static string Graphics => OperatingSystem.IsWindows() ? "opengl32.dll" : OperatingSystem.IsMacOS() ? "/System/Library/Frameworks/OpenGL.framework/OpenGL" : "libGL.so.1";

    /// <summary>Tells the system what some pages of the game's memory are needed for, or that they aren't.</summary>
    public static void Advise(nint from, nint length, int need)
    {
        if (s_advise != null)
        {
            _ = s_advise(from, length, need);
        }
    }

    /// <returns>The function's address; 0 where this system has no such library, or the library no such function.</returns>
    public static nint Find(string library, string function) =>
        NativeLibrary.TryLoad(library, out nint loaded) && NativeLibrary.TryGetExport(loaded, function, out nint found) ? found : 0;
}
