using Corvane.Game.Talk.Trees;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.Steps;

/// <summary>The player gets something to wear, or a haircut, and has it on when the talk is over.</summary>
public sealed class DressAction : ActionTask
{
    public CostumeSO? costume;

    internal override bool IsRepeatable => true;

    public override string Summary => $"puts on {costume?.Name}";

    protected override void Execute()
    {
        Tree.Consequences.Add(PutOn);
        EndAction();
    }

    private void PutOn()
    {
        SkinManager wardrobe = Service<SkinManager>()!;
        wardrobe.AddOwnedSkin(costume);
        wardrobe.Wear(costume!);
    }
}
