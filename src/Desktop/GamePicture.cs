using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Core;

namespace Corvane.Desktop;

/// <summary>Draws the game's world as it stands: its places, its people, its hour.</summary>
internal sealed class GamePicture : IDisposable
{
    private const float FarPeople = 14f;
    private const float SeenPeople = 80f;

    private readonly Host _host;
    private readonly WorldRenderer _world;
    private readonly PersonRenderer _people;
    private readonly Dictionary<string, Drawing.Scenery> _places = [];
    private readonly Dictionary<string, PersonShape?> _shapes = [];
    private readonly List<Game.Town.Scenery> _scenery = [];
    private readonly List<PersonFigure> _figures = [];
    private readonly Matrix4x4[] _bones = new Matrix4x4[PersonRenderer.MostBones];
    private readonly Drawing.Scenery _nothing = new();
    private readonly ViewPoint _view;
    private readonly TimeRegistry _time;

    public GamePicture(Host host)
    {
        _host = host;
        _world = new WorldRenderer(host.Options.ContentFolder, host.Log.Warning);
        _people = new PersonRenderer(Path.Combine(host.Options.ContentFolder, "data", "shaders"));
        _view = host.Services.Resolve<ViewPoint>()!;
        _time = host.Services.Resolve<TimeRegistry>()!;
        _world.DrawMoving = DrawPeople;
    }

    public void Draw(int width, int height)
    {
        _scenery.Clear();
        _host.World.FindAll(_scenery);
        _world.Draw(_scenery.Count > 0 ? PlaceOf(_scenery[0]) : _nothing, _view.View, SkyLight.At(_time.CurrentTime), 0, width, height);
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

        _people.Dispose();
        _world.Dispose();
    }

    private Drawing.Scenery PlaceOf(Game.Town.Scenery scenery)
    {
        if (!_places.TryGetValue(scenery.place, out Drawing.Scenery? place))
        {
            _places.Add(scenery.place, place = new Drawing.Scenery());
            place.Load(scenery.Folder);
        }

        return place;
    }

    private void DrawPeople(Matrix4x4 toCube, int height)
    {
        _figures.Clear();
        _host.World.FindAll(_figures);
        CameraView view = _view.View;
        float pixel = 2f * MathF.Tan(view.FieldOfView * Maths.DegreesToRadians * 0.5f) / height;
        _people.Begin(toCube, view.Position, pixel, LightAt(_time.CurrentTimeOfDay));
        foreach (PersonFigure figure in _figures)
        {
            float distance = Vector3.Distance(figure.Transform.Position, view.Position);
            if (figure.Player == null || distance > SeenPeople || ShapeOf(figure.Person) is not { } shape)
            {
                continue;
            }

            int count = shape.Model.WriteBones(figure.Player.Pose, figure.Transform.ToWorld, _bones);
            _people.Draw(shape, distance < FarPeople ? PersonModel.Near : PersonModel.Far, _bones.AsSpan(0, count), new PersonLook(figure.Eyes, figure.Mouth));
        }

        _people.End();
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
            }

            _shapes.Add(person, shape);
        }

        return shape;
    }

    private static PersonLight LightAt(TimeOfDay period) => period switch
    {
        TimeOfDay.Afternoon => PersonLight.Afternoon,
        TimeOfDay.Evening => PersonLight.Evening,
        TimeOfDay.Night => PersonLight.Night,
        _ => PersonLight.Morning,
    };
}
