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

    /// <summary>Degrees that two who talk stand open to the lens, and how exactly; and how far from it somebody turns who looks round.</summary>
    private const float Open = 50f, NearlyThere = 12f, LeastRound = 25f, MostRound = 80f;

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

        _waiter ??= new Waiter(Host, _waiting, _animationPlayer) { MaySquat = true };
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
            return Vector3.Transform(Vector3.UnitZ, Maths.Turn(Maths.MoveTowardAngle(Maths.Yaw(partner.Position - Transform.Position), Maths.Yaw(eye - Transform.Position), Open)));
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

    /// <summary>Whether the picture shows him and a friend who came before him as one.</summary>
    private bool HidesFriend(Vector3 eye)
    {
        IReadOnlyList<BaseCharacterAI> friends = _enemies.GetActiveAllies();
        for (int i = 0; i < friends.Count && friends[i] != this; i++)
        {
            Vector3 other = friends[i].Transform.Position;
            if (PlacesBeside.Covers(Transform.Position, eye, other) || PlacesBeside.Covers(other, eye, Transform.Position))
            {
                return true;
            }
        }

        return false;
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
