using System.Numerics;
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Raylib_cs;
using Color = Corvane.Engine.Color;

namespace Corvane.Desktop.Drawing;

/// <summary>Draws the world: scenery, people, things, shadows, sky and haze, for any moment of the day.</summary>
public sealed partial class WorldRenderer : IDisposable
{
    /// <summary>The town never vanishes wholly.</summary>
    private const float TownHaze = 0.82f;

    /// <summary>A graphics card draws fine shapes farther away.</summary>
    private const float CoarsenessOfCard = 0.6f;

    /// <summary>The share of the whole ring that clouds travel in a second.</summary>
    private const float CloudDrift = 1f / 9000f;

    private const float Nobody = -1f, InHisCar = -0.75f, OnlyVeils = -0.5f;

    /// <summary>From the middle of a person: nothing opens below his chest then.</summary>
    private const float AtFace = 0.8f;

    /// <summary>A picture that shows so many metres from top to bottom, where softness begins, is as soft as any; wider ones quickly less so: their place belongs to what they tell.</summary>
    private const float SoftHigh = 0.5f;

    private static readonly Vector4 s_nobody = new(0f, 0f, 0f, Nobody);

    private readonly string _shaders;
    private readonly ShaderProgram?[,] _surfaces = new ShaderProgram?[Enum.GetValues<SurfaceKind>().Length, Enum.GetValues<SurfaceVariant>().Length];
    private readonly ShaderProgram _daySky, _nightSky;
    private readonly uint _nothing, _clouds;
    private readonly float _cloudHeight;
    private readonly FinishingPass _finishing;
    private readonly SpotBatch _spots;
    private readonly EffectPainter _effects;
    private readonly ShaftPainter _shafts;
    private readonly CornerPainter? _corners;
    private readonly EarlyStart _early = new();
    private readonly SeenTriangles _triangles = new();
    private readonly LightReach _reach = new();
    private readonly List<(float Distance, SceneryMesh Mesh, SurfaceVariant Dearest)> _seen = [];

    /// <summary>For which view each of them last got its values, and with what share of the lamps' light.</summary>
    private readonly (int View, float Burning)[,] _begun = new (int, float)[Enum.GetValues<SurfaceKind>().Length, Enum.GetValues<SurfaceVariant>().Length];

    private readonly Dictionary<string, (SurfaceKind Kind, uint Texture)> _materials = [];
    private readonly Action<string> _report;
    private readonly Action<ShaderProgram> _setShadows;
    private StillShadows? _stillShadows;
    private Target? _world;
    private Frame _frame;
    private readonly Vector4[] _fronts = new Vector4[Cover.MostFronts];
    private Vector4 _followed;
    private float _coarseness = 1f;
    private bool _isQuick;
    private Vector2 _floor;
    private int _texturesVersion, _view;
    private Veils _veils = new();

    /// <param name="textures">Where somebody has begun to read them.</param>
    public WorldRenderer(string content, Action<string> report, WorldTextures? textures = null)
    {
        _report = report;
        Textures = textures ?? new WorldTextures(content, report);
        _shaders = Path.Combine(content, "data", "shaders");
        _daySky = new ShaderProgram(_shaders, "screen.vs", "sky.fs");
        _nightSky = new ShaderProgram(_shaders, "screen.vs", "sky.fs", "NIGHT");
        _finishing = new FinishingPass(_shaders);
        _spots = new SpotBatch(_shaders);
        _shafts = new ShaftPainter(_shaders);
        _corners = Card.Pictures > 1 ? new CornerPainter(_shaders) : null;
        _effects = new EffectPainter(_shaders, Textures);
        _nothing = Rlgl.LoadVertexArray();
        _clouds = Textures.LoadClouds(out _cloudHeight);
        _people = new PersonRenderer(_shaders, PersonPass.World);
        _roomPeople = new PersonRenderer(_shaders, PersonPass.Room);
        _shadowPeople = new PersonRenderer(_shaders, PersonPass.Shadow);
        _shadowProps = new ShaderProgram(_shaders, "depth.vs", "depth.fs", "MOVED");
        _drawProp = DrawProp;
        _drawPropShadow = DrawPropShadow;
        _setShadows = SetShadows;
    }

    public PictureSettings Settings { get; set; } = new();

    public WorldTextures Textures { get; }

