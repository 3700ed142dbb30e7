using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Town;

namespace Corvane.Game.UI.Display;

/// <summary>Where the player is, below the small map: in town the street or square, or between them the district, else the place itself.</summary>
public sealed class PlaceNameUI : Component
{
    /// <summary>Says nothing in rooms, where the place's own name stands already.</summary>
    public bool onlyInTown;

    /// <summary>So far beside the road is still its pavement, and so much nearer another street has to be to count.</summary>
    private const float Pavement = 3.5f, Nearer = 2f, Edge = 5f;

    private const double SecondsBetween = 0.4;

    [Inject] private GameManager _game = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private TownScenes _town = null!;

    private string _shown = "";
    private TownPlaces.Street? _street;
    private double _nextLook;

    protected override void OnFrame()
    {
        if (_game.CurrentScene is not { } scene || _playerRegistry.PlayerTransform is not { } player || Get<Label>() is not { } label)
        {
            return;
        }

        if (Time.RealNow < _nextLook)
        {
            return;
        }

        _nextLook = Time.RealNow + SecondsBetween;
        string district = DistrictAt(player.Position);
        _street = district.Length > 0 ? StreetAt(player.Position) : null;
        string? own = district.Length == 0 ? null : _street?.title ?? _town.Places.arenas.Find(ground => IsOn(ground, player.Position))?.title;
        string name = own ?? (district.Length > 0 ? district : scene.sceneName);
        if (name != _shown)
        {
            _shown = name;
            if (own != null)
            {
                label.Text = name;
            }
            else if (district.Length > 0 || !onlyInTown)
            {
                label.Bind(name, PlaceNames.Table);
            }
            else
            {
                label.Text = "";
            }
        }
    }

    private static bool IsOn(TownPlaces.Arena ground, Vector3 place) =>
        MathF.Abs(place.X - ground.middle.X) < ground.width / 2f + Edge && MathF.Abs(place.Z - ground.middle.Z) < ground.depth / 2f + Edge;

    private TownPlaces.Street? StreetAt(Vector3 place)
    {
        TownPlaces.Street? nearest = null;
        float least = float.MaxValue;
        foreach (TownPlaces.Street street in _town.Places.streets)
        {
            for (int i = 1; i < street.points.Length && street.title.Length > 0; i++)
            {
                Vector3 from = Maths.Level(place - street.points[i - 1]), way = Maths.Level(street.points[i] - street.points[i - 1]);
                float along = Maths.Clamp01(Vector3.Dot(from, way) / MathF.Max(0.01f, way.LengthSquared()));
                float away = (from - way * along).Length() - street.width / 2f - (street == _street ? Nearer : 0f);
                (nearest, least) = away < least ? (street, away) : (nearest, least);
            }
        }

        return least < Pavement ? nearest : null;
    }

    private string DistrictAt(Vector3 place)
    {
        foreach (TownPlaces.Chunk chunk in _town.Places.chunks)
        {
            if (place.X >= chunk.min.X && place.X < chunk.max.X && place.Z >= chunk.min.Z && place.Z < chunk.max.Z)
            {
                return chunk.name;
            }
        }

        return "";
    }
}
