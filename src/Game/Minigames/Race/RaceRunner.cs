using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Minigames.Race;

/// <summary>Runs straight ahead, as fast as strokes keep him going.</summary>
public sealed class RaceRunner : Component
{
    /// <summary>Below this share of the highest speed he walks.</summary>
    private const float Runs = 0.5f;

    private RunningRaceSO _settings = null!;
    private bool _isActive;

    public event Action? OnFinish;

    public event Action<float>? OnProgressChanged;

    public float CurrentSpeed { get; private set; }

    public float CurrentMomentum { get; private set; }

    public float DistanceTraveled { get; private set; }

    public float Progress => _settings.raceDistance <= 0f ? 0f : Maths.Clamp01(DistanceTraveled / _settings.raceDistance);

    public bool IsFinished { get; private set; }

    public void Initialize(RunningRaceSO settings)
    {
        _settings = settings;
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

    public void OnTap()
    {
        if (_isActive && !IsFinished)
        {
            CurrentMomentum = MathF.Min(CurrentMomentum + _settings.tapBoost, _settings.maxSpeed);
        }
    }

    /// <summary>Goes on for so many seconds.</summary>
    public void Advance(float seconds)
    {
        if (!_isActive || IsFinished)
        {
            return;
        }

        CurrentMomentum = MathF.Max(CurrentMomentum - _settings.tapDecayRate * seconds, 0f);
        float range = _settings.maxSpeed - _settings.walkThreshold;
        CurrentSpeed = CurrentMomentum < _settings.walkThreshold ? 0f
            : Maths.Lerp(_settings.walkSpeed, _settings.maxSpeed, range > 0f ? Maths.Clamp01((CurrentMomentum - _settings.walkThreshold) / range) : 0f);
        Transform.Position += Transform.Forward * (CurrentSpeed * seconds);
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

    private void Animate()
    {
        ClipTransition? clip = CurrentSpeed <= 0.01f ? _settings?.idleClip : CurrentSpeed < _settings.maxSpeed * Runs ? _settings.walkClip : _settings.runClip;
        if (clip?.Clip is { } motion && Object.GetBelow<ClipPlayer>() is { } player)
        {
            // His feet keep up with the ground.
            player.Play(clip)!.Speed = motion.GroundSpeed > 0f ? CurrentSpeed / motion.GroundSpeed : 1f;
        }
    }
}
