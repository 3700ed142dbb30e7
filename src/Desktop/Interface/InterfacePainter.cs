/*
 * Paints the interface in one run for each picture: Draw fetches the list of shapes, copies the
 * window where a blurred or held picture is wanted, gets photographs ready, turns shapes into
 * quads and sends them off with Flush. Quads, batches and clips are shared lists that Begin
 * empties, so a set has to be flushed before the next begins. If nothing has changed since the
 * last picture, a kept one is shown instead, and moving kerbs are painted over it. DrawInWorld
 * takes the same path for canvases in the world, one at a time. HidesWorld asks beforehand whether
 * the world can be left out.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Desktop.Drawing;
using Corvane.Engine.Interface;
using Raylib_cs;

namespace Corvane.Desktop.Interface;

/// <summary>Draws the interface: turns its shapes into quads, hands them over at once, and paints them in their order.</summary>
public sealed unsafe partial class InterfacePainter : IDisposable
{
    /// <summary>
    /// Flush uses the buffers in turn, so that it doesn't write at once into the one that was just
    /// drawn from.
    /// </summary>
    private const int Buffers = 3;
    private const int StillsForPicture = 1;

    /// <summary>After so many pictures without news there is time for what is still covered.</summary>
    private const int CalmPictures = 30;

    private readonly UserInterface _interface;
    private readonly QuadShader[] _shaders;
    private readonly GlyphPage _glyphs;
    private readonly LetterAtlas _letters;
    private readonly PictureTextures _pictures;
    private readonly StillPainter _stills;
    private readonly Backdrop _backdrop;
    private readonly HeldFrame _held = new();
    private readonly uint _distances;
    private readonly List<QuadBatch> _batches = [];
    /// <summary>
    /// Areas and corner radii of the clips share their index, which the batches refer to.
    /// </summary>
    private readonly List<Vector4> _clips = [];
    private readonly List<float> _clipCorners = [];
    private readonly uint[] _arrays = new uint[Buffers];
    private readonly uint[] _buffers = new uint[Buffers];
    private readonly int[] _capacities = new int[Buffers];
    /// <summary>
    /// Moving kerbs, set aside by AddKerb and painted last.
    /// </summary>
    private readonly List<Quad> _wandering = [];
    private readonly StillLayer _still = new();
    private Quad[] _quads = new Quad[4096];
    private int _quadCount;
    private bool _hasLivePicture;
    private int _calm;
    private bool _wasCovered;
    private int _buffer;
    private int _width, _height;
    private float _unit;

    public InterfacePainter(UserInterface user, string contentFolder)
    {
        _interface = user;
        // Indexed by QuadShaderKind, so the order here has to be that of its members.
        _shaders = [new QuadShader("flat"), new QuadShader("copy"), new QuadShader("picture"), new QuadShader("edge"), new QuadShader("paint")];
        _glyphs = new GlyphPage(user.Fonts);
        _letters = LetterAtlas.Load(Path.Combine(contentFolder, "letters", "letters.bin"));
        _pictures = new PictureTextures(Path.Combine(contentFolder, "pictures"));
        _stills = new StillPainter(contentFolder, user.Clothes, user.TellMissing);
        _backdrop = new Backdrop(Path.Combine(contentFolder, "data", "shaders"));
        // LiveViews is read at each call, so it can be set after the painter is made; until then
        // live pictures have texture 0.
        _pictures.Others = picture => picture switch
        {
            StillPicture still => _stills.Find(still),
            LivePicture live => LiveViews?.Invoke(live) ?? 0,
            _ => null,
        };
        fixed (Half* data = _letters.TakeDistances())
        {
            _distances = Rlgl.LoadTexture(data, _letters.Width, _letters.Height, PixelFormat.UncompressedR16, 1);
        }

        CardContents.Name(_distances, "letters");
        Rlgl.TextureParameters(_distances, Rlgl.TEXTURE_MIN_FILTER, Rlgl.TEXTURE_FILTER_LINEAR);
        Rlgl.TextureParameters(_distances, Rlgl.TEXTURE_MAG_FILTER, Rlgl.TEXTURE_FILTER_LINEAR);
        for (int i = 0; i < Buffers; i++)
        {
            MakeBuffer(i, _quads.Length);
        }
    }

    /// <summary>Gives the texture of what a camera sees, by the picture's name; 0 while there is none.</summary>
    public Func<LivePicture, uint>? LiveViews { get; set; }

    /// <summary>Takes all photographs at once instead of a few with each picture. For tools.</summary>
    public bool TakesAllStills { get; set; }

    /// <summary>Whether everything is drawn as windows keep their pictures.</summary>
    public bool IsUpsideDown
    {
        get;
        set
        {
            if (value != field)
            {
                // The kept picture was painted the other way up.
                field = value;
                _still.Forget();
            }
        }
    }

    /// <summary>
    /// Counts quads, not shapes of the list, before a resting picture takes their place and without
    /// moving kerbs.
    /// </summary>
    public int ShapeCount { get; private set; }

    public int BatchCount { get; private set; }

    /// <summary>Draws everything that lies on the screen over what the window shows.</summary>
    public void Draw(int width, int height)
    {
        // The size has to be known before the list is drawn up.
        _interface.Resize(width, height);
        DrawList list = _interface.Draw();
        // Both copies need the window as it is before any of the interface is painted on it.
        TakeBackdrop(list, width, height);
        Hold(list, width, height);
        _pictures.Fit(UserInterface.PixelsForUnit(width, height));
        int covered = FindCovered(list, out int coveredPictures);
        TakePictures(list.Pictures, coveredPictures, width, height);
        AddScreen(list, covered, width, height);
        // Begin clears the full page, and all letters are looked up again. This is tried once: if
        // the letters still don't fit, some are missing until the next picture.
        if (_glyphs.IsFull)
        {
            // Letters that found no room would be missing from this picture.
            AddScreen(list, covered, width, height);
        }

        // Maps pixels to -1 to 1: at a width of 1280, x = 0 becomes -1 and x = 1280 becomes 1. The
        // upper edge becomes 1, or -1 when upside down.
        var toClip = new Matrix4x4(
            2f / width, 0f, 0f, 0f,
            0f, (IsUpsideDown ? 2f : -2f) / height, 0f, 0f,
            0f, 0f, 1f, 0f,
            -1f, IsUpsideDown ? -1f : 1f, 0f, 1f);
        ShapeCount = _quadCount;
        BatchCount = _batches.Count;
        // A live picture changes without its quads changing, so it rules out the kept picture from
        // the start.
        if (_hasLivePicture || !_still.IsSame(_quads.AsSpan(0, _quadCount), _batches, _clips, width, height))
        {
            Flush(toClip);
        }
        else
        {
            // The first unchanged picture is painted into the kept layer; later ones just copy it.
            if (_still.IsEmpty)
            {
                uint screen = _still.Begin();
                Flush(toClip);
                _still.End(screen);
            }

            // What rests is one picture now; only what wanders is painted anew. Most of that picture is empty.
            _quadCount = 0;
            _batches.Clear();
            _clips.Clear();
            foreach (Vector4 part in _still.Painted)
            {
                ref Quad quad = ref Add(QuadShaderKind.Copy, _still.Texture, -1);
                quad.Across = Vector2.UnitX;
                quad.Down = Vector2.UnitY;
                quad.Size = new Vector2(width, height);
                // The quad stands for the whole window, while its range limits it to a part where
                // something was painted.
                quad.Range = part;
                quad.Second = IsUpsideDown ? new Vector4(0f, 0f, 1f, 1f) : new Vector4(0f, 1f, 1f, -1f);
            }

            Flush(toClip);
        }

        // Last, since it reuses the list of quads that has just been flushed.
        DrawWandering(toClip);
    }

    private void AddScreen(DrawList list, int covered, int width, int height)
    {
        Begin(width, height);
        foreach (CanvasRange canvas in list.Canvases)
        {
            if (!canvas.IsInWorld)
            {
                Add(list, canvas, covered);
            }
        }
    }

    /// <summary>How many shapes, and how many pictures among them, lie beneath a plain one that covers the window.</summary>
    private int FindCovered(DrawList list, out int pictures)
    {
        pictures = 0;
        // Searches from the topmost shape downwards. If a plain box at index 6 covers the window,
        // the result is 6: shapes 0 to 5 are skipped and the box itself is drawn. Without such a
        // box, or with an empty list, it is 0.
        int covered = Math.Max(0, list.Count - 1);
        while (covered > 0 && !(list.Shapes[covered].Kind == ShapeKind.Box && IsWhole(list.Shapes[covered])))
        {
            covered--;
        }

        foreach (ref readonly Shape shape in list.Shapes[..covered])
        {
            // Takes the last picture's number plus one, which relies on pictures being numbered in
            // the order of their shapes.
            pictures = shape.Kind == ShapeKind.Picture ? shape.Reference + 1 : pictures;
        }

        return covered;
    }

    /// <summary>
    /// Gets photographs ready: a few with each picture, all at once where a loading screen has just gone, and what is still
    /// behind one only when there is time.
    /// </summary>
    private void TakePictures(List<Picture> pictures, int covered, int width, int height)
    {
        int most = TakesAllStills || (_wasCovered && covered == 0) ? int.MaxValue : StillsForPicture;
        _wasCovered = covered > 0;
        // Counts the pictures in a row for which there was nothing to take; any new photograph
        // starts the count again.
        _calm = _stills.Take(pictures, covered, most, width, height) ? 0 : _calm + 1;
        // Passing 0 instead of the covered count includes what is hidden. Once nothing is left to
        // take there either, the textures of hidden pictures are prepared too.
        if (covered > 0 && _calm > CalmPictures && !_stills.Take(pictures, 0, most, width, height))
        {
            foreach (Picture picture in CollectionsMarshal.AsSpan(pictures)[..covered])
            {
                _pictures.Prepare(picture);
            }
        }
    }

    private void DrawWandering(Matrix4x4 toClip)
    {
        if (_wandering.Count == 0)
        {
            return;
        }

        _quadCount = 0;
        _batches.Clear();
        foreach (Quad quad in _wandering)
        {
            // Clip -1 suits them all, as AddKerb sets aside none that has a clip.
            Add(QuadShaderKind.Paint, 0, -1) = quad;
        }

        Flush(toClip);
    }

    /// <summary>Whether nothing of the world would be seen, so that it needn't be drawn.</summary>
    public bool HidesWorld(int width, int height)
    {
        _interface.Resize(width, height);
        bool isHidden = false;
        foreach (ref readonly Shape shape in _interface.Draw().Shapes)
        {
            // A blurred or held picture that is still to be taken is copied from the world, so the
            // world has to be drawn once more, whatever covers it.
            if ((shape.Kind == ShapeKind.Backdrop && !_backdrop.IsTaken(width, height, _interface.BackdropMoment)) || (shape.Kind == ShapeKind.Held && shape.Reference != _held.Number))
            {
                return false;
            }

            isHidden |= IsWhole(shape);
        }

        return isHidden;
    }

    /// <summary>Whether a shape covers the window and lets nothing through.</summary>
    private bool IsWhole(in Shape shape)
    {
        // A backdrop counts as opaque at once, a held picture by its upper colour, and a box if
        // its corners are square and both of its colours are opaque.
        bool isOpaque = shape.Kind == ShapeKind.Backdrop || (shape.Kind == ShapeKind.Held && shape.Top >> 24 == 255)
            || shape is { Kind: ShapeKind.Box, Corners: { X: 0f, Y: 0f, Z: 0f, W: 0f } } && shape.Top >> 24 == 255 && shape.Bottom >> 24 == 255;
        // A clip could cut the shape, and a turned one isn't measured here.
        if (!isOpaque || shape.Clip >= 0 || shape.Place is not { M12: 0f, M21: 0f })
        {
            return false;
        }

        Vector2 size = _interface.ScreenSize;
        var lower = Vector2.Transform(new Vector2(shape.Area.Left, shape.Area.Bottom), shape.Place);
        var upper = Vector2.Transform(new Vector2(shape.Area.Right, shape.Area.Top), shape.Place);
        // Half a unit of tolerance at each edge allows for rounding.
        return lower is { X: <= 0.5f, Y: <= 0.5f } && upper.X >= size.X - 0.5f && upper.Y >= size.Y - 0.5f;
    }

    /// <summary>Draws the canvases that stand in the world. Call it with the world's depth still there.</summary>
    public void DrawInWorld(Matrix4x4 worldToView, int width, int height)
    {
        if (!_interface.HasCanvasInWorld)
        {
            return;
        }

        DrawList list = _interface.Draw(true);
        foreach (CanvasRange canvas in list.Canvases)
        {
            if (!canvas.IsInWorld)
            {
                continue;
            }

            // How many pixels a unit measures there decides how sharp its edges are painted.
            Vector4 middle = Vector4.Transform(new Vector4(canvas.ToWorld.Translation, 1f), worldToView);
            // The middle of the canvas is behind the eye or almost at it, where the division below
            // would fail or give huge units.
            if (middle.W <= 0.05f)
            {
                continue;
            }

            Begin(width, height);
            // Pixels for a unit at the middle of the canvas: twice as far away means half as many.
            // The lower bound keeps 1 / _unit finite.
            _unit = MathF.Max(0.05f, height * 0.5f * Canvas.UnitInWorld * MathF.Abs(worldToView.M22) / middle.W);
            // Marks the world for the methods that add shapes: y is just negated, nothing is
            // rounded, and letters come from the distance page where it has them.
            _height = 0;
            Add(list, canvas);
            // The scale undoes unit and negation: with a unit of 1.5, (150, -120) becomes (100,
            // 80) on the canvas again. Each canvas is flushed by itself, since its unit and matrix
            // are its own.
            Flush(Matrix4x4.CreateScale(1f / _unit, -1f / _unit, 1f) * canvas.ToWorld * worldToView, true);
        }
    }

    public void Dispose()
    {
        foreach (QuadShader shader in _shaders)
        {
            shader.Dispose();
        }

        _glyphs.Dispose();
        _pictures.Dispose();
        _backdrop.Dispose();
        _held.Dispose();
        _stills.Dispose();
        _still.Dispose();
        Rlgl.UnloadTexture(_distances);
        for (int i = 0; i < Buffers; i++)
        {
            Rlgl.UnloadVertexBuffer(_buffers[i]);
            Rlgl.UnloadVertexArray(_arrays[i]);
        }
    }

    private void Begin(int width, int height)
    {
        _width = width;
        _height = height;
        _unit = UserInterface.PixelsForUnit(width, height);
        _quadCount = 0;
        _hasLivePicture = false;
        _batches.Clear();
        _wandering.Clear();
        _clips.Clear();
        _clipCorners.Clear();
        // The one place where the page is cleared: no quad refers to a slot yet. Clearing it
        // halfway through a picture would spoil the letters already added.
        if (_glyphs.IsFull)
        {
            _glyphs.Clear();
        }
    }

    private void TakeBackdrop(DrawList list, int width, int height)
    {
        // Covered means covered by a shape above the last backdrop, so each backdrop starts the
        // question anew.
        bool isWanted = false, isCovered = false;
        foreach (ref readonly Shape shape in list.Shapes)
        {
            if (shape.Kind == ShapeKind.Backdrop)
            {
                (isWanted, isCovered) = (true, false);
            }
            else
            {
                isCovered = isCovered || IsWhole(shape);
            }
        }

        if (!isWanted)
        {
            // Nothing shows it any more, so the next one that is wanted is taken afresh.
            _backdrop.Drop();
        }
        else if (!isCovered && !_backdrop.IsTaken(width, height, _interface.BackdropMoment))
        {
            // Not while a loading screen is still over it: behind that the place gets its last details.
            Rlgl.DrawRenderBatchActive();
            _backdrop.Take(width, height, _interface.BackdropMoment, IsUpsideDown);
        }
    }

    private void Hold(DrawList list, int width, int height)
    {
        // The last held shape decides; 0 means none and makes Take release what was kept.
        int wanted = 0;
        foreach (ref readonly Shape shape in list.Shapes)
        {
            wanted = shape.Kind == ShapeKind.Held ? shape.Reference : wanted;
        }

        if (wanted == _held.Number)
        {
            return;
        }

        // What Raylib has collected but not yet drawn would be missing from the copy.
        Rlgl.DrawRenderBatchActive();
        _held.Take(wanted, width, height, IsUpsideDown);
        // The quads can look the same as before although the held picture is another, so comparing
        // them isn't enough.
        _still.Forget();
    }

    /// <summary>
    /// Sends the collected quads to the card and paints them batch by batch in their order.
    /// Afterwards it puts back the state that Raylib's own drawing expects.
    /// </summary>
    private void Flush(Matrix4x4 toClip, bool isInWorld = false)
    {
        if (_quadCount == 0)
        {
            return;
        }

        Rlgl.DrawRenderBatchActive();
        _buffer = (_buffer + 1) % Buffers;
        // Makes the buffer as long as the array rather than the count, so it isn't made anew for
        // each few quads more.
        if (_capacities[_buffer] < _quadCount)
        {
            Rlgl.UnloadVertexBuffer(_buffers[_buffer]);
            Rlgl.UnloadVertexArray(_arrays[_buffer]);
            MakeBuffer(_buffer, _quads.Length);
        }

        Card.Write<Quad>(_buffers[_buffer], _quads.AsSpan(0, _quadCount), Card.ApartBytes);

        Rlgl.DisableBackfaceCulling();
        if (isInWorld)
        {
            // Canvases in the world are still hidden by what stands before them, but leave no
            // depth of their own; on the screen order alone decides.
            Rlgl.DisableDepthMask();
        }
        else
        {
            Rlgl.DisableDepthTest();
        }

        Rlgl.EnableColorBlend();
        Rlgl.SetBlendMode(BlendMode.AlphaPremultiply);
        Rlgl.EnableVertexArray(_arrays[_buffer]);
        Rlgl.EnableVertexBuffer(_buffers[_buffer]);
        // Slots 1 and 2 hold the two letter pages throughout; slot 0 stays active for the pictures
        // of the batches.
        Rlgl.ActiveTextureSlot(1);
        Rlgl.EnableTexture(_glyphs.Texture);
        Rlgl.ActiveTextureSlot(2);
        Rlgl.EnableTexture(_distances);
        Rlgl.ActiveTextureSlot(0);
        // Neither value occurs in a batch, so the first one sets both shader and clip.
        var shader = (QuadShaderKind)(-1);
        int clip = int.MinValue;
        for (int i = 0; i < _batches.Count; i++)
        {
            QuadBatch batch = _batches[i];
            // A batch ends where the next begins: with starts at 0 and 5 and 12 quads in all, the
            // counts are 5 and 7.
            int count = (i + 1 < _batches.Count ? _batches[i + 1].First : _quadCount) - batch.First;
            if (batch.Shader != shader)
            {
                shader = batch.Shader;
                _shaders[(int)shader].Begin(toClip);
                // The clip is handed to the shader itself, so a new shader has to be told again
                // even if the clip is the same.
                clip = int.MinValue;
            }

            if (batch.Clip != clip)
            {
                clip = batch.Clip;
                SetClip(_shaders[(int)shader], clip, isInWorld);
            }

            if (batch.Texture != 0)
            {
                Rlgl.EnableTexture(batch.Texture);
            }

            SetAttributes(batch.First);
            // Six corners, two triangles, for each quad.
            Card.Draw(6, count);
        }

        Rlgl.DisableScissorTest();
        Rlgl.ActiveTextureSlot(2);
        Rlgl.DisableTexture();
        Rlgl.ActiveTextureSlot(1);
        Rlgl.DisableTexture();
        Rlgl.ActiveTextureSlot(0);
        Rlgl.DisableTexture();
        Rlgl.DisableVertexBuffer();
        Rlgl.DisableVertexArray();
        Rlgl.DisableShader();
        Rlgl.SetBlendMode(BlendMode.Alpha);
        Rlgl.EnableBackfaceCulling();
        if (isInWorld)
        {
            Rlgl.EnableDepthMask();
            Rlgl.DisableColorBlend();
        }
    }

    private void SetClip(QuadShader shader, int clip, bool isInWorld)
    {
        // A scissor works along the window's edges and is of no use for a canvas seen at an angle.
        if (clip < 0 || isInWorld)
        {
            Rlgl.DisableScissorTest();
            shader.SetClip(default, 0f);
            return;
        }

        Vector4 area = _clips[clip];
        // Mirrored, lower and upper edge change places: at a height of 720, 100 to 300 becomes 420
        // to 620.
        area = IsUpsideDown ? new Vector4(area.X, _height - area.W, area.Z, _height - area.Y) : area;
        Rlgl.EnableScissorTest();
        // An area turned inside out becomes empty, since a scissor takes no negative size.
        Rlgl.Scissor((int)area.X, (int)area.Y, Math.Max(0, (int)(area.Z - area.X)), Math.Max(0, (int)(area.W - area.Y)));
        shader.SetClip(area, _clipCorners[clip]);
    }

    private void MakeBuffer(int index, int capacity)
    {
        _capacities[index] = capacity;
        _arrays[index] = Rlgl.LoadVertexArray();
        // The array has to be bound before the attributes are set, because it is what remembers
        // them.
        Rlgl.EnableVertexArray(_arrays[index]);
        _buffers[index] = Rlgl.LoadVertexBuffer(null, Card.ApartBytes + capacity * sizeof(Quad), true);
        for (uint i = 0; i < 10; i++)
        {
            Rlgl.EnableVertexAttribute(i);
            // The values move on once for each quad instead of once for each corner.
            Rlgl.SetVertexAttributeDivisor(i, 1);
        }

        SetAttributes(0);
        Rlgl.DisableVertexArray();
    }

    /// <summary>Lets the quads begin somewhere in the buffer.</summary>
    private static void SetAttributes(int first)
    {
        // Quad n begins n times its size after the bytes set apart at the front. Its first 96
        // bytes are read as six vectors of four floats, the next 16 as four colours whose bytes
        // become 0 to 1. A change to the fields of Quad has to be repeated here and in the
        // shaders.
        int offset = Card.ApartBytes + first * sizeof(Quad);
        for (uint i = 0; i < 6; i++)
        {
            Rlgl.SetVertexAttribute(i, 4, Rlgl.FLOAT, false, sizeof(Quad), offset + (int)i * 16);
        }

        for (uint i = 0; i < 4; i++)
        {
            Rlgl.SetVertexAttribute(6 + i, 4, Rlgl.UNSIGNED_BYTE, true, sizeof(Quad), offset + 96 + (int)i * 4);
        }
    }
}
