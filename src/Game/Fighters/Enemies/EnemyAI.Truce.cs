using Corvane.Engine.Animation;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Enemies;

/// <content>He stops fighting for a moment, because something else comes first.</content>
public partial class EnemyAI
{
    private double _truceUntil = double.NegativeInfinity;
    private bool _isSpared;

    /// <summary>Whether something else comes first just now.</summary>
    public bool HasTruce => Time.Now < _truceUntil;

    /// <summary>Whether nobody can hit him until then: so long he strikes nobody either.</summary>
    private bool IsOutOfFight => _isSpared && HasTruce;

    /// <summary>Whether nobody strikes him while he lies there.</summary>
    internal bool IsSparedOnFloor { get; set; }

    /// <param name="clip">What he does meanwhile, if he is on his feet.</param>
    /// <param name="isSpared">Whether nobody can hit him then.</param>
    internal void KeepTruce(MotionClip? clip, float seconds, bool isSpared)
    {
        if (CurrentState == State.Dead || !IsInCombat)
        {
            return;
        }

        (_truceUntil, _isSpared) = (Time.Now + seconds, isSpared);
        if (Body.IsFree || Body.State == FighterState.Attacking)
        {
            InterruptAttack();
            TransitionToEnemyState(State.Circling);
            if (clip != null)
            {
                Gesture(clip, seconds);
            }
        }

        _attackRequestTimer = _attackCooldownTimer = seconds;
    }
}
