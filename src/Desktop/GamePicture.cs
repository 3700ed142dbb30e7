using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Graphics;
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

    private readonly Host _host;
    private readonly WorldRenderer _world;
    private readonly WorldScene _scene = new();
    private readonly Dictionary<string, Drawing.Scenery> _places = [];
    private readonly Dictionary<string, LampField> _lamps = [];
    private readonly Dictionary<string, PersonShape?> _shapes = [];
    private readonly Dictionary<string, SceneryMesh?> _meshes = [];
    private readonly List<Game.Town.Scenery> _scenery = [];
    private readonly Drawing.Scenery _nothing = new();
    private readonly ViewPoint _view;
    private readonly TimeRegistry _time;

    public GamePicture(Host host)
    {
        _host = host;
        _world = new WorldRenderer(host.Options.ContentFolder, host.Log.Warning) { Settings = host.Picture.Settings };
        _view = host.Services.Resolve<ViewPoint>()!;
        _time = host.Services.Resolve<TimeRegistry>()!;
    }

    public void Draw(int width, int height)
    {
        CameraView view = _host.Cameras.Main is { } camera && _host.Cameras.Shots.Count > 0 ? camera.View : _view.View;
        _host.Cameras.WindowSize = new Vector2(width, height);
        FindPlace(view.Position);
        FindMoving(view.Position);
        _world.AmbientTint = _host.Picture.AmbientTint;
        _world.ShadowShift = _host.Picture.ShadowShift;
        _world.Draw(_scene, view, _host.Picture.Sky ?? SkyLight.At(_time.CurrentTime), 0, width, height);
    }

    public void Dispose()
    {
        foreach (Drawing.Scenery place in _places.Values)
        {
            place.Dispose();
        }

        foreach (PersonShape? shape in _shapes.Values)
        {
            shape?.Dispose();
        }

        foreach (SceneryMesh? mesh in _meshes.Values)
        {
            mesh?.Dispose();
        }

        _scene.Props.Dispose();
        _world.Dispose();
    }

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
            _lamps.Add(name, name == Town ? FindLamps() : new LampField());
        }

        return place;
    }

    private LampField FindLamps()
    {
        var field = new LampField();
        string file = Path.Combine(_host.Options.ContentFolder, TownPlaces.File);
        if (File.Exists(file))
        {
            foreach (TownPlaces.Lamp lamp in new Engine.Storage.Serializer().FromText<TownPlaces>(File.ReadAllText(file))!.lamps)
            {
                float ground = _host.Physics.Ray(lamp.position - Vector3.UnitY * 0.5f, -Vector3.UnitY, 14f, Layers.Ground, out Hit hit) ? hit.Point.Y : lamp.position.Y - 6.4f;
                field.Add(new NightLamp(lamp.position, lamp.color, lamp.reach, ground));
            }
        }

        return field;
    }

    private void FindMoving(Vector3 eye)
    {
        _scene.Crowd.Clear();
        _scene.Props.Clear();
        SkyLight? sky = _host.Picture.Sky;
        float lamps = (sky ?? SkyLight.At(_time.CurrentTime)).LampLight;
        IReadOnlyList<Renderer> renderers = _host.Picture.Renderers;
        for (int i = 0; i < renderers.Count; i++)
        {
            Renderer renderer = renderers[i];
            Vector3 place = renderer.Transform.Position;
            if (renderer is PersonFigure { Player: { } player } person && Vector3.Distance(place, eye) is < SeenPeople and var distance && ShapeOf(person.Person) is { } shape)
            {
                Vector3 light = _scene.Lamps.LightAt(place + Vector3.UnitY * 1.2f, out Vector3 toLamps) * lamps;
                var look = new PersonLook(person.Eyes, person.Mouth) { Lamps = light, ToLamps = toLamps, Edge = EdgeOf(renderer) };
                _scene.Crowd.Add(shape, distance < FarPeople ? PersonModel.Near : PersonModel.Far, place, look, out Span<Matrix4x4> bones);
                shape.Model.WriteBones(player.Pose, person.Transform.ToWorld, bones);
                person.HangingOf(shape.Model).Move(_host.Time.FrameTime, bones);
            }
            else if (renderer is MeshRenderer mesh && MeshOf(mesh.Mesh) is { } shapeOfMesh)
            {
                Vector3 light = _scene.Lamps.LightAt(place + Vector3.UnitY * 0.6f, out _) * lamps;
                _scene.Props.Add(shapeOfMesh, mesh.Transform.ToWorld, new PropLook(
                    mesh.Value(Material.BaseColor) * mesh.Value(Material.Tint), EdgeOf(renderer), Color(mesh.Value(Material.Emission)), light));
            }
        }
    }

    private static Vector3 Color(Vector4 value) => new(value.X, value.Y, value.Z);

    private static Vector4 EdgeOf(Renderer renderer) => new(Color(renderer.Value(Material.RimColor)), MathF.Max(0.1f, renderer.Value(Material.RimPower).X));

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

    private PersonShape? ShapeOf(string person)
    {
        if (!_shapes.TryGetValue(person, out PersonShape? shape))
        {
            string file = Path.Combine(_host.Options.ContentFolder, "people", person + ".person");
            if (File.Exists(file))
            {
                shape = new PersonShape(PersonModel.Load(file));
            }
            else
            {
                _host.Log.Error($"[GamePicture] There is no person '{person}' to draw.");
                shape = _host.Options.IsDeveloper ? new PersonShape(StandInPerson.Make(person)) : null;
            }

            _shapes.Add(person, shape);
        }

        return shape;
    }
}
