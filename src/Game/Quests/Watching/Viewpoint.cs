using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Watching;

/// <summary>
/// The place from where a picture was taken. Whoever stands there and looks where it looks, for a moment, has found it; with something
/// beside it that the interact key serves, the key turns him there. It is heard from a distance. Calls: when=far, near, aside and fits.
/// </summary>
public sealed class Viewpoint : StepPart
{
    private const double SecondsBetweenCalls = 7.0;
    private const string HoldsUp = "gesture_offer";

    /// <summary>How near one has to stand, by how many degrees the look may differ, and for how long.</summary>
    public float within = 1.5f;
    public float degrees = 8f;
    public float seconds = 0.8f;

    /// <summary>What the player has in his hands for it; nothing for nothing.</summary>
    public string thing = "";

    /// <summary>The picture itself: within hearing he holds it up before him.</summary>
    public string holds = "";

    /// <summary>From here on one hears it, the oftener the nearer.</summary>
    public float heardWithin = 15f;
    public string sound = "";

    /// <summary>What is there for a moment when it fits, and for how long.</summary>
    public SceneObject? memory;
    public float lasts = 3f;

    /// <summary>The picture meanwhile, as whoever took it saw it: from there to there. Without a lens he goes on looking over his own shoulder.</summary>
    public Vector3 eye;
    public Vector3 target;
    public float fieldOfView;

    [Inject] private AudioManager _audio = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Hands _hands = null!;
    [Inject] private UIRegistry _uiRegistry = null!;

    private HeldThing? _held;
    private ClipPlayer? _arms;
    private float _fits;
    private bool _isFound;
    private double _soundAt, _callsAt, _endsAt = double.PositiveInfinity;

    /// <summary>Whether he stands there, and looks there.</summary>
    public bool Fits { get; private set; }

    internal override bool IsOffered => _isFound || (HasThing && !IsShown);

    internal override bool HasKey => !_isFound;

    private bool IsShown => _endsAt < double.PositiveInfinity;

    private bool HasThing => thing.Length == 0 || _hands.Thing == thing;

    internal override bool OnKey()
    {
        Remember();
        return true;
    }

    protected override void OnWake() => memory?.SetActive(false);

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Time.Now >= _endsAt)
        {
            _endsAt = double.PositiveInfinity;
            memory?.SetActive(false);
            Show(false);
            Hold(null);
            Say("over");
            _isFound = true;
            Finish();
        }

        if (_isFound || !Step.IsOpen || IsShown || !HasThing || Player is not { } player || Host.Cameras.Main is not { } camera)
        {
            return;
        }

        float away = Maths.Level(player.Transform.Position - Transform.Position).Length();
        Hold(away < heardWithin ? player : null);
        float turned = MathF.Abs(Maths.DeltaAngle(Transform.Yaw, Maths.Yaw(Maths.Level(camera.View.Forward))));
        if (away < heardWithin)
        {
            Hum(away);
            Advise(away, turned);
        }

        Fits = away < within && turned < degrees;
        _fits = Fits ? _fits + Time.FrameTime : 0f;
        if (_fits >= seconds)
        {
            Remember();
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        Show(false);
        Hold(null);
    }

    private void Remember()
    {
        FallSilent();
        Say("fits");
        memory?.SetActive(true);
        Show(fieldOfView > 0f);
        _endsAt = Time.Now + (memory == null ? 0.0 : lasts);
    }

    /// <summary>He stands still for as long as he sees it.</summary>
    private void Show(bool isShown)
    {
        if (isShown)
        {
            LookFrom(Transform.PointToWorld(eye), Transform.PointToWorld(target), fieldOfView, 1.2f);
            HoldPlayer(Player!);
            ShowDisplay(false);
        }
        else if (IsLookedAt)
        {
            LookAway();
            FreePlayer();
            ShowDisplay(true);
        }
    }

    /// <summary>Nobody looks at a clock while he remembers, or into his backpack; the pointer stays away all the same.</summary>
    private void ShowDisplay(bool isShown)
    {
        if (isShown)
        {
            _game.PopInteractionLock(GameManager.TalkLock);
        }
        else
        {
            _game.PushInteractionLock(GameManager.TalkLock);
        }

        _uiRegistry.ShowPlayerHUD(isShown);
        _uiRegistry.SetCursorLock(true);
    }

    private void Hold(PlayerManager? player)
    {
        if (holds.Length == 0 || player != null == _held.IsAlive())
        {
            return;
        }

        if (_held.IsAlive())
        {
            _held.Object.Destroy();
            _held = null;
            _arms?.Layers[ClipPlayer.BearingLayer].FadeTo(0f, 0.25f);
        }
        else if (player!.Animator?.Playback is { } body && HeldThing.Give(body, holds) is { } picture)
        {
            (_held, _arms, picture.IsLookedAt) = (picture, body, true);
            body.Layers[ClipPlayer.BearingLayer].Parts = BodyParts.RightArm;
            body.Play(Host.Animation.ClipOf(HoldsUp), layer: ClipPlayer.BearingLayer);
        }
    }

    private void Hum(float away)
    {
        if (sound.Length > 0 && Time.Now >= _soundAt)
        {
            _soundAt = Time.Now + 0.5 + 2.0 * away / heardWithin;
            _audio.PlaySFXAtPosition(sound, Transform.Position);
        }
    }

    private void Advise(float away, float turned)
    {
        if (Time.Now >= _callsAt)
        {
            _callsAt = Time.Now + SecondsBetweenCalls;
            Say(away >= heardWithin * 0.5f ? "far" : away >= within ? "near" : turned >= degrees ? "aside" : "");
        }
    }
}
