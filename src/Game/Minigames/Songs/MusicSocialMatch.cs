/*
 * Runs a trip to the studio for one song: Begin stores the song's name, and Play seats the player
 * at the drums, opens the song screen and watches until its scene is gone. The accuracy seen last
 * then decides the result given to GoHome.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Minigames.Songs;

/// <summary>Somebody wants to hear a certain song: to the studio, to the drums, and back.</summary>
public sealed class MusicSocialMatch : MinigameTrip
{
    /// <summary>From this share of the notes on it was a song.</summary>
    private const float Well = 0.7f;

    [Inject] private Screens _screens = null!;

    private string _songName = "";
    private float _accuracy;

    public static void Begin(GameManager game, string songName, SceneSO studio, SceneSO? originScene, Vector3 originPosition, Quaternion originRotation, string words) =>
        Begin<MusicSocialMatch>(game, studio, originScene, originPosition, originRotation, words)._songName = songName;

    protected override IEnumerator Play()
    {
        if (World.Find<RhythmGameTrigger>(true) is { } drums)
        {
            drums.BeginSit();
        }
        else
        {
            Log.Warning("[MusicSocialMatch] RhythmGameTrigger not found in Music Studio — no sit animation.");
        }

        _screens.Open(Screens.Songs, _songName);
        // The loop ends as soon as the scene is missing, so it must not start while the switch is
        // still under way.
        yield return Wait.Until(() => !Game.IsSwitching);
        while (World.GetScene(Screens.Songs) != null)
        {
            // Accuracy is 1 before any note is judged, so it counts only once there is a score.
            // Otherwise the last value stays, also when the song's manager has gone.
            _accuracy = World.Find<RhythmGameManager>() is { Score: > 0 } song ? song.Accuracy : _accuracy;
            yield return null;
        }

        // 0.7 or more gives true, 0.5 gives false, and a song without any score gives null.
        GoHome(_accuracy > 0f ? _accuracy >= Well : null);
    }
}
