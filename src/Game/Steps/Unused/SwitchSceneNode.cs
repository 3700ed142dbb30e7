using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>Ends the talk, and then takes the player elsewhere.</summary>
public sealed class SwitchSceneNode : DialogueNode
{
    public SceneSO? targetScene;
    public int spawnIndex;

    public override string Summary => $"Go to {targetScene?.sceneName}";

    protected internal override NodeStatus Execute(Component agent, Blackboard blackboard)
    {
        GameManager? game = agent.Object.Scene.Services.Resolve<GameManager>();
        if (game == null || targetScene == null)
        {
            agent.Log.Error("[SwitchSceneNode] GameManager or target scene is not configured.");
            Tree.Stop(false);
            return NodeStatus.Failure;
        }

        // Whoever shows or started the talk tidies up first.
        Tree.Stop(true);
        game.SwitchScene(targetScene, spawnIndex, false, true, null);
        return NodeStatus.Success;
    }
}
