using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Props;

namespace Corvane.Game.Combat.Blows;

/// <content>How the body reels, is pushed, sways, falls, lies and gets up.</content>
public sealed partial class FighterBody
{
    private const float FastestPushMetresPerSecond = 50f;

    /// <summary>From one clip to the next.</summary>
    private const float RecoveryFadeSeconds = 0.2f, CutFadeSeconds = 0.05f, FallFadeSeconds = 0.08f;
    private const float SitFadeSeconds = 0.4f, RiseFadeSeconds = 0.12f;

    /// <summary>A kick at somebody on the ground takes so long.</summary>
    private const float LastKickSeconds = 0.42f;

    private const double BetweenRooms = 0.1;

    private readonly ChangingWait _pause = new();
    private readonly RepeatedRoutine _reeling, _push, _stun, _fall;
    private (float Seconds, float FreeFrom) _reel;
    private (Vector3 Velocity, float Seconds) _shove;
    private (float Fall, float Lying, ClipTransition? Rise) _rest;
    private double _stunnedUntil, _nextRoom;
    private double _risesAt;

    /// <summary>Whether he gets up, or will before a kick could reach him on the ground.</summary>
    /// <param name="seconds">Until somebody is near enough to kick.</param>
    public bool IsAboutToStandWithin(float seconds) => State == FighterState.Rising || (State is FighterState.Lying && _risesAt - Time.Now < seconds + LastKickSeconds);

    /// <summary>How much longer somebody who lies stays there.</summary>
    public float SecondsToRise => State == FighterState.Lying ? MathF.Max(0f, (float)(_risesAt - Time.Now)) : 0f;

    /// <summary>What is seen of a stun; without it he stands still.</summary>
    public MotionClip? Dizzy { get; set; }

    /// <summary>A push goes so many times less far.</summary>
    public float PushResistance { get; set; } = 1f;

    /// <summary>Whether somebody who reels may already guard or dodge.</summary>
    [NotAuthored]
    public bool CanBreakFree { get; private set; }

    /// <summary>Raised when he has got up by himself.</summary>
    public event Action? StoodUp;

    private HitReactions? Reactions => Fighter?.Reactions;

    /// <summary>Legs in a fight stand wider than at other times: chairs and crates give way to them, and to whoever reels.</summary>
    private void MakeRoom()
    {
        if (Time.Now >= _nextRoom && !IsDown && (State == FighterState.Hit || _fights.IsCombatModeEnabled))
        {
            _nextRoom = Time.Now + BetweenRooms;
            LooseThings.MakeRoom(Host.Physics, Transform.Position, _audio, _standing);
        }
    }

    /// <summary>The reaction to a blow, without its damage.</summary>
    public void Reel(HitData hit)
    {
        if (IsDown || State == FighterState.Paired)
        {
            return;
        }

        _stun.Stop();
        _reeling.Stop();
        _push.Stop();
        CanBreakFree = false;
        Change(FighterState.Hit);
        ClipState? answer = _clips != null && Reactions != null ? Reactions.Play(_clips, hit, Transform) : null;
        _combat?.CarryBy(answer);
        ApplyHitRagdollReaction(hit);
        float left = answer == null ? 0f : answer.Length - answer.Time;
        _reel = Fighter?.HeldBy(hit, left) ?? (left, 1f);
        _reeling.Start();
        if (hit.KnockbackForce.LengthSquared() > 0.1f)
        {
            _mayMeetWall = CanMeetWall(hit);
            _shove = ((Reactions?.PushOf(hit, Transform) ?? hit.KnockbackForce) / PushResistance, hit.KnockbackDuration);
            _push.Start();
        }
    }

    /// <summary>Can do nothing for a while. Blows in between are felt and don't end it.</summary>
    /// <param name="afterReeling">A blow that he reels from is seen to its end first.</param>
    public void Stun(float seconds, bool afterReeling = false)
    {
        if (IsDown || State is FighterState.Paired or FighterState.Stunned || seconds <= 0f)
        {
            return;
        }

        _stunnedUntil = Time.Now + seconds;
        if (!afterReeling || State != FighterState.Hit)
        {
            Sway();
        }
    }

    public void EndStun()
    {
        _stunnedUntil = 0.0;
        _stun.Stop();
        End(FighterState.Stunned);
    }

    /// <summary>Falls, away from where the blow came, and lies until <see cref="GetUpAfter"/>.</summary>
    /// <param name="clip">The fall, if it isn't the one that suits the direction.</param>
    /// <returns>How long the fall takes.</returns>
    public float Fall(in HitData hit, ClipTransition? clip = null) =>
        Fall(FighterState.Falling, hit, clip ?? Reactions?.Knockdown.GetKnockdownClip(Maths.Level(hit.HitDirection), Transform));

    /// <summary>Falls for good. Somebody who lies already stays as he lies.</summary>
    /// <param name="otherwise">The fall of a body that has none of its own.</param>
    /// <returns>How long it takes.</returns>
    public float Die(in HitData hit, ClipTransition? otherwise = null)
    {
        if (!IsDown)
        {
            return Fall(FighterState.Dead, hit, Reactions?.Knockdown.GetKnockdownClip(Maths.Level(hit.HitDirection), Transform) ?? otherwise);
        }

        _fall.Stop();
        Change(FighterState.Dead);
        _ragdoll?.FadeMuscles(0f, LimpAfter);
        return _clips?.Current is { HasEnded: false } lying ? MathF.Max(0f, lying.Length - lying.Time) : 0f;
    }

