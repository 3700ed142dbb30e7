/*
 * Asks the audio manager for a sound by name and ends in the same call, so nothing waits for it.
 */
using Corvane.Game.Core.Audio;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>Lets something be heard that nobody says.</summary>
public sealed class PlaySoundAction : ActionTask
{
    public string sound = "";

    public override string Summary => sound;

    protected override void Execute()
    {
        Service<AudioManager>()?.PlaySFX(sound);
        EndAction();
    }
}
