using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Quests.Riding;

/// <summary>
/// A vehicle that a quest lends: it stands where the quest puts it, then where the player leaves it, and goes when the quest
/// has no more use for it. No other place in the game ever has a second one.
/// </summary>
public sealed class QuestVehicleInteractable : StandingVehicle, IQuestThing
{
    /// <summary>Nothing vanishes before the player's eyes.</summary>
    private const float OutOfSight = 30f;
    private const string BroughtFlag = "brought_own_";

    /// <summary>Whether whoever has one of his own finds that here instead: nobody needs two.</summary>
    public bool bringsOwn;

    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private GameManager _game = null!;

    private QuestStep? _step;
    private bool _isRidden, _isOwn;

    /// <summary>Where the player stood as he got on for the first time.</summary>
    private (SceneSO Scene, float[] Place)? _gotOnAt;

    public bool MayLeave => !_isRidden && (Player is not { } player || Vector3.Distance(player.Transform.Position, Transform.Position) > OutOfSight);

    public VehicleKind Kind => vehicle?.vehicleKind ?? VehicleKind.None;

    public void Bind(QuestStep step) => _step = step;

    protected override void OnWake()
    {
        objName = Kind == VehicleKind.Car ? "RIDE_GET_IN" : "RIDE_GET_ON";
        _isOwn = bringsOwn && Ride.IsOwned;
        if (!_isOwn)
        {
            Show(false);
        }
        else if (!Ride.IsMounted && _step is { IsDone: false } step && BroughtFlag + step.QuestId is var brought && !_saves.GetGameFlag(brought))
        {
            // Once: whoever goes on after a break finds it where he left it.
            _saves.SetGameFlag(brought, true);
            Ride.Park(Transform.Position, Transform.Yaw);
        }

        Ride.OnMountedChanged += Follow;
        _saves.OnReloadFromSave += End;
        _game.OnLoadingComplete += EndInMenu;
    }

    protected override void OnDestroy()
    {
        ForgetStart();
        Ride.OnMountedChanged -= Follow;
        _saves.OnReloadFromSave -= End;
        _game.OnLoadingComplete -= EndInMenu;
    }

    /// <summary>It may stand there before its step, and after it, but only in it does it go anywhere.</summary>
    protected override bool IsOpen() => _step is not ({ IsToCome: true } or { IsDone: true }) && base.IsOpen();

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_isOwn && Ride.Parked is { } own)
        {
            Transform.Place(own.Position, own.Rotation);
        }

        if (_step is { IsDone: true } || (!_isRidden && MayLeave))
        {
            ForgetStart();
        }
    }

    protected override bool GetOn()
    {
        (SceneSO, float[])? here = _game is { CurrentScene: { } scene, StandingPlace: { } place } ? (scene, place) : null;
        _isRidden = true;
        if (!base.GetOn())
        {
            _isRidden = false;
            return false;
        }

        _game.GotOnAt = _gotOnAt ??= here;

        // The part of the town where it stood may go while he rides.
        _step?.BelongToTown(Object);
        Hide();
        return true;
    }

    private void Follow(bool isMounted)
    {
        if (!isMounted && _isRidden)
        {
            _isRidden = false;
            Transform.Place(Ride.LastVehiclePose.Position, Ride.LastVehiclePose.Rotation);
            Show(true);
        }
    }

    private void ForgetStart()
    {
        if (_gotOnAt != null && _game.GotOnAt == _gotOnAt)
        {
            _game.GotOnAt = null;
        }
    }

    private void End() => Object.Destroy();

    private void EndInMenu()
    {
        if (_game.CurrentScene is { IsMainMenu: true })
        {
            End();
        }
    }
}
