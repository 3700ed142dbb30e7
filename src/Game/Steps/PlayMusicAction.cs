/*
 * Hands a clip to the audio manager as talk music and ends at once, without waiting for the music.
 */
using Corvane.Engine.Content;
using Corvane.Engine.Sound;
using Corvane.Game.Core.Audio;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>Gives a scene music of its own, until it ends.</summary>
public sealed class PlayMusicAction : ActionTask
{
    [MustBeSet] public SoundClip? music;
    public float volume = 1f;

    internal override bool IsRepeatable => true;

    public override string Summary => $"Plays {music?.Name}";

    protected override void Execute()
    {
        // Without a clip the action still ends normally, so the talk goes on.
        if (music != null)
        {
            Service<AudioManager>()?.PlayTalkMusic(music, volume);
        }

        EndAction();
    }
}
