using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.People;

/// <summary>
/// Draws people. Between <see cref="Begin"/> and <see cref="End"/> any number of them, each with the matrices that carry
/// his rest pose into the world. They appear with the end.
/// </summary>
public sealed class PersonRenderer : IDisposable
{
    public const int MostBones = 72;

    /// <summary>How wide the dark line around everybody is, in pixels: in the world, and in the small pictures of the display.</summary>
    public const float LineWidth = 2.2f, FineLine = 1.35f;

    private const int FrontFaces = 0, BackFaces = 1, OneTriangle = 3, Below = 2;

    /// <summary>Corners of everybody in a busy street, and in a room.</summary>
    private const int OfCrowd = 32_768, OfFew = 16_384;

    private readonly PersonPass _pass;
    private readonly ShaderProgram[] _shaders;
    private readonly MovedPeople _people;
    private float _line;
    private bool _isMoving;

    public PersonRenderer(string shaders, PersonPass pass = PersonPass.Studio)
    {
        _pass = pass;
        _people = new MovedPeople(pass is PersonPass.World or PersonPass.Shadow ? OfCrowd : OfFew) { IsShadow = pass == PersonPass.Shadow };
        string[] words = pass switch
        {
            PersonPass.World => ["WORLD"],
            PersonPass.Room => ["WORLD", "ROOM"],
            _ => [],
        };
        _shaders = pass == PersonPass.Shadow
            ? [new ShaderProgram(shaders, "person.vs", "depth.fs")]
            : [new ShaderProgram(shaders, "person.vs", "person.fs", words), new ShaderProgram(shaders, "person.vs", "person.fs", [.. words, "INK"]),
                .. pass == PersonPass.World ? [new ShaderProgram(shaders, "person.vs", "person.fs", [.. words, "BELOW"])] : Array.Empty<ShaderProgram>()];
    }

    /// <summary>Whether the next ones get their dark line.</summary>
    public bool HasOutline { get; set; } = true;

    /// <summary>Whether they are drawn as a mirror shows them, which turns all faces round.</summary>
    public bool IsMirrored { get; set; }

    /// <summary>A picture of another kind. While something covers the window everybody is tried with it too: for a new kind a driver compiles the shaders anew.</summary>
    internal uint Sample { get; set; }

    /// <summary>Pixels of the picture that is drawn into, where somebody knows them: then nothing is drawn that would fall between them.</summary>
    public (int Width, int Height) Size { get; set; }

    /// <summary>For values that only the world knows: the shader of the bodies, then that of their outlines, and in a street a quicker one for what has neither eyes nor mouth.</summary>
    internal ShaderProgram[] Shaders => _shaders;

    /// <param name="viewProjection">From the left-handed world to the screen, with depth as OpenGL has it.</param>
    /// <param name="eye">Where they are looked at from; for shadows the way to the sun.</param>
    /// <param name="pixel">How many metres one pixel covers at a distance of one metre.</param>
    /// <param name="line">Pixels of outline; draw at double size with twice as many.</param>
    public void Begin(in Matrix4x4 viewProjection, Vector3 eye, float pixel, in PersonLight light, float line = LineWidth)
    {
        _line = _pass == PersonPass.Shadow ? 0f : line;
        _people.Clear();
        _people.Eye = new Vector4(eye, pixel);
        _people.Pixels = Size.Width > 0 ? new PixelGrid(viewProjection, Size.Width, Size.Height) : null;
        Rlgl.DrawRenderBatchActive();
        foreach (ShaderProgram shader in _shaders)
        {
            shader.Use();
            shader.Set("viewProjection", viewProjection);
            shader.Set("eye", new Vector4(eye, pixel));
            shader.Set("toSun", light.ToSun);
            shader.Set("keyColor", light.Key.Rgb);
            shader.Set("shadeColor", light.Shade.Rgb);
            shader.Set("rimColor", light.Rim.Rgb);
            shader.Set("mouthArea", Inside(FaceCells.RestingMouth));
            shader.Set("picture", 0);
        }

        Rlgl.ActiveTextureSlot(0);
    }

    public void Draw(PersonShape shape, int level, ReadOnlySpan<Matrix4x4> bones, in PersonLook look) =>
        _people.Add(shape, level, bones[..Math.Min(bones.Length, MostBones)], look, HasOutline ? _line : 0f);

    /// <summary>Lets the other cores move everybody's skin ahead of the end.</summary>
    public void BeginMove()
    {
        _people.BeginMove();
        _isMoving = true;
    }

    /// <summary>Draws all who wait. More may follow, with other values for the shaders.</summary>
    public void DrawWaiting()
    {
        if (!_isMoving)
        {
            _people.BeginMove();
        }

        _isMoving = false;
        _people.FinishMove();
        Rlgl.EnableDepthTest();
        Rlgl.EnableDepthMask();
        Rlgl.DisableColorBlend();
        if (_pass == PersonPass.Shadow)
        {
            Rlgl.DisableBackfaceCulling();
        }
        else
        {
            Rlgl.EnableBackfaceCulling();
        }

        Rlgl.ActiveTextureSlot(0);
        bool hasThin = false;
        for (int i = 0; i < _people.Count; i++)
        {
            ref readonly MovedPeople.Body body = ref _people.Use(i);
            if (IsThin(body.Look))
            {
                hasThin = true;
                continue;
            }

            Draw(body, body.Look, body.Shape.Picture, int.MaxValue);
            for (int later = Card.ManyChanges; Sample != 0 && later > 0; later--)
            {
                Draw(_people.Use(i, later), body.Look, Sample, OneTriangle);
            }
        }

        if (!hasThin && Sample == 0)
        {
            _people.Clear();
        }
    }

