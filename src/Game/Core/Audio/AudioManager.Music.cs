using Corvane.Engine;
using Corvane.Engine.Sound;

namespace Corvane.Game.Core.Audio;

/// <summary>
/// The music, and the quiet piece that takes its place during a conversation. One piece gives way to the next over a second,
/// and a place's own piece goes on where it was left: most visits are shorter than it is. Where it ends, the place is heard alone
/// for a while.
/// </summary>
public sealed partial class AudioManager
{
    private const float FadeSeconds = 1f;

    /// <summary>A place's piece dies away over so many seconds.</summary>
    private const float EndSeconds = 7f;

    /// <summary>Closer to its end than this it has ended: a slow picture must not carry it past.</summary>
    private const double End = 0.3;

    /// <summary>The least time between an end and the next beginning, and between two beginnings, in seconds.</summary>
    private const double ShortestRest = 60.0, BetweenBeginnings = 305.0;

    /// <summary>A fight's piece that was heard so many seconds ago goes on: three fights in a row don't sound like one that begins three times.</summary>
    private const double IsRemembered = 300.0;

    /// <summary>Plays the piece of the moment. The one before it fades out on a source of its own, so that the two change places.</summary>
    public SoundSource? MusicSource;

    /// <summary>Plays during conversations.</summary>
    public SoundClip? dialogueMusic;

    public float dialogueMusicVolume = 0.2f;

    private readonly Dictionary<SoundClip, (double Frame, double At)> _musicPlaces = [];
    private readonly Dictionary<SoundClip, double> _restsUntil = [];
    private SoundSource? _fadingSource;
    private Piece? _piece, _talkPiece;
    private SoundClip? _placeMusic;
    private float _musicGoal;
    private bool _dialogueMusicActive, _isResting;

    /// <summary>What plays when nobody talks.</summary>
    /// <param name="GoesOn">From where it was left, and not from its beginning.</param>
    /// <param name="Rests">Once it has been heard, the place is heard without it for a while.</param>
    private readonly record struct Piece(SoundClip Clip, float Volume, bool GoesOn, bool Rests = false);

    public void PlayMusic(string name)
    {
        if (soundLibrary != null && soundLibrary.TryGet(name, out AudioItem? item) && item.clip.Length > 0)
        {
            PlayMusic(new Piece(item.clip[0], item.volume, false));
        }
    }

    /// <summary>Plays a piece with so many of its layers, counted from the last: 0 is all of them.</summary>
    public void PlayMusic(string name, int missingLayers)
    {
        if (soundLibrary != null && soundLibrary.TryGet(name, out AudioItem? item) && item.clip is [MusicClip { HasVersions: false } layered, ..])
        {
            layered.Shown = layered.Count - missingLayers;
        }

        PlayMusic(name);
    }

    /// <summary>Plays what belongs to a place, unless the corner of it where the player is has a piece of its own.</summary>
    /// <param name="rests">Whether the place is heard alone between two times; otherwise the piece begins again at once.</param>
    public void PlayMusic(SoundClip? music, bool rests = true)
    {
        if (music != null)
        {
            _placeMusic = music;
            PlayMusic(new Piece(Corner ?? music, 1f, true, rests));
        }
    }

    /// <summary>What is played where the player is in town; nothing where all of it sounds alike.</summary>
    public SoundClip? Corner
    {
        get;
        set
        {
            if (field != value)
            {
                field = value;
                if (_piece is { GoesOn: true })
                {
                    PlayMusic(_placeMusic);
                }
            }
        }
    }

    /// <summary>Whether a talk has music of its own.</summary>
    public bool HasTalkMusic => _talkPiece != null;

    /// <summary>Gives the talk that runs a piece of its own, until it ends.</summary>
    public void PlayTalkMusic(SoundClip music, float volume)
    {
        _talkPiece = new Piece(music, volume, false);
        _dialogueMusicActive = true;
        Begin(_talkPiece.Value);
    }

