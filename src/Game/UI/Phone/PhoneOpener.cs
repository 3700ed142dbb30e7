using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Kit;
using Corvane.Game.Kit.Tutorial;
using Corvane.Game.Player;
using Corvane.Game.Save;

namespace Corvane.Game.UI.Phone;

/// <summary>Takes the phone out, by its key or its button on the display.</summary>
public sealed class PhoneOpener : Component
{
    /// <summary>The saved flag that the player hasn't got his phone with him. Then no key and no button finds it.</summary>
    public const string AwayFlag = "phone_away";

    public SceneObject? phone;
    public Button? button;

    [Inject] private UserInterface _interface = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private CombatModeRegistry _fights = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private UIRegistry _uiRegistry = null!;

    public void Open() => Open(!_interface.IsGameCovered);

    private void Open(bool isFree)
    {
        if (isFree && phone is { IsActive: false } && !_saves.GetGameFlag(AwayFlag) && _playerRegistry.IsPlayerReady && !_game.IsLoading
            && !_game.IsInteractionLocked && _fights.GetCurrentCombatState() == CombatModeState.Normal)
        {
            phone.SetActive(true);
        }
    }

    protected override void OnWake() => button?.Clicked.Add(Open);

    protected override void OnEnable() => _interface.Actions[Actions.Player]["Phone"].Started += OpenByKey;

    protected override void OnDisable() => _interface.Actions[Actions.Player]["Phone"].Started -= OpenByKey;

    protected override void OnFrame()
    {
        bool isThere = !_saves.GetGameFlag(AwayFlag);
        if (button != null && button.Object.ActiveSelf != isThere)
        {
            button.Object.SetActive(isThere);
        }
    }

    private void OpenByKey(InputAction key)
    {
        bool isAway = _saves.GetGameFlag(AwayFlag);
        if ((isAway || _fights.GetCurrentCombatState() == CombatModeState.InCombat) && _interface.TopScreen == null && !_game.IsLoading && !_game.IsInteractionLocked)
        {
            _uiRegistry.AnswerKey(Host.Texts.Get(isAway ? "PHONE_NONE" : "PHONE_FISTS"));
        }

        // What explains the key lets it through.
        Open(!_interface.IsGameCovered || _interface.TopScreen!.LiveActions.Contains(key.Name));
        if (phone is { IsActive: true })
        {
            button?.Get<UITutorialTrigger>()?.Learn();
        }
    }
}
