using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Sound;
using Corvane.Game.Save.Settings;

namespace Corvane.Game.Core.Audio;

/// <summary>
/// The game's one audio service: effects by name, sounds at places from a pool of sources, and the music. A name that it
/// doesn't know is told once and stays silent.
/// </summary>
public sealed partial class AudioManager : Component
{
    private const int MusicType = 0;
    private const float PoolMinDistance = 0.5f;

    /// <summary>The same sound twice within so many seconds is one that two have asked for.</summary>
    private const double Echo = 0.05;

    /// <summary>Sounds of a fight last no longer, in seconds.</summary>
    private const float LongestBlow = 2.5f;

    public SoundLibrary? soundLibrary;

    /// <summary>Plays the short sounds that come from no place.</summary>
    public SoundSource? SfxSource;

    public int _sfxPoolSize = 16;

    private readonly HashSet<string> _toldMissing = [];
    private readonly Dictionary<Transform, SoundSource> _exclusiveSfxSources = [];
    private SoundSource[] _sfxPool = [];
    private int _sfxPoolCursor;
    private SoundClip? _lastClip;
    private double _lastClipAt;

    [Inject] private SettingManager _settings = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private TownLamps _lamps = null!;

    private float SfxSetting => _settings.SfxVolume;

    public void Initialize()
    {
        Log.Info("[AudioManager] Initializing...");
        SoundClip[] clips = [.. soundLibrary?.AudioItems.SelectMany(item => item.clip).Where(static clip => clip.Length <= LongestBlow) ?? []];

        // Nobody should wait for a blow's sound in the middle of a fight; one after the other, or the first frames wait for all
        // of them. Trains, thunder and cheers are half of all sounds, and are read when they are heard.
        Task.Run(() => Array.ForEach(clips, static clip => clip.Load()));
    }

    /// <summary>Turns a bus up or down: type 0 is music, any other the effects; 1 is full, 0 silence.</summary>
    public void Volume(int type, float value)
    {
        Host.Sound.Mixer.SetGain(type == MusicType ? SoundBus.Music : SoundBus.Sfx, value);
        if (type != MusicType)
        {
            Host.Sound.Mixer.SetGain(SoundBus.Talk, value);
        }
    }

    public void PlaySFX(string name)
    {
        if (Find(name) is { } item)
        {
            PlaySFX(Host.Sound.Pick(item.clip), item.volume * SfxSetting, PitchOf(item));
        }
    }

    public void PlaySFX(SoundClip? clip, float volume) => PlaySFX(clip, volume, 1f);

    private void PlaySFX(SoundClip? clip, float volume, float pitch)
    {
        if (!SfxSource.IsAlive() || clip == null || (clip == _lastClip && Time.RealNow - _lastClipAt < Echo))
        {
            return;
        }

        (_lastClip, _lastClipAt) = (clip, Time.RealNow);
        SfxSource.PlayOneShot(clip, volume, pitch);
    }

    public void PlaySFXAtPosition(string name, Vector3 worldPosition, Transform? parent) =>
        PlayAt(name, worldPosition, parent);

    public void PlaySFXAtPosition(string name, Vector3 worldPosition) => PlayAt(name, worldPosition, null);

    /// <summary>Plays a sound that follows its owner. While it is heard, another one of the same owner is not.</summary>
    public void PlayExclusiveSFXAtPosition(string name, Vector3 worldPosition, Transform? owner)
    {
        if (!IsThere(owner) || Find(name) is not { } item || IsTooSoon(item))
        {
            return;
        }

        if (_exclusiveSfxSources.TryGetValue(owner, out SoundSource? running) && running.IsAlive() && running.IsPlaying)
        {
            return;
        }

        item.lastTimePlayed = Time.Now;
        StopExclusiveSFX(owner);
        SoundSource source = Prepare(item, worldPosition, owner);
        _exclusiveSfxSources[owner] = source;
        source.Play();
    }

    public void StopExclusiveSFX(Transform? owner)
    {
        if (owner != null && _exclusiveSfxSources.Remove(owner, out SoundSource? source) && source.IsAlive())
        {
            source.Stop();
            source.Transform.SetParent(Transform);
        }
    }

