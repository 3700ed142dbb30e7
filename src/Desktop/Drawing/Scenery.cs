using System.Collections.Concurrent;
using System.Diagnostics;
using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// A built place: its cells in their levels of detail. The coarsest level is always there; finer ones are read in the
/// background when the eye comes near, and reach the graphics card in small slices.
/// </summary>
public sealed class Scenery : IDisposable
{
    private const double SliceMilliseconds = 2.0;
    private const int MostReaders = 4;

    /// <summary>Nobody rides so many metres in a frame: the eye has been put elsewhere.</summary>
    private const float Jump = 5f;

    private static readonly string[] s_levels = ["near", "middle", "far"];

    private readonly Dictionary<string, SceneryCell> _cells = [];
    private readonly ConcurrentQueue<(SceneryCell Cell, int Level, PreparedMesh? Mesh)> _ready = [];
    private readonly List<(float Distance, SceneryCell Cell, int Level)> _due = [];
    private readonly Action<string> _report;
    private SceneryCell[] _all = [];
    private int _reading;
    private Vector3 _eye = new(float.PositiveInfinity);

    /// <summary>Whether it has got ready for another place since it was last seen, and let go of what lay around the eye then.</summary>
    private bool _isLeft;

    public Scenery()
        : this(static _ => { })
    {
    }

    public Scenery(Action<string> report) => _report = report;

    /// <summary>Changes when the place has become another one, so that still shadows are drawn anew. Mere detail doesn't count.</summary>
    public int Version { get; private set; }

    public List<SceneryBlock> Blocks { get; } = [];

    /// <summary>The same blocks by the large ones in which they lie.</summary>
    public List<SceneryBlock> Areas { get; } = [];

    /// <summary>The folders in which its meshes lie: parts with lamps of their own.</summary>
    public Dictionary<string, District> Districts { get; } = [];

    /// <summary>Everything that is loaded, in all levels of detail.</summary>
    internal IEnumerable<SceneryMesh> Meshes => _all.SelectMany(static cell => cell.Meshes);

    /// <summary>Only rooms have a light of their own.</summary>
    public LitRoom? Room { get; private set; }

    /// <summary>What hangs and lies in a room.</summary>
    internal RoomPictures? Pictures { get; private set; }

    /// <summary>Its houses, which hide what lies behind them.</summary>
    public Cover Cover { get; } = new();

    /// <summary>What may come between the eye and the person it follows.</summary>
    public Veils Veils { get; } = new();

