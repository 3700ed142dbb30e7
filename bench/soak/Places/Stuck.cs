/*
 * Watches a running game for a player who is stuck, and describes the trouble in one sentence.
 * Look is to be called once a frame: it moves a set of time marks forward while things go well,
 * and reports when one of them lies too far back. The marks carry over from call to call, and a
 * report restarts them and brings a minute of silence.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Quests.Washing;

namespace Corvane.Soak.Places;

/// <summary>Notices when somebody who presses all kinds of keys can't get on.</summary>
internal sealed class Stuck(Host host)
{
    private const double LongestHang = 2.0, LongestStill = 30.0, LongestStandstill = 30.0, LongestWalk = 40.0, LongestScreen = 240.0;
    private const float Around = 1f, Deepest = -30f;

    private readonly GameManager _game = host.World.Find<GameManager>()!;
    private readonly UserInterface _interface = host.Services.Resolve<UserInterface>()!;
    private readonly ICombatModeService _fights = host.Services.Resolve<CombatModeRegistry>()!;
    private readonly List<Scrubbing> _scrubbings = [];
    private Vector3 _place, _start;
    private double _movedAt, _freeAt, _ranAt, _openedAt, _walked, _quietUntil;
    private Screen? _screen;

    private bool IsScrubbing()
    {
        _scrubbings.Clear();
        host.World.FindAll(_scrubbings);
        return _scrubbings.Exists(static work => work.IsInHand);
    }

    /// <param name="hasGoal">He goes for something, and may stand before a wall that it is behind.</param>
    public string? Look(PlayerManager? player, bool hasGoal)
    {
        // Hanging in the air and being unable to move are measured in game time. A clock that
        // stands still and a screen that stays open need real time, as game time may not advance
        // then.
        double now = host.Time.Now, real = host.Time.RealNow;
        Screen? screen = _game is { IsLoading: false, CurrentScene.IsMainMenu: false } ? _interface.TopScreen : null;
        // The mark follows real time while no screen is open, so a screen's time counts from when
        // it came to the top.
        if (screen != _screen || screen == null)
        {
            (_screen, _openedAt) = (screen, real);
        }

        if (player == null || _game.IsLoading)
        {
            (_movedAt, _freeAt, _ranAt, _walked) = (now, now, real, 0.0);
            return null;
        }

        Vector3 at = player.Transform.Position;
        // _place changes only together with the mark, so a slow drift adds up until it passes 0.02
        // and counts as movement.
        if (screen != null || host.Time.Scale < 0.5f || player.Grounded || Vector3.Distance(at, _place) > 0.02f)
        {
            (_place, _movedAt) = (at, now);
        }

        // Whoever scrubs a wall leads the brush, and can put it down.
        if (screen != null || player.IsMovementEnabled || player.IsSitting || IsScrubbing())
        {
            _freeAt = now;
        }

        if (screen != null || host.Time.Scale > 0.01f)
        {
            _ranAt = real;
        }

        if (hasGoal || Vector3.Distance(at, _start) > Around)
        {
            (_start, _walked) = (at, 0.0);
        }
        else if (screen == null && player.IsMovementEnabled && !player.IsSitting && !_fights.IsCombatModeEnabled
            && (host.Devices.IsDown(Key.W) != host.Devices.IsDown(Key.S) || host.Devices.IsDown(Key.A) != host.Devices.IsDown(Key.D)))
        {
            // Just one key of a pair must be down; W and S together don't count. The sum starts
            // again only when he is more than 1 away from _start, so walking in a small circle
            // adds up too.
            _walked += host.Time.FrameTime;
        }

        // The first match wins. The marks go on during the silence, so a hang that lasts is told
        // again once the 60 seconds are over.
        string? trouble = real < _quietUntil ? null
            : now - _movedAt > LongestHang ? "hangs in the air"
            : now - _freeAt > (_game.IsInMinigame ? LongestScreen : LongestStill) ? "can't move"
            : real - _ranAt > LongestStandstill ? "waits for a clock that stands still"
            : _walked > LongestWalk ? "walks and doesn't get away"
            : real - _openedAt > LongestScreen ? $"doesn't get out of {_screen?.Name}"
            : at.Y < Deepest ? "fell out of the world"
            : null;
        if (trouble == null)
        {
            return null;
        }

        _quietUntil = real + 60.0;
        (_movedAt, _freeAt, _ranAt, _openedAt, _walked) = (now, now, real, real, 0.0);
        string state = $"{player.StateMachine.CurrentState?.GetType().Name}, fight {player.Combat?.CurrentState}, rolls {player.Dodge?.IsDodging}, speed {player.VerticalVelocity:0.0}, {_fights.GetCurrentCombatState()}, body {player.Get<FighterBody>()?.State}, held by {player.HeldBy}";
        return $"the player {trouble} in {_game.CurrentScene?.sceneName} at {at.X:0.0}, {at.Y:0.0}, {at.Z:0.0} ({state})";
    }
}
