using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>Draws the world: scenery, shadows, sky and haze, for any moment of the day.</summary>
public sealed class WorldRenderer : IDisposable
{
    private readonly string _shaders;
    private readonly ShaderProgram[] _surfaces;
    private readonly ShaderProgram _sky;
    private readonly uint _nothing, _clouds;
    private readonly FinishingPass _finishing;
    private readonly List<(float Distance, SceneryMesh Mesh)> _seen = [];
    private readonly Dictionary<string, (SurfaceKind Kind, uint Texture)> _materials = [];
    private readonly Action<string> _report;
    private readonly Target _noMovingShadows = Target.OfDepth(1, 1);
    private StillShadows? _stillShadows;
    private Target? _world;

    public WorldRenderer(string content, Action<string> report)
    {
        _report = report;
        _shaders = Path.Combine(content, "data", "shaders");
        _surfaces = Array.ConvertAll(Enum.GetNames<SurfaceKind>(), kind => new ShaderProgram(_shaders, "world.vs", "world.fs", kind.ToUpperInvariant()));
        _sky = new ShaderProgram(_shaders, "screen.vs", "sky.fs");
        _finishing = new FinishingPass(_shaders);
        _nothing = Rlgl.LoadVertexArray();
        Textures = new WorldTextures(Path.Combine(content, "town", "textures"), report);
        _clouds = WorldTextures.Load(Path.Combine(content, "sky", "clouds.png"), false, report);
        _noMovingShadows.Use();
        Rlgl.ClearScreenBuffers();
        Rlgl.DisableFramebuffer();
    }

    public PictureQuality Quality { get; set; } = new();

    public WorldTextures Textures { get; }

    /// <summary>Draws whoever moves, between the scenery and the sky; gets the way to the screen and the picture's height.</summary>
    public Action<Matrix4x4, int>? DrawMoving { get; set; }

    /// <summary>Leaves out what stands behind houses.</summary>
    public bool HidesCovered { get; set; } = true;

    public int DrawCalls { get; private set; }

    public int Triangles { get; private set; }

    /// <summary>Draws the whole picture into a framebuffer of the given size; 0 is the window.</summary>
    public void Draw(Scenery scenery, in CameraView camera, in SkyLight light, uint frame, int width, int height)
    {
        Rlgl.DrawRenderBatchActive();
        DrawCalls = Triangles = 0;
        UpdateShadows(scenery, camera, light);
        int wide = Math.Clamp((int)(width * Quality.Scale), 1, 8192), high = Math.Clamp((int)(height * Quality.Scale), 1, 8192);
        if (_world == null || _world.Width != wide || _world.Height != high)
        {
            _world?.Dispose();
            _world = Target.OfColor(wide, high, true);
        }

        _world.Use();
        Rlgl.ClearColor(0, 0, 0, 0);
        Rlgl.EnableDepthMask();
        Rlgl.ClearScreenBuffers();
        Rlgl.EnableDepthTest();
        Rlgl.EnableBackfaceCulling();
        Rlgl.DisableColorBlend();

        float aspect = wide / (float)high;
        Matrix4x4 toCube = camera.ToCamera * camera.ToCube(aspect);
        FindSeen(scenery, camera.Position, toCube);
        for (int kind = 0; kind < _surfaces.Length; kind++)
        {
            DrawKind((SurfaceKind)kind, toCube, camera, light);
        }

        DrawMoving?.Invoke(toCube, high);
        DrawSky(camera, light, aspect);
        _finishing.Draw(_world, light, Quality, frame, width, height);
        Rlgl.DisableVertexArray();
        Rlgl.DisableShader();
        Rlgl.ActiveTextureSlot(0);
        Rlgl.DisableTexture();
        Rlgl.DisableDepthTest();
        Rlgl.EnableColorBlend();
    }

    public void Dispose()
    {
        Array.ForEach(_surfaces, shader => shader.Dispose());
        _sky.Dispose();
        _finishing.Dispose();
        _stillShadows?.Dispose();
        _noMovingShadows.Dispose();
        _world?.Dispose();
        Textures.Dispose();
        Rlgl.UnloadTexture(_clouds);
        Rlgl.UnloadVertexArray(_nothing);
    }

    private void UpdateShadows(Scenery scenery, in CameraView camera, in SkyLight light)
    {
        if (_stillShadows?.Size != Quality.StillShadowSize)
        {
            _stillShadows?.Dispose();
            _stillShadows = new StillShadows(_shaders, Quality.StillShadowSize);
        }

        Vector3 ahead = Maths.Normalize(Maths.Level(camera.Forward));
        _stillShadows.Update(scenery, Maths.Level(camera.Position) + ahead * (StillShadows.FineHalf * 0.6f), light.ToSun);
    }

    private void FindSeen(Scenery scenery, Vector3 eye, in Matrix4x4 toCube)
    {
        _seen.Clear();
        scenery.Cover.Update(eye, toCube);
        foreach (SceneryCell cell in scenery.Cells)
        {
            if (!Frustum.Sees(toCube, cell.Bounds) || (HidesCovered && scenery.Cover.Hides(cell.Bounds)))
            {
                continue;
            }

            float distance = cell.DistanceTo(eye);
            foreach (SceneryMesh mesh in cell.At(distance))
            {
                _seen.Add((distance, mesh));
            }
        }

        _seen.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
    }

