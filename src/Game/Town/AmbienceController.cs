using Corvane.Engine;
using Corvane.Engine.Sound;
using Corvane.Game.Core;
using Corvane.Game.Save.Settings;

namespace Corvane.Game.Town;

/// <summary>
/// What a place sounds like by itself: one loop for the day, one for evening and night.
/// The numbers that count are in <c>content/scenes/BaseScene.json</c>.
/// </summary>
public sealed class AmbienceController : Component
{
    public SoundClip? daytimeAmbience;
    public SoundClip? nightAmbience;
    public float volume = 0.6f;

    /// <summary>How much of it comes through each door, and up to which note.</summary>
    public float indoorShare = 1f;
    public float indoorClearUpTo = 700f;

    /// <summary>Walls answer less to high notes, and large rooms with more space between two echoes.</summary>
    private const float EchoClearUpTo = 4500f, LeastRoom = 0.4f;

    [Inject] private TimeManager _time = null!;
    [Inject] private SettingManager _settings = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private TownScenes _town = null!;
    [Inject] private TownLamps _lamps = null!;

    private SoundSource? _source;
    private float _loudness;

    private float Loudness => _loudness * _settings.MusicVolume * _settings.OverallVolume * (1f - _lamps.Hush);

    protected override void OnWake()
    {
        _source = Object.Add<SoundSource>();
        _source.Loop = true;
        _source.Bus = SoundBus.None;
    }

    protected override void OnEnable()
    {
        _time.OnTimeOfDayChanged += Choose;

        _game.OnLoadingComplete += FollowThroughDoor;
    }

    protected override void OnStart() => Choose(_time.CurrentTimeOfDay);

    protected override void OnFrame()
    {
        if (_source!.Volume != Loudness)
        {
            _source.Volume = Loudness;
        }
    }

    protected override void OnDisable()
    {
        _time.OnTimeOfDayChanged -= Choose;

        _game.OnLoadingComplete -= FollowThroughDoor;
    }

    private void FollowThroughDoor()
    {
        Choose(_time.CurrentTimeOfDay);
        Host.Sound.Mixer.SetRoom(_game.CurrentScene is { echoSeconds: > 0f } room ? new Reverb(room.echoSeconds, LeastRoom + room.echoSeconds * 0.5f, EchoClearUpTo) : null,
            _game.CurrentScene?.echoShare ?? 0f);
    }

    private void Choose(TimeOfDay period)
    {
        bool isIndoors = _game.CurrentScene is { IsMainMenu: false } place && !_town.Has(place.sceneName);
        SoundClip? clip = period is TimeOfDay.Morning or TimeOfDay.Afternoon ? daytimeAmbience : nightAmbience;
        int doors = isIndoors ? Math.Max(1, _game.CurrentScene!.doorsToStreet) : 0;
        _loudness = volume * MathF.Pow(indoorShare, doors);
        _source!.ClearUpTo = doors > 0 ? indoorClearUpTo / doors : 0f;
        _source.Volume = Loudness;
        if (clip != null && clip != _source.Clip)
        {
            _source.Clip = clip;
            _source.Play();
        }
    }
}
