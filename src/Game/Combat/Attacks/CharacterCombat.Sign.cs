using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Cameras;
using Corvane.Engine.Effects;

namespace Corvane.Game.Combat.Attacks;

/// <content>The red star that says: a blow is coming.</content>
public abstract partial class CharacterCombat
{
    /// <summary>Where it hangs for a blow from outside the picture: beside the player's head, on the side that it comes from.</summary>
    private const float BesideHead = 0.5f, UnderHead = 0.3f;

    /// <summary>Nearer to the eye the star shrinks, or it would hide the fight.</summary>
    private const float FullSizeFrom = 4.5f, LeastSize = 0.2f;

    private SceneObject? _sign;
    private EffectEmitter? _star;

    /// <returns>False when it hangs there already.</returns>
    private protected bool ShowSign()
    {
        if (_sign.IsAlive())
        {
            return false;
        }

        _sign = _effects.GetInactive("ApproachingAlert");
        _star = _sign?.GetBelow<EffectEmitter>(true);
        PlaceSign();
        _sign?.SetActive(true);
        return true;
    }

    private protected void HideSign()
    {
        if (_sign.IsAlive())
        {
            _effects.ReturnToPool(_sign);
        }

        _sign = null;
    }

    private void PlaceSign()
    {
        if (!_sign.IsAlive())
        {
            return;
        }

        Vector3 place = HeadOf(this);
        if (Host.Cameras.Main is { } eye && !IsSeen(eye, place) && ComboTarget?.Object.Get<PlayerCombat>() is { } player)
        {
            Vector3 way = Maths.Normalize(Maths.Level(Transform.Position - player.Transform.Position));
            place = HeadOf(player) + way * BesideHead - Vector3.UnitY * UnderHead;
        }

        _sign.Transform.Position = place;
        _star?.Scale = SizeSeenFrom(Host.Cameras.Main, place);
    }

    /// <summary>The share of its size that something over a fight keeps, so that it never fills the picture.</summary>
    internal static float SizeSeenFrom(SceneCamera? eye, Vector3 place) =>
        eye == null ? 1f : Math.Clamp(Vector3.Distance(eye.Transform.Position, place) / FullSizeFrom, LeastSize, 1f);

    private static Vector3 HeadOf(CharacterCombat fighter) =>
        fighter._animationPlayer?.SocketOf(Bone.Head).Transform.Position ?? fighter.Transform.Position + Vector3.UnitY * 1.5f;

    private static bool IsSeen(SceneCamera eye, Vector3 place) => eye.WorldToShare(place) is { Z: > 0f, X: > 0f and < 1f, Y: > 0f and < 1f };
}
