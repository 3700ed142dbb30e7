/*
 * Writes one flag into the save manager when the talk comes to this node.
 */
using Corvane.Engine;
using Corvane.Game.Save;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>Remembers something in the saved game. It is written with the next save.</summary>
public sealed class SetGameFlagNode : ServiceNode<SaveSystemManager>
{
    public string flagKey = "";
    public bool value = true;

    public override string Summary => $"Flag '{flagKey}' = {value}";

    protected override void Act(SaveSystemManager saves, Log log)
    {
        // An empty key is only warned about, and the saves stay untouched.
        if (flagKey.Length == 0)
        {
            log.Warning("[SetGameFlagNode] flagKey is empty — skipping.");
            return;
        }

        // False is written as well, so the node can also take a flag back.
        saves.SetGameFlag(flagKey, value);
        log.Info($"[SetGameFlagNode] Flag '{flagKey}' = {value}");
    }
}
