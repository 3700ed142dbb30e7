using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Sound;

namespace Corvane.Game.Core.Audio;

/// <summary>Plays the game's sounds by name, and its music.</summary>
public interface IAudioService
{
    /// <summary>Turns a bus up or down: type 0 is music, any other the effects; 1 is full, 0 silence.</summary>
    void Volume(int type, float value);

    void PlaySFX(string name);

    void PlaySFX(SoundClip? clip, float volume);

    void PlaySFXAtPosition(string name, Vector3 worldPosition, Transform? parent);

    void PlaySFXAtPosition(string name, Vector3 worldPosition);

    void PlayMusic(string name);

    void PlayMusic(SoundClip? music);

    void StopMusic();

    void PauseMusic();

    void ResumeMusic();

    SoundClip? GetCurrentMusic();

    bool IsMusicPlaying();
}
