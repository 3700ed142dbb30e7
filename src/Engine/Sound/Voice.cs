namespace Corvane.Engine.Sound;

/// <summary>One clip that sounds once on a channel. After it was sent, only the mixing thread changes it.</summary>
internal sealed class Voice(SoundChannel channel, bool isOneShot, float volume)
{
    // The highest pitch, of a clip at twice the mixer's rate, and the neighbours for the curve between samples.
    private const int LargestRead = (int)(SoundFormat.Block * SoundChannel.HighestPitch * 2) + 8;

    private Glide _left;
    private Glide _right;
    private double _place;
    private long _start;
    private float _shadedLeft, _shadedRight;
    private bool _hasStarted;
    private volatile bool _hasEnded;
    private volatile bool _isFree = true;

    public SoundChannel Channel { get; } = channel;

    public SoundClip Clip { get; private set; } = null!;

    public IClipReader Reader { get; private set; } = null!;

    public bool IsOneShot { get; } = isOneShot;

    public float Volume { get; } = volume;

    /// <summary>One-shots keep the pitch they began with.</summary>
    public float OwnPitch { get; set; }

    /// <summary>On its way out.</summary>
    public bool IsLeaving { get; private set; }

    public bool IsPaused { get; private set; }

    public bool HasEnded => _hasEnded;

    /// <summary>Whether the mixing thread has let go of it, so that it may sound once more.</summary>
    public bool IsFree => _isFree;

    /// <summary>Where it is in the clip's own samples; any thread may look.</summary>
    public double Place => Volatile.Read(ref _place);

    public static float[] MakeScratch() => new float[LargestRead * 2];

    /// <summary>Gives it something to play, before it is sent.</summary>
    public Voice Prepare(SoundClip clip, IClipReader reader, double place, long start)
    {
        (Clip, Reader, _place, _start) = (clip, reader, place, start);
        (_shadedLeft, _shadedRight, _hasStarted, _hasEnded, _isFree) = (0f, 0f, false, false, false);
        IsLeaving = IsPaused = false;
        return this;
    }

    /// <summary>The last that the mixing thread has to do with it.</summary>
    public void Release() => _isFree = true;

    public void Begin(float left, float right)
    {
        _left = new Glide(left * Volume);
        _right = new Glide(right * Volume);
    }

    public void Aim(float left, float right)
    {
        if (!IsLeaving && !IsPaused)
        {
            _left.To(left * Volume);
            _right.To(right * Volume);
        }
    }

    public void Leave()
    {
        _left.To(0f);
        _right.To(0f);
        IsLeaving = true;
        if (!_hasStarted || IsPaused)
        {
            End();
        }
    }

    public void Pause(bool paused, float left, float right)
    {
        if (paused)
        {
            _left.To(0f);
            _right.To(0f);
            IsPaused = true;
        }
        else
        {
            IsPaused = false;
            Aim(left, right);
        }
    }

    public void End()
    {
        _hasEnded = true;
        Reader.Close();
    }

    /// <summary>Adds its part of a block that begins at a frame of the sound clock.</summary>
    public void Mix(long clock, Span<float> into, Span<float> scratch) => Go(clock, into.Length / 2, into, scratch);

    /// <summary>Goes on by a block that nobody hears.</summary>
    public void Pass(long clock, int frames) => Go(clock, frames, default, default);

    private void Go(long clock, int frames, Span<float> into, Span<float> scratch)
    {
        bool isStill = !_left.IsMoving && !_right.IsMoving;
        if (isStill && IsLeaving)
        {
            End();
            return;
        }

        if (isStill && IsPaused)
        {
            return;
        }

        SoundChannel.Settings settings = Channel.Mixed;
        double step = (IsOneShot ? OwnPitch : settings.Pitch) * Clip.Rate / SoundFormat.Rate;
        int from = 0;
        if (!_hasStarted)
        {
            if (_start >= 0)
            {
                long wait = _start - clock;
                if (wait >= frames)
                {
                    return;
                }

                from = (int)Math.Max(0, wait);
                _place += Math.Max(0, -wait) * step;
            }

            if (_place > 0.0)
            {
                // From the middle of a clip the first sample may be a loud one.
                FadeIn(ref _left);
                FadeIn(ref _right);
            }

            _hasStarted = true;
        }

        isStill = !_left.IsMoving && !_right.IsMoving;
        bool loops = settings.IsLooping && !IsOneShot;
        if (!loops && _place >= Clip.Frames)
        {
            End();
            return;
        }

        int count = frames - from;
        if (into.IsEmpty)
        {
            _left.Skip(count);
            _right.Skip(count);
            MoveOn(count * step, loops);
            return;
        }

        long first = (long)Math.Floor(_place);
        double share = _place - first;
        int needed = (int)(share + (count - 1) * step) + 4;
        Span<float> source = scratch[..(needed * 2)];
        if (!Reader.Read(first - 1, source, loops))
        {
            return;
        }

        if (step == 1.0 && share == 0.0)
        {
            source = source.Slice(2, count * 2);
        }
        else
        {
            Resample(source, scratch.Slice(needed * 2, count * 2), share, step);
            source = scratch.Slice(needed * 2, count * 2);
        }

        if (settings.Shade < 1f || settings.Spread < 1f)
        {
            Colour(source, settings.Shade, settings.Spread);
        }

        Span<float> target = into[(from * 2)..];
        if (isStill)
        {
            float left = _left.Value;
            float right = _right.Value;
            if (left != 0f || right != 0f)
            {
                for (int i = 0; i < source.Length; i += 2)
                {
                    target[i] += source[i] * left;
                    target[i + 1] += source[i + 1] * right;
                }
            }
        }
        else
        {
            for (int i = 0; i < source.Length; i += 2)
            {
                target[i] += source[i] * _left.Next();
                target[i + 1] += source[i + 1] * _right.Next();
            }
        }

        MoveOn(count * step, loops);
    }

    private void MoveOn(double way, bool loops)
    {
        double place = _place + way;
        Volatile.Write(ref _place, loops && Clip.Frames > 0 ? place % Clip.Frames : place);
    }

    private static void FadeIn(ref Glide gain)
    {
        float goal = gain.Goal;
        gain.Jump(0f);
        gain.To(goal);
    }

    private static void Resample(ReadOnlySpan<float> source, Span<float> into, double share, double step)
    {
        for (int i = 0; i < into.Length; i += 2)
        {
            int at = (int)share * 2;
            float t = (float)(share - (int)share);
            for (int side = 0; side < 2; side++)
            {
                float a = source[at + side];
                float b = source[at + side + 2];
                float c = source[at + side + 4];
                float d = source[at + side + 6];
                float bend = b - c;
                float slope = (c - a) * 0.5f;
                float curve = slope + bend;
                float end = curve + bend + (d - b) * 0.5f;
                into[i + side] = ((end * t - curve - end) * t + slope) * t + b;
            }

            share += step;
        }
    }

    /// <summary>Farther away, or behind a wall, it is duller, and its left and right come from one place.</summary>
    private void Colour(Span<float> stereo, float shade, float spread)
    {
        for (int i = 0; i < stereo.Length; i += 2)
        {
            float middle = (stereo[i] + stereo[i + 1]) * 0.5f;
            float side = (stereo[i] - stereo[i + 1]) * 0.5f * spread;
            stereo[i] = _shadedLeft += (middle + side - _shadedLeft) * shade;
            stereo[i + 1] = _shadedRight += (middle - side - _shadedRight) * shade;
        }
    }
}
