using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Town;

namespace Corvane.Game.UI.Display;

/// <summary>Where the player is, below the small map: in town the district, else the place itself.</summary>
public sealed class PlaceNameUI : Component
{
    /// <summary>Says nothing in rooms, where the place's own name stands already.</summary>
    public bool onlyInTown;

    [Inject] private GameManager _game = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private TownScenes _town = null!;

    private string _shown = "";

    protected override void OnFrame()
    {
        if (_game.CurrentScene is not { } scene || _playerRegistry.PlayerTransform is not { } player || Get<Label>() is not { } label)
        {
            return;
        }

        string district = DistrictAt(player.Position);
        string name = district.Length > 0 ? district : scene.sceneName;
        if (name != _shown)
        {
            _shown = name;
            if (district.Length > 0 || !onlyInTown)
            {
                label.Bind(name, PlaceNames.Table);
            }
            else
            {
                label.Text = "";
            }
        }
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
