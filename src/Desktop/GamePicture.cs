using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Animation.Animals;
using Corvane.Engine.Cameras;
using Corvane.Engine.Effects;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Engine.Physics;
using Corvane.Game.Cameras;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Quests.Riding;
using Corvane.Game.Things;
using Corvane.Game.Town;
using Corvane.Game.Vehicles;

namespace Corvane.Desktop;

/// <summary>Draws the game's world as it stands: its places, its people, its hour.</summary>
internal sealed class GamePicture : IDisposable
{
    /// <summary>The town is one place for the eye, however many of its parts are loaded.</summary>
    private const string Town = "town/world";

    /// <summary>How far people are seen, and their gaze.</summary>
    private const float SeenPeople = 90f, SeenAnimals = 45f, SeenGaze = 14f;

    /// <summary>Somebody as near as this to the camera begins to dissolve, and has gone so many metres later.</summary>
    private const float DissolveFrom = 1f, DissolveOver = 0.55f;

    /// <summary>What is lower is a motorcycle: over that one sees him, and what is loaded on it would be left in the air.</summary>
    private const float LeastCar = 1.4f;

    /// <summary>Nearer than this whoever is looked for would lie like a veil over half of the picture.</summary>
    private const float VeilsAll = 2.2f;

    /// <summary>A passer-by makes room earlier: whoever walks past the lens would fill a third of the street.</summary>
    private const float PasserDissolvesFrom = 3.5f, PasserDissolvesOver = 0.15f;

    /// <summary>Only who is so much nearer than the followed person: in a narrow place the lens comes close to those he talks to. In a fight nobody stands as near as that who takes no part in it, or only waits.</summary>
    private const float BeforeFollowed = 1.5f, BeforeFighter = 0.8f;

    /// <summary>Where the lens is close to him himself, whoever is nearer than this share of the way makes room too: his head would hide the street.</summary>
    private const float NearShare = 0.62f;

    /// <summary>The same for a friend who runs with him: he is never much bigger in the picture.</summary>
    private const float NearShareOfFriends = 0.75f;

    /// <summary>And up to this share whoever would be a trunk without legs at the picture's lower edge.</summary>
    private const float CutOffShare = 0.85f;

    /// <summary>What hangs, falls or glows never moves by more seconds at once.</summary>
    private const double LongestStep = 0.1;

    /// <summary>A person's whole picture is needed once a pixel covers no more of him than this, in metres.</summary>
    private const float FineDetail = 0.0045f;

    /// <summary>Whoever talks within so many metres has his whole picture before the next cut shows nothing but his face.</summary>
    private const float FineInTalk = 9f;

    /// <summary>A person's own lamp: how bright it is at least, for whose skin it grows, by how much at most, how much of it the sun takes away, and how much it does in a room.</summary>
    private const float LeastOwnLamp = 0.3f, LitSkin = 0.42f, MostForSkin = 2.4f, OutshinesOwnLamp = 0.7f, LiftsInRoom = 0.8f;

    /// <summary>How much a picture is about whoever only stands in it.</summary>
    private const float PasserLookedAt = 0.6f;

    /// <summary>What each colour adds to how bright something looks.</summary>
    private static readonly Vector3 s_brightness = new(0.299f, 0.587f, 0.114f);

    /// <summary>How near the followed place somebody is who is followed himself.</summary>
    private const float Himself = 0.3f;

    /// <summary>So near his middle lies all that he sits on.</summary>
    private const float SitsOn = 1.3f;

    /// <summary>What the moon adds to whom one follows, and how bright lamps have to be to do without it. Whoever stands within so many metres of him has all of it too, and beyond so many nobody.</summary>
    private const float LitByLamps = 0.45f, SharesMoon = 4f, WithoutMoon = 10f;
    private static readonly Vector3 s_moon = new(0.27f, 0.30f, 0.38f);

    /// <summary>The line round somebody who is looked for and stands before the player.</summary>
    private static readonly Engine.Color s_trace = new(1f, 0.97f, 0.88f, 0.6f);

    /// <summary>At night a talk isn't filmed in the dark: so much brighter lamps burn for its pictures, and so much more comes from the sky.</summary>
    private const float LampsInTalk = 2.2f, SkyInTalk = 1.6f;

    /// <summary>By night the lamp of whoever talks is as warm as those of the street: a cold one makes red pink and skin grey.</summary>
    private static readonly Vector3 s_warm = new(1.25f, 0.98f, 0.66f);

    /// <summary>How narrow the glowing edge of a flash is.</summary>
    private const float FlashWidth = 4.5f;

    /// <summary>Whoever stands before those who talk, or so little behind them, and has no part in it, leaves the picture.</summary>
    private const float BeforeTalk = 0.15f;

    private readonly Host _host;
    private readonly FightLight _fight;
    private readonly ShownApart _apart = new();
    private readonly SmallThings _smallThings = new();
    private readonly WorldTextures _textures;
    private readonly Task<Drawing.Scenery> _town;
    private readonly WorldScene _scene = new(), _studio = new();
    private readonly Dictionary<string, Target> _views = [];
    private readonly Dictionary<string, Drawing.Scenery> _places = [];
    private readonly Dictionary<string, LampField> _lamps = [];
    private readonly PersonShelf _people;
    private readonly Dictionary<string, SceneryMesh?> _meshes = [];
    private readonly List<Game.Town.Scenery> _scenery = [];
    private readonly List<Renderer> _shells = [];
    private readonly Drawing.Scenery _nothing = new();
    private readonly TownLamps _townLamps;
    private readonly GameManager _game;
    private WorldRenderer? _world;
    private double _drawnAt, _drawnAtUnscaled;
    private float _sincePicture;
    private float _fineWithin;
    private readonly Puddles _puddles;
    private readonly GroundHeights _ground;
    private Scene? _shown;

