using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Social;

namespace Corvane.Game.Fighters.Allies;

/// <content>While the player stands about his friends don't stand round him like guards: they talk, look at their phones, look round.</content>
public sealed partial class AllyAI
{
    /// <summary>So long he stands before he takes his ease; who shuffles faster than this isn't standing.</summary>
    private const float SecondsToRest = 0.7f, Shuffles = 0.15f;

    /// <summary>Degrees that two who talk may stand open; and how far from the lens somebody turns who looks round.</summary>
    private const float Open = 28f, LeastRound = 25f, MostRound = 80f;

    /// <summary>How often he looks round instead of at the player.</summary>
    private const float ShareRound = 0.5f;

    private Waiter? _waiter;
    private double _restsAt;

    /// <summary>Degrees from the lens; nothing while he minds the player.</summary>
    private float? _looksRound;

    private MotionClip? Relax(bool mayRest)
    {
        if (_animationPlayer == null || !mayRest || _figure is { IsActed: true } || PlanarVelocity.LengthSquared() > Shuffles * Shuffles)
        {
            _restsAt = Time.Now + SecondsToRest;
            _waiter?.Stop();
            return null;
        }

        if (Time.Now < _restsAt)
        {
            return null;
        }

        _waiter ??= new Waiter(Host, _company, _animationPlayer) { MaySquat = true };
        if (_waiter.Wait())
        {
            _looksRound = Host.ShowChance.Happens(ShareRound) ? Host.ShowChance.Between(LeastRound, MostRound) : null;
        }

        return _waiter.Clip;
    }

    /// <summary>Which way he turns who has stopped with the player: to whom he talks with, to what the player has come for, into the street or to him.</summary>
    private Vector3 LookWhileStanding(Transform player, Vector3 toPlayer, Vector3 eye)
    {
        if (_waiter?.Partner is { } partner)
        {
            return Maths.Level(partner.Position - Transform.Position);
        }

        if (_besides.TurnedTo is { } there && Maths.Level(there - Transform.Position) is var towards && towards.Length() > Beside)
        {
            return towards;
        }

        if (_looksRound is not { } round || _waiter?.Clip == null)
        {
            return toPlayer;
        }

        Vector3 toLens = Maths.Level(eye - Transform.Position), right = Vector3.Cross(Vector3.UnitY, toLens);
        bool isOnRight = Vector3.Dot(Transform.Position - player.Position, right) > 0f;
        return Vector3.Transform(Maths.Normalize(toLens), Maths.Turn(isOnRight ? round : -round));
    }

    private void LookAround(bool hasOtherWorries)
    {
        if (_attention != null)
        {
            _attention.IsElsewhere = hasOtherWorries || _waiter?.IsReading == true;
            _attention.Partner = hasOtherWorries ? null : _waiter?.Partner;
        }
    }
}
