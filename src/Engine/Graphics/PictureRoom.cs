using System.Numerics;

namespace Corvane.Engine.Graphics;

/// <summary>
/// The list of everything that is drawn, kept up to date by the components themselves. Whoever draws reads it and never
/// calls back into the game; without a window it is kept all the same.
/// </summary>
public sealed class PictureRoom
{
    private static readonly Vector4 s_loud = new(1f, 0f, 1f, 1f);

    private readonly Host _host;
    private readonly Material _plain = Material.Plain();
    private readonly HashSet<string> _missing = [];
    private readonly List<Renderer> _renderers = [];
    private readonly List<PictureCamera> _pictures = [];
    private readonly Dictionary<string, Box> _bounds = [];

    internal PictureRoom(Host host)
    {
        _host = host;
        host.On(FrameStep.EndOfFrame, FindSeen);
    }

    public IReadOnlyList<Renderer> Renderers => _renderers;

    /// <summary>Cameras that draw into pictures for the interface.</summary>
    public IReadOnlyList<PictureCamera> Pictures => _pictures;

    /// <summary>Sun, sky and haze now; while nobody sets them they follow the hour.</summary>
    public SkyLight? Sky { get; set; }

    public PictureSettings Settings { get; } = new();

    /// <summary>
    /// So many more pictures of the world are drawn although a screen covers it. The first ones of a place take long, and
    /// there nobody is held up.
    /// </summary>
    public int RehearsalsLeft { get; set; }

    public bool IsRehearsed => RehearsalsLeft > 0;

    /// <summary>What the last picture took; nothing without a window.</summary>
    public PictureCost Cost { get; set; }

    /// <summary>Colours all light that doesn't come straight from the sun.</summary>
    public Color AmbientTint { get; set; } = Color.White;

    /// <summary>Moves the border between light and shade on round things.</summary>
    public float ShadowShift { get; set; }

    /// <summary>How wet the ground under the open sky is, from 0 to 1.</summary>
    public float Wetness { get; set; }

    /// <summary>What shows where a material lacks a value: something loud for makers, something plain for players. Told once.</summary>
    internal Vector4 StandInFor(string value, Material material)
    {
        if (_missing.Add(value))
        {
            _host.Log.Error($"[PictureRoom] The material '{material.Name}' has no value '{value}'.");
        }

        return _host.Options.IsDeveloper ? s_loud : _plain.Values.GetVector(value);
    }

    /// <summary>Those of a mesh's file, which is opened once; one metre where there is none.</summary>
    internal Box BoundsOf(string mesh)
    {
        if (!_bounds.TryGetValue(mesh, out Box bounds))
        {
            string file = Path.Combine(_host.Options.ContentFolder, mesh + ".mesh");
            _bounds[mesh] = bounds = File.Exists(file) ? MeshData.ReadBounds(file) : Box.Around(Vector3.Zero, Vector3.One);
        }

        return bounds;
    }

    internal void Add(Renderer renderer) => _renderers.Add(renderer);

    internal void Remove(Renderer renderer) => _renderers.Remove(renderer);

    internal void Add(PictureCamera picture) => _pictures.Add(picture);

    internal void Remove(PictureCamera picture) => _pictures.Remove(picture);

    private void FindSeen()
    {
        if (_host.Cameras.Main is not { } camera)
        {
            return;
        }

        CameraView view = camera.View;
        int layers = camera.Layers & ~camera.HiddenLayers;
        Span<Plane> sides = stackalloc Plane[6];
        camera.Planes(sides);
        float high = MathF.Tan(view.FieldOfView * Maths.DegreesToRadians * 0.5f);
        foreach (Renderer renderer in _renderers)
        {
            Box bounds = renderer.Bounds;
            renderer.IsSeen = (layers & (1 << renderer.Object.Layer)) != 0 && IsInside(bounds, sides);
            renderer.SeenFrom = Vector3.Distance(view.Position, bounds.Center);
            (renderer as MeshRenderer)?.ChooseLevel(bounds.Size.Length() / (2f * high * MathF.Max(0.1f, renderer.SeenFrom)));
        }
    }

    private static bool IsInside(in Box box, ReadOnlySpan<Plane> sides)
    {
        Vector3 center = box.Center, half = box.Size * 0.5f;
        foreach (Plane side in sides)
        {
            if (Plane.DotCoordinate(side, center) + Vector3.Dot(Vector3.Abs(side.Normal), half) < 0f)
            {
                return false;
            }
        }

        return true;
    }
}
