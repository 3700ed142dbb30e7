/*
 * Keeps one looping source on the clip that suits the time of day. Choose runs at the start, when
 * the time of day changes and when loading completes; it picks the clip and leaves a base loudness
 * in _loudness. OnFrame lowers that by the lamps' hush.
 */
using Corvane.Engine;
using Corvane.Engine.Sound;
using Corvane.Game.Save;
using Corvane.Game.Town;

namespace Corvane.Game.Core.Audio;

/// <summary>What a place sounds like by itself: one loop for the day, one for evening and night.</summary>
public sealed class AmbienceController : Component
{
    public SoundClip? daytimeAmbience;
    public SoundClip? nightAmbience;
    public float volume = 0.6f;

    /// <summary>How much of it comes through the walls of a room.</summary>
    public float indoorShare = 1f;

    [Inject] private TimeManager _time = null!;
    [Inject] private SettingManager _settings = null!;
    [Inject] private GameRegistry _gameRegistry = null!;
    [Inject] private TownScenes _townScenes = null!;
    [Inject] private TownLamps _lamps = null!;

    private SoundSource? _source;
    /// <summary>
    /// Kept without the hush, so that OnFrame scales the same base each time and the loop can come
    /// back to full.
    /// </summary>
    private float _loudness;

    protected override void OnWake()
    {
        _source = Object.Add<SoundSource>();
        _source.Loop = true;
        _source.Bus = SoundBus.None;
    }

    protected override void OnEnable()
    {
        _time.OnTimeOfDayChanged += Choose;

        _gameRegistry.OnLoadingComplete += FollowThroughDoor;
    }

    protected override void OnStart() => Choose(_time.CurrentTimeOfDay);

    protected override void OnFrame()
    {
        float loudness = _loudness * (1f - _lamps.Hush);
        if (_source!.Volume != loudness)
        {
            _source.Volume = loudness;
        }
    }

    protected override void OnDisable()
    {
        _time.OnTimeOfDayChanged -= Choose;

        _gameRegistry.OnLoadingComplete -= FollowThroughDoor;
    }

    private void FollowThroughDoor() => Choose(_time.CurrentTimeOfDay);

    private void Choose(TimeOfDay period)
    {
        // The main menu, or no scene at all, counts as outdoors.
        bool isIndoors = _gameRegistry.CurrentScene is { IsMainMenu: false } place && !_townScenes.Has(place.sceneName);
        SoundClip? clip = period is TimeOfDay.Morning or TimeOfDay.Afternoon ? daytimeAmbience : nightAmbience;
        // With volume 0.6, indoorShare 0.5 and MusicVolume 0.5, a room gets 0.15 and the street
        // 0.3.
        _loudness = volume * (isIndoors ? indoorShare : 1f) * _settings.MusicVolume;
        _source!.Volume = _loudness * (1f - _lamps.Hush);
        // From morning to afternoon the same clip runs on unbroken; a missing clip leaves the
        // former one playing.
        if (clip != null && clip != _source.Clip)
        {
            _source.Clip = clip;
            _source.Play();
        }
    }
}
