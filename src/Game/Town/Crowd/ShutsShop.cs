using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <summary>A shutter that stays down: as long as it hangs there, nobody sells anything behind it.</summary>
public sealed class ShutsShop : Component
{
    private const double BetweenSearches = 0.5;

    private readonly List<ShopCounter> _counters = [];
    private PoseAnchor? _keeperPlace;
    private double _seeksAt;

    protected override void OnFrame()
    {
        if (Time.Now < _seeksAt)
        {
            return;
        }

        _seeksAt = Time.Now + BetweenSearches;
        if (!_keeperPlace.IsAlive())
        {
            _keeperPlace = ShopCounter.KeeperPlaceAt(Transform.Position, World, _counters);
        }

        _keeperPlace?.IsLeft = true;
    }

    protected override void OnDisable()
    {
        _keeperPlace?.IsLeft = false;
        _keeperPlace = null;
    }
}
