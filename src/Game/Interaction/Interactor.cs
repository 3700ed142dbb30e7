using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Game.Interaction;

/// <summary>Feels for places around a point, for those who use them without a volume.</summary>
public sealed class Interactor : Component
{
    private const int MostFound = 3;

    public Transform? interactionPoint;
    public float interactionPointRadius = 0.5f;
    [LayerMask] public int interactableMask = 1 << Layers.Trigger;
    public bool canInteract = true;

    private readonly Collider[] _colliders = new Collider[MostFound];

    public int Found { get; private set; }

    /// <summary>The last one found; it stays after the point has moved on.</summary>
    public Interactable? Interactable { get; private set; }

    public bool Interact() => Interactable.IsAlive() && Interactable.Interact(this);

    protected override void OnFrame()
    {
        if (!canInteract)
        {
            return;
        }

        Vector3 point = (interactionPoint ?? Transform).Position;
        Found = Host.Physics.OverlapSphere(point, interactionPointRadius, interactableMask, _colliders, true);
        if (Found > 0)
        {
            Interactable = _colliders[0].Object.Get<Interactable>();
        }
    }
}
