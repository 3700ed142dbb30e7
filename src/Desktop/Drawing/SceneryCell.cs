using System.Numerics;
using Corvane.Engine;

namespace Corvane.Desktop.Drawing;

/// <summary>A piece of scenery in three levels of detail, each of one or more files. A level that isn't there is stood in for by the next coarser one, then by a finer one.</summary>
public sealed class SceneryCell
{
    public const float NearEnd = 25f, MiddleEnd = 55f;

    public const int Near = 0, Middle = 1, Far = 2, LevelCount = 3;

    /// <summary>From where on a level is no longer kept.</summary>
    private static readonly float[] s_keptUntil = [NearEnd + 21f, MiddleEnd + 34f, float.PositiveInfinity];
    private static readonly float[] s_neededFrom = [NearEnd + 15f, MiddleEnd + 25f, float.PositiveInfinity];

    /// <summary>Farther away nobody sees a cell without those around it, so that its own coarsest level isn't needed.</summary>
    private const float FarAloneEnd = 110f, KeptMetres = 20f;

    private readonly List<SceneryMesh>[] _levels = [[], [], []];
    private readonly int[] _asked = new int[LevelCount];

    private bool _isRefused;

    public District? District { get; init; }

    /// <summary>Whether its files become one mesh.</summary>
    public bool IsJoined { get; init; }

    /// <summary>The cells that it is joined with, drawn instead of it from some way off.</summary>
    public SceneryCell? Block { get; set; }

    public List<string>[] Files { get; } = [[], [], []];

    public Box Bounds { get; private set; } = Box.Empty;

    /// <summary>Whether it has levels for near by; what has only one is always there.</summary>
    internal bool IsFine => Files[Near].Count + Files[Middle].Count > 0;

    internal IEnumerable<SceneryMesh> Meshes => _levels.SelectMany(static level => level);

    public void Grow(Box bounds) => Bounds = Bounds.Grown(bounds);

    /// <summary>What to draw at a distance.</summary>
    public List<SceneryMesh> At(float distance)
    {
        int wanted = distance < NearEnd ? Near : distance < MiddleEnd ? Middle : Far;
        for (int level = wanted; level < LevelCount; level++)
        {
            if (IsWhole(level))
            {
                return _levels[level];
            }
        }

        for (int level = wanted - 1; level >= 0; level--)
        {
            if (IsWhole(level))
            {
                return _levels[level];
            }
        }

        return _levels[wanted];
    }

    /// <summary>A level of joined cells as one mesh, once it is there.</summary>
    public SceneryMesh? WholeAt(int level) => IsWhole(level) ? _levels[level][0] : null;

    public float DistanceTo(Vector3 place) => Vector3.Distance(place, Bounds.ClosestPoint(place));

    /// <summary>Whether the files of a level are due to be loaded and nobody has asked for them yet.</summary>
    internal bool IsDue(int level, float distance, Vector3 eye) => _asked[level] == 0 && Files[level].Count > 0
        && distance < (level == Far && IsFarInBlock ? FarAloneEnd : s_neededFrom[level]) && !(level == Middle && IsMiddleInBlock(eye, s_neededFrom[Near]));

    /// <summary>Whether it is near, and still drawn as from afar.</summary>
    internal bool IsLate(float distance) => distance < NearEnd && Files[Near].Count > 0 && !IsWhole(Near);

    internal void MarkAsked(int level) => _asked[level] = IsJoined ? 1 : Files[level].Count;

    internal void Add(int level, SceneryMesh mesh) => _levels[level].Add(mesh);

    /// <summary>Notes that its files don't make one mesh.</summary>
    internal void Refuse() => _isRefused = true;

    /// <summary>Lets go of levels that are far too fine for a distance.</summary>
    internal void Forget(float distance, Vector3 eye)
    {
        for (int level = 0; level < LevelCount; level++)
        {
            if (IsWhole(level) && (distance > (level == Far && IsFarInBlock ? FarAloneEnd + KeptMetres : s_keptUntil[level]) || (level == Middle && IsMiddleInBlock(eye, s_keptUntil[Near]))))
            {
                Clear(level);
            }
        }
    }

    internal void Clear()
    {
        for (int level = 0; level < LevelCount; level++)
        {
            Clear(level);
        }
    }

    private void Clear(int level)
    {
        _levels[level].ForEach(static mesh => mesh.Dispose());
        _levels[level].Clear();
        _asked[level] = 0;
    }

    /// <summary>Whether it has finer levels for near by, and its block shows it from afar.</summary>
    private bool IsFarInBlock => IsFine && Block?.WholeAt(Far) != null;

    /// <summary>Whether its whole block stands so far away that it is drawn as one in the middle level.</summary>
    private bool IsMiddleInBlock(Vector3 eye, float distance) => Block is { _isRefused: false } && Block.DistanceTo(eye) > distance;

    private bool IsWhole(int level) => _levels[level].Count > 0 && _levels[level].Count == _asked[level];
}
