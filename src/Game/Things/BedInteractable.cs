using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Interaction;
using Corvane.Game.Things.Screens;

namespace Corvane.Game.Things;

/// <summary>A bed: it asks until when to sleep.</summary>
public sealed class BedInteractable : Interactable
{
    private const float WalksOn = 0.7f;

    public string interactionName = "BED_SLEEP";

    /// <summary>Where he stands who has just got up, and hasn't left yet.</summary>
    private Vector3? _gotUpAt;

    public override void OnVisitorLeft(Collider visitor)
    {
        base.OnVisitorLeft(visitor);
        _gotUpAt = null;
    }

    /// <summary>Whoever has just got up isn't asked to lie down again, unless he turns back to it.</summary>
    protected override bool IsOpen() => base.IsOpen()
        && (_gotUpAt is not { } place || Player is not { } player || (IsBeforePlayer && Vector3.Distance(player.Transform.Position, place) > WalksOn));

    protected override void OnWake() => objName = interactionName;

    protected override bool Act()
    {
        if (World.Find<BedUI>(true) is not { } bedUI)
        {
            Log.Error("BedUI reference is missing on BedInteractable!");
            return false;
        }

        Leave();
        bedUI.ShowPanel(() => _gotUpAt = Player?.Transform.Position);
        return true;
    }
}