    /// <summary>Begins to read the town; what belongs to the graphics card is only made when the world is first drawn.</summary>
    public GamePicture(Host host)
    {
        _host = host;
        _textures = new WorldTextures(host.Options.ContentFolder, host.Log.Warning);
        _town = Task.Factory.StartNew(() =>
        {
            _textures.ReadStreet();
            return Open(Town);
        }, CancellationToken.None, TaskCreationOptions.LongRunning, TaskScheduler.Default);
        _townLamps = host.Services.Resolve<TownLamps>()!;
        _game = host.Services.Resolve<GameManager>()!;
        _fight = new FightLight(host.Services.Resolve<CombatModeRegistry>()!);
        _people = new PersonShelf(host.Options.ContentFolder, host.Options.IsDeveloper, host.Log, host.Time);
        _scene.Effects = new DrawnEffects(host.Effects, GroundBelow, place => _scene.Scenery.Veils.RoofAt(place));
        _puddles = new Puddles(host.Physics);
        _ground = new GroundHeights(host.Physics);
    }

    /// <summary>Called before a place is painted for the first time, when everything for it has been read.</summary>
    public Action? HasRead { get; set; }

    /// <summary>How much of the world's pixels along one side is drawn.</summary>
    public float Share { get; set; } = 1f;

    /// <summary>The most that it will become.</summary>
    public float MostShare { get; set; } = 1f;

    /// <summary>Whether pictures come late if fights get as much as everything else.</summary>
    public bool IsHurried { get; set; }

    /// <summary>Whether somebody keeps the picture: then it waits for everybody's better version.</summary>
    public bool IsKept
    {
        set => _people.IsKept = value;
    }

    /// <summary>Draws last into the world, with its depth still there.</summary>
    public Action<Matrix4x4, int, int>? DrawLast { get; set; }

    /// <summary>In a fight, how far nothing may stand before the opponent either.</summary>
    private Vector3? _towardsOpponent;

    /// <summary>The framebuffer that gets the world; 0 is the window, any other one keeps it upside down as windows do.</summary>
    public uint Frame { get; set; }

    /// <summary>Called before anything of the world is drawn.</summary>
    public Action? ShowLast { get; set; }

    private WorldRenderer World => _world ??= new WorldRenderer(_host.Options.ContentFolder, _host.Log.Warning, _textures) { Settings = _host.Picture.Settings, DrawLast = DrawLast, ShowLast = () => ShowLast?.Invoke() };

    private bool IsMenu => _game.CurrentScene is { IsMainMenu: true };

    /// <summary>Draw calls and triangles that painted the last world, without its shadows.</summary>
    public int DrawCalls => _world?.DrawCalls ?? 0;

    public int Triangles => _world?.Triangles ?? 0;

    /// <summary>Whether the last picture was one of a fight.</summary>
    public bool IsInFight => _fight.Share > 0f;

    /// <summary>Whether the last picture was the first one of its place.</summary>
    public bool HasArrived { get; private set; }

    /// <summary>What a screen shows of models, while it hides the world itself.</summary>
    public void DrawViews(int width, int height)
    {
        IReadOnlyList<PictureCamera> pictures = _host.Picture.Pictures;
        for (int i = 0; i < pictures.Count; i++)
        {
            if (pictures[i].IsDue)
            {
                _people.BeginFrame();
                DrawPictures(_host.Picture.Sky ?? SkyLight.Studio);
                Raylib_cs.Rlgl.DisableFramebuffer();
                Raylib_cs.Rlgl.Viewport(0, 0, width, height);
                return;
            }
        }
    }

    public void Draw(int width, int height)
    {
        if (_host.Cameras.Main is not { } camera)
        {
            return;
        }

        CameraView view = camera.View;
        _host.Cameras.WindowSize = new Vector2(width, height);
        long begun = Effort.Begin();
        FindPlace(view.Position);
        FindFollowed(camera);
        Effort.End(begun, "finding the place");
        begun = Effort.Begin();
        _scene.IsBehindMenu = IsMenu;
        SkyLight light = _host.Picture.Sky ?? SkyLight.Studio;
        _people.BeginFrame();
        _fineWithin = FineDetail * height / (2f * MathF.Tan(view.FieldOfView * Maths.DegreesToRadians / 2f));
        DrawPictures(light);
        // Not every frame of the game becomes a picture.
        double passed = Math.Max(0.0, _host.Time.Now - _drawnAt), real = Math.Max(0.0, _host.Time.UnscaledNow - _drawnAtUnscaled);
        _scene.Effects!.FrameTime = _sincePicture = (float)Math.Min(passed, LongestStep);
        _scene.Effects.RealTime = (float)Math.Min(real, LongestStep);
        _scene.Effects.Pieces.Pass((float)passed - _sincePicture, (float)real - _scene.Effects.RealTime);
        (_drawnAt, _drawnAtUnscaled) = (_host.Time.Now, _host.Time.UnscaledNow);
        // In a room a talk is filmed from where nothing is in the way.
        _towardsOpponent = TowardsOpponent(_scene, view.Position);
        _scene.Scenery.Veils.IsRiding = _host.Services.Resolve<MotorcycleManager>() is { IsMounted: true };
        _scene.Scenery.Veils.Update(view.Position, _scene is { IsComposed: true, Scenery.Room: not null } ? null : _scene.Followed, (float)real, _towardsOpponent, _scene.Opened > 0.5f);
        _fight.Update(view, _scene.Followed, _scene.Opponent, (float)real);
        _scene.Darkness = _fight.Share > 0f && light.LampLight > 0f ? _fight.Darkness(light) : default;
        _scene.Pool = PoolOf(light);
        _smallThings.Begin((float)real);
        PartFighters((float)passed);
        FindMoving(_scene, view.Position, light.LampLight, camera.Layers & ~camera.HiddenLayers);
        HideEffects();
        Effort.End(begun, "posing people and handing them over");
        if (HasArrived)
        {
            _people.MakeRoom();
            _world?.ForgetSeen();
            HasRead?.Invoke();
        }

        _textures.Language = _host.Texts.Language;
        World.AmbientTint = _host.Picture.AmbientTint;
        World.Seconds = (float)(_host.Time.Now % 9000.0);
        World.ShadowShift = _host.Picture.ShadowShift;
        _puddles.Update(view.Position, _host.Picture.Wetness);
        (World.Puddles, World.Ground) = (_puddles, _ground);
        World.IsRehearsal = _host.Picture.IsRehearsed;
        (World.Share, World.MostShare, World.IsHurried) = (Share, MostShare, IsHurried);
        World.IsUpsideDown = Frame != 0;
        World.Draw(_scene, view, LitForTalk(light), Frame, width, height);
    }

