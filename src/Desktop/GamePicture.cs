using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Effects;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Town;

namespace Corvane.Desktop;

/// <summary>Draws the game's world as it stands: its places, its people, its hour.</summary>
internal sealed class GamePicture : IDisposable
{
    /// <summary>The town is one place for the eye, however many of its parts are loaded.</summary>
    private const string Town = "town/world";

    private const float FarPeople = 14f, SeenPeople = 90f;

    /// <summary>Somebody as near as this to the camera begins to dissolve, and has gone so many metres later.</summary>
    private const float DissolveFrom = 1f, DissolveOver = 0.55f;

    /// <summary>How narrow the glowing edge of a flash is.</summary>
    private const float FlashWidth = 1.5f;

    private readonly Host _host;
    private readonly WorldRenderer _world;
    private readonly WorldScene _scene = new(), _studio = new();
    private readonly Dictionary<string, Target> _views = [];
    private readonly Dictionary<string, Drawing.Scenery> _places = [];
    private readonly Dictionary<string, LampField> _lamps = [];
    private readonly PersonShelf _people;
    private readonly Dictionary<string, SceneryMesh?> _meshes = [];
    private readonly List<Game.Town.Scenery> _scenery = [];
    private readonly Drawing.Scenery _nothing = new();
    private readonly TimeRegistry _time;
    private readonly TownLamps _townLamps;

    public GamePicture(Host host)
    {
        _host = host;
        _world = new WorldRenderer(host.Options.ContentFolder, host.Log.Warning) { Settings = host.Picture.Settings };
        _time = host.Services.Resolve<TimeRegistry>()!;
        _townLamps = host.Services.Resolve<TownLamps>()!;
        _people = new PersonShelf(host.Options.ContentFolder, host.Options.IsDeveloper, host.Log);
        _scene.Effects = new DrawnEffects(host.Effects, GroundBelow);
    }

    /// <summary>Draws last into the world, with its depth still there.</summary>
    public Action<Matrix4x4, int, int>? DrawLast
    {
        set => _world.DrawLast = value;
    }

    public void Draw(int width, int height)
    {
        if (_host.Cameras.Main is not { } camera)
        {
            return;
        }

        CameraView view = camera.View;
        _host.Cameras.WindowSize = new Vector2(width, height);
        FindPlace(view.Position);
        SkyLight light = _host.Picture.Sky ?? SkyLight.At(_time.CurrentTime);
        _people.BeginFrame();
        DrawPictures(light);
        FindMoving(_scene, view.Position, light.LampLight, camera.Layers & ~camera.HiddenLayers);
        _scene.Effects!.FrameTime = _host.Time.FrameTime;
        _scene.Effects.RealTime = _host.Time.UnscaledFrameTime;
        _world.AmbientTint = _host.Picture.AmbientTint;
        _world.Seconds = (float)(_host.Time.Now % 9000.0);
        _world.ShadowShift = _host.Picture.ShadowShift;
        _world.Draw(_scene, view, light, 0, width, height);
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
        _world.Dispose();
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

        // The town is always there; a room counts while the eye is in it.
        string name = _scenery.Find(scenery => !IsTown(scenery.place) && PlaceOf(scenery.place).IsAround(eye))?.place
            ?? (_scenery.Exists(scenery => IsTown(scenery.place)) ? Town : _scenery[0].place);
        Drawing.Scenery place = PlaceOf(name);
        place.Stream(eye);
        foreach (District district in place.Districts.Values)
        {
            district.Lamps = _townLamps[district.Name];
        }

        _scene.Scenery = place;
        _scene.Lamps = _lamps[name];
    }

    private static bool IsTown(string place) => place.StartsWith(Town, StringComparison.Ordinal);