    /// <summary>
    /// Finds all meshes below a folder. Folders named near, middle and far hold the levels of detail of equally named files.
    /// </summary>
    public void Open(string folder)
    {
        foreach (string file in Directory.EnumerateFiles(folder, "*.mesh", SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            Box bounds = Box.Empty;
            if (!Try(file, () => bounds = MeshData.ReadBounds(file)))
            {
                continue;
            }

            string place = Path.GetDirectoryName(file)!;
            int level = Array.IndexOf(s_levels, Path.GetFileName(place));
            string name = level < 0 ? file : Path.Combine(Path.GetDirectoryName(place)!, Path.GetFileName(file));
            if (!_cells.TryGetValue(name, out SceneryCell? cell))
            {
                string part = Path.GetFileName(Path.GetDirectoryName(name)!);
                if (!Districts.TryGetValue(part, out District? district))
                {
                    Districts[part] = district = new District(part);
                }

                _cells[name] = cell = new SceneryCell { District = district };
            }

            cell.Files[level < 0 ? SceneryCell.Far : level].Add(file);
            cell.Grow(bounds);
        }

        foreach (IGrouping<(int, int, District?), SceneryCell> near in GroupCells(SceneryBlock.LargeSize, _cells.Values))
        {
            var area = new SceneryBlock { Joined = new SceneryCell { District = near.Key.Item3, IsJoined = true } };
            foreach (SceneryCell cell in near)
            {
                area.Add(cell, SceneryCell.Far);
            }

            foreach (IGrouping<(int, int, District?), SceneryCell> nearer in GroupCells(SceneryBlock.Size, near))
            {
                var block = new SceneryBlock { Joined = new SceneryCell { District = near.Key.Item3, IsJoined = true } };
                foreach (SceneryCell cell in nearer)
                {
                    block.Add(cell, SceneryCell.Middle, SceneryCell.Far);
                }

                if (block.Cells.Count > 1)
                {
                    block.Cells.ForEach(cell => cell.Block = block.Joined);
                }

                area.Parts.Add(block);
                Blocks.Add(block);
            }

            Areas.Add(area);
        }

        _all = [.. _cells.Values, .. Blocks.Concat(Areas).Where(block => block.Cells.Count > 1).Select(block => block.Joined)];
        string light = RoomLight.FileOf(folder);
        if (File.Exists(light))
        {
            Room = new LitRoom(RoomLight.Load(light));
            Veils.IsIndoors = true;
        }

        foreach (string solid in Directory.EnumerateFiles(folder, "*.collision", SearchOption.AllDirectories))
        {
            Try(solid, () => Cover.Add(ReadShapes(solid)));
        }

        foreach (string veils in Directory.EnumerateFiles(folder, "*.boxes", SearchOption.AllDirectories))
        {
            Try(veils, () => Veils.Add(ReadShapes(veils)));
        }

        // Whatever is seen from afar is needed at once; of most cells that is their block.
        Parallel.ForEach(_all.Where(static cell => cell.Files[SceneryCell.Far].Count > 0 && !(cell.IsFine && cell.Block != null)), cell =>
        {
            cell.MarkAsked(SceneryCell.Far);
            Read(cell, SceneryCell.Far);
        });
        if (Room != null)
        {
            List<PreparedMesh> meshes = [.. _ready.Select(static ready => ready.Mesh).OfType<PreparedMesh>()];
            Pictures = new RoomPictures(meshes);
            meshes.ForEach(Pictures.Lead);
        }
    }

    /// <summary>Brings the levels of detail up to date with where the eye is. Where it has just arrived, everything needed is loaded at once.</summary>
    /// <returns>Whether it has just arrived.</returns>
    public bool Stream(Vector3 eye)
    {
        bool isFirst = !float.IsFinite(_eye.X), hasArrived = isFirst || _isLeft || Vector3.Distance(eye, _eye) > Jump;
        (_eye, _isLeft) = (eye, false);
        if (isFirst)
        {
            // Only then is it known which cells their blocks stand for.
            Take(double.PositiveInfinity);
        }

        FindDue(eye);
        if (hasArrived)
        {
            long begun = Effort.Begin();
            _due.ForEach(static due => due.Cell.MarkAsked(due.Level));
            Parallel.ForEach(_due, due => Read(due.Cell, due.Level));
            SpinWait.SpinUntil(() => Volatile.Read(ref _reading) == 0);
            Effort.End(begun, "reading scenery");
            Take(double.PositiveInfinity);
            Version += isFirst ? 1 : 0;
            return true;
        }

        ReadDue();
        Take(SliceMilliseconds);
        MeshRoom.GiveBackUnused();
        return false;
    }

    /// <summary>
    /// While something covers the place: reads in the background what will be seen from where the eye is now, so that hardly
    /// anything is left to do when it arrives.
    /// </summary>
    public void Expect(Vector3 eye)
    {
        _isLeft |= Vector3.Distance(eye, _eye) > Jump && float.IsFinite(_eye.X);
        if (_isLeft)
        {
            FindDue(eye);
            ReadDue();
        }

        Take(SliceMilliseconds);
    }

    private void FindDue(Vector3 eye)
    {
        _due.Clear();
        foreach (SceneryCell cell in _all)
        {
            float distance = cell.DistanceTo(eye);
            cell.Forget(distance, eye);
            for (int level = 0; level < SceneryCell.LevelCount; level++)
            {
                if (cell.IsDue(level, distance, eye))
                {
                    _due.Add((distance, cell, level));
                }
            }
        }
    }

    /// <summary>Sends for the nearest of what is due.</summary>
    private void ReadDue()
    {
        if (_due.Count > 0 && _reading < MostReaders)
        {
            _due.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
            foreach ((float _, SceneryCell cell, int level) in CollectionsMarshal.AsSpan(_due)[..Math.Min(_due.Count, MostReaders - _reading)])
            {
                cell.MarkAsked(level);
                Interlocked.Increment(ref _reading);
                ThreadPool.UnsafeQueueUserWorkItem(static work =>
                {
                    work.Item1.Read(work.cell, work.level);
                    Interlocked.Decrement(ref work.Item1._reading);
                }, (this, cell, level), false);
            }
        }
    }

    /// <summary>Whether something close to the eye isn't there yet in full detail.</summary>
    public bool IsLate(Vector3 eye) => Array.Exists(_all, cell => cell.IsLate(cell.DistanceTo(eye)));

    /// <summary>Whether a place lies in it, or a few steps outside.</summary>
    public bool IsAround(Vector3 place)
    {
        const float Steps = 6f;
        foreach (SceneryCell cell in _cells.Values)
        {
            if (cell.DistanceTo(place) < Steps)
            {
                return true;
            }
        }

        return false;
    }

    public void Dispose()
    {
        SpinWait.SpinUntil(() => _reading == 0);
        foreach (SceneryCell cell in _all)
        {
            cell.Clear();
        }

        Room?.Dispose();
        Blocks.Clear();
        Areas.Clear();
        _cells.Clear();
    }

    private static CollisionData ReadShapes(string file)
    {
        using var reader = new BinaryReader(new MemoryStream(File.ReadAllBytes(file)));
        return CollisionData.Read(reader);
    }

    /// <summary>On any thread.</summary>
    private void Read(SceneryCell cell, int level)
    {
        if (cell.IsJoined)
        {
            // A damaged file is told of where its own cell reads it.
            PreparedMesh? whole = null;
            Try(null, () => whole = SceneryBlock.Join(cell.Files[level], cell.Bounds));
            _ready.Enqueue((cell, level, whole));
            return;
        }

        foreach (string file in cell.Files[level])
        {
            PreparedMesh? mesh = null;
            Try(file, () => mesh = PreparedMesh.Load(file));
            _ready.Enqueue((cell, level, mesh));
        }
    }

    /// <summary>Reads something, and leaves out what is damaged.</summary>
    private bool Try(string? file, Action read)
    {
        try
        {
            read();
            return true;
        }
        catch (Exception problem) when (problem is IOException or InvalidDataException or UnauthorizedAccessException)
        {
            if (file != null)
            {
                _report($"[Scenery] '{Path.GetFileName(file)}' can't be read: {problem.Message}");
            }

            return false;
        }
    }

    private void Take(double milliseconds)
    {
        long start = Stopwatch.GetTimestamp(), begun = Effort.Begin();
        while (Stopwatch.GetElapsedTime(start).TotalMilliseconds < milliseconds && _ready.TryDequeue(out (SceneryCell Cell, int Level, PreparedMesh? Mesh) ready))
        {
            if (ready.Mesh != null)
            {
                ready.Cell.Add(ready.Level, new SceneryMesh(ready.Mesh) { District = ready.Cell.District });
            }
            else if (ready.Cell.IsJoined && ready.Level == SceneryCell.Middle)
            {
                ready.Cell.Refuse();
            }
        }

        Effort.End(begun, "handing over meshes");
    }

    /// <summary>Only cells whose lamps burn together can be drawn together.</summary>
    private static IEnumerable<IGrouping<(int, int, District?), SceneryCell>> GroupCells(float size, IEnumerable<SceneryCell> cells) =>
        cells.GroupBy(cell => ((int)MathF.Floor(cell.Bounds.Center.X / size), (int)MathF.Floor(cell.Bounds.Center.Z / size), cell.District));
}
