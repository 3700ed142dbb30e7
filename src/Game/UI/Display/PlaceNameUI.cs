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
        string district = PlaceNames.DistrictAt(player.Position, _town.Places) ?? "";
        string? own = district.Length == 0 ? null : PlaceNames.StreetAt(player.Position, _town.Places, ref _street);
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
}
