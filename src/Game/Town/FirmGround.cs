using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Player;

namespace Corvane.Game.Town;

/// <summary>Whoever falls into the water, or out of the town, soon stands again where he last stood firmly.</summary>
public sealed class FirmGround : Component
{
    /// <summary>Up to the hips in the water.</summary>
    private const float Sunk = TownPlaces.WaterLevel - 0.7f;

    /// <summary>Ground so little above the water may be the very edge that somebody slipped from.</summary>
    private const float Dry = TownPlaces.WaterLevel + 0.25f;

    private const string WaterHold = "water";
    private const double SecondsBetweenPlaces = 0.5;
    private const float CoveredSeconds = 0.2f;

    [Inject] private GameManager _game = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private AudioManager _audio = null!;

    private (Vector3 Position, Quaternion Rotation)? _firm;
    private (Vector3 Position, Quaternion Rotation)? _latest;
    private PlayerManager? _fallen;
    private Vector3 _fallenAt;
    private double _nextPlace;

    protected override void OnFrame()
    {
        PlayerManager? player = _players.PlayerManager;
        if (player == null || _game.IsLoading)
        {
            _firm = _latest = null;
            _fallen?.Release(WaterHold);
            _fallen = null;
            return;
        }

        if (_fallen != null)
        {
            // Nobody sinks to the bottom while the picture darkens.
            player.Teleport(_fallenAt, player.Transform.Rotation);
            return;
        }

        Vector3 place = player.Transform.Position;
        if (place.Y < Sunk)
        {
            BringBack(player, place);
        }
        else if (player.Grounded && place.Y > Dry && Time.Now >= _nextPlace)
        {
            // The newest place may be the edge itself, so the one before it counts.
            _nextPlace = Time.Now + SecondsBetweenPlaces;
            _firm = _latest ?? (place, player.Transform.Rotation);
            _latest = (place, player.Transform.Rotation);
        }
    }

    private void BringBack(PlayerManager player, Vector3 place)
    {
        if (_firm is not { } firm)
        {
            // Somebody who never stood anywhere goes to the arrival point of his place.
            if (_game.CurrentScene is not { spawnPos: [var first, ..] } || _game.GetSpawnPoint(first) is not { } arrival)
            {
                return;
            }

            firm = (arrival.Position, arrival.Rotation);
        }

        _fallen = player;
        _fallenAt = place;
        _audio.PlaySFXAtPosition("Splash", place);
        player.Hold(WaterHold);
        _uiRegistry.TriggerFadeUI(null, CoveredSeconds, Color.Clear, Color.White, () => Stand(firm.Position, firm.Rotation));
    }

    private void Stand(Vector3 position, Quaternion rotation)
    {
        PlayerManager? player = _fallen;
        _fallen = null;
        _latest = null;
        if (player.IsAlive())
        {
            player.Teleport(position, rotation);
            player.Release(WaterHold);
        }
    }
}
