using System.Numerics;
using Corvane.Game.Interaction;
using Corvane.Game.UI.Goods;

namespace Corvane.Game.Places;

/// <summary>A bed: it asks until when to sleep.</summary>
public sealed class BedInteractable : Interactable
{
    public string interactionName = "BED_SLEEP";

    /// <summary>Where a sleeper's middle is, if one lies there in full length.</summary>
    public Vector3? lies;

    /// <summary>Towards which side his head is.</summary>
    public float head;

    /// <summary>From where one gets in to the middle of the bed.</summary>
    private const float ToMiddle = 0.9f;

    internal override Vector3 SignedAt => Transform.Position + Transform.Forward * ToMiddle;

    internal override bool IsPastime => true;

    protected override void OnWake() => objName = interactionName;

    protected override bool Act()
    {
        if (World.Find<BedUI>(true) is not { } bedUI)
        {
            Log.Error("BedUI reference is missing on BedInteractable!");
            return false;
        }

        Leave();
        bedUI.ShowPanel(lies, head);
        return true;
    }
}