    /// <summary>Draws those whom one sees through, over everything that was drawn before. Of each only what is nearest, or one would see his back through his chest.</summary>
    public void DrawThin()
    {
        const int Zero = 0, One = 1, Cover = 0x0302, OneMinusCover = 0x0303, Add = 0x8006;
        if (_people.Count == 0)
        {
            return;
        }

        Rlgl.ActiveTextureSlot(0);
        Rlgl.EnableDepthTest();
        Rlgl.EnableDepthMask();
        Rlgl.EnableBackfaceCulling();
        Rlgl.SetBlendFactorsSeparate(Cover, OneMinusCover, Zero, One, Add, Add);
        Rlgl.SetBlendMode(BlendMode.CustomSeparate);
        for (int i = 0; i < _people.Count; i++)
        {
            ref readonly MovedPeople.Body body = ref _people.Use(i);
            if (!IsThin(body.Look) && Sample == 0)
            {
                continue;
            }

            PersonLook look = body.Look with { Dissolved = 0f };
            (uint picture, int most) = IsThin(body.Look) ? (body.Shape.Picture, int.MaxValue) : (Sample, OneTriangle);
            Rlgl.DisableColorBlend();
            Rlgl.ColorMask(false, false, false, false);
            Draw(body, look, picture, most);
            Rlgl.ColorMask(true, true, true, true);
            SetCover(1f - body.Look.Dissolved);
            Rlgl.EnableColorBlend();
            Draw(body, look, picture, most);
            if (look.IsTraced && body.Line > 0f)
            {
                SetCover(1f);
                Draw(_shaders[1], look, body.FirstIndex + body.Seen, Math.Min(most, body.SeenInk), IsMirrored ? BackFaces : FrontFaces);
            }
        }

        Rlgl.SetBlendMode(BlendMode.Alpha);
        SetCover(0f);
        _people.Clear();
        Rlgl.SetCullFace(BackFaces);
        Rlgl.DisableColorBlend();
    }

    private bool IsThin(in PersonLook look) => look.Dissolved > 0f && _pass is (PersonPass.World or PersonPass.Room);

    private void SetCover(float cover)
    {
        foreach (ShaderProgram shader in _shaders)
        {
            shader.Use();
            shader.Set("cover", cover);
        }
    }

    public void End()
    {
        DrawWaiting();
        Rlgl.SetCullFace(BackFaces);
        Rlgl.DisableVertexArray();
        Rlgl.DisableTexture();
        Rlgl.DisableShader();
        Rlgl.EnableColorBlend();
        Rlgl.DisableDepthTest();
    }

    public void Dispose()
    {
        Array.ForEach(_shaders, static shader => shader.Dispose());
        _people.Dispose();
    }

    /// <param name="most">So many indices at most.</param>
    private void Draw(in MovedPeople.Body body, in PersonLook look, uint picture, int most)
    {
        if (_pass != PersonPass.Shadow)
        {
            Rlgl.EnableTexture(picture);
        }

        int below = _shaders.Length > Below && look.IsPlain ? body.SeenBelow : 0, hidden = IsMirrored ? FrontFaces : BackFaces;
        if (below > 0)
        {
            Draw(_shaders[Below], look, body.FirstIndex, Math.Min(most, below), hidden);
        }

        Draw(_shaders[0], look, body.FirstIndex + below, Math.Min(most, body.Seen - below), hidden);
        if (body.Line > 0f)
        {
            Draw(_shaders[1], look, body.FirstIndex + body.Seen, Math.Min(most, body.SeenInk), IsMirrored ? BackFaces : FrontFaces);
        }
    }

    private void Draw(ShaderProgram shader, in PersonLook look, int first, int count, int hidden)
    {
        shader.Use();
        Rlgl.SetCullFace(hidden);
        if (_pass != PersonPass.Shadow)
        {
            shader.Set("flash", look.Flash.Rgba);
            shader.Set("outlineColor", look.Outline.Rgba);
            PictureArea eyes = FaceCells.RestingPartOf(look.Eyes);
            shader.Set("eyesArea", Inside(eyes));
            shader.Set("eyesShift", Shift(eyes, FaceCells.Of(look.Eyes)));
            shader.Set("gaze", new Vector2(look.Gaze.X, -look.Gaze.Y) * (FaceCells.Scale / FaceCells.PictureSize));
            shader.Set("dye", look.Dye);
            shader.Set("skinDye", look.SkinDye);
            shader.Set("mouthShift", Shift(FaceCells.RestingMouth, FaceCells.Of(look.Mouth)));
        }

        if (_pass is PersonPass.World or PersonPass.Room)
        {
            shader.Set("lamps", new Vector4(look.Lamps, look.OwnLamp));
            shader.Set("road", look.Road);
            shader.Set("toLamps", look.ToLamps);
            shader.Set("edge", look.Edge);
            shader.Set("emission", look.Emission);
            shader.Set("overlay", look.Overlay.Light);
            shader.Set("lookedAt", look.LookedAt);
        }

        Card.DrawIndexed(first, count);
    }

    /// <summary>The corners of a cell without its border, which the next cell shines into from afar.</summary>
    private static Vector4 Inside(PictureArea area)
    {
        const int Border = 4;
        return new Vector4(area.X + Border, area.Y + Border, area.X + area.Width - Border, area.Y + area.Height - Border) / FaceCells.PictureSize;
    }

    private static Vector2 Shift(PictureArea from, PictureArea to) => new Vector2(to.X - from.X, to.Y - from.Y) / FaceCells.PictureSize;
}
