using Corvane.Engine.Content;
using Corvane.Game.Core;
using Corvane.Game.Minigames.Race;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>Takes the player to the school for a race, once everybody has said what he had to say, and back.</summary>
public sealed class StartRunningRaceAction : ActionTask
{
    /// <summary>Where the course is.</summary>
    [MustBeSet] public SceneSO? schoolScene;

    /// <summary>What is said to him when he is back: "won" or "lost".</summary>
    public string words = "";

    public override string Summary => "🏃 Start Running Race" + (schoolScene == null ? " (School scene not set!)" : "");

    protected override void Execute()
    {
        if (Service<GameManager>() is not { CurrentScene: { } scene } game)
        {
            Fail("CurrentScene is null!", true);
        }
        else if (game.GetPlayer() is not { } player)
        {
            Fail("Player not found — cannot capture return position!", true);
        }
        else
        {
            RaceSocialMatch.Begin(game, schoolScene!, scene, player.Transform.Position, player.Transform.Rotation, words);
            EndAction();
        }
    }
}
