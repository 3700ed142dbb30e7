using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <summary>A shutter that stays down: as long as it hangs there, nobody sells anything behind it, and nobody sits there and waits.</summary>
public sealed class ShutsShop : Component
{
    private const double BetweenSearches = 0.5;

    /// <summary>So far from the shutter a place still belongs to the shop.</summary>
    private const float OwnMetres = 4.5f;

    private readonly List<AmbientAnchorBase> _places = [];
    private double _seeksAt;

    protected override void OnFrame()
    {
        if (Time.Now < _seeksAt)
        {
            return;
        }

        _seeksAt = Time.Now + BetweenSearches;
        if (_places.Count == 0 || _places.Exists(static place => place.IsDestroyed))
        {
            _places.Clear();
            World.FindAll(_places);
            _places.RemoveAll(place => Vector3.Distance(place.Transform.Position, Transform.Position) > OwnMetres);
        }

        _places.ForEach(static place => place.IsLeft = true);
    }

    protected override void OnDisable()
    {
        _places.ForEach(static place => place.IsLeft = false);
        _places.Clear();
    }
}
