using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Fighters.Bosses.Habits;

namespace Corvane.Game.Fighters.Bosses;

/// <content>What one can read in him. He begins with it where it can't hurt anybody.</content>
public sealed partial class BossAI
{
    private const float LessonDistance = 2.4f;

    [Authored] private ClipTransition? _lesson = null;
    [Authored] private string _lessonSFXKey = "";

    /// <summary>How he stands there when he has no strength left.</summary>
    [Authored] private ClipTransition? _outOfBreath = null;

    private LeaderHabit? _habit;
    private bool _hasTaught;

    /// <summary>He can do nothing for a while, and it shows.</summary>
    internal void GetBreathBack(float seconds)
    {
        _attackRecoveryEndTime = Time.Now + seconds;
        _attackCooldownTimer = seconds;
        if (_outOfBreath?.Clip is { } clip && CurrentState == State.Circling)
        {
            Gesture(clip);
        }
    }

    /// <summary>He is busy with something of his own, and strikes nobody meanwhile.</summary>
    internal void Perform(string clip, float seconds)
    {
        _attackRecoveryEndTime = Time.Now + seconds;
        _attackCooldownTimer = seconds;
        if (Host.Animation.ClipOf(clip) is { } shown)
        {
            Gesture(shown);
        }
    }

    /// <summary>Something takes his mind off the fight, unless he is striking. He looks there, and everybody may hit him.</summary>
    internal bool Distract(MotionClip look, Vector3 from)
    {
        if (CurrentState != State.Circling || IsInCombo || !Body.IsFree)
        {
            return false;
        }

        _attackRecoveryEndTime = Time.Now + look.Length;
        _attackCooldownTimer = look.Length;
        Transform.Yaw = Maths.Yaw(Maths.Level(from - Transform.Position));
        Gesture(look);
        return true;
    }

    internal override void FaceTarget(Transform? target)
    {
        if (!IsInCombo || _habit == null || target == null || _habit.Sees(target, _currentAttack!))
        {
            base.FaceTarget(target);
        }
    }

    protected override void OnAttackLanded(Attack attack)
    {
        base.OnAttackLanded(attack);
        if (_isUnblockable)
        {
            TakeHold(CombatTarget);
        }

        _habit?.OnLanded(attack);
    }

    /// <summary>Each of a leader's blows is heavy enough; this one only says that hiding is no answer.</summary>
    private protected override float HoldShare => 0.5f;

    private protected override MotionClip? FightingStance => _habit?.Stance;

    /// <summary>No text ever explains it.</summary>
    private void Teach()
    {
        if (_hasTaught || CurrentState != State.Circling || CombatTarget is not { } pupil)
        {
            return;
        }

        _hasTaught = true;
        if (_lesson?.Clip is { } clip && Maths.Level(pupil.Position - Transform.Position).Length() >= LessonDistance)
        {
            FaceTarget(pupil);
            Gesture(clip);
            PlayVoice(_lessonSFXKey);
        }
    }
}
