using System.Runtime.InteropServices;
using Raylib_cs;

namespace Corvane.Desktop;

/// <summary>
/// Finds the clicks that begin and end while one picture is painted: the window library only tells which buttons are down
/// afterwards. An X server tells each press on its own; without one there are none to find.
/// </summary>
internal sealed unsafe class QuickClicks : IDisposable
{
    private const int Buttons = 5, GenericEvent = 35, RawButtonPress = 15, AllMasterDevices = 1;

    /// <summary>What the X server calls left, middle, right; 4 to 7 are the wheel.</summary>
    private static readonly sbyte[] s_buttons =
        [-1, (sbyte)MouseButton.Left, (sbyte)MouseButton.Middle, (sbyte)MouseButton.Right, -1, -1, -1, -1, (sbyte)MouseButton.Side, (sbyte)MouseButton.Extra];

    private readonly nint _server;
    private readonly int _extension;

    /// <summary>Presses that the server told and the window didn't show, or shown ones of which the server still has to tell.</summary>
    private readonly int[] _hidden = new int[Buttons];
    private readonly int[] _hiddenBefore = new int[Buttons];
    private readonly byte[] _order = new byte[s_buttons.Length];

    public QuickClicks()
    {
        if (!OperatingSystem.IsLinux())
        {
            return;
        }

        try
        {
            _server = XOpenDisplay(0);
            int major = 2, minor = 2;
            if (_server == 0 || XQueryExtension(_server, "XInputExtension", out _extension, out _, out _) == 0 || XIQueryVersion(_server, ref major, ref minor) != 0)
            {
                Dispose();
                _server = 0;
                return;
            }

            int wanted = 1 << RawButtonPress;
            var mask = new EventMask { Device = AllMasterDevices, Length = sizeof(int), Bits = &wanted };
            XISelectEvents(_server, XDefaultRootWindow(_server), &mask, 1);
            XFlush(_server);
            XGetPointerMapping(_server, _order, _order.Length);
        }
        catch (Exception missing) when (missing is DllNotFoundException or EntryPointNotFoundException)
        {
            _server = 0;
        }
    }

    /// <summary>How many presses of a button went by unseen. Ask for each once whenever the window's events were fetched.</summary>
    public int Take(MouseButton button)
    {
        ref int hidden = ref _hidden[(int)button], before = ref _hiddenBefore[(int)button];
        hidden -= Raylib.IsMouseButtonPressed(button) ? 1 : 0;

        // Window and server may tell of the same press one fetch apart.
        int found = Math.Max(0, Math.Min(hidden, before));
        hidden = hidden < 0 && before < 0 ? 0 : hidden - found;
        before = hidden;
        return found;
    }

    /// <summary>Takes in what the server told since the last time.</summary>
    public void Listen()
    {
        if (_server == 0)
        {
            return;
        }

        bool isOurs = Raylib.IsWindowFocused() && (Raylib.IsCursorHidden() || Raylib.IsCursorOnScreen());
        XEvent told;
        while (XPending(_server) > 0)
        {
            XNextEvent(_server, &told);
            if (told.Type != GenericEvent || told.Extension != _extension || XGetEventData(_server, &told) == 0)
            {
                continue;
            }

            int place = ((RawEvent*)told.Data)->Button - 1, button = (uint)place < _order.Length ? _order[place] : 0;
            if (isOurs && button < s_buttons.Length && s_buttons[button] >= 0)
            {
                _hidden[s_buttons[button]]++;
            }

            XFreeEventData(_server, &told);
        }
    }

    public void Dispose()
    {
        if (_server != 0)
        {
            XCloseDisplay(_server);
        }
    }

    [StructLayout(LayoutKind.Explicit, Size = 192)]
    private struct XEvent
    {
        [FieldOffset(0)] public int Type;
        [FieldOffset(32)] public int Extension;
        [FieldOffset(48)] public nint Data;
    }

    [StructLayout(LayoutKind.Explicit)]
    private struct RawEvent
    {
        [FieldOffset(56)] public int Button;
    }

    private struct EventMask
    {
        public int Device;
        public int Length;
        public int* Bits;
    }

    [DllImport("libX11.so.6")] private static extern nint XOpenDisplay(nint name);
    [DllImport("libX11.so.6")] private static extern int XCloseDisplay(nint server);
    [DllImport("libX11.so.6")] private static extern nuint XDefaultRootWindow(nint server);
    [DllImport("libX11.so.6")] private static extern int XQueryExtension(nint server, [MarshalAs(UnmanagedType.LPStr)] string name, out int opcode, out int firstEvent, out int firstError);
    [DllImport("libX11.so.6")] private static extern int XGetPointerMapping(nint server, byte[] map, int length);
    [DllImport("libX11.so.6")] private static extern int XFlush(nint server);
    [DllImport("libX11.so.6")] private static extern int XPending(nint server);
    [DllImport("libX11.so.6")] private static extern int XNextEvent(nint server, XEvent* told);
    [DllImport("libX11.so.6")] private static extern int XGetEventData(nint server, XEvent* told);
    [DllImport("libX11.so.6")] private static extern void XFreeEventData(nint server, XEvent* told);
    [DllImport("libXi.so.6")] private static extern int XIQueryVersion(nint server, ref int major, ref int minor);
    [DllImport("libXi.so.6")] private static extern int XISelectEvents(nint server, nuint window, EventMask* masks, int count);
}