    /// <summary>Colours all light that doesn't come straight from the sun.</summary>
    public Color AmbientTint { get; set; } = Color.White;

    /// <summary>Moves the border between light and shade.</summary>
    public float ShadowShift { get; set; }

    /// <summary>The water that lies on the ground now.</summary>
    public Puddles? Puddles { get; set; }

    public GroundHeights? Ground { get; set; }

    /// <summary>Draws what hangs in the world above everything else, hidden by what stands in front: names and bars.</summary>
    public Action<Matrix4x4, int, int>? DrawLast { get; set; }

    /// <summary>Shows the picture before this one. Called once all is found that this one consists of, and nothing of it is drawn.</summary>
    public Action? ShowLast { get; set; }

    /// <summary>Whether the picture lies upside down, as windows keep theirs.</summary>
    public bool IsUpsideDown { get => _finishing.IsUpsideDown; set => _finishing.IsUpsideDown = value; }

    /// <summary>Moves water and clouds.</summary>
    public float Seconds { get; set; }

    /// <summary>Lamps burn around here: x, z, and how far.</summary>
    public Vector3 LitCircle { get; set; } = new(0f, 0f, 1e9f);

    /// <summary>How many candles and oil lamps burn outside it.</summary>
    public float Candles { get; set; }

    /// <summary>Draw calls and triangles that painted the last world, without its shadows.</summary>
    public int DrawCalls { get; private set; }

    public int Triangles { get; private set; }

    /// <summary>While something covers the picture: tries every shader that may be needed later in this place.</summary>
    public bool IsRehearsal { get; set; }

    /// <summary>How much of the pixels along one side is drawn while there is much to do; the finishing pass makes a whole picture of them.</summary>
    public float Share { get; set; } = 1f;

    /// <summary>The most that it will become: there is room for so many pixels.</summary>
    public float MostShare { get; set; } = 1f;

    /// <summary>
    /// Whether pictures come late without this: then fights, in which most goes on, are drawn as with the quickest settings, and
    /// lights glow as they shone a picture ago, which the other cores find out while this one is still sorting.
    /// </summary>
    public bool IsHurried { get; set; }

