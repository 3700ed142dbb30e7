using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Sound;

namespace Corvane.Game.Core.Audio;

/// <summary>Stands before the audio manager; while there is none, nothing sounds.</summary>
public sealed class AudioRegistry : IAudioService
{
    private IAudioService? _activeAudioService;

    public void RegisterImplementation(IAudioService service) => _activeAudioService = service;

    public void Volume(int type, float value) => _activeAudioService?.Volume(type, value);

    public void PlaySFX(string name) => _activeAudioService?.PlaySFX(name);

    public void PlaySFX(SoundClip? clip, float volume) => _activeAudioService?.PlaySFX(clip, volume);

    public void PlaySFXAtPosition(string name, Vector3 worldPosition, Transform? parent) =>
        _activeAudioService?.PlaySFXAtPosition(name, worldPosition, parent);

    public void PlaySFXAtPosition(string name, Vector3 worldPosition) => _activeAudioService?.PlaySFXAtPosition(name, worldPosition);

    public void PlayMusic(string name) => _activeAudioService?.PlayMusic(name);

    public void PlayMusic(SoundClip? music) => _activeAudioService?.PlayMusic(music);

    public void StopMusic() => _activeAudioService?.StopMusic();

    public void PauseMusic() => _activeAudioService?.PauseMusic();

    public void ResumeMusic() => _activeAudioService?.ResumeMusic();

    public SoundClip? GetCurrentMusic() => _activeAudioService?.GetCurrentMusic();

    public bool IsMusicPlaying() => _activeAudioService?.IsMusicPlaying() ?? false;

    /// <summary>Plays a sound of which each owner has at most one at a time.</summary>
    public void PlayExclusiveSFXAtPosition(string name, Vector3 worldPosition, Transform? owner)
    {
        if (_activeAudioService is AudioManager manager)
        {
            manager.PlayExclusiveSFXAtPosition(name, worldPosition, owner);
        }
        else
        {
            _activeAudioService?.PlaySFXAtPosition(name, worldPosition, owner);
        }
    }

    public void StopExclusiveSFX(Transform? owner) => (_activeAudioService as AudioManager)?.StopExclusiveSFX(owner);
}
