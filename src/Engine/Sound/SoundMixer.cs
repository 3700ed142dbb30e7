using System.Diagnostics;

namespace Corvane.Engine.Sound;

/// <summary>
/// Mixes all that sounds. The sound card's thread takes what it needs with <see cref="Read"/>; without a card the game
/// mixes each frame's time itself. The mixing side never waits and never allocates.
/// </summary>
public sealed class SoundMixer : IDisposable
{
    private const int MostVoices = 256;
    private const double LargestGap = 0.1;

    private readonly CommandQueue _commands = new();
    private readonly FileWorker _files = new();
    private readonly Voice?[] _voices = new Voice?[MostVoices];
    private readonly Limiter _limiter = new();
    private readonly float[] _scratch = Voice.MakeScratch();
    private readonly float[][] _buses = [new float[SoundFormat.Block * 2], new float[SoundFormat.Block * 2], new float[SoundFormat.Block * 2], new float[SoundFormat.Block * 2]];
    private readonly Glide[] _busGains = [new(1f), new(1f), new(1f), new(1f)];
    private readonly TalkBalance _balance = new();

    /// <summary>What has a place in the world; only that is heard from the walls around.</summary>
    private readonly float[] _placed = new float[SoundFormat.Block * 2];
    private readonly float[] _block = new float[SoundFormat.Block * 2];
    private readonly float[] _silence = new float[SoundFormat.Block * 2];
    private Reverb? _room;
    private Glide _roomShare = new(0f);
    private int _voiceCount;
    private int _blockRead = SoundFormat.Block;
    private bool _blockCounts;
    private bool _isPrimed;

    /// <summary>Neither a sound card nor a recorder wants what is mixed: only time passes.</summary>
    private bool _isUnheard;
    private Glide _master = new(1f);
    private long _mixed;
    private long _delivered;
    private int _cardBuffer = -1;
    private double _cardStart = double.NegativeInfinity;
    private double _lastTime;
    private double _debt;
    private bool _isPaused;

    public delegate void Listener(ReadOnlySpan<float> stereo);

    public delegate void TalkListener(ReadOnlySpan<float> talk, ReadOnlySpan<float> others);

    /// <summary>Gets everything that is mixed without a sound card, for recordings and tests.</summary>
    public Listener? Recorder { get; set; }

    /// <summary>Gets what is said to the player and everything else apart, before they are heard together.</summary>
    public TalkListener? TalkRecorder { get; set; }

    /// <summary>Hears of every clip that starts, on the game's thread, for recordings and tests.</summary>
    public Action<StartedSound>? Started { get; set; }

    /// <summary>Hears of files that fail while they play.</summary>
    public Action<string>? Failed
    {
        get => _files.Failed;
        set => _files.Failed = value;
    }

    public bool HasCard => _cardBuffer >= 0;

    /// <summary>How far the limiter has had to turn down.</summary>
    public float LowestGain => _limiter.Lowest;

    /// <summary>Seconds of sound that have been heard: what was mixed, less what still waits in the card's buffer.</summary>
    public double Time
    {
        get
        {
            double delivered = (double)Volatile.Read(ref _delivered) / SoundFormat.Rate;
            if (!HasCard)
            {
                return delivered;
            }

            // The card asks at uneven moments, but what it plays runs evenly, like the computer's own clock.
            double heard = Volatile.Read(ref _cardStart) + Now - (double)_cardBuffer / SoundFormat.Rate;
            _lastTime = Math.Max(_lastTime, Math.Min(heard, delivered));
            return _lastTime;
        }
    }

    /// <summary>Everything stands still, the clock too, and goes on where it was.</summary>
    public bool IsPaused
    {
        get => _isPaused;
        set
        {
            if (_isPaused != value)
            {
                _isPaused = value;
                Send(new MixerCommand(MixerOrder.PauseAll, null) { A = value ? 1f : 0f });
            }
        }
    }

    public SoundChannel MakeChannel() => new(this);

    public void SetGain(SoundBus bus, float gain) =>
        Send(new MixerCommand(MixerOrder.BusGain, null) { Bus = bus, A = float.IsFinite(gain) ? Math.Max(0f, gain) : 0f });

    /// <summary>Lets everything that has a place sound as in a room that answers; without one as under the sky.</summary>
    public void SetRoom(Reverb? room, float share) => Send(new MixerCommand(MixerOrder.Room, null) { Room = room, A = share });

    /// <summary>Says that a sound card reads from now on, and how many frames wait in it before they are heard; -1 when it is gone.</summary>
    public void UseCard(int bufferedFrames)
    {
        _cardBuffer = bufferedFrames;
        _files.IsRunning = bufferedFrames >= 0;
    }