    /// <summary>Draws the whole picture into a framebuffer of the given size; 0 is the window.</summary>
    public void Draw(WorldScene scene, in CameraView camera, in SkyLight light, uint frame, int width, int height)
    {
        Rlgl.DrawRenderBatchActive();
        float scale = Card.IsPretended ? PictureSettings.MostPixels : Settings.Scale * MostShare, share = Share / MostShare;
        int wide = Math.Clamp((int)MathF.Round(width * scale), 1, 8192), high = Math.Clamp((int)MathF.Round(height * scale), 1, 8192);
        Vector2? drawnBefore = _world?.Drawn;
        if (_world == null || _world.Width != wide || _world.Height != high)
        {
            _world?.Dispose();
            _world = Target.OfColor(wide, high, true);
            drawnBefore = null;
        }

        _world.DrawnSize = (Math.Clamp((int)(wide * share), 1, wide), Math.Clamp((int)(high * share), 1, high));
        Textures.Drop = Settings.TextureDrop;
        if (_texturesVersion != Textures.Version)
        {
            _texturesVersion = Textures.Version;
            _materials.Clear();
            _tried.Clear();
        }

        float aspect = wide / (float)high;
        (wide, high) = _world.DrawnSize;
        _frame = new Frame(camera, light, camera.ToCamera * camera.ToCube(aspect), aspect, wide, high, 0f);
        _followed = scene.Followed is not { } person ? s_nobody
            : scene.IsFollowedHidden ? new Vector4(person, InHisCar)
            : !scene.IsComposed ? new Vector4(person, scene.Opened)
            : scene.Scenery.Room == null ? new Vector4(person, OnlyVeils) : new Vector4(person + Vector3.UnitY * AtFace, 0f);
        _floor = scene.Floor;
        _isQuick = scene.Opponent != null && (IsHurried || Settings.Graphic <= 0);
        _coarseness = _isQuick ? PictureSettings.CoarsenessInQuickFight : Card.Pictures > 1 ? Settings.Coarseness * CoarsenessOfCard : Settings.Coarseness;
        _veils = scene.Scenery.Veils;
        _room = scene.Scenery.Room;
        _people.Sample = _roomPeople.Sample = _shadowPeople.Sample = IsRehearsal ? PersonShape.FindSample() : 0;
        if (IsRehearsal)
        {
            AddSample(scene.Props);
        }

        float vanished = _followed.W > 0f ? Vector3.Distance(camera.Position, _followed.AsVector3()) : 0f;
        scene.Scenery.Cover.Update(camera.Position, _frame.ToCube, vanished);
        _fronts[0] = vanished > 0f ? scene.Scenery.Cover.FrontBetween(camera.Position, _followed.AsVector3()) : default;
        scene.OpenWalls.CopyTo(_fronts.AsSpan(1));
        if (_room == null)
        {
            long begun = Effort.Begin();
            UpdateStillShadows(scene.Scenery);
            _stillShadows!.Reserve(!scene.IsBehindMenu);
            Effort.End(begun, "still shadows");
            begun = Effort.Begin();
            Matrix4x4 toShadows = PlaceMovingShadows();
            FindReach(scene, toShadows);
            FindSeen(scene.Scenery);
            MovePeople(scene.Crowd, scene.Scenery);
            scene.Props.Upload(_frame.ToCube, toShadows, _frame.Camera.Position, _frame.Pixel, scene.Scenery.Cover);
            Effort.End(begun, "finding what is seen");
            begun = Effort.Begin();
            FinishLast();
            _stillShadows.FindSunny();
            DrawMovingShadows(scene, toShadows);
            Effort.End(begun, "moving shadows");
        }
        else
        {
            // Rooms have their shadows in their light; only the maps must be there.
            _stillShadows ??= new StillShadows(_shaders, StillShadowSize);
            _stillShadows.Rest();
            _movingShadows ??= Target.OfDepth(MovingShadowSize, MovingShadowSize);
            _hasMovingShadows = false;
            scene.Props.Upload(_frame.ToCube, null, _frame.Camera.Position, _frame.Pixel);
            FindBodies(scene.Crowd);
            FindSeen(scene.Scenery);
            FinishLast();
        }

        bool hasGlow = false;
        if (IsHurried && !scene.IsComposed && Settings.PostProcessing && drawnBefore is { } part)
        {
            _finishing.Glow(_world, part);
            hasGlow = true;
        }

        _early.BeginPicture();
        (long calls, long triangles) = (Card.Calls, Card.Triangles);
        _world.Use();
        Vector3 beyond = _room == null ? Vector3.Zero : LitRoom.Beyond(light) * 255f;
        Rlgl.ClearColor((byte)beyond.X, (byte)beyond.Y, (byte)beyond.Z, 0);
        Rlgl.EnableDepthMask();
        Rlgl.ClearScreenBuffers();
        Rlgl.EnableDepthTest();
        Rlgl.EnableBackfaceCulling();
        Rlgl.DisableColorBlend();

        if (_room != null)
        {
            DrawMirror(scene, _room);
        }

        long painting = Effort.Begin();
        if (_room == null)
        {
            // What they hide of the street needs no painting.
            DrawPeople();
        }

        _triangles.Finish();

        for (int kind = 0; kind < _surfaces.GetLength(0); kind++)
        {
            if ((_room == null && (SurfaceKind)kind is SurfaceKind.Ground or SurfaceKind.Wall or SurfaceKind.Painted or SurfaceKind.Mirror)
                || ((SurfaceKind)kind == SurfaceKind.Shutter && Closing(light) <= 0f))
            {
                continue;
            }

            // Leaves are seen from both sides.
            if ((SurfaceKind)kind == SurfaceKind.Leaf)
            {
                Rlgl.DisableBackfaceCulling();
            }

            if ((SurfaceKind)kind != SurfaceKind.Mirror || !_hasMirror)
            {
                DrawKind((SurfaceKind)kind);
            }

            Rlgl.EnableBackfaceCulling();
        }

        Effort.End(painting, "painting scenery");
        painting = Effort.Begin();

        // They cover little, but have half of all triangles: painting the street goes on while they are sorted.
        DrawProps(scene.Props);
        if (IsRehearsal)
        {
            scene.Props.Try(_changingSample!, _drawProp);
        }

        if (_room == null)
        {
            if (IsRehearsal)
            {
                TryShaders(scene.Scenery);
            }

            DrawSky(_frame.Light.Stars > 0f);
            PreparePeople();
            _people.DrawThin();
            DrawCorners();
            if (Settings.Graphic > 0 && !_isQuick)
            {
                _shafts.DrawInStreet(_world, _frame.Camera, _frame.Light, _frame.Aspect, _setShadows, _nothing);
            }
        }
        else
        {
            DrawPeopleInRoom(_room, scene.Crowd);
            if (IsRehearsal)
            {
                TryShaders(scene.Scenery);
            }

            DrawCorners();
            if (Settings.Graphic > 0)
            {
                _shafts.DrawInRoom(_world, _room, _frame.Camera, _frame.Light, _frame.Aspect, _nothing);
            }
        }

        _people.Sample = _roomPeople.Sample = _shadowPeople.Sample = 0;
        Effort.End(painting, "painting people and things");
        painting = Effort.Begin();
        DrawSpots(scene);
        DrawEffects(scene.Effects);
        if (Settings.PostProcessing && (scene.SoftBeyond > 0f || IsRehearsal))
        {
            float closeness = SoftHigh / (2f * scene.SoftBeyond * MathF.Tan(camera.FieldOfView * Maths.DegreesToRadians * 0.5f));
            _finishing.Soften(_world, _frame.Lens, scene.SoftBeyond > 0f ? scene.SoftBeyond : camera.Far, _room != null, closeness * closeness);
            _world.Use();
            Rlgl.EnableDepthTest();
        }

        DrawLast?.Invoke(_frame.ToCube, wide, high);
        Effort.End(painting, "painting spots, effects and signs");
        (DrawCalls, Triangles) = ((int)(Card.Calls - calls), (int)(Card.Triangles - triangles));
        Headroom.Keep();
        painting = Effort.Begin();
        if (IsRehearsal)
        {
            // Whole and coarser, in a fight and without one.
            (int Width, int Height) drawn = _world.DrawnSize;
            _world.DrawnSize = (drawn.Width - 1, drawn.Height - 1);
            _finishing.Draw(_world, light, Settings, frame, width, height, _frame.Lens, Vector4.UnitX);
            _finishing.Draw(_world, light, Settings, frame, width, height, _frame.Lens);
            _finishing.Draw(_world, light, Settings, frame, width, height, _frame.Lens, isNear: true);
            _world.DrawnSize = drawn;
            _finishing.Draw(_world, light, Settings, frame, width, height, _frame.Lens, Vector4.UnitX);
            _finishing.Draw(_world, light, Settings, frame, width, height, _frame.Lens, isNear: true);
        }

        _finishing.Draw(_world, light, Settings, frame, width, height, _frame.Lens, scene.Darkness, scene.SoftBeyond > 0f, hasGlow);
        _early.EndPicture();
        Effort.End(painting, "finishing pass");
        Rlgl.DisableVertexArray();
        Rlgl.DisableShader();
        Rlgl.ActiveTextureSlot(0);
        Rlgl.DisableTexture();
        Rlgl.DisableDepthTest();
        Rlgl.EnableColorBlend();
    }

