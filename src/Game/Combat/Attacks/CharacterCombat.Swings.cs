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

    /// <summary>Half the width of what fist or foot leaves in the air, and the least way that leaves anything, in metres.</summary>
    private const float FistWidth = 0.075f, FootWidth = 0.11f, LeastSwing = 0.04f;

    /// <summary>A blow that has landed goes on for a moment; drawn back, it leaves nothing.</summary>
    private const float FollowThrough = 0.05f;

    private Action? _swing;
    private Effect? _swish;
    private Transform? _swung;
    private Vector3 _swungFrom;
    private float _swishWidth;
    private double _swungUntil;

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
        if (_animationPlayer == null || _currentAttack is not { ActiveHitboxes.Length: > 0 } blow
            || new BlowTouch(blow, blow.ActiveHitboxes[0]) is not { Joint: { } joint and not Bone.Hips } part)
        {
            return;
        }

        _swung = _animationPlayer.SocketOf(joint).Transform;
        _swungFrom = _swung.Position;
        _swishWidth = (part.IsFoot ? FootWidth : FistWidth) * Body.Size;
        _swungUntil = Time.Now + SwingLead + FollowThrough;
        _swish = Host.Effects.Play("LimbTrail", _swungFrom, Transform.Forward);
    }

    /// <summary>The air shows which way hand or foot has come, seen from wherever the eye is.</summary>
    private void FollowSwing()
    {
        if (_swish == null)
        {
            return;
        }

        if (Time.Now > _swungUntil || !_swung.IsAlive() || Host.Cameras.Main is not { } eye)
        {
            EndSwish();
            return;
        }

        Vector3 at = _swung.Position, way = at - _swungFrom;
        if (way.Length() > LeastSwing)
        {
            Vector3 across = Maths.Normalize(Vector3.Cross(way, eye.Transform.Position - at)) * _swishWidth;
            _swish.Sweep(at + across, at - across);
            _swungFrom = at;
        }
    }

    private void EndSwish()
    {
        _swish?.Stop();
        _swish = null;
    }
}
