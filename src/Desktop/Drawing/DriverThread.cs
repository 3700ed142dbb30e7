using System.Runtime.InteropServices;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// Where there is no graphics card the driver sorts everything that is drawn on a single core. It can do so beside the game
/// instead of holding it up, if it is told before the window opens. Cards have their own ways and are left alone.
/// </summary>
internal static unsafe class DriverThread
{
    private const int IsAccelerated = 0x8186;

    public static void Ask()
    {
        // The driver doesn't see what .NET keeps for itself. What somebody has already set stays.
        var set = (delegate* unmanaged<byte*, byte*, int, int>)SystemLibrary.Find("libc.so.6", "setenv");
        if (OperatingSystem.IsLinux() && set != null && IsProcessor())
        {
            fixed (byte* name = "mesa_glthread"u8, on = "true"u8, messages = "MESA_DEBUG"u8, none = "silent"u8)
            {
                _ = set(name, on, 0);

                // It would tell whoever looks at the console that it was told.
                _ = set(messages, none, 0);
            }
        }
    }

    /// <summary>Whether the driver of the screen says that no card helps it.</summary>
    private static bool IsProcessor()
    {
        const string Screen = "libX11.so.6";
        var share = (delegate* unmanaged<int>)SystemLibrary.Find(Screen, "XInitThreads");
        var open = (delegate* unmanaged<byte*, nint>)SystemLibrary.Find(Screen, "XOpenDisplay");
        var number = (delegate* unmanaged<nint, int>)SystemLibrary.Find(Screen, "XDefaultScreen");
        var list = (delegate* unmanaged<nint, int, nint>)SystemLibrary.Find(SystemLibrary.Graphics, "glXQueryExtensionsString");
        var find = (delegate* unmanaged<byte*, nint>)SystemLibrary.Find(SystemLibrary.Graphics, "glXGetProcAddressARB");
        if (share == null || open == null || number == null || list == null || find == null)
        {
            return false;
        }

        // It stays open: a virtual screen begins anew when its last guest leaves, and would refuse the window meanwhile.
        _ = share();
        nint display = open(null);
        if (display == 0 || Marshal.PtrToStringAnsi(list(display, number(display)))?.Contains("GLX_MESA_query_renderer", StringComparison.Ordinal) != true)
        {
            return false;
        }

        fixed (byte* name = "glXQueryRendererIntegerMESA"u8)
        {
            uint isAccelerated = 1;
            var ask = (delegate* unmanaged<nint, int, int, int, uint*, int>)find(name);
            return ask != null && ask(display, number(display), 0, IsAccelerated, &isAccelerated) != 0 && isAccelerated == 0;
        }
    }
}
