using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.Game.Combat.Attacks;

/// <content>A blow that met nobody is only called one where everybody sees the air between the two.</content>
public abstract partial class CharacterCombat
{
    private const float SeenGap = 0.08f;

    /// <summary>For so long hand or foot may still go on into him who has just stepped aside.</summary>
    private const double GoesOn = 0.13;

    /// <summary>The word stands over a head, and hides nobody.</summary>
    private const float OverHead = 0.3f, WordSize = 0.65f;

    private Missed? _missed;

    private readonly record struct Missed(BlowTouch Part, Hitbox Hitbox, Collider Other, Vector3 Place, double At);

    /// <summary>Says it once the blow has passed him, and not at all if it touches him on its way.</summary>
    private void FollowMiss()
    {
        if (_missed is not { } miss)
        {
            return;
        }

        if (!miss.Other.IsAlive() || !miss.Other.Object.IsActive || !miss.Hitbox.IsAlive() || GetCachedCombatState(miss.Other.Transform) is { IsDead: true }
            || GapTo(miss.Other, miss.Part, miss.Hitbox, out _) <= SeenGap)
        {
            _missed = null;
        }
        else if (Time.Now - miss.At > GoesOn)
        {
            _missed = null;
            _feel.ShowText(Host.Texts.Get("FIGHT_MISS"), miss.Place with { Y = miss.Other.Bounds.Max.Y + OverHead }, new Color(1f, 0.2f, 0.2f, 1f), WordSize);
        }
    }
}
