using System.Globalization;
using System.Runtime.InteropServices;

namespace Corvane.Desktop;

/// <summary>Finds out whether this computer has a screen to touch and no keyboard.</summary>
internal static partial class TouchScreen
{
    private const string LinuxDevices = "/proc/bus/input/devices";

    /// <summary>What Windows calls the number of fingers it can follow, and whether the keyboard is there.</summary>
    private const int Fingers = 95, HasKeyboard = 0x2003;

    /// <summary>Linux: the device lies on the picture; it follows several fingers; it has the letters from Q to P.</summary>
    private const ulong Direct = 1 << 1, SeveralFingers = 1UL << 53, Letters = 0x3FFUL << 16;

    public static bool IsAlone => OperatingSystem.IsWindows() ? GetSystemMetrics(Fingers) > 0 && GetSystemMetrics(HasKeyboard) == 0
        : OperatingSystem.IsLinux() && File.Exists(LinuxDevices) && IsAloneAmong(File.ReadAllText(LinuxDevices));

    /// <param name="devices">As Linux lists them, a paragraph each.</param>
    internal static bool IsAloneAmong(string devices)
    {
        string[] all = devices.Split("\n\n");
        return Array.Exists(all, static one => (Read(one, "PROP") & Direct) != 0 && (Read(one, "ABS") & SeveralFingers) != 0)
            && !Array.Exists(all, static one => (Read(one, "KEY") & Letters) == Letters);
    }

    /// <summary>The lowest of the words in which a device says what it has.</summary>
    private static ulong Read(string device, string what)
    {
        string start = $"B: {what}=";
        string? line = Array.Find(device.Split('\n'), line => line.StartsWith(start, StringComparison.Ordinal));
        return ulong.TryParse(line?[start.Length..].Trim().Split(' ')[^1], NumberStyles.HexNumber, CultureInfo.InvariantCulture, out ulong word) ? word : 0;
    }

    [LibraryImport("user32.dll")]
    private static partial int GetSystemMetrics(int index);
}
