using System.Numerics;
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

    private readonly uint _program;
    private readonly int _rows, _viewProjection, _eye, _outline, _toSun, _key, _shade, _rim, _flash, _outlineColor, _eyesArea, _eyesShift, _mouthArea, _mouthShift, _picture;
    private readonly Vector4[] _bones = new Vector4[MostBones * 3];
    private float _line;

    public PersonRenderer(string shaders)
    {
        _program = ShaderFile.Load(Path.Combine(shaders, "person.vs"), Path.Combine(shaders, "person.fs"));
        _rows = Find("rows");
        _viewProjection = Find("viewProjection");
        _eye = Find("eye");
        _outline = Find("outline");
        _toSun = Find("toSun");
        _key = Find("keyColor");
        _shade = Find("shadeColor");
        _rim = Find("rimColor");
        _flash = Find("flash");
        _outlineColor = Find("outlineColor");
        _eyesArea = Find("eyesArea");
        _eyesShift = Find("eyesShift");
        _mouthArea = Find("mouthArea");
        _mouthShift = Find("mouthShift");
        _picture = Find("picture");
    }

    /// <param name="viewProjection">From the left-handed world to the screen, with depth as OpenGL has it.</param>
    /// <param name="pixel">How many metres one pixel covers at a distance of one metre.</param>
    /// <param name="line">Pixels of outline; draw at double size with twice as many.</param>
    public void Begin(in Matrix4x4 viewProjection, Vector3 eye, float pixel, in PersonLight light, float line = LineWidth)
    {
        _line = line;
        Rlgl.DrawRenderBatchActive();
        Rlgl.EnableShader(_program);
        Rlgl.EnableDepthTest();
        Rlgl.EnableDepthMask();
        Rlgl.EnableBackfaceCulling();
        Rlgl.DisableColorBlend();
        Matrix4x4 matrix = viewProjection;
        Set(_viewProjection, &matrix);
        Set(_eye, new Vector4(eye, pixel));
        Set(_toSun, light.ToSun);
        Set(_key, light.Key.Rgb);
        Set(_shade, light.Shade.Rgb);
        Set(_rim, light.Rim.Rgb);
        Set(_eyesArea, Corners(FaceCells.RestingEyes));
        Set(_mouthArea, Corners(FaceCells.RestingMouth));
        int slot = 0;
        Rlgl.SetUniform(_picture, &slot, (int)ShaderUniformDataType.Int, 1);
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

        fixed (Vector4* rows = _bones)
        {
            Rlgl.SetUniform(_rows, rows, (int)ShaderUniformDataType.Vec4, count * 3);
        }

        Set(_flash, look.Flash.Rgba);
        Set(_outlineColor, look.Outline.Rgba);
        Set(_eyesShift, Shift(FaceCells.RestingEyes, FaceCells.Of(look.Eyes)));
        Set(_mouthShift, Shift(FaceCells.RestingMouth, FaceCells.Of(look.Mouth)));
        Rlgl.EnableTexture(shape.Picture);
        Rlgl.EnableVertexArray(shape.ArrayOf(level));
        Set(_outline, 0f);
        Rlgl.SetCullFace(BackFaces);
        Rlgl.DrawVertexArrayElements(0, shape.CountOf(level), null);
        if (_line > 0f)
        {
            Set(_outline, _line);
            Rlgl.SetCullFace(FrontFaces);
            Rlgl.DrawVertexArrayElements(0, shape.CountOf(level), null);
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

    public void Dispose() => Rlgl.UnloadShaderProgram(_program);

    private static Vector4 Corners(PictureArea area) =>
        new Vector4(area.X, area.Y, area.X + area.Width, area.Y + area.Height) / FaceCells.PictureSize;

    private static Vector2 Shift(PictureArea from, PictureArea to) => new Vector2(to.X - from.X, to.Y - from.Y) / FaceCells.PictureSize;

    private static void Set(int place, Matrix4x4* matrix) => Rlgl.SetUniformMatrix(place, Matrix4x4.Transpose(*matrix));

    private static void Set(int place, float value) => Rlgl.SetUniform(place, &value, (int)ShaderUniformDataType.Float, 1);

    private static void Set(int place, Vector2 value) => Rlgl.SetUniform(place, &value, (int)ShaderUniformDataType.Vec2, 1);

    private static void Set(int place, Vector3 value) => Rlgl.SetUniform(place, &value, (int)ShaderUniformDataType.Vec3, 1);

    private static void Set(int place, Vector4 value) => Rlgl.SetUniform(place, &value, (int)ShaderUniformDataType.Vec4, 1);

    private int Find(string name)
    {
        Span<byte> text = stackalloc byte[64];
        int length = System.Text.Encoding.ASCII.GetBytes(name, text);
        text[length] = 0;
        fixed (byte* start = text)
        {
            return Rlgl.GetLocationUniform(_program, (sbyte*)start);
        }
    }
}
