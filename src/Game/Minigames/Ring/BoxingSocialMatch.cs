/*
 * Runs one trip to the boxing ring: Begin starts it and notes which kind of match it is, and Play
 * finds the arena and enters it. The arena's callback, not the end of Play, takes the player home
 * with the result.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;

namespace Corvane.Game.Minigames.Ring;

/// <summary>Somebody has talked the player into a match or a tournament: to the ring, and back.</summary>
public sealed class BoxingSocialMatch : MinigameTrip
{
    private bool _isTournament;
    private Template? _opponent;

    public static void Begin(GameManager game, bool tournament, Template? opponent, SceneSO ring, SceneSO? originScene, Vector3 originPosition, Quaternion originRotation, string words)
    {
        // Play reads both fields, so they must be set before it runs.
        BoxingSocialMatch trip = Begin<BoxingSocialMatch>(game, ring, originScene, originPosition, originRotation, words);
        (trip._isTournament, trip._opponent) = (tournament, opponent);
    }

    protected override IEnumerator Play()
    {
        if (World.Find<BoxingArenaController>(true) is not { } arena)
        {
            Log.Error("[BoxingSocialMatch] BoxingArenaController not found in Sportsroom — returning home.");
            // Without an arena no match took place, so null is passed, neither a win nor a loss.
            GoHome(null);
        }
        else if (_isTournament)
        {
            arena.EnterTournament(hasWon => GoHome(hasWon));
        }
        else
        {
            arena.EnterSingle(_opponent, hasWon => GoHome(hasWon));
        }

        yield break;
    }
}
