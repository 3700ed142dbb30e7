using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Combat.Attacks;

/// <content>A blow of the player that does nothing says why. One that met nobody is only called a miss where everybody sees the air between the two.</content>
public abstract partial class CharacterCombat
{
    private const float SeenGap = 0.08f;

    /// <summary>For so long hand or foot may still go on into him who has just stepped aside.</summary>
    private const double GoesOn = 0.13;

    /// <summary>The word stands over a head, and hides nobody.</summary>
    private const float OverHead = 0.55f, WordSize = 0.65f;

    /// <summary>Whoever stands farther away than this was hardly meant, and nobody says the same at each of a hail of blows.</summary>
    private const float MeantWithin = 3.2f;

    /// <summary>Who stands nearer than a blow reaches, and so much, wasn't too far away, whatever else kept it from him.</summary>
    private const float SeenAir = 0.3f, ShortestReach = 1.1f;
    private protected const double BetweenWords = 0.6;

    private Missed? _missed;
    private double _toldWhyAt = double.NegativeInfinity;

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
            ShowWord("FIGHT_MISS", miss.Place with { Y = miss.Other.Bounds.Max.Y + OverHead }, miss.Other);
        }
    }

    /// <summary>The player has struck and nobody was there: if he meant somebody near, that one was too far away.</summary>
    private void TellIfTooFar(Attack attack)
    {
        if (_isPlayer && _hitEnemiesThisAttack.Count == 0 && _currentTarget?.Object.Get<Collider>() is { } meant && GetCachedCombatState(_currentTarget) is { IsDead: false, IsKnockedDown: false }
            && Maths.Level(_currentTarget.Position - Transform.Position).Length() is < MeantWithin and var away && away > MathF.Max(attack.ContactDistance, ShortestReach) + SeenAir)
        {
            TellWhy("FIGHT_TOO_FAR", meant);
        }
    }

    private protected void TellWhy(string key, Collider other)
    {
        if (Time.Now - _toldWhyAt >= BetweenWords)
        {
            _toldWhyAt = Time.Now;
            ShowWord(key, other.Transform.Position with { Y = other.Bounds.Max.Y + OverHead }, other);
        }
    }

    private void ShowWord(string key, Vector3 place, Collider over) =>
        _feel.ShowText(Host.Texts.Get(key), place, new Color(1f, 0.2f, 0.2f, 1f), WordSize, over: over.Object.GetAbove<EnemyAI>());
}
