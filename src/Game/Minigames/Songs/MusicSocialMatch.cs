using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Minigames.Songs;

/// <summary>Somebody wants to hear a certain song: to the studio, to the drums, and back.</summary>
public sealed class MusicSocialMatch : MinigameTrip
{
    private string _songName = "";

    public static void Begin(GameManager game, string songName, SceneSO studio, SceneSO? originScene, Vector3 originPosition, Quaternion originRotation) =>
        Begin<MusicSocialMatch>(game, studio, originScene, originPosition, originRotation)._songName = songName;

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

        Game.PendingQuestSong = _songName;
        Game.OpenMusicGame();
        yield return Wait.Until(() => !Game.IsSwitching);
        yield return Wait.Until(() => World.GetScene(RhythmGameManager.SceneName) == null);
        Game.PendingQuestSong = "";
        GoHome();
    }
}
