using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Interaction;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Save.Settings;

namespace Corvane.Game.Vehicles;

/// <summary>The vehicles that the player owns and rides. Without its place in a scene it answers that there are none.</summary>
public sealed partial class MotorcycleManager : Component, IMotorcycleService
{
    private const string SelectedKey = "motorcycle_selected_index", PaidKey = "MOTORCYCLES_PAID";

    /// <summary>The owned ones by their place in the catalogue; quests give one by this flag.</summary>
    private static readonly string[] s_ownedKeys = [.. Enumerable.Range(0, 32).Select(static index => $"motorcycle_owned_{index}")];

    /// <summary>Only ever add at the end: saved games know each by its place.</summary>
    public List<MotorcycleDataSO> motorcycles = [];
    public int selectedMotorcycleIndex;

    [Inject] private GameManager _game = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private SettingManager _settings = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private PlacesInReach _placesInReach = null!;

    /// <summary>The choice that the scene makes, for a slot without one.</summary>
    private int _firstChoice;

    /// <summary>Raised with whether the player rides now.</summary>
    public event Action<bool>? OnMountedChanged;

    public IReadOnlyList<MotorcycleDataSO> Motorcycles => motorcycles;

    public int SelectedMotorcycleIndex => selectedMotorcycleIndex;

    public MotorcycleDataSO? SelectedMotorcycle => IsValidMotorcycle(selectedMotorcycleIndex) ? motorcycles[selectedMotorcycleIndex] : null;

    /// <summary>Whether the selected one is his.</summary>
    public bool IsOwned => IsMotorcycleOwned(selectedMotorcycleIndex);

    public bool IsMotorcycleOwned(int index) => IsValidMotorcycle(index) && _saves.GetGameFlag(s_ownedKeys[index]);

    /// <summary>Makes an owned one the one that he rides. Not while he sits on another.</summary>
    public bool SelectMotorcycle(int index)
    {
        if (IsMounted || !IsMotorcycleOwned(index))
        {
            return false;
        }

        Choose(index);
        return true;
    }

    /// <summary>Somebody has built him his first one; it waits before the workshop.</summary>
    [Callable]
    public void TakeFirst()
    {
        _saves.SetGameFlag(s_ownedKeys[0], true);
        Choose(0);
    }

    public MotorcyclePurchaseResult TryPurchaseMotorcycle(int index)
    {
        if (!IsValidMotorcycle(index))
        {
            return MotorcyclePurchaseResult.InvalidMotorcycle;
        }

        MotorcycleDataSO wanted = motorcycles[index];
        if (IsMotorcycleOwned(index))
        {
            SelectMotorcycle(index);
            return MotorcyclePurchaseResult.AlreadyOwned;
        }

        if (wanted.IsIapOnly)
        {
            return MotorcyclePurchaseResult.RequiresIAP;
        }

        if (!_money.CanAfford(wanted.currency, wanted.price) || !_money.SpendCurrency(wanted.currency, wanted.price))
        {
            return MotorcyclePurchaseResult.InsufficientFunds;
        }

        _saves.SetGameFlag(s_ownedKeys[index], true);
        Choose(index);
        return MotorcyclePurchaseResult.Success;
    }

    /// <summary>Hands over what was paid for with real money: it stays his in every saved game, whichever is open now, if any.</summary>
    public bool TryGrantMotorcycle(string iapProductId)
    {
        if (iapProductId.Length == 0 || !motorcycles.Exists(one => one.iapProductId == iapProductId))
        {
            return false;
        }

        if (!Paid.Contains(iapProductId))
        {
            Host.Preferences.SetText(PaidKey, string.Join('\n', [.. Paid, iapProductId]));
        }

        TakePaid();
        _saves.SaveGame();
        return true;
    }

    protected override void OnWake()
    {
        _firstChoice = selectedMotorcycleIndex;
        _saves.OnReloadFromSave += ReadChoice;
        _fights.OnCombatEnabled += Dismount;
        _game.OnBeforeSwitchScene += LeaveBefore;
        _game.OnLoadingComplete += Arrive;
        ReadChoice();
    }

    protected override void OnDestroy()
    {
        Dismount();
        _saves.OnReloadFromSave -= ReadChoice;
        _fights.OnCombatEnabled -= Dismount;
        _game.OnBeforeSwitchScene -= LeaveBefore;
        _game.OnLoadingComplete -= Arrive;
    }

    private string[] Paid => Host.Preferences.GetText(PaidKey).Split('\n', StringSplitOptions.RemoveEmptyEntries);

    private void TakePaid()
    {
        foreach (int index in Paid.Select(id => motorcycles.FindIndex(one => one.iapProductId == id)).Where(index => index >= 0 && !_saves.GetGameFlag(s_ownedKeys[index])))
        {
            _saves.SetGameFlag(s_ownedKeys[index], true);
        }
    }

    private bool IsValidMotorcycle(int index) => index >= 0 && index < motorcycles.Count && motorcycles[index].IsValid;

    private void Choose(int index)
    {
        selectedMotorcycleIndex = index;
        BringBeforeShop();
        _saves.SetIntValue(SelectedKey, index);
        _saves.SaveGame();
        PlaceOwn();
    }

    /// <summary>Each slot has a choice of its own, and keeps it only as long as it is owned.</summary>
    private void ReadChoice()
    {
        // Whoever still rides sits on something of the game before.
        Dismount();
        TakePaid();
        int saved = _saves.GetIntValue(SelectedKey, _firstChoice);
        selectedMotorcycleIndex = IsMotorcycleOwned(saved) ? saved : _firstChoice;
        (_transitionVehicleKind, LastVehiclePose) = (VehicleKind.None, (default, System.Numerics.Quaternion.Identity));
        PlaceOwn();
    }
}
