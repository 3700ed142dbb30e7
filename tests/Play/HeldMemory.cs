using System.Runtime.InteropServices;

namespace Corvane.Play;

/// <summary>What the system gives this program, and who in it holds how much. In megabytes.</summary>
/// <param name="All">What lies in the computer's memory now.</param>
/// <param name="Files">Code and other files in it, which it could drop at any time.</param>
/// <param name="Objects">What the game's own objects took when they were last counted.</param>
/// <param name="Heap">What the runtime keeps for objects, with its holes and what is ready for new ones.</param>
/// <param name="Libraries">What libraries use: without a graphics card also meshes and textures.</param>
/// <param name="Freed">What libraries have given back, and the system hasn't got yet.</param>
public readonly record struct HeldMemory(double All, double Files, double Objects, double Heap, double Libraries, double Freed)
{
    private const double Megabyte = 1e6;

    public static HeldMemory Now()
    {
        GCMemoryInfo heap = GC.GetGCMemoryInfo(GCKind.Any);
        LibraryMemory libraries = AskLibraries();
        string[] pages = File.ReadAllText("/proc/self/statm").Split(' ');
        return new HeldMemory(Pages(pages[1]), Pages(pages[2]), (heap.HeapSizeBytes - heap.FragmentedBytes) / Megabyte, heap.TotalCommittedBytes / Megabyte,
            (libraries.Used + libraries.Large) / Megabyte, libraries.Free / Megabyte);
    }

    public override string ToString() =>
        FormattableString.Invariant($"{All:0} MB: files {Files:0}, objects {Objects:0} in a heap of {Heap:0}, libraries {Libraries:0}, freed by them {Freed:0}");

    /// <summary>Only what the system sees: quick enough for every picture.</summary>
    public static double AllNow() => Pages(File.ReadAllText("/proc/self/statm").Split(' ')[1]);

    private static double Pages(string count) => long.Parse(count) * Environment.SystemPageSize / Megabyte;

    [DllImport("libc.so.6", EntryPoint = "mallinfo2")]
    private static extern LibraryMemory AskLibraries();

    [StructLayout(LayoutKind.Sequential)]
    private readonly struct LibraryMemory
    {
        private readonly nuint _arena, _freePieces, _quickPieces, _largePieces;
        public readonly nuint Large;
        private readonly nuint _most, _quickFree;
        public readonly nuint Used;
        public readonly nuint Free;
        private readonly nuint _atEnd;
    }
}