    private void DrawKind(SurfaceKind kind, in Matrix4x4 toCube, in CameraView camera, in SkyLight light)
    {
        ShaderProgram? shader = null;
        foreach ((float _, SceneryMesh mesh) in _seen)
        {
            bool used = false;
            foreach (MeshPart part in mesh.Parts)
            {
                (SurfaceKind Kind, uint Texture) material = MaterialOf(part.Material);
                if (material.Kind != kind)
                {
                    continue;
                }

                if (shader == null)
                {
                    shader = _surfaces[(int)kind];
                    shader.Use();
                    shader.Set("toCube", toCube);
                    shader.Set("eye", camera.Position);
                    shader.Set("bakeBlend", light.BakeBlend);
                    shader.Set("glowing", light.Lamps);
                    SetLight(shader, light);
                    SetShadows(shader);
                }

                if (!used)
                {
                    mesh.Use(light.BakeFrom, light.BakeTo);
                    used = true;
                }

                shader.Set("picture", 0, material.Texture);
                mesh.Draw(part);
                DrawCalls++;
                Triangles += part.IndexCount / 3;
            }
        }
    }

    private static void SetLight(ShaderProgram shader, in SkyLight light)
    {
        shader.Set("toSun", light.ToSun);
        shader.Set("sunColor", light.Sun * light.Exposure);
        shader.Set("ambientTop", light.AmbientTop * light.Exposure);
        shader.Set("ambientSide", light.AmbientSide * light.Exposure);
        shader.Set("ambientGround", light.AmbientGround * light.Exposure);
        shader.Set("bakeAndLamps", new Vector2(light.Exposure, light.Exposure * light.LampLight));
        shader.Set("haze", light.Haze);
        shader.Set("hazeAtSun", light.HazeAtSun);
        shader.Set("hazeReach", new Vector4(light.HazeStart, light.HazeDensity, 0.82f, 0f));
    }

    private void SetShadows(ShaderProgram shader)
    {
        StillShadows still = _stillShadows!;
        SunSpace space = still.Space;
        int size = still.Size;
        shader.Set("toSunSpace", space.FromWorld);
        shader.Set("fineSquare", SunSpace.ToTexels(space.MiddleInSun, StillShadows.FineHalf, size, 0, 0));
        shader.Set("coarseSquare", SunSpace.ToTexels(space.MiddleInSun, StillShadows.CoarseHalf, size / 2, 0, size));
        shader.Set("fineEdge", new Vector4(space.MiddleInSun, StillShadows.FineHalf * (1f - 4f / size), StillShadows.CoarseHalf * (1f - 8f / size)));
        shader.Set("stillSize", new Vector4(size, size * 1.5f, 1f / size, 1f / (size * 1.5f)));
        shader.Set("stillShadows", 1, still.Map);
        shader.Set("movingSquare", Vector4.Zero);
        shader.Set("movingSize", Vector4.One);
        shader.Set("movingShadows", 2, _noMovingShadows.Depth);
    }

    private void DrawSky(in CameraView camera, in SkyLight light, float aspect)
    {
        float high = MathF.Tan(camera.FieldOfView * Maths.DegreesToRadians * 0.5f);
        Vector3 right = Vector3.Transform(Vector3.UnitX, camera.Rotation) * (high * aspect);
        Vector3 up = Vector3.Transform(Vector3.UnitY, camera.Rotation) * high;
        _sky.Use();
        _sky.Set("cornerRay", camera.Forward - right - up);
        _sky.Set("rayRight", right * 2f);
        _sky.Set("rayUp", up * 2f);
        _sky.Set("zenith", light.Zenith);
        _sky.Set("middle", light.Middle);
        _sky.Set("horizon", light.Horizon);
        _sky.Set("cloudLit", light.CloudLit);
        _sky.Set("cloudShade", light.CloudShade);
        _sky.Set("starsAndDrift", new Vector2(light.Stars, 0f));
        _sky.Set("toSun", light.ToSun);
        _sky.Set("hazeAtSun", light.HazeAtSun);
        _sky.Set("clouds", 0, _clouds);
        Rlgl.EnableVertexArray(_nothing);
        Rlgl.DrawVertexArray(0, 3);
        DrawCalls++;
    }

    private (SurfaceKind Kind, uint Texture) MaterialOf(string name)
    {
        if (!_materials.TryGetValue(name, out (SurfaceKind Kind, uint Texture) material))
        {
            int slash = name.IndexOf('/');
            if (slash < 0 || !Enum.TryParse(name.AsSpan(0, slash), true, out SurfaceKind kind))
            {
                _report($"There is no material '{name}': write it as kind/texture.");
                kind = SurfaceKind.Surface;
            }

            _materials[name] = material = (kind, Textures[name[(slash + 1)..]]);
        }

        return material;
    }
}
