/*
 * Moves the player between walking and fighting and keeps stance, clock, music, camera and display
 * in step with it. Enter starts the routine that takes _state from EnteringCombat to InCombat;
 * Leave takes it through ExitingCombat back to Normal. Toggling, forcing, the opening and
 * RaiseFistsAgain all come in through Enter, while ExitCombat may refuse or put off leaving and
 * ResetCombat does not. OnFrame drops the mode in the main menu, lets the music follow the fight
 * and reads the toggle key.
 */
using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Cameras;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Save;

namespace Corvane.Game.Combat.Mode;

/// <summary>The player's switch between walking about and fighting: stance, camera, music, and what he may do.</summary>
public sealed partial class CombatModeManager : Component, ICombatModeService
{
    public const string DefaultForceSource = "Default";

    private const float IdleFade = 0.25f, ExitFade = 0.2f;
    private const string ClockHold = "Combat";

    /// <summary>For styles without clips of their own.</summary>
    public ClipTransition? combatStanceIn;
    public ClipTransition? combatStanceIdle;

    [Inject] private CombatModeRegistry _fights = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private CameraShakeDriver _feel = null!;
    [Inject] private LastHitCameraEffect _closeUp = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private UserInterface _interface = null!;

    /// <summary>
    /// A set, not a count: a source that forces twice is released by one call, and the mode stays
    /// forced until the last source is gone.
    /// </summary>
    private readonly HashSet<string> _forceSources = new(StringComparer.Ordinal);
    private CombatModeState _state;
    private Routine? _entry;
    private bool _hasLoweredFists;

    public event Action? OnCombatEnabled;

    public event Action? OnCombatDisabled;

    public bool IsCombatModeEnabled { get; private set; }

    /// <summary>
    /// Negative infinity until the first fight has ended, so the time since then counts as endless.
    /// </summary>
    public double EndedAt { get; private set; } = double.NegativeInfinity;

    /// <summary>
    /// Looks at the player's own body only; without a player it is false.
    /// </summary>
    public bool IsGlobalFinisherActive => _players.PlayerManager?.Get<FighterBody>() is { Pair: not null };

    public CombatModeState GetCurrentCombatState() => _state;

    public bool IsCombatModeForced() => _forceSources.Count > 0;

    /// <summary>
    /// Both states belong to the one pattern, so the player may already strike while he takes up
    /// his stance, but not during the opening.
    /// </summary>
    public bool CanPerformCombatActions() => IsCombatModeEnabled && !IsInCombatIntro && _state is CombatModeState.EnteringCombat or CombatModeState.InCombat;

    public void ToggleCombatMode()
    {
        if (IsPeaceful)
        {
            Enter(hasBanner: null, skipStanceIn: false);
        }
        else
        {
            ExitCombat();
            // Keeps RaiseFistsAgain from undoing his choice in this fight, also when the exit has
            // to wait for the close-up.
            _hasLoweredFists = true;
        }
    }

    public void EnterCombat()
    {
        if (IsPeaceful)
        {
            Enter(hasBanner: true, skipStanceIn: false);
        }
    }

    public void EnterCombatImmediate()
    {
        if (IsPeaceful)
        {
            Enter(hasBanner: null, skipStanceIn: true);
        }
    }

    public void SetForceCombatMode(bool force, string source = DefaultForceSource, bool skipStanceIn = false)
    {
        source = string.IsNullOrEmpty(source) ? DefaultForceSource : source;
        _ = force ? _forceSources.Add(source) : _forceSources.Remove(source);
        // Releasing the last source does not leave the mode; somebody has to call ExitCombat for
        // that.
        if (IsCombatModeForced() && _state == CombatModeState.Normal)
        {
            Enter(hasBanner: false, skipStanceIn);
        }
    }

    public void ExitCombat()
    {
        if (IsCombatModeForced())
        {
            Log.Warning("Cannot exit combat mode: Currently forced by an active quest.");
            return;
        }

        if (IsPeaceful)
        {
            return;
        }

        if (_closeUp.IsPendingOrActive)
        {
            // Taken off before it is added, so that several calls during one close-up leave a
            // single handler.
            _closeUp.OnEffectComplete -= DeferredExitCombat;
            _closeUp.OnEffectComplete += DeferredExitCombat;
            return;
        }

        Leave();
    }

    /// <summary>Ends the fight whoever holds it: nothing of it may reach the next game.</summary>
    public void ResetCombat()
    {
        // Leave does not ask for sources, but one left here would block ExitCombat in the next
        // fight.
        _forceSources.Clear();
        // Stopped even in peace, because an opening runs for a while before it enters the mode.
        _intro?.Stop();
        if (!IsPeaceful)
        {
            Leave();
        }
    }

    protected override void OnWake()
    {
        _fights.RegisterImplementation(this);
        _saves.OnReloadFromSave += ResetCombat;

        // Whoever has left a fight behind him comes with empty hands.
        _game.OnLoadingComplete += _enemies.EndFightIfOver;
    }

    protected override void OnDestroy()
    {
        _saves.OnReloadFromSave -= ResetCombat;
        _game.OnLoadingComplete -= _enemies.EndFightIfOver;
    }

    protected override void OnFrame()
    {
        // Sources alone are enough, so a force that outlived its fight is cleared here as well.
        if ((IsCombatModeEnabled || IsCombatModeForced()) && _game.CurrentScene is { IsMainMenu: true })
        {
            ResetCombat();
        }

        if (_state == CombatModeState.InCombat)
        {
            FollowFight();
        }

        RaiseFistsAgain();

        if (_players.PlayerManager is { Enabled: true } && _interface.Actions[Actions.Player]["ToggleCombatMode"].WasPressed
            && !_game.IsLoading && !_game.IsInteractionLocked)
        {
            ToggleCombatMode();
        }
    }

