using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Save.Records;
using Corvane.Game.Town;

namespace Corvane.Game.Vehicles;

/// <content>His own motorcycle stands where he left it, and at home before its first ride.</content>
public sealed partial class MotorcycleManager
{
    private const string Home = "HOUSE_OUTSIDE";
    private const double SecondsBetweenLooks = 0.5;

    /// <summary>Beside the way out of the house, seen from who comes out.</summary>
    private static readonly Vector3 s_besideHome = new(2.2f, 0f, 0.6f);

    [Inject] private TownScenes _town = null!;

    private ParkedMotorcycle? _parked;
    private double _lookAt;

    /// <summary>Whether he is slow enough to get off.</summary>
    public bool CanDismount => IsMounted && _activeMotorcycle != null && MathF.Abs(_currentSpeed) <= _activeMotorcycle.manualDismountMaxSpeed;

    /// <summary>Where his own one stands; nothing while he rides it, or has none.</summary>
    public Transform? Parked => _parked.IsAlive() ? _parked.Transform : null;

    /// <summary>Puts his own one somewhere else: a quest has brought it, or he has called for it.</summary>
    public void Park(Vector3 place, float yaw)
    {
        Remember(place, yaw);
        PlaceOwn();
    }

    private void Leave(Vector3 place, float yaw)
    {
        Remember(place, yaw);
        PlaceOwn(true);
    }

    private void Remember(Vector3 place, float yaw)
    {
        if (_saves.GetSaveData()?.Vehicles is { } record)
        {
            (record.isParked, record.parkedX, record.parkedY, record.parkedZ, record.parkedYaw) = (true, place.X, place.Y, place.Z, yaw);
        }
    }

    private void PlaceOwn(bool hasJustStopped = false)
    {
        if (_parked.IsAlive())
        {
            _parked.Object.Destroy();
        }

        _parked = null;
        bool isRidden = IsMounted && _activeMotorcycle == SelectedMotorcycle;
        if (isRidden || !IsOwned || _game.CurrentScene is null or { IsMainMenu: true } || PlaceOfOwn() is not { } stand)
        {
            return;
        }

        _parked = ParkedMotorcycle.Place(Object.Scene, SelectedMotorcycle!, stand.Place, stand.Yaw, hasJustStopped);
    }

    private (Vector3 Place, float Yaw)? PlaceOfOwn()
    {
        if (_saves.GetSaveData()?.Vehicles is { isParked: true } record)
        {
            return (new Vector3(record.parkedX, record.parkedY, record.parkedZ), record.parkedYaw);
        }

        if (_town.Places.spawns.Find(static spawn => spawn.name == Home) is not { } home)
        {
            return null;
        }

        Vector3 place = home.position + Vector3.Transform(s_besideHome, Maths.Turn(home.yaw));
        return (Host.Navigation.Nearest(place, 2f, out Vector3 ground) ? ground : place, home.yaw + 90f);
    }

    /// <summary>A quest may give him one at any time; and a game that ends in the middle of a ride remembers how far it came.</summary>
    private void LookAfterOwn()
    {
        if (Time.Now < _lookAt)
        {
            return;
        }

        _lookAt = Time.Now + SecondsBetweenLooks;
        if (IsMounted)
        {
            if (_activeMotorcycle == SelectedMotorcycle && _mountedPlayer.IsAlive() && _body is { IsGrounded: true })
            {
                Remember(_mountedPlayer.Transform.Position, _mountedPlayer.Transform.Yaw);
            }
        }
        else if (!_parked.IsAlive() && !_game.IsLoading && IsOwned)
        {
            PlaceOwn();
        }
    }
}