    public void StopMusic()
    {
        (_piece, _isResting) = (null, false);
        if (!_dialogueMusicActive)
        {
            FadeOut();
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

    protected override void OnFrame()
    {
        LetRest();
        float step = Time.UnscaledFrameTime / FadeSeconds;
        if (MusicSource.IsAlive() && MusicSource.Volume != _musicGoal && MusicSource.IsPlaying)
        {
            MusicSource.Volume = Maths.MoveToward(MusicSource.Volume, _musicGoal, step);
        }

        if (_fadingSource.IsAlive() && _fadingSource.IsPlaying)
        {
            _fadingSource.Volume = Maths.MoveToward(_fadingSource.Volume, 0f, step);
            if (_fadingSource.Volume == 0f)
            {
                Silence(_fadingSource);
            }
        }
    }

    /// <summary>Lets a place's piece die away at its end, and begin anew when the place has been heard for a while.</summary>
    private void LetRest()
    {
        if (_dialogueMusicActive || _piece is not { Rests: true } piece)
        {
            return;
        }

        if (_isResting)
        {
            if (Host.Sound.Clock >= _restsUntil[piece.Clip])
            {
                Begin(piece);
            }
        }
        else if (MusicSource is { IsPlaying: true } source && source.Clip == piece.Clip && piece.Clip.Length > EndSeconds)
        {
            double left = piece.Clip.Length - source.Frame / piece.Clip.Rate;
            _musicGoal = piece.Volume * Math.Min(1f, (float)(left / EndSeconds));
            if (left < End)
            {
                source.Stop();
                _musicPlaces.Remove(piece.Clip);
                _restsUntil[piece.Clip] = Host.Sound.Clock + Math.Max(ShortestRest, BetweenBeginnings - piece.Clip.Length);
                _isResting = true;
            }
        }
    }

    private void PlayMusic(Piece piece)
    {
        _piece = piece;
        if (!_dialogueMusicActive)
        {
            Begin(piece);
        }
    }

    private void Begin(Piece piece)
    {
        if (!MusicSource.IsAlive())
        {
            return;
        }

        _isResting = piece.Rests && _restsUntil.GetValueOrDefault(piece.Clip) > Host.Sound.Clock;
        if (_isResting)
        {
            FadeOut();
            return;
        }

        _musicGoal = piece.Volume;
        if (MusicSource.IsPlaying && MusicSource.Clip == piece.Clip)
        {
            return;
        }

        bool isStillHeard = piece.GoesOn && _fadingSource.IsAlive() && _fadingSource.IsPlaying && _fadingSource.Clip == piece.Clip;
        FadeOut(isStillHeard);
        if (isStillHeard)
        {
            return;
        }

        (double place, double at) = _musicPlaces.GetValueOrDefault(piece.Clip);
        if (!piece.GoesOn)
        {
            place = Host.Sound.Clock - at < IsRemembered && piece.Clip is MusicClip music ? music.NextBar(place) : 0.0;
        }

        MusicSource.Clip = piece.Clip;
        MusicSource.Loop = true;
        MusicSource.Frame = place;
        MusicSource.Volume = piece.GoesOn && place > 0.0 ? 0f : piece.Volume;
        MusicSource.Play();
    }

    /// <summary>Lets go of the piece of the moment; its source changes places with the other one, which is silent by then.</summary>
    private void FadeOut(bool keepsOther = false)
    {
        if (!MusicSource.IsAlive())
        {
            return;
        }

        if (!_fadingSource.IsAlive())
        {
            _fadingSource = World.Create("Fading", Transform).Add<SoundSource>();
            _fadingSource.Bus = MusicSource.Bus;
        }

        if (!keepsOther)
        {
            Silence(_fadingSource);
        }

        (MusicSource, _fadingSource) = (_fadingSource, MusicSource);
    }

    private void Silence(SoundSource source)
    {
        if (source is { IsPlaying: true, Clip: { } clip })
        {
            _musicPlaces[clip] = (source.Frame, Host.Sound.Clock);
        }

        source.Stop();
    }

    private void StartDialogueMusic()
    {
        // In a street that has fallen silent, people talk without music.
        if (!MusicSource.IsAlive() || dialogueMusic == null || (_lamps.Hush > 0f && _talkPiece == null))
        {
            return;
        }

        if (_dialogueMusicActive)
        {
            MusicSource.Resume();
            return;
        }

        _dialogueMusicActive = true;
        Begin(_talkPiece is { } own ? own with { GoesOn = true } : new Piece(dialogueMusic, dialogueMusicVolume, true));
    }

    private void ForgetTalkMusic()
    {
        EndDialogueMusic();
        _talkPiece = null;
    }

    private void EndDialogueMusic()
    {
        if (!_dialogueMusicActive)
        {
            return;
        }

        _dialogueMusicActive = false;
        if (_piece is { } piece)
        {
            // A fight that was talked over goes on as well.
            Begin(piece with { GoesOn = true });
        }
        else
        {
            FadeOut();
        }
    }
}
