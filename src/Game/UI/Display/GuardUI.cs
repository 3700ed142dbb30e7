using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Player;

namespace Corvane.Game.UI.Display;

/// <summary>Shows how many more blows the player's guard takes before it breaks.</summary>
public sealed class GuardUI : Component
{
    public Bar? bar;

    [Inject] private IPlayerService _players = null!;

    protected override void OnFrame()
    {
        if (bar != null && _players.GetComponent<PlayerGuard>() is { } guard)
        {
            bar.Parts = guard.MaxGuardHits;
            if (bar.Value != guard.Strength)
            {
                bar.Value = guard.Strength;
            }
        }
    }
}