    private Drawing.Scenery PlaceOf(string name)
    {
        if (!_places.TryGetValue(name, out Drawing.Scenery? place))
        {
            _places.Add(name, place = new Drawing.Scenery(_host.Log.Error));
            place.Open(Path.Combine(_host.Options.ContentFolder, name));
            _lamps.Add(name, name == Town ? FindLamps(place) : new LampField());
        }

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

            SkyLight shown = picture.HasNeutralLight ? SkyLight.Morning with { HazeDensity = 0f, SunYaw = Maths.Yaw(-camera.View.Forward) + 40f } : light;
            FindMoving(_studio, camera.View.Position, 0f, camera.Layers);
            _world.DrawPicture(_studio, camera.View, shown, picture.Background, target);
            picture.MarkDrawn();
        }
    }

    /// <summary>The texture of a live view; 0 until it is drawn.</summary>
    public uint Find(LivePicture live) => _views.TryGetValue(live.Name, out Target? target) ? target.Color : 0u;

    private void FindMoving(WorldScene scene, Vector3 eye, float lamps, int layers)
    {
        scene.Crowd.Clear();
        scene.Props.Clear();
        IReadOnlyList<Renderer> renderers = _host.Picture.Renderers;
        for (int i = 0; i < renderers.Count; i++)
        {
            Renderer renderer = renderers[i];
            if ((layers & (1 << renderer.Object.Layer)) == 0)
            {
                continue;
            }

            Vector3 place = renderer.Transform.Position;
            if (renderer is PersonFigure { Player: { } player } person && DistanceTo(place, eye) is < SeenPeople and var distance && _people.Find(person.Person) is { } shape)
            {
                Vector3 light = scene.Lamps.LightAt(place + Vector3.UnitY * 1.2f, out Vector3 toLamps) * lamps;
                var look = new PersonLook(person.EyesAt(_host.Time.Now), person.MouthAt(_host.Time.Now)) { Lamps = light, ToLamps = toLamps, Edge = EdgeOf(renderer), Outline = OutlineOf(person.Transform), Dissolved = Maths.Clamp01((DissolveFrom - distance) / DissolveOver) };
                scene.Crowd.Add(shape, distance < FarPeople ? PersonModel.Near : PersonModel.Far, place, look, out Span<Matrix4x4> bones);
                shape.Model.WriteBones(player.Pose, person.Transform.ToWorld, bones);
                person.HangingOf(shape.Model).Move(_host.Time.FrameTime, bones);
            }
            else if (renderer is MeshRenderer mesh && MeshOf(mesh.Mesh) is { } shapeOfMesh)
            {
                Vector3 light = scene.Lamps.LightAt(place + Vector3.UnitY * 0.6f, out _) * lamps;
                scene.Props.Add(shapeOfMesh, mesh.Transform.ToWorld, new PropLook(
                    mesh.Value(Material.BaseColor) * mesh.Value(Material.Tint), EdgeOf(renderer), Color(mesh.Value(Material.Emission)), light));
            }
        }
    }

    /// <summary>The coloured outline that an effect puts on whoever carries it.</summary>
    private Engine.Color OutlineOf(Transform body)
    {
        IReadOnlyList<Effect> playing = _host.Effects.Playing;
        for (int i = playing.Count - 1; i >= 0; i--)
        {
            if (playing[i] is { IsEmitting: true, Carrier: { } carrier } effect && effect.Recipe.Outline.A > 0f && (carrier == body || carrier.Parent == body || body.Parent == carrier))
            {
                return effect.Recipe.Outline == EffectLine.Gang.WithAlpha(effect.Recipe.Outline.A) ? effect.Gang.WithAlpha(effect.Recipe.Outline.A) : effect.Recipe.Outline;
            }
        }

        return Engine.Color.Clear;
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
            string file = Path.Combine(_host.Options.ContentFolder, name + ".mesh");
            if (File.Exists(file))
            {
                mesh = new SceneryMesh(PreparedMesh.Load(file));
            }
            else
            {
                _host.Log.Error($"[GamePicture] There is no mesh '{name}' to draw.");
                mesh = _host.Options.IsDeveloper ? new SceneryMesh(new PreparedMesh(StandIn.Make())) : null;
            }

            _meshes.Add(name, mesh);
        }

        return mesh;
    }
}
