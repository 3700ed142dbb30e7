using Corvane.Game.Save;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Talk.Trees;

/// <summary>What an answer changes: flags of the saved game, and how much people like the player.</summary>
internal sealed class AnswerEffects(IReadOnlyList<TalkEffect> effects) : ActionTask
{
    internal override bool IsRepeatable => true;

    protected override void Execute()
    {
        foreach (TalkEffect effect in effects)
        {
            if (effect.Flag.Length > 0)
            {
                Service<SaveSystemManager>()?.SetGameFlag(effect.Flag, true);
            }
            else
            {
                Tree.Consequences.Add(() => Service<Talks>()?.NotifyLiked(effect.Person, effect.Amount));
            }
        }

        EndAction();
    }
}
