using Corvane.Engine.Input;
using Corvane.Game.Quests.Carrying;

namespace Corvane.Play.Knacks;

/// <summary>Enough is enough for him, or as many as he can reach; then forward, and against wherever it leans.</summary>
internal sealed class PileKnack(Wanderer player) : Knack<Pile>(player)
{
    private const int Enough = 4;
    private const double LooksForMore = 1.5;

    private double _reachedAt;

    public override bool Play(double now)
    {
        if (Game is not { IsCarried: true } pile)
        {
            _reachedAt = now;
            return false;
        }

        _reachedAt = Player.Offered != null ? now : _reachedAt;
        bool isOnTheWay = pile.IsOnTheWay || pile.Count >= Enough || now - _reachedAt > LooksForMore;
        Player.Grip.Set(Key.W, isOnTheWay);
        Player.Balance(pile.Lean);
        if (!isOnTheWay)
        {
            Player.Press(Key.E, 0.5);
        }

        return true;
    }
}
