using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <summary>A spot in the streets where people linger. Whoever uses it claims a place there first.</summary>
public abstract class AmbientAnchorBase : Component
{
    /// <summary>Whether a gang hangs out here; then nobody else comes.</summary>
    public bool IsGangOwned { get; private set; }

    public abstract bool IsFree { get; }

    /// <summary>Whether nobody is here at all.</summary>
    public abstract bool IsEmpty { get; }

    public virtual int SlotCount => 1;

    public virtual Vector3 AnchorPosition => Transform.Position;

    public void SetGangOwned(bool value) => IsGangOwned = value;

    public abstract bool TryClaim(AmbientNPC? npc);

    public abstract void Release(AmbientNPC npc);
}
