using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Interaction;

namespace Corvane.Game.Gangs;

/// <summary>The board in the street: whoever stands before it can read it.</summary>
public sealed class LeaderboardInteractable : Interactable
{
    public LeaderboardKind board = LeaderboardKind.Gang;

    [Inject] private GameManager _game = null!;

    internal override bool ComesLast => true;

    protected override bool Act()
    {
        Leave();
        _game.OpenLeaderboard(board);
        return true;
    }
}
