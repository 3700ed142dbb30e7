/*
 * Makes an ally follow the player, as one immediate step of a talk that fails if no AllyAI is
 * found.
 */
using Corvane.Engine;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>From now on a friend comes along.</summary>
public sealed class EnableAllyFollowAction : ActionTask
{
    /// <summary>Whoever talks, when empty.</summary>
    public SceneObject? ally;

    public override string Summary => $"🐾 Ally Follow Player{(ally == null ? "" : $" ({ally.Name})")}";

    protected override void Execute()
    {
        SceneObject friend = ally ?? Agent;
        // The search below the object comes first, so an AllyAI there wins over one further up.
        if ((friend.GetBelow<AllyAI>(true) ?? friend.GetAbove<AllyAI>(true)) is not { } who)
        {
            Fail($"No AllyAI on '{friend.Name}' or its children/parent.");
            return;
        }

        who.EnableFollowPlayer();
        EndAction();
    }
}
