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
    private readonly Vector4[] _bones = new Vector4[MostBones * 3];
    private float _line;

    public PersonRenderer(string shaders, PersonPass pass = PersonPass.Studio)
    {
        _pass = pass;
        Shader = pass switch
        {
            PersonPass.World => new ShaderProgram(shaders, "person.vs", "person.fs", "WORLD"),
            PersonPass.Room => new ShaderProgram(shaders, "person.vs", "person.fs", "WORLD", "ROOM"),
            PersonPass.Shadow => new ShaderProgram(shaders, "person.vs", "depth.fs"),
            _ => new ShaderProgram(shaders, "person.vs", "person.fs"),
        };
    }

    /// <summary>Whether the next ones get their dark line.</summary>
    public bool HasOutline { get; set; } = true;

    /// <summary>Whether they are drawn as a mirror shows them, which turns all faces round.</summary>
    public bool IsMirrored { get; set; }

    /// <summary>For values that only the world knows.</summary>
    internal ShaderProgram Shader { get; }

    /// <param name="viewProjection">From the left-handed world to the screen, with depth as OpenGL has it.</param>
    /// <param name="pixel">How many metres one pixel covers at a distance of one metre.</param>
    /// <param name="line">Pixels of outline; draw at double size with twice as many.</param>
    public void Begin(in Matrix4x4 viewProjection, Vector3 eye, float pixel, in PersonLight light, float line = LineWidth)
    {
        _line = line;
        Rlgl.DrawRenderBatchActive();
        Shader.Use();
        Rlgl.EnableDepthTest();
        Rlgl.EnableDepthMask();
        Rlgl.EnableBackfaceCulling();
        Rlgl.DisableColorBlend();
        Shader.Set("viewProjection", viewProjection);
        Shader.Set("eye", new Vector4(eye, pixel));
        Shader.Set("toSun", light.ToSun);
        Shader.Set("keyColor", light.Key.Rgb);
        Shader.Set("shadeColor", light.Shade.Rgb);
        Shader.Set("rimColor", light.Rim.Rgb);
        Shader.Set("eyesArea", Inside(FaceCells.RestingEyes));
        Shader.Set("noseArea", Inside(FaceCells.Nose));
        Shader.Set("mouthArea", Inside(FaceCells.RestingMouth));
        Shader.Set("picture", 0);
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

        Shader.Set("rows", _bones.AsSpan(0, count * 3));
        Rlgl.EnableVertexArray(shape.ArrayOf(level));
        Shader.Set("outline", 0f);
        Rlgl.SetCullFace(IsMirrored ? FrontFaces : BackFaces);
        if (_pass != PersonPass.Shadow)
        {
            Shader.Set("flash", look.Flash.Rgba);
            Shader.Set("outlineColor", look.Outline.Rgba);
            Shader.Set("eyesShift", Shift(FaceCells.RestingEyes, FaceCells.Of(look.Eyes)));
            Shader.Set("gaze", new Vector2(look.Gaze.X, -look.Gaze.Y) * (FaceCells.Scale / FaceCells.PictureSize));
            Shader.Set("dye", look.Dye);
            Shader.Set("skinDye", look.SkinDye);
            Shader.Set("mouthShift", Shift(FaceCells.RestingMouth, FaceCells.Of(look.Mouth)));
            Rlgl.EnableTexture(shape.Picture);
        }

        if (_pass is PersonPass.World or PersonPass.Room)
        {
            Shader.Set("lamps", look.Lamps);
            Shader.Set("toLamps", look.ToLamps);
            Shader.Set("edge", look.Edge);
            Shader.Set("emission", look.Emission);
            Shader.Set("overlay", look.Overlay.Light);
            Shader.Set("overlayFade", look.Overlay.Fade);
            Shader.Set("overlayFlow", look.Overlay.Flow);
            Shader.Set("dissolved", look.Dissolved);
        }

        Card.DrawIndexed(0, shape.CountOf(level));
        if (_line > 0f && HasOutline)
        {
            Shader.Set("outline", _line);
            Rlgl.SetCullFace(IsMirrored ? BackFaces : FrontFaces);
            Card.DrawIndexed(0, shape.CountOf(level));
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

    public void Dispose() => Shader.Dispose();

    /// <summary>The corners of a cell without its border, which the next cell shines into from afar.</summary>
    private static Vector4 Inside(PictureArea area)
    {
        const int Border = 4;
        return new Vector4(area.X + Border, area.Y + Border, area.X + area.Width - Border, area.Y + area.Height - Border) / FaceCells.PictureSize;
    }

    private static Vector2 Shift(PictureArea from, PictureArea to) => new Vector2(to.X - from.X, to.Y - from.Y) / FaceCells.PictureSize;
}