    /// <summary>Once a frame. Without a card the frame's time is mixed here.</summary>
    public void Frame(double seconds)
    {
        _commands.Flush();
        _files.LetGo();
        if (HasCard)
        {
            return;
        }

        _debt += seconds * SoundFormat.Rate;
        _isUnheard = Recorder == null && TalkRecorder == null;
        Span<float> part = stackalloc float[SoundFormat.Block * 2];
        while (_debt >= 1.0)
        {
            int frames = (int)Math.Min(_debt, SoundFormat.Block);
            _debt -= frames;
            Read(part[..(frames * 2)]);
            Recorder?.Invoke(part[..(frames * 2)]);
        }

        _isUnheard = false;
    }

    /// <summary>Fills a stretch of interleaved stereo: the sound card's thread calls this.</summary>
    public void Read(Span<float> stereo)
    {
        if (HasCard)
        {
            FollowCard();
        }

        while (stereo.Length > 0)
        {
            if (_blockRead == SoundFormat.Block)
            {
                MixBlock();
                _blockRead = 0;
            }

            int frames = Math.Min(stereo.Length / 2, SoundFormat.Block - _blockRead);
            _block.AsSpan(_blockRead * 2, frames * 2).CopyTo(stereo);
            stereo = stereo[(frames * 2)..];
            _blockRead += frames;
            if (_blockCounts)
            {
                Volatile.Write(ref _delivered, _delivered + frames);
            }
        }
    }

    /// <summary>Closes all files. The card must have stopped reading by then.</summary>
    public void Dispose() => _files.Dispose();

    internal void Send(in MixerCommand command) => _commands.Send(command);

    internal void Start(Voice voice)
    {
        Started?.Invoke(new StartedSound(voice.Clip, voice.Channel, voice.Volume, voice.IsOneShot ? voice.OwnPitch : voice.Channel.Pitch, voice.Place));
        _files.Watch(voice.Reader);
        Send(new MixerCommand(MixerOrder.Start, voice.Channel) { Voice = voice });
    }

    private static double Now => (double)Stopwatch.GetTimestamp() / Stopwatch.Frequency;

    /// <summary>Learns when the sound clock showed 0 by the computer's clock. The card may ask late, but never early.</summary>
    private void FollowCard()
    {
        double start = (double)_delivered / SoundFormat.Rate - Now;
        double gap = start - _cardStart;
        bool isNew = !_blockCounts || !(Math.Abs(gap) < LargestGap);
        Volatile.Write(ref _cardStart, isNew ? start : _cardStart + gap * (gap > 0 ? 0.2 : 0.01));
    }

    private void MixBlock()
    {
        while (_commands.Take(out MixerCommand command))
        {
            Obey(command);
        }

        if (!_isPrimed && !_isUnheard)
        {
            // The limiter looks ahead: the mixer is always that much further than what comes out.
            _isPrimed = true;
            MixFrames(_block.AsSpan(0, Limiter.Ahead * 2));
            _limiter.Prime(_block);
        }

        _blockCounts = _master.Value > 0f || _master.IsMoving;
        if (!_blockCounts)
        {
            _silence.CopyTo(_block, 0);
            return;
        }

        if (_isUnheard)
        {
            Pass(SoundFormat.Block);
            _master.Skip(SoundFormat.Block);
            return;
        }

        MixFrames(_block);
        _limiter.Process(_block);
        if (_master.IsMoving)
        {
            for (int i = 0; i < _block.Length; i += 2)
            {
                float gain = _master.Next();
                _block[i] *= gain;
                _block[i + 1] *= gain;
            }
        }
    }

    /// <summary>Lets time pass for everything that sounds, where nobody hears it.</summary>
    private void Pass(int frames)
    {
        for (int i = 0; i < _voiceCount; i++)
        {
            _voices[i]!.Pass(_mixed, frames);
        }

        LetGoOfEnded();
        _mixed += frames;
        _roomShare.Skip(frames);
        foreach (ref Glide gain in _busGains.AsSpan())
        {
            gain.Skip(frames);
        }
    }

    private void LetGoOfEnded()
    {
        int kept = 0;
        for (int i = 0; i < _voiceCount; i++)
        {
            Voice voice = _voices[i]!;
            if (!voice.HasEnded)
            {
                _voices[kept++] = voice;
            }
            else
            {
                voice.Release();
            }
        }

        _voices.AsSpan(kept, _voiceCount - kept).Clear();
        _voiceCount = kept;
    }

