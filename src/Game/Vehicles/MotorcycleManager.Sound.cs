/*
 * Plays a motorcycle's engine as looping sounds whose loudness follows the speed, and a crash
 * sound when the side hits something. SetupEngineAudio hangs the sources on the vehicle and must
 * run first; UpdateEngineAudio then moves the blend a step at each call, and StopEngineAudio
 * silences the loops. With idle, driving and high clips present, the speed goes through the
 * three-band mix and the gains; otherwise two loops share one blend. UpdateImpactAudio keeps its
 * own latch and timer and needs an active motorcycle.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Sound;

namespace Corvane.Game.Vehicles;

/// <content>The motor, as three loops that go over into each other, and the crash.</content>
public sealed partial class MotorcycleManager
{
    public float engineLoopVolume = 0.6f;
    /// <summary>
    /// Seconds for the blend to go from 0 to 1; zero or less switches at once.
    /// </summary>
    public float engineCrossfadeDuration = 0.4f;
    public float engineDrivingSpeedThreshold = 0.25f;
    public float impactAudioVolume = 0.75f;

    /// <summary>So many seconds he must have been free of everything before he crashes again.</summary>
    public float impactAudioCooldown = 1.5f;

    private SoundSource? _engineAudioSource, _drivingEngineAudioSource, _highEngineAudioSource, _impactAudioSource;
    private bool _isEngineStarting, _sideCollisionLatched;
    /// <summary>
    /// The mix as it is heard now, trailing the one that the speed asks for. It starts at zero, so
    /// the three loops fade in.
    /// </summary>
    private Vector3 _engineMix;
    private float _engineBlend, _impactAudioCooldownTimer;

    /// <summary>How loud each of the three loops is at a speed.</summary>
    public static Vector3 CalculateThreeBandEngineMix(float speed, MotorcycleDataSO vehicle)
    {
        // Square roots keep the squares of the shares adding up to one, so the sound doesn't sag
        // halfway: a share of 0.25 gives 0.87 idle and 0.5 medium.
        if (speed < vehicle.idleToMediumEndSpeed)
        {
            // The test against the start speed comes first, so InverseLerp only sees a speed
            // strictly between two different limits.
            float share = speed <= vehicle.idleToMediumStartSpeed ? 0f : Maths.InverseLerp(vehicle.idleToMediumStartSpeed, vehicle.idleToMediumEndSpeed, speed);
            return new Vector3(MathF.Sqrt(1f - share), MathF.Sqrt(share), 0f);
        }

        float higher = speed >= vehicle.mediumToHighEndSpeed ? 1f : speed <= vehicle.mediumToHighStartSpeed ? 0f : Maths.InverseLerp(vehicle.mediumToHighStartSpeed, vehicle.mediumToHighEndSpeed, speed);
        return new Vector3(0f, MathF.Sqrt(1f - higher), MathF.Sqrt(higher));
    }

    /// <summary>The same with each loop's own gain, together never louder than one.</summary>
    public static Vector3 CalculateThreeBandEngineVolumes(Vector3 mix, MotorcycleDataSO vehicle)
    {
        // Only a sum above one is scaled down: with all gains at 1, a mix of 0.71 and 0.71 adds up
        // to 1.41 and becomes 0.5 and 0.5. Quieter sums are divided by one and stay as they are.
        Vector3 volumes = mix * new Vector3(vehicle.idleEngineGain, vehicle.mediumEngineGain, vehicle.highEngineGain);
        return volumes / MathF.Max(1f, volumes.X + volumes.Y + volumes.Z);
    }

    /// <summary>
    /// Needs the first moment of a contact: a touch that begins too weakly stays silent even if it
    /// grows stronger later, because wasColliding is true by then.
    /// </summary>
    public static bool ShouldPlayImpactAudio(float cooldown, bool wasColliding, bool isColliding, float strength, float threshold) =>
        cooldown <= 0f && !wasColliding && isColliding && strength >= threshold;

    private void SetupEngineAudio(SceneObject vehicle, MotorcycleDataSO data, bool isStarting)
    {
        (_engineBlend, _engineMix) = (0f, Vector3.Zero);
        // One source serves both the start clip and the idle loop, so it is made if either of them
        // or a driving clip exists.
        _engineAudioSource = (data.startEngineClip ?? data.idleEngineClip ?? data.drivingEngineClip) != null ? vehicle.Add<SoundSource>() : null;
        _drivingEngineAudioSource = LoopOf(vehicle, data.drivingEngineClip);
        _highEngineAudioSource = LoopOf(vehicle, data.highEngineClip);
        _impactAudioSource = vehicle.Add<SoundSource>();
        _isEngineStarting = isStarting && data.startEngineClip != null;
        if (_engineAudioSource != null)
        {
            _engineAudioSource.Volume = engineLoopVolume * _settings.SfxVolume;
            _engineAudioSource.Clip = _isEngineStarting ? data.startEngineClip : data.idleEngineClip;
            // The start clip must not loop, since UpdateEngineAudio waits for it to stop playing
            // before it goes over to the idle loop.
            _engineAudioSource.Loop = !_isEngineStarting;
            _engineAudioSource.Play();
        }
    }

    private static SoundSource? LoopOf(SceneObject vehicle, SoundClip? clip)
    {
        if (clip == null)
        {
            return null;
        }

        SoundSource source = vehicle.Add<SoundSource>();
        (source.Clip, source.Loop, source.Volume) = (clip, true, 0f);
        // Runs from the outset at volume zero, so that blending in later only has to raise the
        // volume.
        source.Play();
        return source;
    }

    private void UpdateEngineAudio(float speed, float time)
    {
        // The start clip is left to finish only while he is slower than idleToMediumStartSpeed;
        // riding off sooner cuts it short.
        if (_activeMotorcycle is not { } data || (_engineAudioSource == null && _drivingEngineAudioSource == null) || (_isEngineStarting && _engineAudioSource is { IsPlaying: true } && speed < data.idleToMediumStartSpeed))
        {
            return;
        }

        _isEngineStarting = false;
        // After a start this swaps the start clip for the idle loop on the same source.
        KeepLoop(_engineAudioSource, data.idleEngineClip);
        KeepLoop(_drivingEngineAudioSource, data.drivingEngineClip);
        float volume = engineLoopVolume * _settings.SfxVolume;
        if (data is { idleEngineClip: not null, drivingEngineClip: not null, highEngineClip: not null })
        {
            KeepLoop(_highEngineAudioSource, data.highEngineClip);
            // A step of time / duration spreads the change over several frames. The infinite step
            // lands on the goal at once and avoids dividing by a duration of zero.
            _engineMix = Maths.MoveToward(_engineMix, CalculateThreeBandEngineMix(speed, data), engineCrossfadeDuration > 0f ? time / engineCrossfadeDuration : float.PositiveInfinity);
            Vector3 bands = CalculateThreeBandEngineVolumes(_engineMix, data) * volume;
            float pitch = Maths.Lerp(data.minimumEnginePitch, data.maximumEnginePitch, data.forwardSpeed > 0f ? speed / data.forwardSpeed : 0f);
            Set(_engineAudioSource, bands.X, pitch);
            Set(_drivingEngineAudioSource, bands.Y, pitch);
            Set(_highEngineAudioSource, bands.Z, pitch);
            return;
        }

        // Without an idle clip the driving loop takes everything; without a driving clip the idle
        // loop does. The high loop isn't touched on this path and keeps the zero volume from
        // LoopOf.
        float goal = data.idleEngineClip == null ? 1f : data.drivingEngineClip != null && speed > engineDrivingSpeedThreshold ? 1f : 0f;
        _engineBlend = data.idleEngineClip == null || engineCrossfadeDuration <= 0f ? goal : Maths.MoveToward(_engineBlend, goal, time / engineCrossfadeDuration);
        Set(_engineAudioSource, volume * MathF.Sqrt(1f - _engineBlend), 1f);
        Set(_drivingEngineAudioSource, volume * MathF.Sqrt(_engineBlend), 1f);
    }

    private static void KeepLoop(SoundSource? source, SoundClip? clip)
    {
        if (source == null || clip == null)
        {
            return;
        }

        // The clip is changed only when it differs, so calling this every frame doesn't restart a
        // loop that is running.
        if (source.Clip != clip)
        {
            source.Stop();
            source.Clip = clip;
        }

        source.Loop = true;
        if (!source.IsPlaying)
        {
            source.Play();
        }
    }

    private static void Set(SoundSource? source, float volume, float pitch)
    {
        if (source != null)
        {
            (source.Volume, source.Pitch) = (volume, pitch);
        }
    }

    private void StopEngineAudio()
    {
        _isEngineStarting = false;
        _engineMix = Vector3.Zero;
        foreach (SoundSource? source in (ReadOnlySpan<SoundSource?>)[_engineAudioSource, _drivingEngineAudioSource, _highEngineAudioSource])
        {
            // The sources belong to the vehicle's object and can be gone before this is called.
            if (source.IsAlive())
            {
                source.Stop();
            }
        }
    }

    private void ResetImpactAudio() => (_sideCollisionLatched, _impactAudioCooldownTimer) = (false, 0f);

    /// <summary>A long scrape along a wall is heard once, when it begins, also by whoever bounces along it.</summary>
    private void UpdateImpactAudio(bool isColliding, float strength, float time)
    {
        bool wasColliding = _sideCollisionLatched;
        // The old value is read before this line overwrites it; the two together show whether the
        // contact is new.
        _sideCollisionLatched = isColliding;
        // While the timer runs, each touch winds it up to the full time again. After a crash, 1
        // second free leaves 0.5 of 1.5, and another touch makes it 1.5 once more. At zero a touch
        // leaves it at zero, so that the crash can sound.
        _impactAudioCooldownTimer = _impactAudioCooldownTimer <= 0f ? 0f : isColliding ? impactAudioCooldown : _impactAudioCooldownTimer - time;
        if (ShouldPlayImpactAudio(_impactAudioCooldownTimer, wasColliding, isColliding, strength, _activeMotorcycle!.visualImpactThreshold))
        {
            _impactAudioSource?.PlayOneShot(_activeMotorcycle.collisionCrashClip, impactAudioVolume * _settings.SfxVolume);
            _impactAudioCooldownTimer = impactAudioCooldown;
        }
    }
}