    private void DrawCorners()
    {
        if (Settings is { AmbientOcclusion: true, Graphic: >= 2 })
        {
            _corners?.Draw(_world!, _frame.Camera, _frame.Aspect, _frame.Lens, _nothing);
        }
    }

    /// <summary>Holds on to nothing of the last picture: its meshes may belong to a place that is gone.</summary>
    public void ForgetSeen()
    {
        _seen.Clear();
        _triangles.Forget();
    }

    /// <summary>Draws people and things alone, before a plain ground, into a picture for the interface.</summary>
    public void DrawPicture(WorldScene scene, in CameraView camera, in SkyLight light, Color background, Target target)
    {
        Rlgl.DrawRenderBatchActive();
        _stillShadows ??= new StillShadows(_shaders, StillShadowSize);
        _movingShadows ??= Target.OfDepth(MovingShadowSize, MovingShadowSize);
        _room = null;
        float aspect = target.Width / (float)target.Height;
        _frame = new Frame(camera, light, camera.ToCamera * camera.ToCube(aspect), aspect, target.Width, target.Height, 1f);
        _followed = s_nobody;
        _view++;
        scene.Props.Upload(_frame.ToCube, null, _frame.Camera.Position, _frame.Pixel);
        target.Use();
        Color ground = background * background.A;
        Rlgl.ClearColor((byte)(ground.R * 255f), (byte)(ground.G * 255f), (byte)(ground.B * 255f), (byte)(background.A * 255f));
        Rlgl.EnableDepthMask();
        Rlgl.ClearScreenBuffers();
        Rlgl.EnableDepthTest();
        Rlgl.EnableBackfaceCulling();
        Rlgl.DisableColorBlend();
        DrawProps(scene.Props);
        MovePeople(scene.Crowd);
        DrawPeople();
        Rlgl.DisableFramebuffer();
        Rlgl.DisableVertexArray();
        Rlgl.DisableShader();
        Rlgl.ActiveTextureSlot(0);
        Rlgl.DisableTexture();
        Rlgl.DisableDepthTest();
        Rlgl.EnableColorBlend();
    }

