/*
 * Watches for the pause key and for a player who is away, and answers both with the pause screen
 * where that is allowed. The key handler and the check in OnFrame both end in Open, which holds
 * the conditions for showing the menu. In a minigame the check takes a named hold on time instead,
 * pauses the mixer and shows a message whose closing calls GoOn.
 */
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Talk;

namespace Corvane.Game.UI.Menus;

/// <summary>Opens the pause menu: by its key, and when the player is called away. What has no such menu, a song or a match, stands still until he is back.</summary>
public sealed class PauseOpener : Component
{
    /// <summary>The press that closed the menu must not open it again.</summary>
    private const double AfterClosing = 0.2;

    public SceneObject? pauseScreen;

    [Inject] private UserInterface _interface = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private CombatModeRegistry _fights = null!;

    private const string Hold = "away";

    /// <summary>
    /// Negative infinity makes the first difference in Open infinite, so a menu that was never up
    /// is not held back.
    /// </summary>
    private double _seenAt = double.NegativeInfinity;
    private bool _isWaiting;

    public void Open()
    {
        // A dialogue is the one top screen the menu may cover. With the menu last seen at 10.0, a
        // press at 10.15 is ignored and one at 10.25 opens it.
        if (pauseScreen is { IsActive: false } && _playerRegistry.IsPlayerReady && (_interface.TopScreen is not { } screen || screen.Get<DialogueScreen>() != null)
            && !_fights.IsInCombatIntro
            && _game.MayPause && Time.UnscaledNow - _seenAt > AfterClosing)
        {
            pauseScreen.SetActive(true);
        }
    }

    protected override void OnEnable()
    {
        _interface.Actions[Actions.Player]["Pause"].Started += OpenByKey;
    }

    protected override void OnDisable()
    {
        _interface.Actions[Actions.Player]["Pause"].Started -= OpenByKey;
        // Disabled in the middle of a wait, this would leave time held and the mixer paused;
        // without a wait GoOn does nothing.
        GoOn();
    }

    protected override void OnFrame()
    {
        if (pauseScreen is { IsActive: true })
        {
            _seenAt = Time.UnscaledNow;
        }
        else if (_interface.Actions.IsAway && !_isWaiting)
        {
            Wait();
        }
    }

    private void Wait()
    {
        if (!_game.IsInMinigame)
        {
            Open();
            return;
        }

        // Keeps OnFrame from taking the hold and showing the message again in each frame of the
        // absence.
        _isWaiting = true;
        Time.TakeHold(Hold);
        Host.Sound.Mixer.IsPaused = true;
        _uiRegistry.ShowMessageDialog(Host.Texts.Get("PAUSE_AWAY"), GoOn);
    }

    private void GoOn()
    {
        if (_isWaiting)
        {
            _isWaiting = false;
            Time.ReleaseHold(Hold);
            Host.Sound.Mixer.IsPaused = false;
        }
    }

    private void OpenByKey(InputAction action) => Open();
}
