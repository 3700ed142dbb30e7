using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Kit;
using Corvane.Game.Player;

namespace Corvane.Game.Minigames;

/// <summary>For a game of its own the player gives up his legs, his display and the time of day; here he gets all of it back.</summary>
public sealed class MinigameHold(GameManager game, IPlayerService players, UIRegistry screens, TimeManager time, UserInterface user)
{
    /// <param name="name">By which the clock and everybody else who waits know it.</param>
    public void Take(object minigame, string name)
    {
        game.BeginMinigame(minigame);
        game.PushInteractionLock(name);
        players.DisableAllPlayerInput();
        screens.ShowPlayerHUD(false);
        time.SetTimePaused(name, true);
    }

    public void GiveBack(object minigame, string name)
    {
        user.Actions.Use(null);
        time.SetTimePaused(name, false);
        players.EnableAllPlayerInput();
        screens.ShowPlayerHUD(true);
        game.PopInteractionLock(name);
        game.EndMinigame(minigame);
    }
}
