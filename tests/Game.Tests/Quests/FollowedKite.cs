/*
 * Runs a real game whose player is steered by a Wanderer, so that a test says until when to play
 * and not how. The game is opened and brought into the street as soon as the object is made, and
 * the properties ask it for its services anew at each access. Go steers and advances the game in
 * turn until a condition holds or the time is up.
 */
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI.Display;
using Corvane.Play;

namespace Corvane.Game.Tests.Quests;

/// <summary>The real game, played by somebody who only follows the kite.</summary>
internal sealed class FollowedKite(bool tellsStory = false, string? saves = null, int picturesASecond = 60) : IDisposable
{
    /// <summary>
    /// Made by the first Go and kept for later ones, so LongestStandstill can be read only after a
    /// Go.
    /// </summary>
    private Wanderer? _wanderer;

    public OpenGame Game { get; } = new OpenGame(tellsStory, saves, picturesASecond: picturesASecond).InTheStreet();

    public Host Host => Game.Host;

    public QuestManager Quests => Game.Service<QuestManager>();

    public QuestKite Kite => Game.The<QuestKite>();

    public PlayerManager Player => Game.Service<PlayerRegistry>().PlayerManager!;

    public double LongestStandstill => _wanderer!.LongestStandstill;

    /// <summary>Where he goes instead.</summary>
    public QuestPlaces.Spot? Place { get; set; }

    /// <summary>Goes on until something is true, or so many seconds of play have passed.</summary>
    public bool Go(Func<bool> isThere, double seconds)
    {
        _wanderer ??= new Wanderer(Host);
        _wanderer.Place = Place;
        for (double end = Host.Time.RealNow + seconds; Host.Time.RealNow < end && !isThere();)
        {
            _wanderer.Steer();
            Game.Frames();
        }

        _wanderer.Rest();
        // Asked again after the loop, so that what came true in the last frame still counts.
        return isThere();
    }

    /// <summary>He is beaten, and has read that.</summary>
    public void LoseAndTryAgain()
    {
        PlayerStats stats = Player.Get<PlayerStats>()!;
        stats.TakeDamage(100000, true);
        stats.TakeDamage(100000, true);
        Game.Until(() => Game.The<GameOverUI>().IsActiveAndEnabled);
        Game.The<GameOverUI>().restartButton!.Click();
        // The beginning of the loading is awaited first, or the wait for its end would be over at
        // once.
        Game.Until(() => Game.Registry.IsLoading);
        Game.Until(() => !Game.Registry.IsLoading);
    }

    public void Dispose() => Game.Dispose();
}