    private void MixFrames(Span<float> into)
    {
        foreach (float[] bus in _buses)
        {
            bus.AsSpan(0, into.Length).Clear();
        }

        Span<float> placed = _placed.AsSpan(0, into.Length);
        placed.Clear();
        for (int i = 0; i < _voiceCount; i++)
        {
            Voice voice = _voices[i]!;
            if (!HasCard)
            {
                voice.Reader.ReadAhead(MusicReader.FirstFrames);
            }

            ref SoundChannel.Settings channel = ref voice.Channel.Mixed;
            voice.Mix(_mixed, channel is { IsPlaced: true, Bus: SoundBus.Sfx } ? placed : _buses[(int)channel.Bus].AsSpan(0, into.Length), _scratch);
        }

        LetGoOfEnded();
        _mixed += into.Length / 2;
        into.Clear();
        AddRoom(placed);
        Span<float> talk = _buses[(int)SoundBus.Talk].AsSpan(0, into.Length);
        for (int bus = 0; bus < _buses.Length; bus++)
        {
            ref Glide gain = ref _busGains[bus];
            float[] from = _buses[bus];
            for (int i = 0; i < into.Length; i += 2)
            {
                float now = gain.Next();
                if (bus == (int)SoundBus.Talk)
                {
                    talk[i] *= now;
                    talk[i + 1] *= now;
                }
                else
                {
                    into[i] += from[i] * now;
                    into[i + 1] += from[i + 1] * now;
                }
            }
        }

        _balance.MakeRoom(talk, into);
        TalkRecorder?.Invoke(talk, into);
        for (int i = 0; i < into.Length; i++)
        {
            into[i] += talk[i];
        }
    }

    /// <summary>Brings what has a place to the effects, with what its room answers.</summary>
    private void AddRoom(ReadOnlySpan<float> placed)
    {
        float[] effects = _buses[(int)SoundBus.Sfx];
        if (_room == null || (!_roomShare.IsMoving && _roomShare.Value == 0f))
        {
            for (int i = 0; i < placed.Length; i++)
            {
                effects[i] += placed[i];
            }

            return;
        }

        for (int i = 0; i < placed.Length; i += 2)
        {
            (float left, float right) = _room.Answer(placed[i], placed[i + 1]);
            float share = _roomShare.Next();
            effects[i] += placed[i] + left * share;
            effects[i + 1] += placed[i + 1] + right * share;
        }
    }

    private void Obey(in MixerCommand command)
    {
        if (command.Order == MixerOrder.BusGain)
        {
            ref Glide gain = ref _busGains[(int)command.Bus];
            if (_mixed == 0)
            {
                gain.Jump(command.A);
            }
            else
            {
                gain.To(command.A);
            }

            return;
        }

        if (command.Order == MixerOrder.Room)
        {
            // The old room fades out with what still sounds in it.
            _room = command.Room ?? _room;
            _roomShare.To(command.Room == null ? 0f : command.A);
            return;
        }

        if (command.Order == MixerOrder.PauseAll)
        {
            _master.To(command.A > 0f ? 0f : 1f);
            return;
        }

        ref SoundChannel.Settings settings = ref command.Channel!.Mixed;
        switch (command.Order)
        {
            case MixerOrder.Start:
                Add(command.Voice!, settings);
                return;
            case MixerOrder.End:
                command.Voice!.Leave();
                return;
            case MixerOrder.Gains:
                settings.Left = command.A;
                settings.Right = command.B;
                break;
            case MixerOrder.Pitch:
                settings.Pitch = command.A;
                return;
            case MixerOrder.Loop:
                settings.IsLooping = command.A > 0f;
                return;
            case MixerOrder.Bus:
                settings.Bus = command.Bus;
                return;
            case MixerOrder.Place:
                (settings.IsPlaced, settings.Shade, settings.Spread) = (command.IsPlaced, command.A, command.B);
                return;
            case MixerOrder.Pause or MixerOrder.Resume:
                settings.IsPaused = command.Order == MixerOrder.Pause;
                break;
        }

        for (int i = 0; i < _voiceCount; i++)
        {
            Voice voice = _voices[i]!;
            if (voice.Channel != command.Channel)
            {
                continue;
            }

            switch (command.Order)
            {
                case MixerOrder.Stop:
                    voice.Leave();
                    break;
                case MixerOrder.Pause or MixerOrder.Resume:
                    voice.Pause(settings.IsPaused, settings.Left, settings.Right);
                    break;
                default:
                    voice.Aim(settings.Left, settings.Right);
                    break;
            }
        }
    }

    private void Add(Voice voice, in SoundChannel.Settings settings)
    {
        if (_voiceCount == MostVoices)
        {
            // The oldest short sound is missed least.
            int oldest = Math.Max(0, Array.FindIndex(_voices, static v => v!.IsOneShot));
            _voices[oldest]!.End();
            _voices.AsSpan(oldest + 1).CopyTo(_voices.AsSpan(oldest));
            _voiceCount--;
        }

        voice.Begin(settings.Left, settings.Right);
        _voices[_voiceCount++] = voice;
    }
}
