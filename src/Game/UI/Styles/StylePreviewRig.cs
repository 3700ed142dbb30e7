using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.UI.Styles;

/// <summary>
/// Shows chains of blows on two people far below the town, each blow at the moment at which it would come in a fight. It goes
/// by the clock that runs on while the game is paused.
/// </summary>
public sealed class StylePreviewRig : Component
{
    private const string Picture = "style preview";

    private const float SlowestSpeed = 0.1f, SlowestClip = 0.05f;
    private const float SecondsBetweenChains = 0.4f, SecondsBeforeStrike = 0.12f, FadeSeconds = 0.08f;

    /// <summary>How far before him the other one stands, and the middle of the picture lies.</summary>
    private const float OtherAheadMetres = 1.25f, LookAheadMetres = 0.85f;

    /// <summary>So long before it touches, a blow no longer changes its way.</summary>
    private const float CalmSeconds = 0.05f;

    public AssetKey<Template> previewCharacterTemplate;

    /// <summary>Where nobody else can be in the picture.</summary>
    public Vector3 worldOffset = new(0f, -5000f, 0f);
    public Vector2 textureSize = new(768f, 512f);
    public Vector3 cameraLocalPosition = new(3.1f, 1.15f, 0.35f);
    public float lookAtHeight = 0.92f;
    public float fieldOfView = 40f;
    public Color background = Color.Clear;
    public HitReactions? reactions;

    private SceneObject? _stage;
    private ClipPlayer? _fighter, _other;
    private Routine? _playback;
    private float _speedScale = 1f;

    /// <summary>None without anybody to show.</summary>
    [NotAuthored]
    public LivePicture? Texture { get; private set; }

    [NotAuthored]
    public float SpeedScale
    {
        get => _speedScale;
        set => _speedScale = MathF.Max(SlowestSpeed, value);
    }

    /// <summary>Whom the picture shows from now on.</summary>
    public void Cast(CharacterBaseStats? fighter, CharacterBaseStats? other)
    {
        Dress(_fighter, fighter);
        Dress(_other, other);
    }

    /// <param name="onNodeStarted">Hears the number of each blow as it begins.</param>
    public void PlayCombo(CombatStance style, IReadOnlyList<Attack> chain, Action<int>? onNodeStarted)
    {
        StopPlayback();
        if (chain.Count > 0 && _fighter != null)
        {
            _playback = Run(Repeat(style, chain, onNodeStarted));
        }
    }

    public void StopPlayback()
    {
        _playback?.Stop();
        _playback = null;
    }

    protected override void OnWake()
    {
        if (Host.Assets.Get(previewCharacterTemplate) is not { } template)
        {
            Log.Warning("[StylePreviewRig] No preview character is assigned: the preview is disabled.");
            return;
        }

        _stage = World.Create("StylePreviewStage", scene: Object.Scene);
        _stage.Transform.Position = worldOffset;
        _fighter = World.Copy(template, _stage.Transform, worldOffset, Quaternion.Identity, true).Get<ClipPlayer>();
        _other = World.Copy(template, _stage.Transform, worldOffset + Vector3.UnitZ * OtherAheadMetres, Maths.Turn(180f), true).Get<ClipPlayer>();
        SceneObject eye = World.Create("StylePreviewCamera", _stage.Transform, active: false);
        Vector3 from = worldOffset + cameraLocalPosition, to = worldOffset + new Vector3(0f, lookAtHeight, LookAheadMetres);
        eye.Transform.Place(from, Maths.Look(to - from));
        SceneCamera camera = eye.Add<SceneCamera>();
        (camera.FieldOfView, camera.Far) = (fieldOfView, 12f);
        PictureCamera picture = eye.Add<PictureCamera>();
        (picture.Picture, picture.Width, picture.Height, picture.IsLive, picture.Background) = (Picture, Math.Max(64, (int)textureSize.X), Math.Max(64, (int)textureSize.Y), true, background);
        eye.SetActive(true);
        Texture = new LivePicture(Picture, picture.Width, picture.Height);
    }

    protected override void OnEnable() => _stage?.SetActive(true);

    protected override void OnDisable()
    {
        StopPlayback();
        if (_stage is { IsDestroyed: false })
        {
            _stage.SetActive(false);
        }
    }

    protected override void OnDestroy() => _stage?.Destroy();

    private static void Dress(ClipPlayer? body, CharacterBaseStats? who)
    {
        if (who != null && body?.Object.GetBelow<PersonFigure>() is { } figure)
        {
            figure.Person = who.characterSprite.Length > 0 ? who.characterSprite : who.characterId;
        }
    }

