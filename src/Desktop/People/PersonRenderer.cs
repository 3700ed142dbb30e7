using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.People;

/// <summary>
/// Draws people. Between <see cref="Begin"/> and <see cref="End"/> any number of them, each with the matrices that carry
/// his rest pose into the world.
/// </summary>
public sealed unsafe class PersonRenderer : IDisposable
{
    public const int MostBones = 72;

    /// <summary>How wide the dark line around everybody is, in pixels.</summary>
    public const float LineWidth = 1.15f;

    private const int FrontFaces = 0, BackFaces = 1;

    private readonly PersonPass _pass;
    private readonly ShaderProgram[] _shaders;
    private readonly Vector4[] _bones = new Vector4[MostBones * 3];
    private float _line;

    public PersonRenderer(string shaders, PersonPass pass = PersonPass.Studio)
    {
        _pass = pass;
        string[] words = pass switch
        {
            PersonPass.World => ["WORLD"],
            PersonPass.Room => ["WORLD", "ROOM"],
            _ => [],
        };
        _shaders = pass == PersonPass.Shadow
            ? [new ShaderProgram(shaders, "person.vs", "depth.fs")]
            : [new ShaderProgram(shaders, "person.vs", "person.fs", words), new ShaderProgram(shaders, "person.vs", "person.fs", [.. words, "INK"])];
    }

    /// <summary>Whether the next ones get their dark line.</summary>
    public bool HasOutline { get; set; } = true;

    /// <summary>Whether they are drawn as a mirror shows them, which turns all faces round.</summary>
    public bool IsMirrored { get; set; }

    /// <summary>For values that only the world knows: the shader of the bodies, then that of their outlines.</summary>
    internal ShaderProgram[] Shaders => _shaders;

    /// <param name="viewProjection">From the left-handed world to the screen, with depth as OpenGL has it.</param>
    /// <param name="pixel">How many metres one pixel covers at a distance of one metre.</param>
    /// <param name="line">Pixels of outline; draw at double size with twice as many.</param>
    public void Begin(in Matrix4x4 viewProjection, Vector3 eye, float pixel, in PersonLight light, float line = LineWidth)
    {
        _line = line;
        Rlgl.DrawRenderBatchActive();
        Rlgl.EnableDepthTest();
        Rlgl.EnableDepthMask();
        Rlgl.EnableBackfaceCulling();
        Rlgl.DisableColorBlend();
        foreach (ShaderProgram shader in _shaders)
        {
            shader.Use();
            shader.Set("viewProjection", viewProjection);
            shader.Set("eye", new Vector4(eye, pixel));
            shader.Set("toSun", light.ToSun);
            shader.Set("keyColor", light.Key.Rgb);
            shader.Set("shadeColor", light.Shade.Rgb);
            shader.Set("rimColor", light.Rim.Rgb);
            shader.Set("eyesArea", Inside(FaceCells.RestingEyes));
            shader.Set("noseArea", Inside(FaceCells.Nose));
            shader.Set("mouthArea", Inside(FaceCells.RestingMouth));
            shader.Set("outline", line);
            shader.Set("picture", 0);
        }

        Rlgl.ActiveTextureSlot(0);
    }

    public void Draw(PersonShape shape, int level, ReadOnlySpan<Matrix4x4> bones, in PersonLook look)
    {
        int count = Math.Min(bones.Length, MostBones);
        for (int i = 0; i < count; i++)
        {
            ref readonly Matrix4x4 m = ref bones[i];
            _bones[i * 3] = new Vector4(m.M11, m.M21, m.M31, m.M41);
            _bones[i * 3 + 1] = new Vector4(m.M12, m.M22, m.M32, m.M42);
            _bones[i * 3 + 2] = new Vector4(m.M13, m.M23, m.M33, m.M43);
        }

        Rlgl.EnableVertexArray(shape.ArrayOf(level));
        if (_pass != PersonPass.Shadow)
        {
            Rlgl.EnableTexture(shape.Picture);
        }

        Draw(_shaders[0], shape, level, count, look, IsMirrored ? FrontFaces : BackFaces);
        if (_line > 0f && HasOutline)
        {
            Draw(_shaders[1], shape, level, count, look, IsMirrored ? BackFaces : FrontFaces);
        }
    }

    public void End()
    {
        Rlgl.SetCullFace(BackFaces);
        Rlgl.DisableVertexArray();
        Rlgl.DisableTexture();
        Rlgl.DisableShader();
        Rlgl.EnableColorBlend();
        Rlgl.DisableDepthTest();
    }

    public void Dispose() => Array.ForEach(_shaders, static shader => shader.Dispose());

    private void Draw(ShaderProgram shader, PersonShape shape, int level, int bones, in PersonLook look, int hidden)
    {
        shader.Use();
        shader.Set("rows", _bones.AsSpan(0, bones * 3));
        Rlgl.SetCullFace(hidden);
        if (_pass != PersonPass.Shadow)
        {
            shader.Set("flash", look.Flash.Rgba);
            shader.Set("outlineColor", look.Outline.Rgba);
            shader.Set("eyesShift", Shift(FaceCells.RestingEyes, FaceCells.Of(look.Eyes)));
            shader.Set("gaze", new Vector2(look.Gaze.X, -look.Gaze.Y) * (FaceCells.Scale / FaceCells.PictureSize));
            shader.Set("dye", look.Dye);
            shader.Set("skinDye", look.SkinDye);
            shader.Set("mouthShift", Shift(FaceCells.RestingMouth, FaceCells.Of(look.Mouth)));
        }

        if (_pass is PersonPass.World or PersonPass.Room)
        {
            shader.Set("lamps", look.Lamps);
            shader.Set("toLamps", look.ToLamps);
            shader.Set("edge", look.Edge);
            shader.Set("emission", look.Emission);
            shader.Set("overlay", look.Overlay.Light);
            shader.Set("overlayFade", look.Overlay.Fade);
            shader.Set("overlayFlow", look.Overlay.Flow);
            shader.Set("dissolved", look.Dissolved);
        }

        Card.DrawIndexed(0, shape.CountOf(level));
    }

    /// <summary>The corners of a cell without its border, which the next cell shines into from afar.</summary>
    private static Vector4 Inside(PictureArea area)
    {
        const int Border = 4;
        return new Vector4(area.X + Border, area.Y + Border, area.X + area.Width - Border, area.Y + area.Height - Border) / FaceCells.PictureSize;
    }

    private static Vector2 Shift(PictureArea from, PictureArea to) => new Vector2(to.X - from.X, to.Y - from.Y) / FaceCells.PictureSize;
}
