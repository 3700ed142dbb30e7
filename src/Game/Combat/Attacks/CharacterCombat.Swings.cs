using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Effects;

namespace Corvane.Game.Combat.Attacks;

/// <content>What is heard and seen of a blow before it lands.</content>
public abstract partial class CharacterCombat
{
    /// <summary>A swing is loudest after so many seconds: whoever dodges by ear dodges at contact.</summary>
    private const float SwingLead = 0.13f;

    /// <summary>What a foot leaves in the air is wider than what a fist does; what hardly moves leaves nothing, in metres.</summary>
    private const float FootWidth = 1.4f, LeastSwing = 0.02f;

    /// <summary>A blow that has landed goes on for a moment; drawn back, it leaves nothing.</summary>
    private const float FollowThrough = 0.03f;

    private Action? _swing;
    private Effect? _swish;
    private Transform? _swung;
    private Vector3 _swungFrom;

    /// <summary>In the time of its clip.</summary>
    private float _swungUntil;

    /// <summary>Lets a blow be heard just before it lands, wherever in its clip that is and however fast it plays.</summary>
    private void AddSwing(ClipState state, float contact)
    {
        float length = state.Clip?.Length ?? 0f;
        float share = length > 0f ? contact - SwingLead * state.Speed / length : 0f;
        if (share > 0f)
        {
            state.Events.Add(share, _swing ??= Swing);
        }
        else
        {
            Swing();
        }
    }

    private void Swing()
    {
        _audio.PlaySFXAtPosition(_currentAttack is { SwingSound.Length: > 0 } attack ? attack.SwingSound : "Woosh", Transform.Position);
        EndSwish();
        if (_animationPlayer == null || _currentAttack is not { ActiveHitboxes.Length: > 0 } blow || _hitState is not { } state)
        {
            return;
        }

        _swungUntil = NextHitOf(blow, state.Time, out HitboxId hitbox) + (FollowThrough * blow.Speed);
        if (new BlowTouch(blow, hitbox) is { Joint: { } joint and not Bone.Hips } part)
        {
            _swung = _animationPlayer.SocketOf(joint).Transform;
            _swungFrom = _swung.Position;
            _swish = Host.Effects.Play("LimbTrail", _swungFrom, Transform.Forward);
            _swish?.Scale = Body.Size * (part.IsFoot ? FootWidth : 1f);
        }
    }

    /// <summary>The air shows which way hand or foot has come.</summary>
    private void FollowSwing()
    {
        if (_swish == null)
        {
            return;
        }

        if (_hitState is not { IsCurrent: true } state || state.Time > _swungUntil || !_swung.IsAlive())
        {
            EndSwish();
            return;
        }

        Vector3 at = _swung.Position;
        if (Vector3.Distance(at, _swungFrom) > LeastSwing)
        {
            _swish.Sweep(at, at);
            _swungFrom = at;
        }
    }

    private void EndSwish()
    {
        _swish?.Stop();
        _swish = null;
    }
}
