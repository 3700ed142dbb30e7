using Corvane.Game.Talk;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>Hides the dialogue screen while there is only something to see. The next line shows it again.</summary>
public sealed class SetDialogueUIVisibleAction : ActionTask
{
    public bool visible = true;

    public override string Summary => visible ? "Show Dialogue UI" : "Hide Dialogue UI";

    protected override void Execute()
    {
        if (Host.World.Find<DialogueScreen>(true) is not { } screen)
        {
            Fail("The dialogue screen was not found.");
            return;
        }

        screen.SetDialogueUIVisible(visible);
        EndAction();
    }
}