    /// <summary>The light on what stands around those who talk. Where the story has put the lamps out it stays dark.</summary>
    private SkyLight LitForTalk(SkyLight light)
    {
        if (_scene is { IsComposed: true, IsBehindMenu: false, Scenery.Room: null } && !_townLamps.IsBlackout && light.LampLight > 0f)
        {
            float night = MathF.Min(1f, light.LampLight), sky = Maths.Lerp(1f, SkyInTalk, night);
            light.LampLight *= Maths.Lerp(1f, LampsInTalk, night);
            (light.AmbientTop, light.AmbientSide, light.AmbientGround) = (light.AmbientTop * sky, light.AmbientSide * sky, light.AmbientGround * sky);
        }

        return light;
    }

    public void Dispose()
    {
        foreach (Drawing.Scenery place in _places.Values)
        {
            place.Dispose();
        }

        _people.Dispose();

        foreach (SceneryMesh? mesh in _meshes.Values)
        {
            mesh?.Dispose();
        }

        foreach (Target view in _views.Values)
        {
            view.Dispose();
        }

        _scene.Props.Dispose();
        _studio.Props.Dispose();
        _world?.Dispose();
    }

    /// <summary>While something covers the world: sends for everybody and everything that will be seen once it is gone.</summary>
    public void Expect(int width, int height)
    {
        if (_host.Cameras.Main is not { } camera || _world == null)
        {
            return;
        }

        if (_host.World.Active != _shown && NextRoom() is { } room)
        {
            Drawing.Scenery place = PlaceOf(room);
            place.Expect(camera.View.Position);
            if (place.Pictures is { } pictures)
            {
                _textures.Expect(pictures);
            }
        }
        else if (_host.World.Active != _shown && !IsMenu)
        {
            PlaceOf(Town).Expect(camera.View.Position);
            _world.PrepareStreet(width, height);
        }

        // One thing or person with each picture, so that the loading screen goes on moving.
        bool hasPrepared = false;
        Vector3 eye = camera.View.Position;
        IReadOnlyList<Renderer> renderers = _host.Picture.Renderers;
        for (int i = 0; i < renderers.Count; i++)
        {
            if (renderers[i] is PersonFigure { IsInParts: false, IsShell: false, Person.Length: > 0 } person && DistanceTo(person.Transform.Position, eye) is < SeenPeople and var distance)
            {
                hasPrepared |= _people.Expect(person.Person, distance, _fineWithin, !hasPrepared);
            }
            else if (renderers[i] is AnimalFigure animal && Vector3.Distance(animal.Transform.Position, eye) is < SeenAnimals and var away)
            {
                hasPrepared |= _people.Expect(animal.ModelName, away, _fineWithin, !hasPrepared);
            }
            else if (!hasPrepared && renderers[i] is MeshRenderer { Mesh.Length: > 0 } thing && !_meshes.ContainsKey(thing.Mesh) && MeshOf(thing.Mesh) is { } mesh)
            {
                _world.Prepare(mesh);
                hasPrepared = true;
            }
        }
    }

    /// <summary>The room that has been loaded but not yet shown.</summary>
    private string? NextRoom()
    {
        _scenery.Clear();
        _host.World.FindAll(_scenery);
        return _scenery.Find(scenery => scenery.Object.Scene == _host.World.Active && !IsTown(scenery.place))?.place;
    }

    /// <summary>Nothing may hide the person behind whom the camera stands.</summary>
    private void FindFollowed(SceneCamera camera)
    {
        const float ToMiddle = -0.4f, Steepest = 4f;
        VirtualCamera? shot = camera.Get<CameraBrain>()?.Shot;
        CameraObstacleHandler? sight = shot?.Get<CameraObstacleHandler>();
        _scene.Followed = (sight?.camera?.Follow ?? shot?.LookAt) is { Object.IsDestroyed: false } pivot ? pivot.Position + Vector3.UnitY * ToMiddle : null;
        // Whoever sits behind dark glass is his car.
        _scene.IsFollowedHidden = shot != null && _host.Services.Resolve<PlayerRegistry>()?.PlayerManager is { model.ActiveSelf: false };
        _scene.Opened = sight?.Opened ?? 0f;
        Array.Clear(_scene.OpenWalls);
        if (_scene is { Followed: { } followed, Opened: > 0f })
        {
            float under = GroundBelow(followed), eye = GroundBelow(camera.Transform.Position);
            _scene.Floor = new Vector2(MathF.Abs(eye - under) < Steepest ? eye : under, under);
            if (sight?.rig is { IsInRoom: false })
            {
                OpenWalls.Find(_host.Physics, camera.Transform.Position, followed, _scene.OpenWalls);
            }
        }

        _scene.Opponent = sight?.rig?.Opponent;
        _scene.IsComposed = sight == null;
        _scene.SoftBeyond = shot?.SoftBeyond ?? 0f;
    }

    private float GroundBelow(Vector3 place) => _host.Physics.Ray(place, -Vector3.UnitY, 20f, Layers.Ground, out Hit hit) ? hit.Point.Y : place.Y - 20f;