    public void Dispose()
    {
        foreach (ShaderProgram? shader in _surfaces)
        {
            shader?.Dispose();
        }

        _daySky.Dispose();
        _nightSky.Dispose();
        _finishing.Dispose();
        _spots.Dispose();
        _effects.Dispose();
        _shafts.Dispose();
        _corners?.Dispose();
        _triangles.Dispose();
        _sample?.Dispose();
        _changingSample?.Dispose();
        _people.Dispose();
        _roomPeople.Dispose();
        _shadowPeople.Dispose();
        _shadowProps.Dispose();
        _stillShadows?.Dispose();
        _movingShadows?.Dispose();
        _world?.Dispose();
        Textures.Dispose();
        Rlgl.UnloadTexture(_clouds);
        Rlgl.UnloadVertexArray(_nothing);
    }

    /// <summary>How far the shops' shutters are down: they close at eight, when nearly all stars are out and the shopkeepers go, and open with the dawn.</summary>
    private static float Closing(in SkyLight light) => Maths.SmoothStep(0.84f, 0.87f, light.Stars);

    /// <summary>Without a graphics card both maps lie in the game's own memory; a little coarser they take less than half of it.</summary>
    private int StillShadowSize => Card.Pictures == 1 ? Math.Min(StillShadows.MostWithoutCard, Settings.StillShadowSize) : Settings.StillShadowSize;

    /// <summary>What vanishes as a whole before the followed person.</summary>
    private ReadOnlySpan<Vector4> VeilBoxes => _followed.W <= Nobody ? [] : _veils.Boxes[..(_veils.Count * Veils.Values)];

    /// <summary>Shows the picture before this one. Without a graphics card the other cores still paint that, while this one can only search.</summary>
    private void FinishLast()
    {
        if (Card.Pictures == 1)
        {
            _triangles.Wait();
        }

        ShowLast?.Invoke();
    }

    private void UpdateStillShadows(Scenery scenery)
    {
        if (_stillShadows?.Size != StillShadowSize)
        {
            _stillShadows?.Dispose();
            _stillShadows = new StillShadows(_shaders, StillShadowSize);
        }

        _stillShadows.Update(scenery, _frame.Camera.Position, _frame.Light.ToSun);
    }

    private void FindSeen(Scenery scenery)
    {
        _seen.Clear();
        _view++;
        Vector3 eye = _frame.Camera.Position;
        if (_room != null)
        {
            _reach.Begin(eye, _followed, _floor, _fronts, VeilBoxes);
        }

        foreach (SceneryBlock area in scenery.Areas)
        {
            if (!Sees(scenery, area.Bounds) || AddWhole(area, eye))
            {
                continue;
            }

            foreach (SceneryBlock block in area.Parts)
            {
                if (Sees(scenery, block.Bounds) && !AddWhole(block, eye))
                {
                    FindSeen(scenery, block, eye);
                }
            }
        }

        _seen.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
        _triangles.Begin(_seen, _reach, eye, _frame.ToCube, _frame.Width, _frame.Height, scenery.Cover);
    }

    /// <summary>Adds a block as one mesh where it is far enough away for that.</summary>
    private bool AddWhole(SceneryBlock block, Vector3 eye)
    {
        float distance = block.DistanceTo(eye), away = distance * _coarseness;
        if (away < SceneryCell.NearEnd || block.Joined.WholeAt(away < SceneryCell.MiddleEnd ? SceneryCell.Middle : SceneryCell.Far) is not { } whole)
        {
            return false;
        }

        See(distance, whole);
        return true;
    }

