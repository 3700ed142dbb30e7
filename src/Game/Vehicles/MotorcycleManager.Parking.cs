using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Kit;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Vehicles;

/// <content>His own motorcycle stands where he left it, and at home before its first ride.</content>
public sealed partial class MotorcycleManager
{
    private const string Home = "HOUSE_OUTSIDE", Shop = "GARAGE_OUTSIDE";
    private const double SecondsBetweenLooks = 0.5;

    /// <summary>Once it stands there it can be ridden after so many seconds, and is announced.</summary>
    private const float SecondsToCome = 2.2f, SecondsToStand = 0.35f;

    /// <summary>What is brought stands so far from the middle of a door, and in the street where it is no farther than this beside it.</summary>
    private const float FromDoors = 4f, BesideStreet = 4f;

    /// <summary>All of it is out of the picture so many metres beside that.</summary>
    private const float BesidePicture = 1.2f;

    /// <summary>Where no street is nearer than this it may stand anywhere, else no farther than this beside one.</summary>
    private const float FarthestStreet = 60f, BesideKerb = 0.5f;

    /// <summary>Beside the way out of the house, seen from who comes out.</summary>
    private static readonly Vector3 s_besideHome = new(2.2f, 0f, 0.6f), s_besideShop = new(2.4f, 0f, 0.8f);

    [Inject] private TownScenes _town = null!;
    [Inject] private Sight _sight = null!;
    [Inject] private UIRegistry _uiRegistry = null!;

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

    /// <summary>Whether somebody could bring it here now.</summary>
    public bool CanCall => IsOwned && !IsMounted && IsRoadFor(_game.CurrentScene) && !_game.IsLoading && _fights.GetCurrentCombatState() == CombatModeState.Normal;

    /// <summary>Somebody brings it: a moment later it stands near him, where he doesn't see it come, hoots and is announced.</summary>
    [Callable]
    public bool Call()
    {
        if (!CanCall)
        {
            return false;
        }

        Host.Routines.After(this, SecondsToCome, () =>
        {
            if (!CanCall || _playerRegistry.PlayerTransform is not { } player)
            {
                return;
            }

            if (FindRoomNear(player.Position) is { } place)
            {
                Park(place, AlongStreet(place));
                Host.Routines.After(this, SecondsToStand, Announce);
            }
            else
            {
                _uiRegistry.AnswerKey(Host.Texts.Get("RIDE_NO_WAY"));
            }
        });
        return true;
    }

    private void Announce()
    {
        if (CanCall && _parked.IsAlive())
        {
            Vector3 place = _parked.Transform.Position;
            _playerRegistry.PlayerManager?.Show(place);
            _audio.PlaySFXAtPosition("Horn", place);
            _uiRegistry.ShowLeaderboardToast(Host.Texts.Get("RIDE_BROUGHT", values: [SelectedMotorcycle!.displayName]));
            _placesInReach.Bring(_parked);
        }
    }

    /// <summary>The way the street goes there, as the player looks: whoever gives gas rides on.</summary>
    private float AlongStreet(Vector3 place)
    {
        Vector3 looks = Maths.Level(Host.Cameras.Main?.View.Forward ?? _playerRegistry.PlayerTransform!.Forward);
        return Maths.Yaw(FindStreet(place, looks, 0f, BesideStreet, isForCars: false, out Spot spot) ? spot.Way : looks);
    }

    /// <summary>Where somebody stands who has his place where the player has left it: beside it, on the nearer side.</summary>
    public Vector3 BesideParked(Vector3 place)
    {
        const float Body = 0.45f, Search = 0.5f, SameFloor = 1f;
        if (!IsOwned || IsMounted || PlaceOfOwn() is not { } stand || MathF.Abs(stand.Place.Y - place.Y) > SameFloor)
        {
            return place;
        }

        (float wide, float length) = StandingVehicle.HalfOf(SelectedMotorcycle!);
        Quaternion turn = Maths.Turn(stand.Yaw);
        Vector3 at = Vector3.Transform(place - stand.Place, Quaternion.Conjugate(turn));
        if (MathF.Abs(at.X) > wide + Body || MathF.Abs(at.Z) > length + Body)
        {
            return place;
        }

        float near = at.X < 0f ? -1f : 1f;
        foreach (float side in (ReadOnlySpan<float>)[near, -near])
        {
            Vector3 beside = stand.Place + Vector3.Transform(at with { X = side * (wide + Body) }, turn);
            if (Host.Navigation.Nearest(beside, Search, out Vector3 ground) && Host.Navigation.CanReach(ground, stand.Place))
            {
                return ground;
            }
        }

        return place;
    }