    private void FindPlace(Vector3 eye)
    {
        _scenery.Clear();
        _host.World.FindAll(_scenery);
        if (_scenery.Count == 0)
        {
            _scene.Scenery = _nothing;
            return;
        }

        string name = PlaceAround(eye);
        Drawing.Scenery place = PlaceOf(name);
        bool isElsewhere = place.Stream(eye);
        HasArrived = isElsewhere && (_host.World.Active != _shown || _host.Picture.IsRehearsed);
        _textures.Room = place.Pictures;
        CloseRooms();

        _shown = _host.World.Active;
        foreach (District district in place.Districts.Values)
        {
            district.Lamps = _townLamps[district.Name];
        }

        _scene.Scenery = place;
        if (place.Room != null)
        {
            place.Room.IsSeenThrough = HasOpenWalls(name);
        }

        _scene.Lamps = _lamps[name];
        World.Candles = _scene.Lamps.Candles = name == Town ? _townLamps.Candles : 0f;
        World.LitCircle = _scene.Lamps.LitCircle = name == Town ? _townLamps.LitCircle : _townLamps.IsBlackout ? TownLamps.Nowhere : TownLamps.Everywhere;
    }

    /// <summary>The town is always there; a room counts while the eye is in it.</summary>
    private string PlaceAround(Vector3 eye)
    {
        bool hasTown = false;
        foreach (Game.Town.Scenery scenery in _scenery)
        {
            if (IsTown(scenery.place))
            {
                hasTown = true;
            }
            else if (PlaceOf(scenery.place).IsAround(eye))
            {
                return scenery.place;
            }
        }

        return hasTown ? Town : _scenery[0].place;
    }

    /// <summary>Lets go of rooms whose scenes are gone.</summary>
    private void CloseRooms()
    {
        foreach ((string name, Drawing.Scenery place) in _places)
        {
            if (name != Town && !IsLoaded(name))
            {
                _places.Remove(name);
                _lamps.Remove(name);
                place.Dispose();
            }
        }
    }

    private bool IsLoaded(string name)
    {
        foreach (Game.Town.Scenery scenery in _scenery)
        {
            if (scenery.place == name)
            {
                return true;
            }
        }

        return false;
    }

    private bool HasOpenWalls(string name)
    {
        foreach (Game.Town.Scenery scenery in _scenery)
        {
            if (scenery.place == name)
            {
                return scenery.hasOpenWalls;
            }
        }

        return false;
    }

    private static bool IsTown(string place) => place.StartsWith(Town, StringComparison.Ordinal);

    private Drawing.Scenery PlaceOf(string name)
    {
        if (!_places.TryGetValue(name, out Drawing.Scenery? place))
        {
            _places.Add(name, place = name == Town ? _town.GetAwaiter().GetResult() : Open(name));
            _lamps.Add(name, name == Town ? FindLamps(place) : new LampField());
        }

        return place;
    }

    private Drawing.Scenery Open(string name)
    {
        var place = new Drawing.Scenery(_host.Log.Error);
        place.Open(Path.Combine(_host.Options.ContentFolder, name));
        return place;
    }

    private LampField FindLamps(Drawing.Scenery town)
    {
        var field = new LampField();
        string file = Path.Combine(_host.Options.ContentFolder, TownPlaces.File);
        if (File.Exists(file))
        {
            foreach (TownPlaces.Lamp lamp in new Engine.Storage.Serializer().FromText<TownPlaces>(File.ReadAllText(file))!.lamps)
            {
                float ground = _host.Physics.Ray(lamp.position - Vector3.UnitY * 0.5f, -Vector3.UnitY, 14f, Layers.Ground, out Hit hit) ? hit.Point.Y : lamp.position.Y - 6.4f;
                field.Add(new NightLamp(lamp.position, lamp.color, lamp.reach, ground, town.Districts.GetValueOrDefault(lamp.chunk)));
            }
        }

        return field;
    }

    /// <summary>Draws what picture cameras see, for those whose picture is due.</summary>
    private void DrawPictures(in SkyLight light)
    {
        IReadOnlyList<PictureCamera> pictures = _host.Picture.Pictures;
        for (int i = 0; i < pictures.Count; i++)
        {
            PictureCamera picture = pictures[i];
            if (!picture.IsDue || picture.Camera is not { } camera)
            {
                continue;
            }

            int width = Math.Clamp(picture.Width, 1, 4096), height = Math.Clamp(picture.Height, 1, 4096);
            if (!_views.TryGetValue(picture.Picture, out Target? target) || target.Width != width || target.Height != height)
            {
                target?.Dispose();
                _views[picture.Picture] = target = Target.OfColor(width, height, true);
            }

            SkyLight shown = picture.HasNeutralLight ? SkyLight.Studio with { SunYaw = Maths.Yaw(-camera.View.Forward) + 40f } : light;
            FindMoving(_studio, camera.View.Position, 0f, camera.Layers);
            World.DrawPicture(_studio, camera.View, shown, picture.Background, target);
            picture.MarkDrawn();
        }
    }

    /// <summary>The texture of a live view; 0 until it is drawn.</summary>
    public uint Find(LivePicture live) => _views.TryGetValue(live.Name, out Target? target) ? target.Color : 0u;

    private void FindMoving(WorldScene scene, Vector3 eye, float lamps, int layers)
    {
        scene.Crowd.Clear();
        scene.Props.Clear();
        scene.Scenery.Veils.Fighters.Clear();
        IReadOnlyList<Renderer> renderers = _host.Picture.Renderers;
        _shells.Clear();
        for (int i = 0; i < renderers.Count; i++)
        {
            if (renderers[i].IsShell)
            {
                _shells.Add(renderers[i]);
            }
        }

        FetchSpeakers(renderers);
        for (int i = 0; i < renderers.Count; i++)
        {
            Renderer renderer = renderers[i];
            if ((layers & (1 << renderer.Object.Layer)) == 0 || renderer.IsShell)
            {
                continue;
            }

            Vector3 place = renderer.Transform.Position;
            if (renderer is PersonFigure person)
            {
                if (!person.IsInParts)
                {
                    AddPerson(scene, person, renderer, person.Person, eye, lamps);
                }
            }
            else if (renderer is SkinnedRenderer part)
            {
                if (part.Model.Length > 0 && part.Wearer is { } wearer && (part.IsClone || wearer.IsInParts))
                {
                    AddPerson(scene, wearer, part, part.Model, eye, lamps);
                }
            }
            else if (renderer is AnimalFigure animal)
            {
                AddAnimal(scene, animal, eye, lamps);
            }
            else if (renderer is MeshRenderer mesh && MeshOf(mesh.Mesh) is { } shapeOfMesh)
            {
                Vector3 light = scene.Lamps.LightAt(place + Vector3.UnitY * 0.6f, out _) * lamps;
                Matrix4x4 toWorld = mesh.Transform.ToWorld;
                toWorld.Translation += IsInFight && HolderOf(mesh) is { } holder ? AsideOf(holder) : Vector3.Zero;
                scene.Props.Add(shapeOfMesh, toWorld, new PropLook(
                    mesh.Dye, EdgeOf(renderer), Color(mesh.Value(Material.Emission)), light, GoneOf(scene, mesh, shapeOfMesh.Bounds.Transformed(toWorld), eye)));
            }
        }
    }