    /// <summary>Sits down for good, without a blow.</summary>
    public void SitDown(MotionClip clip)
    {
        if (IsDown)
        {
            return;
        }

        _stun.Stop();
        _push.Stop();
        _stunnedUntil = 0.0;
        Pair?.End();
        Change(FighterState.Dead);
        _clips?.Layers[ClipPlayer.HitLayer].FadeTo(0f, FallFadeSeconds);
        _clips?.Play(clip, SitFadeSeconds, fromStart: true);
    }

    /// <summary>Lets somebody who has fallen get up.</summary>
    /// <param name="fall">How much of the fall is still to come.</param>
    /// <param name="rise">The clip for it, if it isn't the one that suits the direction.</param>
    public void GetUpAfter(float fall, float lying, Vector3 hitDirection, ClipTransition? rise = null)
    {
        _risesAt = Time.Now + fall + MathF.Max(0f, lying);
        _rest = (fall, lying, rise ?? Reactions?.Knockdown.GetStandUpClip(Maths.Level(hitDirection), Transform));
        _fall.Start();
    }

    /// <summary>Whatever a blow did to him is over at once.</summary>
    public void Recover()
    {
        _stun.Stop();
        _fall.Stop();
        _stunnedUntil = 0.0;
        Pair?.End();
        _ragdoll?.End(HandBackTime);
        Change(FighterState.Free);
    }

    private float Fall(FighterState state, in HitData hit, ClipTransition? clip)
    {
        _stun.Stop();
        _push.Stop();
        _fall.Stop();
        _stunnedUntil = 0.0;
        Pair?.End();
        Change(state);
        if (_clips == null || clip?.Motion is not { } fall)
        {
            return 0f;
        }

        _clips.Layers[ClipPlayer.HitLayer].FadeTo(0f, FallFadeSeconds);
        ClipState playing = _clips.Play(fall, FallFadeSeconds, fromStart: true);
        if (_ragdoll != null && clip.Clip != null && !(DiesByClip && state == FighterState.Dead))
        {
            _combat?.CarryBy(null);
            ActivateRagdoll(hit, clip.Clip);
        }
        else
        {
            _combat?.CarryBy(playing);
        }

        return playing.Length;
    }

    private void EndReeling()
    {
        _reeling.Stop();
        _push.Stop();
        CanBreakFree = false;
        _clips?.Layers[ClipPlayer.HitLayer].FadeTo(0f, State == FighterState.Free ? RecoveryFadeSeconds : CutFadeSeconds);
    }

    private void Sway()
    {
        Change(FighterState.Stunned);
        if (Dizzy != null)
        {
            _clips?.Play(Dizzy, 0.1f);
        }

        _stun.Start();
    }

    private IEnumerable Stunned()
    {
        while (Time.Now < _stunnedUntil)
        {
            yield return null;
        }

        End(FighterState.Stunned);
    }

    private IEnumerable Reeling()
    {
        (float seconds, float freeFrom) = _reel;
        for (float elapsed = 0f; elapsed < seconds; elapsed += Time.FrameTime)
        {
            CanBreakFree |= elapsed >= seconds * freeFrom;
            yield return null;
        }

        if (Time.Now < _stunnedUntil)
        {
            Sway();
        }
        else
        {
            End(FighterState.Hit);
        }
    }

    private IEnumerable Pushed()
    {
        (Vector3 velocity, float duration) = _shove;
        if (velocity.Length() > FastestPushMetresPerSecond)
        {
            velocity = Vector3.Normalize(velocity) * FastestPushMetresPerSecond;
        }

        for (float elapsed = 0f; elapsed < duration; elapsed += Time.FrameTime)
        {
            float t = elapsed / duration;
            _body?.Move(velocity * ((1f - t * t) * Time.FrameTime));
            if (MeetsWall(velocity))
            {
                yield break;
            }

            yield return null;
        }
    }

    private IEnumerable LieAndRise()
    {
        (float fall, float lying, ClipTransition? rise) = _rest;
        yield return _pause.For(_ragdoll is { HasBody: true } ? fall + MathF.Min(0f, lying - GatheringTime) : fall);
        Change(FighterState.Lying);
        if (_ragdoll is { HasBody: true })
        {
            yield return _pause.For(lying - GatheringTime);
            for (float waited = 0f; IsRagdollAirborne() && waited < LongestLying; waited += Time.FrameTime)
            {
                yield return null;
            }

            rise = GatherRagdoll(rise);
            yield return _pause.For(GatheringTime);
            HandBack(rise?.Clip);
        }
        else
        {
            yield return _pause.For(lying);
        }

        Change(FighterState.Rising);
        if (_clips != null && rise?.Motion is { } clip)
        {
            ClipState state = _clips.Play(clip, _ragdoll is { Blend: > 0f } ? 0f : RiseFadeSeconds, fromStart: true);
            _combat?.CarryBy(state);
            yield return _pause.For(state.Clip?.TimeOf("up") ?? state.Length);
        }

        // The rest of the clip is only for somebody who has nothing better to do.
        End(FighterState.Rising);
        StoodUp?.Invoke();
    }
}