    private bool IsBeforeDoor(Vector3 place)
    {
        foreach (TownPlaces.Door door in _town.Places.doors)
        {
            if (Maths.Level(door.place - place).Length() < FromDoors)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Free ground in the street, a few steps away and beside all doors: just beside the picture if there is any, where he doesn't see it come, and nothing hides it when he turns there.</summary>
    private Vector3? FindRoomNear(Vector3 player)
    {
        Vector3? seen = null, aside = null, atDoor = null;
        float ahead = Host.Cameras.Main?.Transform.Yaw ?? 0f;
        foreach (float far in (ReadOnlySpan<float>)[4.5f, 5.5f, 3.7f, 7f, 9f, 3f])
        {
            for (float turn = 0f; turn <= 180f; turn += 15f)
            {
                foreach (int side in (ReadOnlySpan<int>)[1, -1])
                {
                    Vector3 wanted = player + Vector3.Transform(Vector3.UnitZ * far, Maths.Turn(ahead + turn * side));
                    if (!HasRoom(wanted, out Vector3 ground) || !IsInStreet(ground) || !Host.Navigation.CanReach(player, ground))
                    {
                        continue;
                    }

                    if (IsBeforeDoor(ground))
                    {
                        atDoor ??= ground;
                    }
                    else if (!Host.Navigation.IsStraight(player, ground, out _) || !IsOpenFrom(player, ground))
                    {
                        aside ??= ground;
                    }
                    else if (!_sight.Sees(ground, BesidePicture))
                    {
                        return ground;
                    }
                    else
                    {
                        seen ??= ground;
                    }
                }
            }
        }

        return seen ?? aside ?? atDoor ?? FindRoadside(player);
    }

    /// <summary>Whether he sees all of it from where he stands, and not only a wheel past a stall.</summary>
    private bool IsOpenFrom(Vector3 player, Vector3 place)
    {
        const float Eyes = 1.5f, Saddle = 0.6f, End = 0.8f;
        Vector3 eyes = player + Vector3.UnitY * Eyes, way = place + Vector3.UnitY * Saddle - eyes, aside = Maths.Normalize(Vector3.Cross(Vector3.UnitY, way)) * End;
        return !Host.Physics.Ray(eyes, way + aside, way.Length(), Layers.Closed, out _) && !Host.Physics.Ray(eyes, way - aside, way.Length(), Layers.Closed, out _);
    }

    /// <summary>Whether it stands in a street there. What lies behind houses and stalls has gaps that are too narrow for handlebars.</summary>
    private bool IsInStreet(Vector3 place) => !FindStreet(place, Vector3.UnitZ, 0f, FarthestStreet, isForCars: false, out _) || FindStreet(place, Vector3.UnitZ, 0f, BesideKerb, isForCars: false, out _);

    /// <summary>Room at the edge of the nearest street, on his side of it.</summary>
    private Vector3? FindRoadside(Vector3 player)
    {
        const float FromKerb = 1f, Farthest = 16f, Step = 2f;
        if (!FindStreet(player, Vector3.UnitZ, 0f, FarthestStreet, isForCars: false, out Spot street))
        {
            return null;
        }

        Vector3 edge = street.Place + Maths.Normalize(Maths.Level(player - street.Place)) * (street.Street.width * 0.5f - FromKerb);
        for (float along = 0f; along <= Farthest; along += Step)
        {
            foreach (int side in (ReadOnlySpan<int>)[1, -1])
            {
                if (HasRoom(edge + street.Way * along * side, out Vector3 ground) && !IsBeforeDoor(ground) && Host.Navigation.CanReach(player, ground))
                {
                    return ground;
                }
            }
        }

        return null;
    }

    private bool HasRoom(Vector3 place, out Vector3 ground)
    {
        const float Room = 1f, Search = 0.6f;
        return Host.Navigation.Nearest(place, Search, out ground) && !Host.Physics.TouchesSphere(ground + Vector3.UnitY * (Room + 0.35f), Room, Layers.Walkable);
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

    /// <summary>What he has bought or chosen in the workshop waits before its door.</summary>
    private void BringBeforeShop()
    {
        if (!IsRoadFor(_game.CurrentScene) && PlaceBeside(Shop, s_besideShop) is { } stand)
        {
            Remember(stand.Place, stand.Yaw);
        }
    }

    private (Vector3 Place, float Yaw)? PlaceBeside(string arrival, Vector3 beside)
    {
        if (_town.Places.spawns.Find(spawn => spawn.name == arrival) is not { } door)
        {
            return null;
        }

        Vector3 place = door.position + Vector3.Transform(beside, Maths.Turn(door.yaw));
        return (Host.Navigation.Nearest(place, 2f, out Vector3 ground) ? ground : place, door.yaw + 90f);
    }

    private (Vector3 Place, float Yaw)? PlaceOfOwn()
    {
        if (_saves.GetSaveData()?.Vehicles is { isParked: true } record)
        {
            return (new Vector3(record.parkedX, record.parkedY, record.parkedZ), record.parkedYaw);
        }

        return PlaceBeside(Home, s_besideHome);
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
