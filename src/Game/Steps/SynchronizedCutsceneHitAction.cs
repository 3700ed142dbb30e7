using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Sound;
using Corvane.Game.Core.Audio;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Staging;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>One blow in a scene: at the frame of contact the other one reacts, and it is heard. Nobody loses any health.</summary>
public sealed class SynchronizedCutsceneHitAction : ActionTask
{
    public SceneObject? attacker;
    public SceneObject? victim;
    public MotionClip? attackerHitClip;
    public MotionClip? victimReactionClip;
    public float fadeDuration = 0.25f;
    public float attackerHitSpeed = 1f;
    public float victimReactionSpeed = 1f;

    /// <summary>The frame of the hit clip in which the blow lands.</summary>
    public int contactFrame = 21;
    public bool faceEachOther;
    public SoundClip? hitSfx;
    public bool applyVictimRootMotion;

    /// <summary>The victim stays as the blow has left him.</summary>
    public bool freezeVictimLastPose;

    private ClipPlayer? _striker, _struck;
    private SimpleClipPlayer? _strikersIdle, _strucksIdle;
    private ClipState? _hit, _reaction;
    private (bool Moves, Transform? Moved)? _before;

    private float Fade => MathF.Max(0f, fadeDuration);

    public override string Summary => $"{attacker?.Name ?? "Attacker"} -> {victim?.Name ?? "Victim"}";

    protected override void Execute()
    {
        (_hit, _reaction, _before) = (null, null, null);
        float contact = attackerHitClip == null ? -1f : contactFrame / attackerHitClip.FrameRate;
        if (attacker == null || victim == null || attacker == victim || attackerHitClip == null || victimReactionClip == null
            || !(attackerHitSpeed > 0f) || !(victimReactionSpeed > 0f) || contact < 0f || contact >= attackerHitClip.Length)
        {
            Fail("Missing or invalid cutscene configuration.");
            return;
        }

        (_striker, _struck) = (attacker.GetBelow<ClipPlayer>(), victim.GetBelow<ClipPlayer>());
        if (_striker == null || _struck == null)
        {
            Fail("Both characters need a ClipPlayer.");
            return;
        }

        _strikersIdle = SimpleClipPlayer.Suspend(_striker);
        if (faceEachOther)
        {
            FaceCharactersAction.Face(attacker, victim);
        }

        _hit = Play(_striker, _strikersIdle, attackerHitClip, attackerHitSpeed);
        _hit.Events.Clear();
        if (contactFrame == 0)
        {
            StartReaction();
        }
        else
        {
            _hit.Events.Add(contact / attackerHitClip.Length, StartReaction);
        }
    }

    protected override void OnFrame()
    {
        if (_hit is not { IsCurrent: true })
        {
            // Somebody else has taken the striker's body.
            EndAction(false);
        }
        else if (_hit.NormalizedTime >= 1f && _reaction is not { IsCurrent: true, NormalizedTime: < 1f })
        {
            // Whoever has gone meanwhile, or does something else by now, isn't waited for.
            EndAction(_reaction != null);
        }
    }

    protected override void OnStop(bool interrupted)
    {
        _hit?.Events.Clear();
        bool freezes = freezeVictimLastPose && !interrupted && _reaction != null && (_strucksIdle != null || _struck!.Get<StageActor>() != null);
        if (freezes)
        {
            (_reaction!.Time, _reaction.Speed) = (_reaction.Length, 0f);
        }

        if (_before is { } before && _struck is { IsDestroyed: false })
        {
            (_struck.MovesBody, _struck.Moved) = before;
        }

        GiveBack(_striker, _strikersIdle, _hit);
        if (!freezes)
        {
            GiveBack(_struck, _strucksIdle, _reaction);
        }

        (_hit, _reaction, _strikersIdle, _strucksIdle, _before) = (null, null, null, null, null);
    }

    /// <summary>The blow, its sound and what it does come in the same frame.</summary>
    private void StartReaction()
    {
        if (_reaction != null || _struck is not { IsDestroyed: false } struck)
        {
            return;
        }

        _strucksIdle = SimpleClipPlayer.Suspend(struck);
        if (applyVictimRootMotion)
        {
            _before = (struck.MovesBody, struck.Moved);
            (struck.MovesBody, struck.Moved) = (true, victim!.Transform);
        }

        _reaction = Play(struck, _strucksIdle, victimReactionClip!, victimReactionSpeed);
        if (hitSfx != null)
        {
            Service<AudioManager>()?.PlaySFX(hitSfx, 1f);
        }
    }

    /// <summary>
    /// Who has lent his pose has nothing else to do. The player stands by himself all the time, and in a picture people hold things
    /// and fold their arms: there the blow covers it.
    /// </summary>
    private ClipState Play(ClipPlayer body, SimpleClipPlayer? idle, MotionClip clip, float speed)
    {
        int layer = ClipPlayer.BodyLayer;
        StageActor? actor = body.Get<StageActor>();
        if (idle == null || actor != null)
        {
            layer = ClipPlayer.StoryLayer;
            actor?.EndGesture();
            body.Layers[layer].Parts = BodyParts.All;
        }

        ClipState state = body.Play(clip, Fade, layer, true);
        (state.Speed, state.IsLooping) = (speed, false);
        return state;
    }

    private void GiveBack(ClipPlayer? body, SimpleClipPlayer? idle, ClipState? played)
    {
        SimpleClipPlayer.GoOn(idle);
        if (played == null || body is not { IsDestroyed: false } || body.Layers[ClipPlayer.StoryLayer].Current != played)
        {
            return;
        }

        if (body.Get<StageActor>() is { } actor)
        {
            actor.TakePose(Fade);
        }
        else
        {
            body.Layers[ClipPlayer.StoryLayer].FadeTo(0f, Fade);
        }
    }
}
