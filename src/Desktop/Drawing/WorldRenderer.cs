using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>Draws the world: scenery, sky and haze, for any moment of the day.</summary>
public sealed unsafe class WorldRenderer : IDisposable
{
    private readonly ShaderProgram[] _surfaces;
    private readonly ShaderProgram _sky;
    private readonly uint _screen;
    private readonly List<(float Distance, SceneryMesh Mesh)> _seen = [];
    private readonly Dictionary<string, (SurfaceKind Kind, uint Texture)> _materials = [];
    private readonly Action<string> _report;

    public WorldRenderer(string content, Action<string> report)
    {
        _report = report;
        string shaders = Path.Combine(content, "data", "shaders");
        _surfaces = Array.ConvertAll(Enum.GetNames<SurfaceKind>(), kind => new ShaderProgram(shaders, "world.vs", "world.fs", kind.ToUpperInvariant()));
        _sky = new ShaderProgram(shaders, "screen.vs", "sky.fs");
        _screen = Rlgl.LoadVertexArray();
        Textures = new WorldTextures(Path.Combine(content, "town", "textures"), report);
    }

    public WorldTextures Textures { get; }

    /// <summary>Draws into the framebuffer that is active, which has the given size.</summary>
    public void Draw(IReadOnlyList<SceneryMesh> meshes, in CameraView camera, in SkyLight light, int width, int height)
    {
        Rlgl.DrawRenderBatchActive();
        Rlgl.Viewport(0, 0, width, height);
        Rlgl.ClearColor(0, 0, 0, 0);
        Rlgl.ClearScreenBuffers();
        Rlgl.EnableDepthTest();
        Rlgl.EnableDepthMask();
        Rlgl.EnableBackfaceCulling();
        Rlgl.DisableColorBlend();

        float aspect = width / (float)Math.Max(1, height);
        Matrix4x4 toCube = camera.ToCamera * camera.ToCube(aspect);
        _seen.Clear();
        foreach (SceneryMesh mesh in meshes)
        {
            if (Sees(toCube, mesh.Bounds))
            {
                _seen.Add((Vector3.DistanceSquared(camera.Position, mesh.Bounds.ClosestPoint(camera.Position)), mesh));
            }
        }

        _seen.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
        for (int kind = 0; kind < _surfaces.Length; kind++)
        {
            DrawKind((SurfaceKind)kind, toCube, camera, light);
        }

        DrawSky(camera, light, aspect);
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
        Textures.Dispose();
        Rlgl.UnloadVertexArray(_screen);
    }

    private void DrawKind(SurfaceKind kind, in Matrix4x4 toCube, in CameraView camera, in SkyLight light)
    {
        ShaderProgram shader = _surfaces[(int)kind];
        shader.Use();
        shader.Set("toCube", toCube);
        shader.Set("eye", camera.Position);
        shader.Set("bakeBlend", light.BakeBlend);
        shader.Set("glowing", light.Lamps);
        SetLight(shader, light);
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

                if (!used)
                {
                    mesh.Use(light.BakeFrom, light.BakeTo);
                    used = true;
                }

                shader.Set("picture", 0, material.Texture);
                mesh.Draw(part);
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
        Rlgl.EnableVertexArray(_screen);
        Rlgl.DrawVertexArray(0, 3);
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

    /// <summary>Whether a box may touch the picture: not all its corners lie beyond one and the same edge.</summary>
    private static bool Sees(in Matrix4x4 toCube, in Box box)
    {
        int beyond = 63;
        for (int i = 0; i < 8 && beyond != 0; i++)
        {
            Vector4 p = Vector4.Transform(new Vector3((i & 1) == 0 ? box.Min.X : box.Max.X, (i & 2) == 0 ? box.Min.Y : box.Max.Y, (i & 4) == 0 ? box.Min.Z : box.Max.Z), toCube);
            beyond &= (p.X < -p.W ? 1 : 0) | (p.X > p.W ? 2 : 0) | (p.Y < -p.W ? 4 : 0) | (p.Y > p.W ? 8 : 0) | (p.Z < -p.W ? 16 : 0) | (p.Z > p.W ? 32 : 0);
        }

        return beyond == 0;
    }
}
