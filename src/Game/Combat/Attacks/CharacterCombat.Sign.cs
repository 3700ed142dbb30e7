using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Cameras;
using Corvane.Engine.Effects;

namespace Corvane.Game.Combat.Attacks;

/// <content>The star that says who comes, small, and then when he strikes: large, with a ring that closes upon it as the blow touches.</content>
public abstract partial class CharacterCombat
{
    /// <summary>Where it hangs for a blow from outside the picture: beside the player's head, on the side that it comes from.</summary>
    private const float BesideHead = 0.5f, UnderHead = 0.44f, ChestHeight = 1.25f;

    /// <summary>Nearer to the eye the star shrinks, or it would hide the fight.</summary>
    private const float FullSizeFrom = 4.5f, LeastSize = 0.2f;

    /// <summary>So long before the touch it says: now. Until then it is a small one; the ring begins so many times as wide.</summary>
    private const float Due = 0.5f, Coming = 0.55f, RingFrom = 1.8f, AboveHead = 0.66f;

    /// <summary>So far over the head's middle it begins, above his health, and so wide it is at full size.</summary>
    private const float OverHair = 0.49f, SignRadius = 0.24f;

    /// <summary>As shares of the picture: from there on its upper right corner belongs to the counter of hits, and in a leader's fight its middle to his name and health. The upper left one is the player's.</summary>
    private const float CounterX = 0.73f, BarX = 0.29f, DisplayY = 0.8f, PortraitX = 0.24f, PortraitY = 0.84f;

    /// <summary>So far beside a head that would otherwise seem to wear it, and how fast it goes there.</summary>
    private const float BesideOthers = 0.32f, AsideRate = 14f;

    private SceneObject? _sign, _ring;
    private EffectEmitter? _star, _closing;
    private float _signAside;
    private bool _isHeavySign;

    /// <summary>Until the blow touches that the sign is for.</summary>
    private protected virtual float SecondsToStrike => SecondsToTouch;

    /// <summary>Whether his health stands at the top of the picture.</summary>
    private protected virtual bool HasBarAtTop => false;

    /// <summary>The player, if he is the one who has to see the sign.</summary>
    private protected virtual PlayerCombat? Warned => ComboTarget?.Object.Get<PlayerCombat>();

    /// <summary>Whether no guard will help against it.</summary>
    private protected virtual bool IsBeyondGuard => IsCurrentAttackUnblockable || CurrentAttack is { IsRangedProjectile: true };

    /// <returns>False when it hangs there already.</returns>
    private protected bool ShowSign()
    {
        if (_sign.IsAlive())
        {
            return false;
        }

        TakeStar();
        _signAside = 0f;
        PlaceSign();
        _sign?.SetActive(true);
        return true;
    }

    private void TakeStar()
    {
        _isHeavySign = IsBeyondGuard;
        (_sign, _star) = TakeSign(_isHeavySign ? "StrikeAlertHeavy" : "ApproachingAlert");
    }

    private (SceneObject? Sign, EffectEmitter? Star) TakeSign(string name)
    {
        SceneObject? sign = _effects.GetInactive(name);
        return (sign, sign?.GetBelow<EffectEmitter>(true));
    }

    /// <summary>Now.</summary>
    private void SayWhen()
    {
        if (IsBeyondGuard != _isHeavySign)
        {
            _effects.ReturnToPool(_sign);
            TakeStar();
        }

        (_ring, _closing) = TakeSign("StrikeRing");
        _audio.PlaySFXAtPosition(IsBeyondGuard ? "StrikeSignHeavy" : "StrikeSign", Transform.Position);
        PlaceSign();
        _sign?.SetActive(true);
        _ring?.SetActive(true);
    }

    /// <summary>Whether everybody sees that his blow is coming.</summary>
    private protected bool HasSign => _sign.IsAlive();

    /// <summary>Whether the ring closes over his head: that is looked at, and nothing else hangs there.</summary>
    internal bool HasRing => _ring.IsAlive();

    private protected void HideSign()
    {
        if (_sign.IsAlive())
        {
            _effects.ReturnToPool(_sign);
        }

        if (_ring.IsAlive())
        {
            _effects.ReturnToPool(_ring);
        }

        _sign = _ring = null;
    }

