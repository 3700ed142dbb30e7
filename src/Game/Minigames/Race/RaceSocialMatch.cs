/*
 * Plays one race as a trip: once MinigameTrip has brought the player to the course, Play starts
 * the race, waits until it is closed and goes home with the outcome.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Minigames.Race;

/// <summary>Somebody has told somebody else that the player is slow: to the course, to the line, and back.</summary>
public sealed class RaceSocialMatch : MinigameTrip
{
    private bool _hasWon;

    public static void Begin(GameManager game, SceneSO course, SceneSO? originScene, Vector3 originPosition, Quaternion originRotation, string words) =>
        Begin<RaceSocialMatch>(game, course, originScene, originPosition, originRotation, words);

    protected override IEnumerator Play()
    {
        if (World.Find<RunningRaceManager>() is not { } race)
        {
            Log.Error("[RaceSocialMatch] There is no course here.");
            GoHome(null);
            yield break;
        }

        race.OnRaceFinished += Note;
        race.StartRace();
        // The result comes before EndRace clears the flag, so Note has run by then; a race broken
        // off earlier leaves _hasWon false and counts as lost.
        yield return Wait.Until(() => !race.IsAlive() || !race.IsRaceInProgress);
        race.OnRaceFinished -= Note;
        GoHome(_hasWon);
    }

    private void Note(string winner, float seconds) => _hasWon = winner == "Player";
}
