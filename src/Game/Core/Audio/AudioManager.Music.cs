using Corvane.Engine;
using Corvane.Engine.Sound;

namespace Corvane.Game.Core.Audio;

/// <summary>The music, and the quiet piece that takes its place during a conversation.</summary>
public sealed partial class AudioManager
{
    public SoundSource? MusicSource;

    /// <summary>Plays during conversations.</summary>
    public SoundClip? dialogueMusic;

    public float dialogueMusicVolume = 0.2f;

    private SoundClip? _previousMusicClip;
    private float _previousMusicVolume;
    private bool _previousMusicLoop;
    private bool _wasMusicPlaying;
    private bool _dialogueMusicActive;

    public void PlayMusic(string name)
    {
        if (soundLibrary != null && soundLibrary.TryGet(name, out AudioItem? item) && item.clip.Length > 0)
        {
            PlayMusic(item.clip[0], item.volume * MusicSetting);
        }
    }

    public void PlayMusic(SoundClip? music)
    {
        if (music != null)
        {
            PlayMusic(music, 1f);
        }
    }

    public void StopMusic()
    {
        if (_dialogueMusicActive)
        {
            _previousMusicClip = null;
            _wasMusicPlaying = false;
        }
        else if (MusicSource.IsAlive())
        {
            MusicSource.Stop();
        }
    }

    public void PauseMusic()
    {
        if (MusicSource.IsAlive())
        {
            MusicSource.Pause();
        }
    }

    public void ResumeMusic()
    {
        if (MusicSource.IsAlive())
        {
            MusicSource.Resume();
        }
    }

    public SoundClip? GetCurrentMusic() => MusicSource.IsAlive() ? MusicSource.Clip : null;

    public bool IsMusicPlaying() => MusicSource.IsAlive() && MusicSource.IsPlaying;

    private void PlayMusic(SoundClip clip, float volume)
    {
        if (_dialogueMusicActive)
        {
            _previousMusicClip = clip;
            _previousMusicVolume = volume;
            _previousMusicLoop = true;
            _wasMusicPlaying = true;
        }
        else if (MusicSource.IsAlive())
        {
            StartMusic(MusicSource, clip, volume, true);
        }
    }

    private static void StartMusic(SoundSource source, SoundClip clip, float volume, bool loop)
    {
        source.Clip = clip;
        source.Volume = volume;
        source.Loop = loop;
        source.Play();
    }

    private void StartDialogueMusic()
    {
        // In a street that has fallen silent, people talk without music.
        if (!MusicSource.IsAlive() || dialogueMusic == null || _lamps.Hush > 0f)
        {
            return;
        }

        if (_dialogueMusicActive)
        {
            if (MusicSource.Clip == dialogueMusic)
            {
                MusicSource.Resume();
            }

            return;
        }

        _previousMusicClip = MusicSource.Clip;
        _previousMusicVolume = MusicSource.Volume;
        _previousMusicLoop = MusicSource.Loop;
        _wasMusicPlaying = MusicSource.IsPlaying;
        _dialogueMusicActive = true;
        StartMusic(MusicSource, dialogueMusic, dialogueMusicVolume * MusicSetting, true);
    }

    private void EndDialogueMusic()
    {
        if (!_dialogueMusicActive)
        {
            return;
        }

        _dialogueMusicActive = false;
        if (!MusicSource.IsAlive() || MusicSource.Clip != dialogueMusic)
        {
            return;
        }

        MusicSource.Stop();
        MusicSource.Clip = _previousMusicClip;
        MusicSource.Loop = _previousMusicLoop;
        MusicSource.Volume = _previousMusicVolume;
        if (_wasMusicPlaying && _previousMusicClip != null)
        {
            MusicSource.Play();
        }
    }
}