    /// <summary>Whatever has lowered the player's fists in the middle of a fight: he raises them again, unless he did it himself.</summary>
    private void RaiseFistsAgain()
    {
        // Falls back to false as soon as no fight is on, so his choice does not carry over to the
        // next one.
        _hasLoweredFists &= _enemies.IsFightOn;
        if (_state == CombatModeState.Normal && !_hasLoweredFists && _enemies.IsFightOn && !_game.IsLoading && !_game.IsInteractionLocked
            && _players.PlayerManager is { Enabled: true, IsMovementEnabled: true, Stats.CurrentHealth: > 0f })
        {
            Enter(hasBanner: false, skipStanceIn: true);
        }
    }

    /// <summary>
    /// ExitingCombat counts as peace, so a call made while Leave is at work does not start it
    /// again.
    /// </summary>
    private bool IsPeaceful => _state is CombatModeState.Normal or CombatModeState.ExitingCombat;

    /// <param name="hasBanner">Null: only if somebody stands against him. Raised fists alone are no fight.</param>
    private void Enter(bool? hasBanner, bool skipStanceIn)
    {
        // Two entries at once would both write _state and play clips on the same body.
        _entry?.Stop();
        _entry = Run(EnterCombatMode(hasBanner, skipStanceIn));
    }

    private IEnumerator EnterCombatMode(bool? hasBanner, bool skipStanceIn)
    {
        _state = CombatModeState.EnteringCombat;
        IsCombatModeEnabled = true;
        // Held under this key until Leave releases it.
        _time.SetTimePaused(ClockHold, true);
        OnCombatEnabled?.Invoke();

        PlayerManager? player = _players.PlayerManager;
        ClipPlayer? clips = player?.Get<ClipPlayer>();
        CombatStance? stance = player?.Get<PlayerCombat>()?.CurrentStance;
        // The style's own clip comes first, with a fade of 0.25 seconds; the general one is the
        // fallback and may be null.
        ClipTransition? idle = stance?.IdleCombatAnimation is { } own ? new ClipTransition(own, IdleFade) : combatStanceIdle;
        ClipTransition? stanceIn = stance?.CombatStanceInAnimation is { } opening ? new ClipTransition(opening) : combatStanceIn;
        player?.ForceStandUp();
        player?.SetCombatIdle(idle);
        // During the opening the player is held, so his movement is not asked for there.
        if (!skipStanceIn && (IsInCombatIntro || player is { IsMovementEnabled: true }) && player != null && clips != null && stanceIn is { HasClip: true })
        {
            // A press cuts the greeting short: whoever wants to hit, hits.
            player.SetExternalAnimationActive(true);
            ClipState? greeting = clips.Play(stanceIn);
            double end = Time.Now + stanceIn.Length;
            // Ends when the clip's time is up, the state changes, another clip takes over or,
            // outside the opening, the player wants to move.
            while (Time.Now < end && _state == CombatModeState.EnteringCombat && greeting is { IsCurrent: true }
                && (IsInCombatIntro || !PlayerLocomotion.HasInput(player.Input.move)))
            {
                yield return null;
            }

            if (player.IsAlive())
            {
                player.SetExternalAnimationActive(false);
            }
        }

        // The mode may have been left during the greeting; music and camera must not switch to a
        // fight then.
        if (_state != CombatModeState.EnteringCombat)
        {
            yield break;
        }

        _state = CombatModeState.InCombat;
        PlayCombatMusic();
        _feel.CombatCamera?.SwitchToCameraMode(CameraMode.CombatCentric);
        // Only a body at rest gets the idle clip; it would cut off a blow or a step.
        if (player.IsAlive() && player.Get<PlayerCombat>() is { CurrentState: PlayerState.Idle } && !PlayerLocomotion.HasInput(player.Input.move))
        {
            clips?.Play(idle);
        }

        if (!IsInCombatIntro)
        {
            // Null with no fight on and no opponent shows the display without the banner.
            ShowCombatUI(hasBanner ?? (_enemies.IsFightOn || player?.Combat?.Opponent != null));
        }
    }

    private void DeferredExitCombat()
    {
        _closeUp.OnEffectComplete -= DeferredExitCombat;

        // Asked again, since a source may have forced the mode, or something else ended it, during
        // the close-up.
        if (!IsCombatModeForced() && !IsPeaceful)
        {
            Leave();
        }
    }

    private void Leave()
    {
        _intro?.Stop();
        _state = CombatModeState.ExitingCombat;
        _entry?.Stop();
        if (_players.PlayerManager is { } player)
        {
            // An entry that was cut short still holds the body.
            player.SetExternalAnimationActive(player.Dodge is { IsDodging: true });
            player.SetCombatIdle(null);
            // True without a Combat, too. A blow under way is left to finish instead of being cut
            // to idle.
            if (player.Combat is not { CurrentState: not PlayerState.Idle })
            {
                player.ForceIdleAnimation(ExitFade);
            }
        }

        _state = CombatModeState.Normal;
        if (_game.CurrentScene?.sceneBGM is { } music)
        {
            _audio.PlayMusic(music);
        }
        else
        {
            _audio.StopMusic();
        }

        _feel.CombatCamera?.SwitchToCameraMode(CameraMode.ThirdPerson);
        HideCombatUI();
        IsCombatModeEnabled = false;
        EndedAt = Time.RealNow;
        _time.SetTimePaused(ClockHold, false);
        // Comes last, so listeners find the mode off, EndedAt set and the clock's hold released.
        OnCombatDisabled?.Invoke();
    }
}
