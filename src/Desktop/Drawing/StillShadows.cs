using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// The shadows of everything that never moves, kept in one picture: a fine square around the player, and above it a coarse one
/// that reaches far. When the player or the sun has gone on, a second picture is drawn over several frames and takes over.
/// </summary>
public sealed class StillShadows : IDisposable
{
    public const float FineHalf = 32f, CoarseHalf = 136f;

    /// <summary>So many points along a side of the fine square where there is no graphics card: one for three centimetres, whose edges only look wavier enlarged.</summary>
    public const int MostWithoutCard = 2048;

    /// <summary>Metres between the nearest and the farthest depth.</summary>
    public const float Range = 600f;

    private const float MostAway = 12f, MostTurn = 1f;
    private const int Frames = 24;

    /// <summary>
    /// Where the sun throws no shadows a few points will do, in the shape of the whole map: for another one a driver may
    /// compile all shaders anew. Made at once, because that turns away from the picture that is being painted.
    /// </summary>
    private readonly Target _none = Target.OfDepth(2, 3);

    private readonly ShaderProgram _shader;
    private readonly Target?[] _maps = new Target?[2];
    private readonly SunSpace[] _spaces = new SunSpace[2];
    private readonly List<(SceneryMesh Mesh, bool IsCoarse)> _waiting = [];
    private Scenery? _scenery;
    private int _shown = -1, _next, _step;

    /// <summary>Of all that wait, and of those that are drawn.</summary>
    private long _corners, _drawn;

    public StillShadows(string shaders, int size)
    {
        Size = size;
        _shader = new ShaderProgram(shaders, "depth.vs", "depth.fs");
    }

    public int Size { get; }

    internal SunnyPlaces Sunny { get; } = new();

    public uint Map => (_shown < 0 ? _none : MapAt(_shown)).Depth;

    public SunSpace Space => _spaces[Math.Max(0, _shown)];

    /// <summary>Draws the next part of what is due; everything at once where there is nothing to show yet.</summary>
    public void Update(Scenery scenery, Vector3 middle, Vector3 toSun)
    {
        // Another place's meshes may already be gone, so nothing of it is drawn to its end.
        bool hasNone = _shown < 0 || scenery != _scenery || Vector3.Distance(middle, Space.Middle) > FineHalf;
        if (_waiting.Count == 0 || hasNone)
        {
            SunSpace shown = Space;
            if (_shown >= 0 && Vector3.Distance(middle, shown.Middle) < MostAway && Maths.Angle(toSun, shown.ToSun) < MostTurn && scenery == _scenery && scenery.Version == Version)
            {
                return;
            }

            Begin(scenery, middle, toSun);
        }

        // By corners, not by meshes: the largest mesh has as many as a hundred small ones.
        Draw(hasNone ? long.MaxValue : (_corners * ++_step + Frames - 1) / Frames);
        if (_next >= _waiting.Count)
        {
            Forget();
            _shown = _shown == 0 ? 1 : 0;
            Sunny.Forget();
        }
    }

    /// <summary>Goes on finding out what lies in the sun, where that saves work.</summary>
    public void FindSunny()
    {
        if (Card.Pictures == 1 && _shown >= 0)
        {
            Sunny.Copy(MapAt(_shown), Size, Space);
        }
    }

    /// <summary>
    /// Gets the second map before somebody needs it: memory of this size takes a tenth of a second to get, which would hold up
    /// the player after his first steps. Where nobody walks, it goes.
    /// </summary>
    public void Reserve(bool isWalkedIn)
    {
        if (_shown < 0)
        {
            return;
        }

        int hidden = 1 - _shown;
        if (isWalkedIn && _maps[hidden] == null)
        {
            Clear(Hidden);
        }
        else if (!isWalkedIn && _waiting.Count == 0)
        {
            _maps[hidden]?.Dispose();
            _maps[hidden] = null;
        }
    }

    /// <summary>Lets go of the maps until they are needed again: they are the largest pictures of all.</summary>
    public void Rest()
    {
        Forget();
        Sunny.Forget();
        _shown = -1;
        Array.ForEach(_maps, static map => map?.Dispose());
        Array.Clear(_maps);
    }

