using Corvane.Engine.Input;
using Corvane.Game.Quests.Carrying;

namespace Corvane.Play.Knacks;

/// <summary>Enough is enough for him; then forward, and against wherever it leans.</summary>
internal sealed class PileKnack(Wanderer player) : Knack<Pile>(player)
{
    private const int Enough = 4;

    public override bool Play(double now)
    {
        if (Game is not { IsCarried: true } pile)
        {
            return false;
        }

        bool isOnTheWay = pile.IsOnTheWay || pile.Count >= Enough;
        Player.Grip.Set(Key.W, isOnTheWay);
        Player.Balance(pile.Lean);
        if (!isOnTheWay)
        {
            Player.Press(Key.E, 0.5);
        }

        return true;
    }
}