    /// <summary>One looks into the faces of those who talk from the first picture on. All are read at once, before anybody is waited for.</summary>
    private void FetchSpeakers(IReadOnlyList<Renderer> renderers)
    {
        for (int pass = 0; pass < 2; pass++)
        {
            for (int i = 0; i < renderers.Count; i++)
            {
                string? model = renderers[i] switch
                {
                    PersonFigure { IsInParts: false, IsActed: true } person => person.Person,
                    SkinnedRenderer { Wearer: { IsInParts: true, IsActed: true } } part => part.Model,
                    _ => null,
                };
                if (model is not { Length: > 0 })
                {
                    continue;
                }

                if (pass == 0)
                {
                    _people.Call(model);
                }
                else
                {
                    _people.Await(model);
                }
            }
        }
    }

    /// <summary>From the eye towards whom the player fights, but no farther off than he is himself: what stands between the two stays, or he would run against nothing.</summary>
    private static Vector3? TowardsOpponent(WorldScene scene, Vector3 eye)
    {
        const float Middle = 0.95f;
        if (scene is not { IsComposed: false, Followed: { } followed, Opponent: { } opponent })
        {
            return null;
        }

        Vector3 sight = opponent + Vector3.UnitY * Middle - eye;
        return eye + sight * MathF.Min(1f, Vector3.Distance(followed, eye) / MathF.Max(sight.Length(), 0.01f));
    }

    /// <summary>The light on the ground between him and whom he fights.</summary>
    private (Vector3 Place, float Reach, Vector4 Light) PoolOf(in SkyLight light)
    {
        if (!IsInFight || light.LampLight <= 0f || _scene.Followed is not { } followed)
        {
            return default;
        }

        Vector3 middle = _scene.Opponent is { } opponent ? Vector3.Lerp(followed, opponent with { Y = followed.Y }, 0.5f) : followed;
        middle.Y = GroundBelow(followed);
        return (middle, FightLight.PoolMetres, _fight.Pool(light, _scene.Lamps.LightAt(middle + Vector3.UnitY, out _) * light.LampLight));
    }

    private static PersonFigure? HolderOf(MeshRenderer thing) =>
        thing.GetAbove<PersonFigure>(true) ?? thing.GetAbove<HeldThing>(true)?.Holder ?? thing.GetAbove<ClipPlayer>(true)?.Object.GetBelow<PersonFigure>(true);

    /// <summary>Those who fight are shown apart, once for each picture of the world.</summary>
    private void PartFighters(float seconds)
    {
        if (!IsInFight)
        {
            return;
        }

        IReadOnlyList<Renderer> renderers = _host.Picture.Renderers;
        _apart.Begin();
        for (int i = 0; i < renderers.Count; i++)
        {
            if (renderers[i] is PersonFigure { IsShell: false } person && person.GetAbove<FighterBody>(true) is { IsActiveAndEnabled: true } body)
            {
                _apart.Add(body);
                if (body.IsDown && person.Player is { } clips)
                {
                    _smallThings.Bear(clips.SocketOf(Bone.Hips).Transform.Position);
                }
            }
        }

        _apart.Move(seconds);
    }

    private Vector3 AsideOf(PersonFigure person) => IsInFight && person.GetAbove<FighterBody>(true) is { } body ? body.ShownAside * _fight.Share : Vector3.Zero;

    /// <summary>What somebody holds or wears goes with him, what stands on a table with the table.</summary>
    private float GoneOf(WorldScene scene, MeshRenderer thing, in Box box, Vector3 eye)
    {
        if (HolderOf(thing) is { } holder)
        {
            return MathF.Max(1f - holder.Presence, holder.Gone);
        }

        MeshRenderer? body = (thing.GetAbove<MotorcycleRig>(true) ?? thing.GetAbove<LoadedSoFar>(true)?.Bearer)?.Body;
        if (body != null)
        {
            if (scene.IsComposed && SmallThings.HidesTalk(body.Bounds, eye, scene.Followed))
            {
                return 1f;
            }

            // Neither wheels and handlebar nor what it carries stay there without their motorcycle.
            if (body != thing)
            {
                return MathF.Max(0f, _smallThings.GoneWith(body));
            }
        }

        if (scene is { IsComposed: false, Opened: > 0f } && OpenWalls.Hold(scene.OpenWalls, box.Center))
        {
            return scene.Opened;
        }

        if (thing.IsOpenwork)
        {
            return 0f;
        }

        float gone = _smallThings.GoneOf(thing, box, eye, scene is { IsComposed: false, IsFollowedHidden: false } ? scene.Followed : null, _towardsOpponent, body != null && body.Bounds.Size.Y > LeastCar);
        if (thing.Transform.Parent?.Object.GetAbove<MeshRenderer>(true) is { } whole)
        {
            gone = IsPartOf(whole, box) ? whole.IsOpenwork ? 0f : _smallThings.GoneWith(whole) : MathF.Max(gone, _smallThings.GoneWith(whole));
        }

        if (scene is { IsComposed: false, Scenery.Room.IsSeenThrough: true } && HangsBefore(box.Center, eye))
        {
            return 1f;
        }

        gone = gone < 0f ? gone : MathF.Max(gone, scene.Scenery.Veils.GoneBehind(box));

        // What he sits on stays with him, also under a tree that makes way.
        return gone < 0f || (scene.Followed is { } followed && Vector3.Distance(followed, box.Center) < SitsOn) ? gone : MathF.Max(gone, scene.Scenery.Veils.GoneAt(box.Center));
    }

