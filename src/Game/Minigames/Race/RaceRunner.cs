using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Core;

namespace Corvane.Game.Minigames.Race;

/// <summary>Runs straight ahead, as fast as strokes keep him going. Several bodies below him go as one.</summary>
public sealed class RaceRunner : Component
{
    /// <summary>Below this share of the highest speed he walks.</summary>
    private const float Runs = 0.5f;

    /// <summary>From this share of a step on the next stroke counts, as soon as he has landed.</summary>
    private const float Landing = 0.7f;

    /// <summary>Higher than this nobody steps.</summary>
    private const float Rise = 0.5f;

    /// <summary>Who stands longer than that between two steps begins his row anew.</summary>
    private const float LongestRest = 0.35f;

    /// <summary>How far those who fall lean over, and how much later each of them does.</summary>
    private const float Fallen = 78f, EachLater = 0.12f;
    private const int StepsToFull = 5;

    private readonly List<ClipPlayer> _bodies = [];
    private RunningRaceSO _settings = null!;
    private bool _isActive, _isStepping, _isAwaited;

    /// <summary>Whoever stands beside his clogs gets into them with whichever foot he likes.</summary>
    private bool _startsAnew;
    private float _step, _rested, _length, _lies;
    private int _row;

    public event Action? OnFinish;

    public event Action<float>? OnProgressChanged;

    /// <summary>Where each step counts: he has struck too soon, or with the wrong foot.</summary>
    public event Action? OnFall;

    public float CurrentSpeed { get; private set; }

    public float CurrentMomentum { get; private set; }

    public float DistanceTraveled { get; private set; }

    public float Progress => _settings.raceDistance <= 0f ? 0f : Maths.Clamp01(DistanceTraveled / _settings.raceDistance);

    public bool IsFinished { get; private set; }

    /// <summary>Whether a stroke now is the right thing to do.</summary>
    public bool IsReady => _isActive && !IsFinished && _lies <= 0f && !_isStepping;

    public bool IsLying => _lies > 0f;

    /// <summary>Whether the next step is the right foot's.</summary>
    public bool IsRightNext { get; private set; }

    public void Initialize(RunningRaceSO settings)
    {
        _settings = settings;
        _bodies.Clear();
        Object.GetAllBelow(_bodies);
        (_isStepping, _isAwaited, IsRightNext, _startsAnew) = (false, false, false, true);
        (_step, _rested, _lies, _row) = (0f, 0f, 0f, 0);
        CurrentMomentum = CurrentSpeed = DistanceTraveled = 0f;
        _isActive = IsFinished = false;
        Animate();
    }

    public void StartRunning() => _isActive = true;

    public void StopRunning()
    {
        _isActive = false;
        CurrentMomentum = CurrentSpeed = 0f;
        Animate();
    }

    public void OnTap() => OnTap(IsRightNext);

    /// <summary>Strikes with one foot; which one counts only where left and right take turns.</summary>
    public void OnTap(bool isRight)
    {
        if (!_isActive || IsFinished || _lies > 0f)
        {
            return;
        }

        if (_startsAnew)
        {
            (IsRightNext, _startsAnew) = (isRight, false);
        }

        if (_settings.stepSeconds <= 0f)
        {
            CurrentMomentum = MathF.Min(CurrentMomentum + _settings.tapBoost, _settings.maxSpeed);
        }
        else if ((_settings.takesTurns && isRight != IsRightNext) || (_isStepping && (_isAwaited || _step < _settings.stepSeconds * Landing)))
        {
            Fall();
        }
        else if (_isStepping)
        {
            _isAwaited = true;
        }
        else
        {
            BeginStep();
        }
    }

    /// <summary>Lies down where he is, where each step counts.</summary>
    public void Fall()
    {
        if (_settings.stepSeconds > 0f && _lies <= 0f)
        {
            (_isStepping, _isAwaited, _startsAnew, _row, CurrentSpeed) = (false, false, true, 0, 0f);
            _lies = _settings.fallSeconds;
            OnFall?.Invoke();
        }
    }