    private void FindSeen(Scenery scenery, SceneryBlock block, Vector3 eye)
    {
        foreach (SceneryCell cell in block.Cells)
        {
            if (block.Cells.Count > 1 && !Sees(scenery, cell.Bounds))
            {
                continue;
            }

            float distance = MayHide(cell.Bounds) ? 0f : cell.DistanceTo(eye);
            foreach (SceneryMesh mesh in cell.At(distance * _coarseness))
            {
                See(distance, mesh);
            }
        }
    }

    private void See(float distance, SceneryMesh mesh) => _seen.Add((distance, mesh, mesh.IsInRoom ? SurfaceVariant.Still
        : distance < LightReach.LeafDissolveEnd ? SurfaceVariant.Close
        : _hasMovingShadows && distance < MovingEnd ? SurfaceVariant.Shaded : SurfaceVariant.Still));

    /// <summary>Whether something may lie between the eye and the followed person.</summary>
    private bool MayHide(in Box box)
    {
        const float Around = 1f;
        Vector3 half = (_followed.AsVector3() - _frame.Camera.Position) * 0.5f, middle = _frame.Camera.Position + half;
        return _followed.W > Nobody && Vector3.Distance(middle, box.ClosestPoint(middle)) < half.Length() + Around;
    }

    private bool Sees(Scenery scenery, in Box box) => Frustum.Sees(_frame.ToCube, box) && !scenery.Cover.Hides(box);

    private bool SeesPart(Scenery scenery, in Box box) => Frustum.Sees(_frame.ToCube, box) && !scenery.Cover.Hides(box, Cover.DeepestNiche);

    private void DrawKind(SurfaceKind kind)
    {
        ShaderProgram? shader = null;
        uint texture = 0;
        foreach ((float _, SceneryMesh mesh, SurfaceVariant _) in _seen)
        {
            bool used = false;
            for (int group = 0, parts = mesh.Parts.Length; group < SeenTriangles.Groups; group++)
            {
                // Paint on roads and signs on walls come later in a mesh than what they lie on, and hide it.
                for (int i = parts - 1; i >= 0; i--)
                {
                    MeshPart part = mesh.SeenParts[group * parts + i];
                    if (part.IndexCount == 0 || MaterialOf(part.Material) is var material && material.Kind != kind)
                    {
                        continue;
                    }

                    SurfaceVariant variant = mesh.IsInRoom ? RoomVariantOf(kind) : VariantOf(kind, group);
                    ShaderProgram wanted = SurfaceOf(kind, variant);
                    if (shader != wanted)
                    {
                        (shader, texture) = (wanted, 0);
                        Begin(shader, kind, variant);
                    }

                    ref (int View, float Burning) begun = ref _begun[(int)kind, (int)variant];
                    if (!mesh.IsInRoom && (mesh.District?.Lamps ?? 1f) is var lamps && lamps != begun.Burning)
                    {
                        begun.Burning = lamps;
                        SetLamps(shader, lamps);
                    }

                    if (!used)
                    {
                        mesh.Use(_frame.BakeFrom, _frame.BakeTo);
                        used = true;
                    }

                    if (texture != material.Texture)
                    {
                        texture = material.Texture;
                        shader.Set("picture", 0, texture);
                    }

                    mesh.Draw(part);
                    _early.Consider();
                }
            }
        }
    }

    /// <summary>Shaders keep their values, so that in a street each gets them once for a picture.</summary>
    private void Begin(ShaderProgram shader, SurfaceKind kind, SurfaceVariant variant)
    {
        ref (int View, float Burning) begun = ref _begun[(int)kind, (int)variant];
        if (variant is SurfaceVariant.Room or SurfaceVariant.ShadedRoom)
        {
            BeginRoom(shader);
        }
        else if (_room != null || begun.View != _view)
        {
            BeginSurface(shader);
            begun = (_view, 1f);
        }
        else
        {
            shader.Use();
        }
    }

