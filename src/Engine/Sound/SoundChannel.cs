namespace Corvane.Engine.Sound;

/// <summary>
/// A place from which sound comes: one clip that can be held, moved and looped, and any number of short ones over it.
/// It is used from the game's thread; what it is told reaches the mixer with the next block.
/// </summary>
public sealed class SoundChannel
{
    public const float LowestPitch = 0.05f;
    public const float HighestPitch = 4f;

    private readonly SoundMixer _mixer;
    private Voice? _voice;
    private bool _isPaused;
    private float _pitch = 1f;
    private bool _isLooping;
    private float _left = 1f;
    private float _right = 1f;
    private float _volume = 1f;
    private float _shade = 1f;
    private float _spread = 1f;
    private bool _isPlaced;
    private SoundClip? _clip;
    private SoundBus _bus;
    private double _place;

    /// <summary>What the mixing thread knows of a channel.</summary>
    internal struct Settings
    {
        public float Left;
        public float Right;
        public float Pitch;
        /// <summary>How much of each new sample gets through, and how far apart left and right stay.</summary>
        public float Shade;
        public float Spread;
        public bool IsLooping;
        public bool IsPlaced;
        public bool IsPaused;
        public SoundBus Bus;
    }

    /// <summary>Belongs to the mixing thread.</summary>
    internal Settings Mixed = new() { Left = 1f, Right = 1f, Pitch = 1f, Shade = 1f, Spread = 1f };

    internal SoundChannel(SoundMixer mixer) => _mixer = mixer;

    /// <summary>Another clip ends the one that plays.</summary>
    public SoundClip? Clip
    {
        get => _clip;
        set
        {
            if (_clip != value)
            {
                End();
                _clip = value;
            }
        }
    }

    public float Volume
    {
        get => _volume;
        set
        {
            if (_volume != value)
            {
                _volume = float.IsFinite(value) ? Math.Max(0f, value) : 0f;
                SendGains();
            }
        }
    }

    /// <summary>The speed at which it plays, which moves its pitch along.</summary>
    public float Pitch
    {
        get => _pitch;
        set
        {
            float pitch = float.IsFinite(value) ? Math.Clamp(value, LowestPitch, HighestPitch) : 1f;
            if (_pitch != pitch)
            {
                _pitch = pitch;
                _mixer.Send(new MixerCommand(MixerOrder.Pitch, this) { A = pitch });
            }
        }
    }

    public bool Loop
    {
        get => _isLooping;
        set
        {
            if (_isLooping != value)
            {
                _isLooping = value;
                _mixer.Send(new MixerCommand(MixerOrder.Loop, this) { A = value ? 1f : 0f });
            }
        }
    }

    public SoundBus Bus
    {
        get => _bus;
        set
        {
            if (_bus != value)
            {
                _bus = value;
                _mixer.Send(new MixerCommand(MixerOrder.Bus, this) { Bus = value });
            }
        }
    }

    /// <summary>How loud the louder ear hears it.</summary>
    public float Loudness => Math.Max(_left, _right) * _volume;

    /// <summary>Right as soon as it was asked to play or stop. It stays true while everything is paused, but not while only this channel is.</summary>
    public bool IsPlaying => _voice is { HasEnded: false } && !_isPaused;

    public bool IsPaused => _isPaused && _voice is { HasEnded: false };

    /// <summary>The place in the clip's own samples.</summary>
    public double Frame
    {
        get => _voice is { HasEnded: false } voice ? voice.Place : _place;
        set
        {
            _place = _clip == null || !double.IsFinite(value) ? 0.0 : Math.Clamp(value, 0.0, Math.Max(0, _clip.Frames - 1));
            if (_voice is { HasEnded: false })
            {
                bool paused = _isPaused;
                Start(_place, -1);
                if (paused)
                {
                    Pause();
                }
            }
        }
    }

    /// <summary>Plays the clip from its beginning, or from the frame that was set while it was silent.</summary>
    public void Play()
    {
        Start(_place, -1);
        _place = 0.0;
    }

    /// <summary>Plays so that the first sample is heard when the sound clock shows a time; later it begins where it should be by then.</summary>
    public void PlayAt(double time)
    {
        Start(_place, Math.Max(0, (long)Math.Round(time * SoundFormat.Rate)));
        _place = 0.0;
    }

    /// <summary>Plays a clip over whatever sounds here. It keeps the pitch that the channel has now, times its own.</summary>
    public void PlayOneShot(SoundClip? clip, float volume = 1f, float pitch = 1f)
    {
        if (clip is { Frames: > 0 } && volume > 0f)
        {
            _mixer.Start(new Voice(this, true, volume) { OwnPitch = _pitch * pitch }.Prepare(clip, clip.Open(0, false), 0.0, -1));
        }
    }

    public void Pause()
    {
        _isPaused = true;
        _mixer.Send(new MixerCommand(MixerOrder.Pause, this));
    }

    public void Resume()
    {
        _isPaused = false;
        _mixer.Send(new MixerCommand(MixerOrder.Resume, this));
    }

    /// <summary>Ends the clip and all short sounds over it.</summary>
    public void Stop()
    {
        _voice = _voice is { IsFree: true } ? _voice : null;
        _isPaused = false;
        _place = 0.0;
        _mixer.Send(new MixerCommand(MixerOrder.Stop, this));
    }

    /// <summary>Tells how loud each ear hears it, how much of each new sample gets through the air, and how wide it is.</summary>
    internal void PutInSpace(float left, float right, float shade, float spread)
    {
        if (left != _left || right != _right)
        {
            _left = left;
            _right = right;
            SendGains();
        }

        Colour(true, shade, spread);
    }

    /// <summary>It is heard from nowhere, though maybe through a wall.</summary>
    internal void LeaveSpace(float shade)
    {
        if (_left != 1f || _right != 1f)
        {
            _left = _right = 1f;
            SendGains();
        }

        Colour(false, shade, 1f);
    }

    private void Colour(bool isPlaced, float shade, float spread)
    {
        if (isPlaced != _isPlaced || shade != _shade || spread != _spread)
        {
            (_isPlaced, _shade, _spread) = (isPlaced, shade, spread);
            _mixer.Send(new MixerCommand(MixerOrder.Place, this) { A = shade, B = spread, IsPlaced = isPlaced });
        }
    }

    private void SendGains() => _mixer.Send(new MixerCommand(MixerOrder.Gains, this) { A = _left * _volume, B = _right * _volume });

    private void Start(double place, long at)
    {
        End();
        _isPaused = false;
        if (_clip is { Frames: > 0 } clip)
        {
            _voice = (_voice ?? new Voice(this, false, 1f)).Prepare(clip, clip.Open((long)place, _isLooping), place, at);
            _mixer.Start(_voice);
        }
    }

    /// <summary>What has sounded to its end stays, to sound again.</summary>
    private void End()
    {
        if (_voice is { IsFree: false })
        {
            _mixer.Send(new MixerCommand(MixerOrder.End, this) { Voice = _voice });
            _voice = null;
        }
    }
}
