using Corvane.Engine.Content;
using Corvane.Game.Core;
using Corvane.Game.Minigames.Ring;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>Takes the player to a ring for one match or the tournament, once everybody has said what he had to say, and back.</summary>
public sealed class StartBoxingMatchAction : ActionTask
{
    public bool tournament;
    public Template? opponentTemplate;

    /// <summary>Where the ring stands.</summary>
    [MustBeSet] public SceneSO? sportsroomScene;

    /// <summary>What is said to him when he is back: "won" or "lost".</summary>
    public string words = "";

    public override string Summary => tournament ? "🥊 Start Boxing Tournament" : "🥊 Start Boxing Match" + (opponentTemplate == null ? " (opponent not set!)" : "");

    protected override void Execute()
    {
        if (Service<GameManager>() is not { CurrentScene: { } scene } game)
        {
            Fail("GameManager / CurrentScene not found!", true);
        }
        else if (!tournament && opponentTemplate == null)
        {
            Fail("No opponent assigned!", true);
        }
        else if (game.GetPlayer() is not { } player)
        {
            Fail("Player not found — cannot capture return position!", true);
        }
        else
        {
            BoxingSocialMatch.Begin(game, tournament, opponentTemplate, sportsroomScene!, scene, player.Transform.Position, player.Transform.Rotation, words);
            EndAction();
        }
    }
}