    /// <summary>Goes on for so many seconds.</summary>
    public void Advance(float seconds)
    {
        if (!_isActive || IsFinished)
        {
            return;
        }

        if (_settings.stepSeconds > 0f)
        {
            GoOn(seconds);
        }
        else
        {
            CurrentMomentum = MathF.Max(CurrentMomentum - _settings.tapDecayRate * seconds, 0f);
            float range = _settings.maxSpeed - _settings.walkThreshold;
            CurrentSpeed = CurrentMomentum < _settings.walkThreshold ? 0f
                : Maths.Lerp(_settings.walkSpeed, _settings.maxSpeed, range > 0f ? Maths.Clamp01((CurrentMomentum - _settings.walkThreshold) / range) : 0f);
        }

        Transform.Position = Host.Physics.OnGround(Transform.Position + Transform.Forward * (CurrentSpeed * seconds), Rise, 1 << Layers.Default);
        DistanceTraveled += CurrentSpeed * seconds;
        if (DistanceTraveled >= _settings.raceDistance)
        {
            DistanceTraveled = _settings.raceDistance;
            IsFinished = true;
            StopRunning();
            OnFinish?.Invoke();
        }

        OnProgressChanged?.Invoke(Progress);
    }

    protected override void OnFrame()
    {
        Advance(Time.FrameTime);
        Animate();
    }

    private void GoOn(float seconds)
    {
        if (_lies > 0f)
        {
            _lies -= seconds;
        }
        else if (!_isStepping)
        {
            _rested += seconds;
        }
        else if ((_step += seconds) >= _settings.stepSeconds)
        {
            (_isStepping, _rested, CurrentSpeed) = (false, 0f, 0f);
            if (_isAwaited)
            {
                BeginStep();
            }
        }
    }

    private void BeginStep()
    {
        _row = _rested > LongestRest ? 0 : _row + 1;
        _length = Maths.Lerp(_settings.shortestStep, _settings.longestStep, MathF.Min(1f, _row / (float)StepsToFull));
        (_isStepping, _isAwaited, _step) = (true, false, 0f);
        CurrentSpeed = _length / _settings.stepSeconds;
        if ((IsRightNext ? _settings.rightClip ?? _settings.runClip : _settings.runClip)?.Clip is { } motion)
        {
            _bodies.ForEach(body => body.Play(motion, 0.05f, fromStart: true).Speed = motion.Length / _settings.stepSeconds);
        }

        IsRightNext = _settings.takesTurns && !IsRightNext;
    }

    private void Animate()
    {
        if (_settings is { stepSeconds: > 0f })
        {
            AnimateSteps();
            return;
        }

        ClipTransition? clip = CurrentSpeed <= 0.01f ? _settings?.idleClip : CurrentSpeed < _settings.maxSpeed * Runs ? _settings.walkClip : _settings.runClip;
        if (clip?.Clip is { } motion)
        {
            // His feet keep up with the ground.
            foreach (ClipPlayer body in _bodies)
            {
                body.Play(clip)!.Speed = motion.GroundSpeed > 0f ? CurrentSpeed / motion.GroundSpeed : 1f;
            }
        }
    }

    /// <summary>In the air, on his feet, or on his nose. Who go as one fall one after the other.</summary>
    private void AnimateSteps()
    {
        float share = _isStepping ? _step / _settings.stepSeconds : 0f;
        for (int i = 0; i < _bodies.Count; i++)
        {
            Transform body = _bodies[i].Transform;
            float since = _settings.fallSeconds - _lies - i * EachLater, down = _lies <= 0f ? 0f
                : Maths.Clamp01(since / (_settings.fallSeconds * 0.25f)) * Maths.Clamp01(_lies / (_settings.fallSeconds * 0.3f));
            body.LocalPosition = body.LocalPosition with { Y = 4f * share * (1f - share) * _settings.stepHeight };
            body.LocalRotation = _settings.takesTurns ? Maths.Turn(0f, 0f, -Fallen * down) : Maths.Turn(0f, Fallen * down, 0f);
            if (_isStepping && !_settings.takesTurns)
            {
                // Both feet leap with him. Left where they stood, they would come out of the sack.
                _bodies[i].ForgetFeet();
            }

            if (_rested > LongestRest || !_isActive)
            {
                _bodies[i].Play(_settings.idleClip);
            }
        }
    }
}
