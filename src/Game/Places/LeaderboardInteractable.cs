using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Interaction;
using Corvane.Game.Talk;

namespace Corvane.Game.Places;

/// <summary>The board in the street: whoever stands before it can read it.</summary>
public sealed class LeaderboardInteractable : Interactable
{
    public LeaderboardKind board = LeaderboardKind.Gang;

    [Inject] private Screens _screens = null!;
    [Inject] private Talks _talks = null!;

    internal override bool ComesLast => true;

    internal override bool IsPastime => true;

    /// <summary>There are evenings on which nobody asks who is first.</summary>
    protected override bool IsOpen() => _talks.QuietFor.Length == 0 && base.IsOpen();

    protected override bool Act()
    {
        Leave();
        _screens.Open(Screens.Boards, board);
        return true;
    }
}
