using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Engine.Sound;
using Corvane.Game.Save.Settings;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Watching;

/// <summary>An evening that somebody took a picture of: as long as it is switched on, everybody who was there is there, and one hears them.</summary>
public sealed class PastEvening : Component
{
    private const float ComesIn = 0.9f, Volume = 0.8f;

    public List<PastGuest> people = [];

    /// <summary>Where lamps hung.</summary>
    public List<Vector3> lamps = [];
    public string glow = "";

    /// <summary>When, after its beginning, it goes again; everybody fades until then.</summary>
    public float lasts = 5f;

    public SoundClip? crowd;

    [Inject] private SettingManager _settings = null!;

    private readonly List<PersonFigure> _figures = [];
    private SoundSource? _sound;
    private float _since;

    protected override void OnEnable()
    {
        _since = 0f;
        if (_figures.Count == 0)
        {
            people.ForEach(Call);
        }

        foreach (Vector3 lamp in lamps)
        {
            Host.Effects.PlayOn(glow, Transform, lamp);
        }

        if (crowd != null)
        {
            _sound ??= Object.Add<SoundSource>();
            (_sound.Clip, _sound.Loop, _sound.Volume) = (crowd, true, 0f);
            _sound.Play();
        }
    }

    protected override void OnDisable() => _sound?.Stop();

    protected override void OnFrame()
    {
        _since += Time.FrameTime;
        float there = Maths.Clamp01(MathF.Min(_since, lasts - _since) / ComesIn);
        foreach (PersonFigure figure in _figures)
        {
            figure.Presence = there;
        }

        _sound?.Volume = Volume * there * _settings.SfxVolume;
    }

    private void Call(PastGuest guest)
    {
        SceneObject body = World.Create(guest.person, Transform, active: false);
        (body.Transform.LocalPosition, body.Transform.LocalRotation) = (guest.at, Maths.Turn(guest.yaw));
        ClipPlayer clips = body.Add<ClipPlayer>();
        PersonFigure figure = body.Add<PersonFigure>();
        (figure.Person, figure.Eyes, figure.Presence) = (guest.person, guest.blinks ? Eyes.Blink : Eyes.Happy, 0f);
        body.SetActive(true);
        if (Host.Animation.Clips.Find(guest.clip) is { } clip)
        {
            clips.Play(clip);
        }

        if (guest.thing.Length > 0)
        {
            HeldThing.Give(clips, guest.thing);
        }

        _figures.Add(figure);
    }
}

/// <summary>Who was there, and what he did.</summary>
public sealed class PastGuest
{
    public string person = "";
    public Vector3 at;
    public float yaw;
    public string clip = "idle";
    public string thing = "";

    /// <summary>Whether the picture caught him with his eyes shut.</summary>
    public bool blinks;
}
