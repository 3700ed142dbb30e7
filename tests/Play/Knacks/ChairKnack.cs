using System.Numerics;
using Corvane.Engine.Input;
using Corvane.Game.Quests.Watching;

namespace Corvane.Play.Knacks;

/// <summary>In a chair he looks where there is something to see, and keeps still when he is told to.</summary>
internal sealed class ChairKnack(Wanderer player) : Knack<Seated>(player)
{
    private const float DegreesAtOnce = 1.5f;

    private static readonly Key[] s_legs = [Key.W, Key.A, Key.D, Key.LeftControl];

    public override bool Play(double now)
    {
        if (Game is not { IsInHand: true } chair)
        {
            return false;
        }

        foreach (Key key in s_legs)
        {
            Player.Grip.Set(key, false);
        }

        if (chair.IsLooking)
        {
            Vector2 way = Vector2.Clamp(chair.Next, new Vector2(-DegreesAtOnce), new Vector2(DegreesAtOnce));
            Player.Grip.MoveMouse(way with { Y = -way.Y } / Wanderer.DegreesForCount);
        }

        return true;
    }
}