    /// <summary>Every test in a shader costs time on every pixel, so each place gets only what it needs.</summary>
    private ShaderProgram SurfaceOf(SurfaceKind kind, SurfaceVariant variant) => _surfaces[(int)kind, (int)variant] ??= variant is SurfaceVariant.Room or SurfaceVariant.ShadedRoom
        ? new ShaderProgram(_shaders, "room.vs", "room.fs", kind.ToString().ToUpperInvariant(), variant.ToString().ToUpperInvariant())
        : new ShaderProgram(_shaders, "world.vs", "world.fs", kind.ToString().ToUpperInvariant(), variant.ToString().ToUpperInvariant());

    private SurfaceVariant RoomVariantOf(SurfaceKind kind) =>
        Settings.MovingShadows && kind is (SurfaceKind.Ground or SurfaceKind.Wall) ? SurfaceVariant.ShadedRoom : SurfaceVariant.Room;

    /// <summary>
    /// The variant for a group of triangles. What covers few pixels makes do with those that know more than it needs: each
    /// takes a megabyte.
    /// </summary>
    private static SurfaceVariant VariantOf(SurfaceKind kind, int group) => kind switch
    {
        SurfaceKind.Wire or SurfaceKind.Shutter => SurfaceVariant.Close,
        SurfaceKind.Window or SurfaceKind.Gloss or SurfaceKind.Water => (SurfaceVariant)group is SurfaceVariant.Close or SurfaceVariant.Shaded ? SurfaceVariant.Close : SurfaceVariant.Still,
        SurfaceKind.Far when (SurfaceVariant)group == SurfaceVariant.Shaded => SurfaceVariant.Close,
        not SurfaceKind.Surface when (SurfaceVariant)group == SurfaceVariant.Sunny => SurfaceVariant.Still,
        _ => (SurfaceVariant)group,
    };

    /// <summary>Where the eye is, and what is left out between it and the player.</summary>
    private void BeginView(ShaderProgram shader)
    {
        shader.Use();
        shader.Set("toCube", _frame.ToCube);
        shader.Set("lens", _frame.Lens);
        shader.Set("eye", _frame.Camera.Position);
        shader.Set("pixel", _frame.Pixel);
        shader.Set("followed", _followed);
        shader.Set("floorAt", _floor);
        shader.Set("fronts", _fronts);
        shader.Set("veilCount", VeilBoxes.Length / Veils.Values);
        shader.Set("veils", VeilBoxes);
    }

    private void BeginSurface(ShaderProgram shader)
    {
        BeginView(shader);
        shader.Set("bakeBlend", _frame.BakeBlend);
        shader.Set("closing", Closing(_frame.Light));
        shader.Set("shadowShift", ShadowShift);
        shader.Set("cover", _frame.Cover);
        shader.Set("skyHorizon", _frame.Light.Horizon);
        shader.Set("skyMiddle", _frame.Light.Middle);
        shader.Set("seconds", Seconds);
        shader.Set("lit", LitCircle);
        shader.Set("candles", Candles);
        SetLight(shader);
        SetLamps(shader, 1f);
        SetShadows(shader);
    }

    /// <summary>Tells a shader what share of the lamps' light there is.</summary>
    private void SetLamps(ShaderProgram shader, float burning)
    {
        ref readonly SkyLight light = ref _frame.Light;
        shader.Set("glowing", light.Lamps * burning);
        shader.Set("bakeAndLamps", new Vector3(light.Exposure, light.Exposure * light.LampLight * burning, Settings.Occlusion));
    }

    /// <summary>Gives a shader sun, sky and haze.</summary>
    private void SetLight(ShaderProgram shader)
    {
        ref readonly SkyLight light = ref _frame.Light;
        Vector3 ambient = AmbientTint.Rgb * light.Exposure;
        if (_room != null)
        {
            _room.SetAmbient(shader, _frame.Camera, light, RoomTint);
            return;
        }

        shader.Set("toSun", light.ToSun);
        shader.Set("sunColor", light.Sun * light.Exposure);
        shader.Set("ambientTop", light.AmbientTop * ambient);
        shader.Set("ambientSide", light.AmbientSide * ambient);
        shader.Set("ambientGround", light.AmbientGround * ambient);
        shader.Set("bakeAndLamps", new Vector3(light.Exposure, light.Exposure * light.LampLight, Settings.Occlusion));
        shader.Set("haze", light.Haze);
        shader.Set("hazeAtSun", light.HazeAtSun);
        shader.Set("hazeReach", new Vector4(light.HazeStart, light.HazeDensity, light.HazeCurve == HazeCurve.ClearNear ? TownHaze : 1f, (float)light.HazeCurve));
        shader.Set("streetHaze", light.StreetHaze);
    }