    /// <summary>Whether it hangs in something larger, as a bell does in its frame: without it the frame would look broken.</summary>
    private static bool IsPartOf(MeshRenderer whole, in Box box)
    {
        const float HangsOut = 0.3f;
        Box frame = whole.Bounds;
        return MathF.Max(frame.Size.X, frame.Size.Z) > MathF.Max(box.Size.X, box.Size.Z) && frame.Grown(HangsOut).Contains(box.Center);
    }

    /// <summary>The lamps of a motorcycle that makes way for the lens don't ride on without it, and no smoke rises from a cart that isn't there.</summary>
    private void HideEffects()
    {
        const float Most = 0.5f;
        IReadOnlyList<Effect> playing = _host.Effects.Playing;
        for (int i = 0; i < playing.Count; i++)
        {
            if (playing[i].Carrier is { Object.IsDestroyed: false } carrier && carrier.Object.Get<MotorcycleRig>() is { Body: { } body })
            {
                playing[i].IsHidden = _smallThings.GoneWith(body) > Most;
            }
            else if (playing[i] is { Carrier: null, Recipe.IsLoop: true } breath)
            {
                breath.IsHidden = _scene.Scenery.Veils.GoneAt(breath.Place) > Most;
            }
        }
    }

    /// <summary>Whether it hangs on a wall through which one looks: its back would hang in the air.</summary>
    private bool HangsBefore(Vector3 thing, Vector3 eye)
    {
        const float Near = 3f, Hangs = 1.2f, ToWall = 0.3f;
        Vector3 way = eye - thing;
        return way.Length() < Near && thing.Y - GroundBelow(thing) > Hangs && _host.Physics.Ray(thing, way, ToWall, Layers.Walls, out Hit wall) && MathF.Abs(wall.Normal.Y) < 0.5f;
    }

    /// <summary>The overlay on a copy of this body.</summary>
    private Material? ShellOf(PersonFigure person)
    {
        foreach (Renderer shell in _shells)
        {
            if (shell is SkinnedRenderer part ? part.Wearer == person : (shell as PersonFigure)?.Player == person.Player)
            {
                return shell.Overlay;
            }
        }

        return null;
    }

