using Corvane.Engine.Content;

namespace Corvane.Engine.Sound;

/// <summary>Something in a scene that sounds. Its sound ends when it is switched off or destroyed.</summary>
public sealed class SoundSource : Component
{
    private SoundChannel? _channel;
    private SoundClip? _clip;
    private float _volume = 1f;
    private float _pitch = 1f;
    private bool _loop;
    private bool _isPlaced;

    /// <summary>It was asked to play a piece that is still being made.</summary>
    private bool _isAwaited;
    private SoundBus _bus;

    public SoundClip? Clip
    {
        get => _clip;
        set
        {
            _isAwaited &= _clip == value;
            _clip = value;
            Apply();
        }
    }

    public float Volume
    {
        get => _volume;
        set
        {
            _volume = value;
            Apply();
        }
    }

    public float Pitch
    {
        get => _pitch;
        set
        {
            _pitch = value;
            Apply();
        }
    }

    public bool Loop
    {
        get => _loop;
        set
        {
            _loop = value;
            Apply();
        }
    }

    public SoundBus Bus
    {
        get => _bus;
        set
        {
            _bus = value;
            Apply();
        }
    }

    /// <summary>Heard from where it is; otherwise everywhere alike.</summary>
    public bool IsPlaced
    {
        get => _isPlaced;
        set
        {
            _isPlaced = value;
            Follow();
        }
    }

    /// <summary>Up to here it is heard in full.</summary>
    public float MinDistance { get; set; } = 1f;

    /// <summary>From here on it is not heard at all.</summary>
    public float MaxDistance { get; set; } = 25f;

    /// <summary>Notes above so many hertz stay behind a wall; 0 lets everything through.</summary>
    public float ClearUpTo { get; set; }

    public bool PlaysWhenEnabled { get; set; }

    public bool IsPlaying => _isAwaited || _channel is { IsPlaying: true };

    /// <summary>The place in the clip's own samples.</summary>
    [NotAuthored]
    public double Frame
    {
        get => _channel?.Frame ?? 0.0;
        set
        {
            if (_channel != null)
            {
                _channel.Frame = value;
            }
        }
    }

    public void Play()
    {
        if (IsActiveAndEnabled)
        {
            _isAwaited = false;
            Follow();
            _channel!.Play();
            _isAwaited = _clip is MusicClip { Frames: 0 };
        }
    }

    /// <summary>Plays so that the first sample is heard when the sound clock shows a time.</summary>
    public void PlayAt(double time)
    {
        if (IsActiveAndEnabled)
        {
            Follow();
            _channel!.PlayAt(time);
        }
    }

    /// <summary>Plays a clip over whatever sounds here. It keeps the pitch of this moment, times its own.</summary>
    public void PlayOneShot(SoundClip? clip, float volume = 1f, float pitch = 1f)
    {
        if (IsActiveAndEnabled)
        {
            Follow();
            _channel!.PlayOneShot(clip, volume, pitch);
        }
    }

    public void Pause() => _channel?.Pause();

    public void Resume() => _channel?.Resume();

    /// <summary>Ends all that sounds here.</summary>
    public void Stop()
    {
        _isAwaited = false;
        _channel?.Stop();
    }

    internal void Follow()
    {
        if (_channel == null)
        {
            return;
        }

        if (_isAwaited && _clip is { Frames: > 0 })
        {
            _isAwaited = false;
            _channel.Play();
        }

        if (_isPlaced)
        {
            Host.Sound.Place(this, _channel);
        }
        else
        {
            _channel.LeaveSpace(SoundRoom.ShadeOf(ClearUpTo));
        }
    }

    protected internal override void OnWake()
    {
        _channel = Host.Sound.Mixer.MakeChannel();
        Apply();
    }

    protected internal override void OnEnable()
    {
        Host.Sound.Add(this);
        if (PlaysWhenEnabled)
        {
            Play();
        }
    }

    protected internal override void OnDisable()
    {
        Host.Sound.Remove(this);
        Stop();
    }

    private void Apply()
    {
        if (_channel != null)
        {
            _channel.Clip = _clip;
            _channel.Volume = _volume;
            _channel.Pitch = _pitch;
            _channel.Loop = _loop;
            _channel.Bus = _bus;
        }
    }
}
