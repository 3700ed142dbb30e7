using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Talk;

namespace Corvane.Game.Minigames;

/// <summary>
/// A way to somewhere else for a single game, and back to where it was agreed on. It lives beside all places, so that none takes
/// it along, and ends with the way home.
/// </summary>
public abstract class MinigameTrip : Component
{
    /// <summary>The longest wait for a place to be there, and the breath taken in it.</summary>
    private const double LoadTimeout = 20.0;
    private const float SettleDelay = 1f;

    [Inject] private GameManager _game = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private Talks _talks = null!;

    private SceneSO? _destination, _origin;
    private string _originPart = "", _words = "";
    private (Vector3 Place, Quaternion Turn) _pose;

    protected GameManager Game => _game;

    private bool IsAlreadyThere => _origin == null || SceneSO.IsSame(_origin, _destination);

    /// <param name="words">The block with what is said to him who is back: "won" or "lost".</param>
    protected static T Begin<T>(GameManager game, SceneSO destination, SceneSO? origin, Vector3 place, Quaternion turn, string words) where T : MinigameTrip, new()
    {
        T trip = game.World.Create(typeof(T).Name, scene: game.World.Persistent).Add<T>();
        (trip._destination, trip._origin, trip._pose, trip._words) = (destination, origin, (place, turn), words);
        trip._originPart = game.GetPlayer()?.Scene.Name ?? "";
        return trip;
    }

    /// <summary>What is played there. It calls <see cref="GoHome"/> when it is over.</summary>
    protected abstract IEnumerator Play();

    /// <param name="hasWon">Nothing if there was nothing to win.</param>
    protected void GoHome(bool? hasWon) => Run(Return(hasWon));

    protected override void OnStart()
    {
        _game.BeginMinigame(this);
        Run(Go());
    }

    /// <summary>Whoever leaves for the main menu isn't brought anywhere any more.</summary>
    protected override void OnFrame()
    {
        if (_game.CurrentScene is { IsMainMenu: true })
        {
            Object.Destroy();
        }
    }

    protected override void OnDestroy()
    {
        _game.OnSwitchScene -= Arrive;
        _game.EndMinigame(this);
    }

    private IEnumerator Go()
    {
        // Whoever asked for it finishes his sentence first.
        yield return Wait.Until(() => _notices.Running == null && !_game.IsSwitching);
        if (!IsAlreadyThere)
        {
            yield return Travel(_destination!, null);
            if (!SceneSO.IsSame(_game.CurrentScene, _destination))
            {
                Log.Error($"[{GetType().Name}] {_destination!.sceneName} can't be reached — aborting.");
                Object.Destroy();
                yield break;
            }
        }

        yield return Play();
    }

    private IEnumerator Return(bool? hasWon)
    {
        if (!IsAlreadyThere && SceneSO.IsSame(_game.CurrentScene, _destination))
        {
            yield return Wait.Until(() => !_game.IsSwitching);
            _game.OnSwitchScene += Arrive;
            yield return Travel(_origin!, _game.World.CanLoad(_originPart) ? _originPart : null);
            _game.OnSwitchScene -= Arrive;
            if (!SceneSO.IsSame(_game.CurrentScene, _origin))
            {
                Log.Error($"[{GetType().Name}] {_origin!.sceneName} can't be reached.");
            }
        }

        if (_words.Length > 0 && hasWon is { } won)
        {
            _talks.Say(_words, won ? "won" : "lost");
        }

        Object.Destroy();
    }

    /// <summary>Behind the loading screen he is already where he left.</summary>
    private void Arrive()
    {
        _game.OnSwitchScene -= Arrive;
        if (_game.GetPlayer() is { } player)
        {
            Host.Routines.Run(_game, _game.TeleportPlayer(player.Scene.Name, _pose.Place, _pose.Turn));
        }
    }

    private IEnumerator Travel(SceneSO target, string? part)
    {
        _game.SwitchScene(target, 0, false, true, part);
        double end = Time.RealNow + LoadTimeout;
        yield return Wait.Until(() => !_game.IsLoading || Time.RealNow > end);
        yield return Wait.UnscaledSeconds(SettleDelay);
    }
}