    /// <summary>Adds a person as a whole, or a part of his costume.</summary>
    private void AddPerson(WorldScene scene, PersonFigure person, Renderer renderer, string model, Vector3 eye, float lamps)
    {
        Vector3 place = person.Transform.Position;
        float distance = DistanceTo(place, eye);
        float fineWithin = person.OwnLamp.Light != Vector3.Zero ? MathF.Max(_fineWithin, FineInTalk) : _fineWithin;
        if (person.Player is not { } player || distance >= SeenPeople || _people.Find(model, distance, fineWithin) is not { } shape || !_people.IsDressed(person, distance, fineWithin))
        {
            return;
        }

        Vector3 light = scene.Lamps.LightAt(place + Vector3.UnitY * 1.2f, out Vector3 toLamps) * lamps;
        var road = new Vector4(light, place.Y);
        float ownLamp = 0f, skin = Math.Clamp(LitSkin / Vector3.Dot(shape.Model.SkinColor.Rgb, s_brightness), 1f, MostForSkin), ownStrength = MathF.Max(lamps, LeastOwnLamp) * skin;
        if (person.OwnLamp is { Light: { } own } lamp && own != Vector3.Zero)
        {
            // It is there by day too, as a soft light on what lies in shade, and stronger for dark skin.
            Vector3 tint = scene.Scenery.Room != null ? Vector3.One : Vector3.Lerp(Vector3.One, s_warm, MathF.Min(1f, lamps));
            light = light * 0.5f + own * tint * ownStrength;
            toLamps = Maths.Normalize(toLamps * (0.4f * MathF.Min(1f, lamps)) + lamp.Way);
            ownLamp = scene.Scenery.Room != null ? LiftsInRoom : OutshinesOwnLamp * Maths.Clamp01(1f - lamps);
        }
        else if (lamps > 0f && scene is { IsComposed: false, Scenery.Room: null, Followed: { } himself } && Vector3.Distance(Maths.Level(himself), Maths.Level(place)) is < WithoutMoon and var away)
        {
            // Whom one follows never sinks into the night, nor do those beside him: where no lamp reaches them, the moon does, from behind the lens.
            float dark = lamps * Maths.Clamp01(1f - Vector3.Dot(light, s_brightness) / LitByLamps) * Maths.Clamp01((WithoutMoon - away) / (WithoutMoon - SharesMoon));
            light += s_moon * dark;
            toLamps = Maths.Normalize(Vector3.Lerp(toLamps, Maths.Normalize(Maths.Level(eye - place)) + 0.7f * Vector3.UnitY, dark));
        }

        if (ownLamp <= 0f && _fight.Add(person, eye, ownStrength, ref light, ref toLamps))
        {
            ownLamp = scene.Scenery.Room != null ? LiftsInRoom * _fight.Share : OutshinesOwnLamp * Maths.Clamp01(1f - lamps);
            if (renderer == person)
            {
                scene.Scenery.Veils.Fighters.Add(place);
            }
        }

        double now = _host.Time.Now;
        bool isSought = person.IsSought && !scene.IsComposed && distance > VeilsAll;
        bool isPassing = !isSought && distance < PasserDissolvesFrom && scene.Followed is { } followed && Vector3.Distance(followed, eye) is var toHim && distance < (scene.Opponent != null ? toHim - BeforeFighter : MathF.Max(toHim - BeforeFollowed, toHim * (person.Object.Layer == Layers.Ally ? NearShareOfFriends : NearShare))) && (!IsInFight || person.Object.Layer != Layers.Enemy);
        float cutOff = isPassing || (scene is { IsComposed: false, Opponent: null, Followed: { } walks } && distance < Vector3.Distance(walks, eye) * CutOffShare && Vector3.Distance(Maths.Level(walks), Maths.Level(place)) > Himself) ? CutOff(place) : 0f;
        float tooNear = MathF.Max(isPassing ? (PasserDissolvesFrom - distance) / PasserDissolvesOver : (DissolveFrom - distance) / DissolveOver, cutOff);
        // Whom the player fights is there to be seen: the camera goes round him.
        float gone = person.StaysWhole ? 0f : IsOpponent(scene, place) ? Maths.Clamp01((DissolveFrom - distance) / DissolveOver) : MathF.Max(Maths.Clamp01(tooNear), Hides(scene, place, eye, person));
        if (!person.StaysWhole && scene.SoftBeyond > 0f && _host.Cameras.Main is { } lens && Vector3.Dot(place - eye, lens.View.Forward) < scene.SoftBeyond - BeforeTalk)
        {
            gone = 1f;
        }

        bool isTraced = isSought && cutOff < 0.5f;
        person.MakeWay(gone, now, isTraced);
        gone = person.Gone;

        var look = new PersonLook(person.EyesAt(now), person.MouthAt(now))
        {
            Lamps = light, ToLamps = toLamps, OwnLamp = ownLamp, Road = road, LookedAt = ownLamp > 0f || person.OwnLamp.Light != Vector3.Zero ? 1f : PasserLookedAt, Flash = _host.Picture.Settings.Flashes ? renderer.Veil : default, Edge = EdgeOf(renderer), Outline = isTraced && gone > 0f ? s_trace : OutlineOf(person), IsTraced = isTraced,
            Dissolved = MathF.Max(1f - person.Presence, gone), Absent = 1f - person.Presence, Gaze = distance < SeenGaze ? FaceCells.IrisAt(person.GazeAt(now), person.EyesAt(now)) : Vector2.Zero,
            Dye = Color(renderer.Dye) - Vector3.One, Emission = Color(renderer.Value(Material.Emission)), Overlay = OverlayLook.Of(renderer.Overlay ?? ShellOf(person)),
            SkinDye = renderer is SkinnedRenderer part ? SkinDye(part, shape.Model) : Vector3.Zero,
            RightFingers = player.Pose.RightFingers, LeftFingers = player.Pose.LeftFingers,
        };

        // Whoever talks is looked at: under a bent chin the coarser body has holes.
        int level = person.OwnLamp.Light != Vector3.Zero ? PersonModel.Portrait : Crowd.LevelAt(distance, World.Settings.Coarseness);
        if (look.Dissolved > 0f)
        {
            // Whoever makes way for the view is nearest to the lens, and nobody looks at him.
            level = Math.Max(level, PersonModel.Near);
        }

        Matrix4x4 toWorld = person.Transform.ToWorld;
        Vector3 aside = AsideOf(person);
        toWorld.Translation += aside;
        scene.Crowd.Add(shape, level, place + aside, look, out Span<Matrix4x4> bones, (renderer == person || person.IsFirst(renderer)) && _ground.IsUnder(place) ? ShadeOf(shape.Model) : 0f);
        shape.Model.WriteBones(player.Pose, toWorld, bones);
        Hanging hanging = (renderer as SkinnedRenderer)?.HangingOf(shape.Model) ?? person.HangingOf(shape.Model);
        hanging.Move(_sincePicture, bones);
    }

    private void AddAnimal(WorldScene scene, AnimalFigure animal, Vector3 eye, float lamps)
    {
        Vector3 place = animal.Transform.Position;
        float distance = Vector3.Distance(place, eye);
        if (distance >= SeenAnimals || animal.Presence <= 0f || _people.Find(animal.ModelName, distance, _fineWithin) is not { } shape)
        {
            return;
        }

        Vector3 light = scene.Lamps.LightAt(place + Vector3.UnitY * 0.4f, out Vector3 toLamps) * lamps;
        var look = new PersonLook(animal.EyesAt(_host.Time.Now))
        {
            Lamps = light, ToLamps = toLamps, Road = new Vector4(light, place.Y), Edge = EdgeOf(animal), Dissolved = MathF.Max(1f - animal.Presence, Maths.Clamp01((DissolveFrom - distance) / DissolveOver)),
        };
        scene.Crowd.Add(shape, Crowd.LevelAt(distance, World.Settings.Coarseness), place, look, out Span<Matrix4x4> bones, ShadeOf(shape.Model));
        animal.WriteBones(shape.Model, bones);
    }

    /// <summary>Whoever is small darkens less of the ground.</summary>
    private static float ShadeOf(PersonModel model) => MathF.Min(Crowd.PersonShade, 0.4f * model.HeadTop * model.Scale);

    /// <summary>Gives the skin that a part shows the colour of its wearer, or what its material "Skin" says.</summary>
    private static Vector3 SkinDye(SkinnedRenderer part, PersonModel model)
    {
        ReadOnlySpan<Material?> materials = part.ShownMaterials;
        for (int i = 0; i < materials.Length; i++)
        {
            if (materials[i]?.Name == SkinnedRenderer.Skin)
            {
                return materials[i]!.Values.GetColor(Material.BaseColor).Rgb / Vector3.Max(model.SkinColor.Rgb, new Vector3(0.02f)) - Vector3.One;
            }
        }

        return Vector3.Zero;
    }

    /// <summary>His own coloured outline, which tells in a crowd whom one hits and who strikes; or the one that an effect puts on whoever carries it.</summary>
    private Engine.Color OutlineOf(PersonFigure person)
    {
        if (person.Line.A > 0f)
        {
            return person.Line;
        }

        Transform body = person.Transform;
        IReadOnlyList<Effect> playing = _host.Effects.Playing;
        for (int i = playing.Count - 1; i >= 0; i--)
        {
            if (playing[i] is { IsEmitting: true, Carrier: { } carrier } effect && effect.Recipe.Outline.A > 0f && (carrier == body || carrier.Parent == body || body.Parent == carrier))
            {
                return effect.Recipe.Outline == EffectLine.Tint.WithAlpha(effect.Recipe.Outline.A) ? effect.Tint.WithAlpha(effect.Recipe.Outline.A) : effect.Recipe.Outline;
            }
        }

        return default;
    }

