using System.Numerics;
using Corvane.Game.Quests.Bell;

namespace Corvane.Play.Knacks;

/// <summary>Everybody has told him what he knows: something heavy, at a door that won't stay open, where somebody needs light.</summary>
internal sealed class DoorKnack(Wanderer player) : Knack<WedgedDoor>(player)
{
    /// <summary>So long he looks around where no kite flies, before he understands.</summary>
    private const double ThinksForSeconds = 12.0;

    private double _thinksSince = double.NaN;

    public override Vector3? Goal(double now)
    {
        if (Player.Kite is { IsFlying: true } || Game is not { } door)
        {
            _thinksSince = double.NaN;
            return null;
        }

        _thinksSince = double.IsNaN(_thinksSince) ? now : _thinksSince;
        return now - _thinksSince > ThinksForSeconds ? door.Transform.Position : null;
    }
}
