using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Sound;

namespace Corvane.Game.Core.Audio;

/// <summary>Stands before the audio manager; while there is none, nothing sounds.</summary>
public sealed class AudioRegistry : Registry<IAudioService>, IAudioService
{
    public void Volume(int type, float value) => Service?.Volume(type, value);

    public void PlaySFX(string name) => Service?.PlaySFX(name);

    public void PlaySFX(SoundClip? clip, float volume) => Service?.PlaySFX(clip, volume);

    public void PlaySFXAtPosition(string name, Vector3 worldPosition, Transform? parent) =>
        Service?.PlaySFXAtPosition(name, worldPosition, parent);

    public void PlaySFXAtPosition(string name, Vector3 worldPosition) => Service?.PlaySFXAtPosition(name, worldPosition);

    public void PlayMusic(string name) => Service?.PlayMusic(name);

    /// <summary>Plays a piece without its last layers; they join when it is asked for with them.</summary>
    public void PlayMusic(string name, int missingLayers)
    {
        if (Service is AudioManager manager)
        {
            manager.PlayMusic(name, missingLayers);
        }
        else
        {
            Service?.PlayMusic(name);
        }
    }

    public void PlayMusic(SoundClip? music) => Service?.PlayMusic(music);

    public void StopMusic() => Service?.StopMusic();

    public void PauseMusic() => Service?.PauseMusic();

    public void ResumeMusic() => Service?.ResumeMusic();

    public SoundClip? GetCurrentMusic() => Service?.GetCurrentMusic();

    public bool IsMusicPlaying() => Service?.IsMusicPlaying() ?? false;

    /// <summary>Plays a sound of which each owner has at most one at a time.</summary>
    public void PlayExclusiveSFXAtPosition(string name, Vector3 worldPosition, Transform? owner)
    {
        if (Service is AudioManager manager)
        {
            manager.PlayExclusiveSFXAtPosition(name, worldPosition, owner);
        }
        else
        {
            Service?.PlaySFXAtPosition(name, worldPosition, owner);
        }
    }

    public void StopExclusiveSFX(Transform? owner) => (Service as AudioManager)?.StopExclusiveSFX(owner);
}