    private void SetShadows(ShaderProgram shader)
    {
        StillShadows still = _stillShadows!;
        SunSpace space = still.Space;
        int size = still.Size;
        shader.Set("toSunSpace", space.FromWorld);
        shader.Set("fineSquare", SunSpace.ToTexels(space.MiddleInSun, StillShadows.FineHalf, size, 0, 0));
        shader.Set("coarseSquare", SunSpace.ToTexels(space.MiddleInSun, StillShadows.CoarseHalf, size / 2, 0, size));
        // Pictures of single models have no shadows of the street: they lie far outside its map.
        Vector2 middle = _frame.Cover > 0f || _room != null ? new Vector2(1e6f) : space.MiddleInSun;
        shader.Set("fineEdge", new Vector4(middle, StillShadows.FineHalf * (1f - 4f / size), StillShadows.CoarseHalf * (1f - 8f / size)));
        shader.Set("stillSize", new Vector4(size, size * 1.5f, 1f / size, 1f / (size * 1.5f)));
        shader.Set("stillShadows", 1, still.Map);
        SetMovingShadows(shader);
    }

    private void DrawSky(bool isNight)
    {
        ref readonly SkyLight light = ref _frame.Light;
        CameraView camera = _frame.Camera;
        float high = MathF.Tan(camera.FieldOfView * Maths.DegreesToRadians * 0.5f);
        Vector3 right = Vector3.Transform(Vector3.UnitX, camera.Rotation) * (high * _frame.Aspect);
        Vector3 up = Vector3.Transform(Vector3.UnitY, camera.Rotation) * high;
        ShaderProgram sky = isNight ? _nightSky : _daySky;
        sky.Use();
        sky.Set("cornerRay", camera.Forward - right - up);
        sky.Set("rayRight", right * 2f);
        sky.Set("rayUp", up * 2f);
        sky.Set("zenith", light.Zenith);
        sky.Set("middle", light.Middle);
        sky.Set("horizon", light.Horizon);
        sky.Set("cloudLit", light.CloudLit);
        sky.Set("cloudShade", light.CloudShade);
        sky.Set("starsAndDrift", new Vector2(light.Stars * (1f - light.Overcast), Seconds * CloudDrift));
        sky.Set("earth", _room == null ? MathF.Max(0f, _followed.W) : 0f);
        sky.Set("toSun", light.ToSun);
        sky.Set("hazeAtSun", light.HazeAtSun);
        sky.Set("clouds", 0, _clouds);
        sky.Set("cloudHeight", _cloudHeight);
        Rlgl.EnableVertexArray(_nothing);
        Card.Draw(3);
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

    /// <summary>What stays the same while one picture is drawn.</summary>
    private readonly struct Frame(in CameraView camera, in SkyLight light, in Matrix4x4 toCube, float aspect, int width, int height, float cover)
    {
        public readonly CameraView Camera = camera;
        public readonly SkyLight Light = light;
        public readonly Matrix4x4 ToCube = toCube;
        public readonly float Aspect = aspect;
        public readonly int Width = width, Height = height;

        /// <summary>Between two periods there are always two layers of baked light; within one the second doesn't count.</summary>
        public readonly int BakeFrom = light.BakeFrom, BakeTo = light.BakeTo != light.BakeFrom ? light.BakeTo : (light.BakeFrom + 1) % MeshData.Lamps;

        public readonly float BakeBlend = light.BakeTo != light.BakeFrom ? light.BakeBlend : 0f;

        /// <summary>How many metres one pixel covers at a distance of one metre.</summary>
        public readonly float Pixel = 2f * MathF.Tan(camera.FieldOfView * Maths.DegreesToRadians * 0.5f) / height;

        /// <summary>What turns a picture's depth into metres before the lens.</summary>
        public readonly Vector2 Lens = new((camera.Far + camera.Near) / (camera.Far - camera.Near), -2f * camera.Far * camera.Near / (camera.Far - camera.Near));

        /// <summary>1 where the picture's alpha says what is covered, 0 where it says what glows.</summary>
        public readonly float Cover = cover;
    }
}