    protected override void OnWake()
    {
        if (soundLibrary == null)
        {
            Log.Warning("[AudioManager] No SoundLibrary assigned! Audio will not work.");
        }
        else
        {
            soundLibrary.BuildLookup();
        }

        _sfxPool = new SoundSource[Math.Max(1, _sfxPoolSize)];
        for (int i = 0; i < _sfxPool.Length; i++)
        {
            _sfxPool[i] = MakePoolSource(i);
        }
    }

    protected override void OnEnable()
    {
        _notices.Started += StartDialogueMusic;
        _notices.Paused += EndDialogueMusic;
        _notices.Finished += ForgetTalkMusic;
    }

    protected override void OnDisable()
    {
        _notices.Started -= StartDialogueMusic;
        _notices.Paused -= EndDialogueMusic;
        _notices.Finished -= ForgetTalkMusic;
    }

    private static bool IsThere([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] Transform? place) => place is { Object.IsDestroyed: false };

    private void PlayAt(string name, Vector3 worldPosition, Transform? parent)
    {
        if (Find(name) is { } item && !IsTooSoon(item))
        {
            item.lastTimePlayed = Time.Now;
            Prepare(item, worldPosition, IsThere(parent) ? parent : Transform).Play();
        }
    }

    private float PitchOf(AudioItem item)
    {
        if (item.clip.Length > 1 && item.pitchVariation > 0f)
        {
            item.lastPitch = Host.Sound.PitchAfter(item.lastPitch, item.pitchVariation);
        }

        return item.lastPitch;
    }

    private bool IsTooSoon(AudioItem item) => Time.Now - item.lastTimePlayed < item.MinTimeBetweenCall;

    private AudioItem? Find(string name)
    {
        // Without a place in a scene nothing sounds.
        if (soundLibrary == null || IsDestroyed)
        {
            return null;
        }

        // A sound without recordings is as good as none.
        if (soundLibrary.TryGet(name, out AudioItem? item) && item.clip.Length > 0)
        {
            return item;
        }

        if (_toldMissing.Add(name))
        {
            Log.Warning("no sfx found with name: " + name);
        }

        return null;
    }

    private SoundSource Prepare(AudioItem item, Vector3 worldPosition, Transform parent)
    {
        SoundClip? clip = Host.Sound.Pick(item.clip);
        SoundSource source = GetPooledSfxSource();
        foreach ((Transform owner, SoundSource theirs) in _exclusiveSfxSources)
        {
            if (theirs == source)
            {
                _exclusiveSfxSources.Remove(owner);
                break;
            }
        }

        source.Stop();
        source.Transform.SetParent(parent, false);
        source.Transform.Position = worldPosition;
        source.Object.Name = item.name;
        source.Clip = clip;
        source.Volume = item.volume * SfxSetting;
        source.Pitch = PitchOf(item);
        source.Loop = item.loop;
        source.MaxDistance = item.reach;
        return source;
    }

    private SoundSource GetPooledSfxSource()
    {
        for (int i = 0; i < _sfxPool.Length; i++)
        {
            if (!_sfxPool[i].IsAlive())
            {
                _sfxPool[i] = MakePoolSource(i);
            }
        }

        int picked = _sfxPoolCursor;
        for (int i = 0; i < _sfxPool.Length; i++)
        {
            int at = (_sfxPoolCursor + i) % _sfxPool.Length;
            if (!_sfxPool[at].IsPlaying)
            {
                picked = at;
                break;
            }
        }

        _sfxPoolCursor = (picked + 1) % _sfxPool.Length;
        return _sfxPool[picked];
    }

    private SoundSource MakePoolSource(int index)
    {
        SoundSource source = World.Create($"SfxPool_{index}", Transform).Add<SoundSource>();
        source.IsPlaced = true;
        source.MinDistance = PoolMinDistance;
        source.Bus = SfxSource.IsAlive() ? SfxSource.Bus : SoundBus.Sfx;
        return source;
    }
}
