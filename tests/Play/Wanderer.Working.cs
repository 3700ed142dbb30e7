using System.Numerics;
using Corvane.Engine.Input;
using Corvane.Game.Quests.Carrying;
using Corvane.Game.Quests.Watching;

namespace Corvane.Play;

/// <content>What he does with his eyes alone, and with both hands on a bar.</content>
public sealed partial class Wanderer
{
    /// <summary>In a chair he looks where there is something to see, and keeps still when he is told to.</summary>
    private bool Sit()
    {
        const float Slowly = 1.5f;
        if (host.World.Find<Seated>() is not { IsInHand: true } chair)
        {
            return false;
        }

        foreach (Key key in (Key[])[Key.W, Key.A, Key.D, Key.LeftControl])
        {
            _grip.Set(key, false);
        }

        if (chair.IsLooking)
        {
            Vector2 way = Vector2.Clamp(chair.Next, new Vector2(-Slowly), new Vector2(Slowly));
            _grip.MoveMouse(way with { Y = -way.Y } / DegreesForCount);
        }

        return true;
    }

    /// <summary>Straight on, and against the wheel that pulls.</summary>
    private bool PushTrolley()
    {
        const float Straight = 3f;
        if (host.World.Find<Trolley>() is not { IsPushed: true, Target: { } goal })
        {
            return false;
        }

        float aside = Aside(goal.Position);
        _grip.Set(Key.W, true);
        _grip.Set(Key.A, aside < -Straight);
        _grip.Set(Key.D, aside > Straight);
        return true;
    }

    /// <summary>To the left and to the right in turn, until it burns.</summary>
    private bool TurnBulb(double now)
    {
        List<Bulb> bulbs = [];
        host.World.FindAll(bulbs);
        if (!bulbs.Exists(static bulb => bulb.IsTurned))
        {
            return false;
        }

        bool isRight = now % 0.5 < 0.25;
        _grip.Set(Key.W, false);
        Hold(isRight ? Key.D : Key.A, 0.2);
        return true;
    }
}