    /// <summary>How much somebody has to dissolve because he stands between the eye and the followed person, or looks on where they fight.</summary>
    private static float Hides(WorldScene scene, Vector3 feet, Vector3 eye, PersonFigure person)
    {
        const float Far = 0.62f, Near = 0.5f, ElbowToElbow = 0.1f, Sought = 0.25f, NotHimself = 0.85f, FarFromFight = 0.95f, BesideFight = 1.1f, ToHands = 0.5f, RightBefore = 0.97f, BackFar = 0.4f, BackNear = 0.3f;
        if (scene.Followed is not { } followed)
        {
            return 0f;
        }

        (float along, float aside) = OnTheWay(feet, eye, followed);
        bool isBefore = along is > 0f and <= NotHimself, isHimself = Vector3.Distance(Maths.Level(followed), Maths.Level(feet)) < Himself;
        // In a fight one has to see his fists, too. Through whoever is looked for one sees him.
        float far = scene.Opponent != null ? Far : person.IsSought ? Far - Sought : Far - ElbowToElbow;
        float gone = person.IsInTheWay ? 1f : isBefore ? Maths.Clamp01((far - aside) / (Far - Near)) : 0f;
        if (scene.Opponent == null && along is > NotHimself and < 1f && !isHimself)
        {
            // Chest to chest with him somebody hides him wholly, and beside him nothing.
            gone = MathF.Max(gone, Maths.Clamp01((BackFar - aside) / (BackFar - BackNear)));
        }

        if (person.Object.Layer == Layers.Ally && scene.Opponent is { } fought && OnTheWay(feet, eye, fought) is { Along: > 0f and < RightBefore, Aside: var beside })
        {
            // A friend who strikes may stand right before whom the player fights.
            gone = MathF.Max(gone, Maths.Clamp01((Far - beside) / (Far - Near)));
        }

        if ((isBefore && person.Object.Layer != Layers.Enemy) || (person.IsSeated && !isHimself))
        {
            // Without his stool he would sit on air, on whichever side. Whoever fights stands there by chance. Who is followed keeps his hair, and what he rides.
            gone = MathF.Max(gone, scene.Scenery.Veils.GoneAround(feet));
        }

        if (person.IsLeaning)
        {
            gone = MathF.Max(gone, scene.Scenery.Veils.GoneAround(feet + person.Transform.Forward * ToHands));
        }

        if (person.GivesWay && scene.Opponent is { } opponent)
        {
            (float toOpponent, float asideOfHim) = OnTheWay(feet, eye, opponent);
            aside = MathF.Min(along is > 0f and < BesideFight ? aside : FarFromFight, toOpponent is > 0f and < BesideFight ? asideOfHim : FarFromFight);
            gone = MathF.Max(gone, Maths.Clamp01((FarFromFight - aside) / (FarFromFight - Far)));
        }

        return gone;
    }

    /// <summary>From 0 to 1, as the lower edge of the picture cuts somebody off above his knees: a trunk without legs looks like a mistake.</summary>
    private float CutOff(Vector3 feet)
    {
        const float Knees = 0.5f, Over = 0.03f;
        return _host.Cameras.Main is { } lens && lens.View.ToShare(feet + Vector3.UnitY * Knees, 1f) is { Z: > 0f, Y: var height } ? Maths.Clamp01(-height / Over) : 0f;
    }

    private static bool IsOpponent(WorldScene scene, Vector3 feet)
    {
        return scene.Opponent is { } fighter && Vector3.Distance(Maths.Level(fighter), Maths.Level(feet)) < Himself;
    }

    /// <summary>Which share of the way from the eye to a place somebody's feet are at, and how many metres beside it.</summary>
    private static (float Along, float Aside) OnTheWay(Vector3 feet, Vector3 eye, Vector3 place)
    {
        Vector3 sight = Maths.Level(place - eye), way = Maths.Level(feet - eye);
        float along = Vector3.Dot(way, sight) / MathF.Max(sight.LengthSquared(), 1e-4f);
        return (along, Vector3.Distance(way, sight * along));
    }

    /// <summary>To the nearest point of the line from somebody's feet to his head.</summary>
    private static float DistanceTo(Vector3 feet, Vector3 eye) =>
        Vector3.Distance(new Vector3(feet.X, Math.Clamp(eye.Y, feet.Y, feet.Y + 1.7f), feet.Z), eye);

    private static Vector3 Color(Vector4 value) => new(value.X, value.Y, value.Z);

    private static Vector4 EdgeOf(Renderer renderer) => renderer.Flash.A > 0f
        ? new Vector4(renderer.Flash.Rgb, FlashWidth)
        : new Vector4(Color(renderer.Value(Material.RimColor)), MathF.Max(0.1f, renderer.Value(Material.RimPower).X));

    private SceneryMesh? MeshOf(string name)
    {
        if (!_meshes.TryGetValue(name, out SceneryMesh? mesh))
        {
            long begun = Effort.Begin();
            string file = Path.Combine(_host.Options.ContentFolder, name + ".mesh");
            try
            {
                mesh = new SceneryMesh(PreparedMesh.Load(file));
            }
            catch (Exception problem) when (problem is IOException or InvalidDataException or UnauthorizedAccessException)
            {
                _host.Log.Error($"[GamePicture] There is no mesh '{name}' to draw{(File.Exists(file) ? $": {problem.Message}" : ".")}");
                mesh = _host.Options.IsDeveloper ? new SceneryMesh(new PreparedMesh(StandIn.Make())) : null;
            }

            _meshes.Add(name, mesh);
            Effort.End(begun, "reading thing", name);
        }

        return mesh;
    }
}