    private void PlaceSign()
    {
        if (!_sign.IsAlive())
        {
            return;
        }

        SceneCamera? eye = Host.Cameras.Main;
        Vector3 place = HeadOf(this);
        float size = SizeSeenFrom(eye, place), left = SecondsToStrike;
        bool isOutside = false;
        if (eye == null || (IsSeen(eye, place + Vector3.UnitY * AboveHead) && !IsBehindDisplay(eye, place + Vector3.UnitY * AboveHead)))
        {
            place += Vector3.UnitY * (OverHair + SignRadius * (_ring.IsAlive() ? size : size * Coming)) + AsideOfOthers(place);
        }
        else
        {
            // Of somebody right before the lens one may see all but the head, and above him hits are counted, or a leader's health is shown.
            place = Transform.Position + Vector3.UnitY * ChestHeight;
            isOutside = !IsSeen(eye, place);
            if (isOutside && ComboTarget?.Object.Get<PlayerCombat>() is { } player)
            {
                Vector3 way = Maths.Normalize(Maths.Level(Transform.Position - player.Transform.Position));
                place = HeadOf(player) + way * BesideHead;
                size = SizeSeenFrom(eye, place);
                place += Vector3.UnitY * (AboveHead * size - UnderHead);
            }
        }

        _sign.Transform.Position = place;
        if (_ring.IsAlive())
        {
            _ring.Transform.Position = place;
            _star?.Scale = size;
            _closing?.Scale = size * (1f + RingFrom * Maths.Clamp01(left / Due));
            return;
        }

        // Who comes from outside is told by the picture's edge; here one only sees when.
        _star?.Scale = isOutside ? 0f : size * Coming;
        if (left is > 0f and <= Due)
        {
            SayWhen();
        }
    }

    /// <summary>Of somebody who strikes from behind the player or his opponent it hangs on the side on which one sees him, never over the other's head.</summary>
    private Vector3 AsideOfOthers(Vector3 head)
    {
        if (Host.Cameras.Main is not { } eye || Warned is not { } player)
        {
            return Vector3.Zero;
        }

        Vector3 sight = Maths.Level(head - eye.Transform.Position), right = Maths.Normalize(new Vector3(sight.Z, 0f, -sight.X));
        float aside = AsideOf(player, eye.Transform.Position, sight, right);
        aside = aside == 0f && player.Marked is { } marked && marked != this ? AsideOf(marked, eye.Transform.Position, sight, right) : aside;
        _signAside = Maths.Lerp(_signAside, aside, 1f - MathF.Exp(-AsideRate * Time.FrameTime));
        return right * _signAside;
    }

    /// <summary>How far to the right the sign has to go for somebody who stands before its owner.</summary>
    private float AsideOf(CharacterCombat other, Vector3 eye, Vector3 sight, Vector3 right)
    {
        Vector3 way = Maths.Level(HeadOf(other) - eye);
        float share = Vector3.Dot(way, sight) / MathF.Max(sight.LengthSquared(), 1e-4f);
        if (share is <= 0.1f or >= 1f)
        {
            return 0f;
        }

        // Where his head is in the picture, as metres at the sign's distance.
        float at = Vector3.Dot(way, right) / share, free = BesideOthers / share;
        bool toRight = MathF.Abs(at) < 0.05f && _signAside != 0f ? _signAside > 0f : at <= 0f;
        return MathF.Abs(at) >= free ? 0f : toRight ? at + free : at - free;
    }

    /// <summary>The share of its size that something over a fight keeps, so that it never fills the picture.</summary>
    internal static float SizeSeenFrom(SceneCamera? eye, Vector3 place) =>
        eye == null ? 1f : Math.Clamp(Vector3.Distance(eye.Transform.Position, place) / FullSizeFrom, LeastSize, 1f);

    internal static Vector3 HeadOf(CharacterCombat fighter) =>
        fighter.Body.ShownAside + (fighter._animationPlayer?.SocketOf(Bone.Head).Transform.Position ?? fighter.Transform.Position + Vector3.UnitY * 1.5f);

    private bool IsBehindDisplay(SceneCamera eye, Vector3 place) => eye.WorldToShare(place) is { Y: > DisplayY, X: var x, Y: var y } && (x > (HasBarAtTop ? BarX : CounterX) || (x < PortraitX && y > PortraitY));

    private static bool IsSeen(SceneCamera eye, Vector3 place) => eye.WorldToShare(place) is { Z: > 0f, X: > 0f and < 1f, Y: > 0f and < 1f };
}