    private int Version { get; set; } = -1;

    public void Dispose()
    {
        Rest();
        _none.Dispose();
        _shader.Dispose();
    }

    private Target Hidden => MapAt(_shown == 0 ? 1 : 0);

    /// <summary>Made when it is first needed.</summary>
    private Target MapAt(int place) => _maps[place] ??= Target.OfDepth(Size, Size + Size / 2);

    private void Begin(Scenery scenery, Vector3 middle, Vector3 toSun)
    {
        (_scenery, Version) = (scenery, scenery.Version);
        _spaces[_shown == 0 ? 1 : 0] = new SunSpace(middle, toSun);
        _next = _step = 0;
        Forget();
        FindCasters(scenery, middle);

        // Whoever rides fast leaves them behind before it is their turn.
        _waiting.ForEach(static waiting => waiting.Mesh.Keep());
        (_corners, _drawn) = (_waiting.Sum(static waiting => (long)waiting.Mesh.IndexCount), 0L);
        Clear(Hidden);
    }

    private void Forget()
    {
        _waiting.ForEach(static waiting => waiting.Mesh.Release());
        _waiting.Clear();
    }

    private static void Clear(Target map)
    {
        map.Use();
        Rlgl.EnableDepthMask();
        Rlgl.ClearScreenBuffers();
    }

    private void Draw(long until)
    {
        SunSpace space = _spaces[_shown == 0 ? 1 : 0];
        Hidden.Use();
        Rlgl.EnableDepthTest();
        Rlgl.EnableDepthMask();
        Rlgl.DisableBackfaceCulling();
        Rlgl.DisableColorBlend();
        _shader.Use();
        Matrix4x4 fine = space.ToCube(space.MiddleInSun, FineHalf), coarse = space.ToCube(space.MiddleInSun, CoarseHalf);
        for (; _next < _waiting.Count && _drawn < until; _next++)
        {
            (SceneryMesh mesh, bool isCoarse) = _waiting[_next];
            _drawn += mesh.IndexCount;
            mesh.UseShape();
            _shader.Set("toCube", isCoarse ? coarse : fine);
            Rlgl.Viewport(0, isCoarse ? Size : 0, isCoarse ? Size / 2 : Size, isCoarse ? Size / 2 : Size);
            foreach (MeshPart part in mesh.Parts)
            {
                if (part.Material.StartsWith("leaf/", StringComparison.Ordinal))
                {
                    mesh.Draw(part with { IndexCount = mesh.FewLeaves });
                }
                else if (!part.Material.StartsWith("wire/", StringComparison.Ordinal))
                {
                    mesh.Draw(part);
                }
            }
        }

        Rlgl.EnableBackfaceCulling();
    }

    /// <summary>Near the player every railing throws its shadow; far away houses and trees are enough.</summary>
    private void FindCasters(Scenery scenery, Vector3 middle)
    {
        SunSpace space = _spaces[_shown == 0 ? 1 : 0];
        Matrix4x4 fine = space.ToCube(space.MiddleInSun, FineHalf), coarse = space.ToCube(space.MiddleInSun, CoarseHalf);
        foreach (SceneryBlock block in scenery.Blocks)
        {
            if (!Frustum.Sees(coarse, block.Bounds))
            {
                continue;
            }

            SceneryMesh? whole = block.Joined.WholeAt(SceneryCell.Far);
            if (whole != null)
            {
                _waiting.Add((whole, true));
            }

            foreach (SceneryCell cell in block.Cells)
            {
                bool isFine = Frustum.Sees(fine, cell.Bounds);
                if (!isFine && whole != null)
                {
                    continue;
                }

                foreach (SceneryMesh mesh in cell.At(cell.DistanceTo(middle)))
                {
                    if (isFine)
                    {
                        _waiting.Add((mesh, false));
                    }

                    if (whole == null)
                    {
                        _waiting.Add((mesh, true));
                    }
                }
            }
        }
    }
}
