using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>How a player plays one clip or mixer: where it is, how fast it goes, how much of the pose it makes.</summary>
public sealed partial class ClipState
{
    /// <summary>A current state above this counts as seen, so a block protects from its first frame.</summary>
    public const float Weightless = 0.001f;

    private const float LeastCurrentWeight = 0.01f;

    /// <summary>Where the first step of a standing body begins: one foot under it, the other in the air.</summary>
    private const double FirstStep = 0.2;

    /// <summary>Clips that go opposite ways would blend to none.</summary>
    private const float ShortestWay = 0.1f;

    private readonly Mixer? _mixer;
    private readonly float[] _shares;
    private double _at;
    private double _standingTime;
    private Vector2 _direction;
    private bool _isMoving;

    internal ClipState(ClipLayer layer, IMotion motion)
    {
        Layer = layer;
        Motion = motion;
        Clip = motion as MotionClip;
        _mixer = motion as Mixer;
        _shares = _mixer == null ? [] : new float[_mixer.Clips.Count];
        IsLooping = motion.IsLooping;
        Direction = Vector2.Zero;
    }

    public IMotion Motion { get; }

    /// <summary>The clip; nothing for a mixer.</summary>
    public MotionClip? Clip { get; }

    public ClipLayer Layer { get; }

    public ClipEvents Events { get; } = new();

    public float Speed { get; set; } = 1f;

    public bool IsPaused { get; set; }

    public bool IsLooping { get; set; }

    public bool IsCurrent => Layer.Current == this;

    public bool IsPlaying => RawWeight > 0f || IsCurrent;

    /// <summary>In seconds; of a mixer the length of one cycle at its present speed.</summary>
    public float Length { get; private set; }

    /// <summary>In seconds. It runs on past the end.</summary>
    public float Time
    {
        get => (float)(_at * Length);
        set => SetAt(Length > 0f ? value / (double)Length : 0.0);
    }

    /// <summary>In lengths of the clip. It runs on past 1, looping or not.</summary>
    public float NormalizedTime
    {
        get => (float)_at;
        set => SetAt(value);
    }

    public bool HasEnded => !IsLooping && (Speed >= 0f ? _at >= 1.0 : _at <= 0.0);

    /// <summary>Whether it leaves the feet where they are.</summary>
    internal bool IsStanding => HasEnded || (IsLooping && (_mixer == null ? Clip!.GroundSpeed <= 0f : !_isMoving));

    /// <summary>How much of its layer's pose it makes.</summary>
    public float Weight
    {
        get => IsCurrent ? MathF.Max(RawWeight, LeastCurrentWeight) : RawWeight;
        set
        {
            RawWeight = Maths.Clamp01(value);
            Layer.Player.MarkStale();
        }
    }

    /// <summary>Its weight times that of its layer.</summary>
    public float EffectiveWeight => Weight * Layer.Weight;

    /// <summary>A mixer's direction: to the right and forward, the length is the share of full speed.</summary>
    public Vector2 Direction
    {
        get => _direction;
        set
        {
            _direction = value;
            Weigh();
        }
    }

    /// <summary>The parameter of a mixer that has only one: the share of full speed.</summary>
    public float Parameter
    {
        get => _direction.Y;
        set => Direction = new Vector2(0f, value);
    }

    internal float RawWeight { get; set; }

    /// <summary>Moves the time on and tells how the clip carried the body.</summary>
    internal RootStep Advance(float frameTime)
    {
        _from = _to = _at;
        if (IsPaused)
        {
            return default;
        }

        _hasStepped = true;
        if (Length <= 0f)
        {
            _at = _to = 1.0;
            return default;
        }

        _at += Speed * (double)frameTime / Length;
        _to = _at;
        if (_mixer == null)
        {
            return Clip!.Move(_from, _at, IsLooping);
        }

        _standingTime += Speed * frameTime;
        RootStep step = default;
        for (int i = 0; i < _shares.Length; i++)
        {
            if (_shares[i] > 0f && _mixer.Clips[i].Clip is { } clip)
            {
                step += clip.Move(_from, _at, true) * _shares[i];
            }
        }

        return step;
    }

    internal void Sample(in PartnerBody partner, out Stance stance)
    {
        double within = IsLooping ? _at - Math.Floor(_at) : Math.Clamp(_at, 0.0, 1.0);
        if (_mixer == null)
        {
            Clip!.Sample((float)(within * Length), partner, out stance);
            return;
        }

        stance = Stance.Standing;
        float total = 0f;
        for (int i = 0; i < _shares.Length; i++)
        {
            if (_shares[i] <= 0f || _mixer.Clips[i].Clip is not { } clip)
            {
                continue;
            }

            total += _shares[i];
            float time = clip.GroundSpeed > 0f ? (float)(within * clip.Length) : (float)(_standingTime % clip.Length);
            if (total == _shares[i])
            {
                clip.Sample(time, partner, out stance);
            }
            else
            {
                clip.Sample(time, partner, out Stance other);
                stance.MoveTo(other, _shares[i] / total);
            }
        }
    }

    /// <summary>Back to the start, as if it had never played. The end event is kept for the next time.</summary>
    internal void Stop()
    {
        RawWeight = 0f;
        SetAt(0.0);
        Events.DropEntries();
    }

    private void SetAt(double at)
    {
        _at = at;
        _timeVersion++;
        _includesStart = true;
        _hasStepped = false;
        _isEndDone = false;
        Layer.Player.MarkStale();
    }

    private void Weigh()
    {
        if (_mixer == null)
        {
            Length = Clip!.Length;
            return;
        }

        // Cycles blend by way and speed, not by time, so that the feet keep to the ground in between. Two ways mixed are shorter than either.
        // A small body has to take a faster pace for the same speed.
        float size = Layer.Player.Height / Skeleton.Height;
        float hurry = _mixer.Weigh(_direction / size, _direction.Length(), _shares);
        Vector3 way = Vector3.Zero;
        float speed = 0f, standing = 0f, moving = 0f;
        for (int i = 0; i < _shares.Length; i++)
        {
            if (_mixer.Clips[i].Clip is not { } clip)
            {
                continue;
            }

            if (clip.GroundSpeed > 0f)
            {
                moving += _shares[i];
                way += clip.Travel * _shares[i];
                speed += clip.GroundSpeed * hurry * _shares[i];
            }

            standing += clip.Length * _shares[i];
        }

        Length = speed > 0f ? MathF.Max(way.Length(), ShortestWay) / speed : standing;
        if (moving > 0.01f != _isMoving)
        {
            _isMoving = !_isMoving;
            if (_isMoving)
            {
                _at = Math.Floor(_at) + FirstStep;
            }
        }
    }
}
