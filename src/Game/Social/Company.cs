using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Social;

/// <summary>Those who only wait just now, so that two or three of them can talk with each other.</summary>
public sealed class Company(Host host)
{
    /// <summary>So near, and no nearer, one talks with somebody; and from there on a third one joins in.</summary>
    private const float Near = 2.8f, Touching = 0.45f, SameFloor = 0.5f, Chest = 1.3f;

    private readonly List<Waiter> _waiting = [];

    internal void Add(Waiter one) => _waiting.Add(one);

    internal void Remove(Waiter one) => _waiting.Remove(one);

    /// <summary>The nearest with whom somebody could talk.</summary>
    internal Waiter? FindFor(Waiter one)
    {
        Waiter? nearest = null;
        float least = Near;
        for (int i = 0; i < _waiting.Count; i++)
        {
            Vector3 way = _waiting[i].Place - one.Place;
            if (_waiting[i] != one && _waiting[i].HasRoomToTalk && MathF.Abs(way.Y) < SameFloor && way.Length() is > Touching and var away && away < least
                && !host.Physics.Ray(one.Place + Vector3.UnitY * Chest, way / away, away, Layers.Closed, out _))
            {
                (nearest, least) = (_waiting[i], away);
            }
        }

        return nearest;
    }
}
