using System.Runtime.InteropServices;

namespace Corvane.Desktop;

/// <summary>Functions of the player's system that aren't there everywhere.</summary>
internal static class SystemLibrary
{
    /// <summary>The library that draws.</summary>
    public static string Graphics => OperatingSystem.IsWindows() ? "opengl32.dll" : OperatingSystem.IsMacOS() ? "/System/Library/Frameworks/OpenGL.framework/OpenGL" : "libGL.so.1";

    /// <returns>The function's address; 0 where this system has no such library, or the library no such function.</returns>
    public static nint Find(string library, string function) =>
        NativeLibrary.TryLoad(library, out nint loaded) && NativeLibrary.TryGetExport(loaded, function, out nint found) ? found : 0;
}