    private void Stand(MotionClip? idle, MotionClip? otherIdle)
    {
        Place(_fighter, 0f, 0f, idle);
        Place(_other, OtherAheadMetres, 180f, otherIdle ?? Host.Animation.ClipOf("street_idle"));

        void Place(ClipPlayer? body, float ahead, float yaw, MotionClip? clip)
        {
            if (body == null)
            {
                return;
            }

            body.Transform.Place(worldOffset + Vector3.UnitZ * ahead, Maths.Turn(yaw));
            body.Layers[ClipPlayer.HitLayer].Stop();
            if (clip != null)
            {
                body.Play(clip, 0.15f);
            }
        }
    }

    private IEnumerator Repeat(CombatStance style, IReadOnlyList<Attack> chain, Action<int>? onNodeStarted)
    {
        while (true)
        {
            // What a style is made for is seen on the other one: he strikes first, or has his arms up.
            bool isThrown = style.ThrowsAttackers && chain.Count == 1, isGuarding = style.BlowsToBreakGuard > 0 && chain.Count > style.BlowsToBreakGuard;
            Stand(style.IdleCombatAnimation, isGuarding ? Host.Animation.ClipOf("guard_idle") : null);
            yield return Wait.UnscaledSeconds(SecondsBetweenChains);
            if (isThrown)
            {
                _other!.Play(Host.Animation.ClipOf("street_haymaker"), FadeSeconds, fromStart: true).Speed = SpeedScale;
                yield return Wait.UnscaledSeconds(SecondsBeforeStrike / SpeedScale);
            }

            for (int i = 0; i < chain.Count; i++)
            {
                if (chain[i].Animation?.Clip is not { } clip)
                {
                    continue;
                }

                onNodeStarted?.Invoke(i);
                float speed = MathF.Max(SlowestClip, chain[i].Speed * SpeedScale);
                ClipState state = _fighter!.Play(clip, FadeSeconds, fromStart: true);
                state.Speed = speed;
                float contact = chain[i].GetHitEventTime(), end = i < chain.Count - 1 ? clip.TimeOf("cancel") ?? clip.Length : clip.Length;
                bool hasTouched = false;
                while (state is { IsCurrent: true, HasEnded: false } && state.Time < end)
                {
                    if (!hasTouched)
                    {
                        Approach(chain[i], clip, state, contact);
                    }

                    if (!hasTouched && state.Time >= contact)
                    {
                        hasTouched = true;
                        if (isGuarding && i <= style.BlowsToBreakGuard)
                        {
                            _other!.Play(Host.Animation.ClipOf(i < style.BlowsToBreakGuard ? "guard_hit" : "guard_break"), 0.04f, fromStart: true).Speed = SpeedScale;
                        }
                        else
                        {
                            Touch(chain[i], speed, isThrown);
                        }
                    }

                    yield return null;
                }
            }

            yield return Wait.UnscaledSeconds(SecondsBetweenChains);
        }
    }

    /// <summary>Makes up what is missing to where the blow wants to touch, as a fight does.</summary>
    private void Approach(Attack attack, MotionClip clip, ClipState state, float contact)
    {
        float left = contact - CalmSeconds - state.Time, frame = Time.UnscaledFrameTime * state.Speed;
        if (left <= 0f || attack.ContactDistance <= 0f)
        {
            return;
        }

        float way = clip.Move(state.Time / clip.Length, contact / clip.Length, false).Move.Z;
        float missing = _other!.Transform.Position.Z - _fighter!.Transform.Position.Z - way - attack.ContactDistance;
        _fighter.Transform.Position += Vector3.UnitZ * (missing * MathF.Min(1f, frame / left));
    }

    private void Touch(Attack attack, float speed, bool isThrown)
    {
        var hit = new HitData { Power = attack.Power, Position = attack.Position, HitDirection = Vector3.Transform(-Vector3.UnitZ, Maths.Turn(attack.ComesFrom)), KnockbackForce = Vector3.UnitZ * attack.KnockbackStrength, KnockbackDuration = attack.KnockbackDuration };
        ClipState? answer = (attack.IsKnockdownAttack || isThrown) && reactions?.Knockdown.GetKnockdownClip(hit.HitDirection, _other!.Transform)?.Clip is { } fall
            ? _other!.Play(fall, FadeSeconds, fromStart: true) : reactions?.Play(_other!, hit, _other!.Transform);
        answer?.Speed = speed;
    }
}
