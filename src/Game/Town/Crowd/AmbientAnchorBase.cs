using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <summary>A spot in the streets where people linger. Whoever uses it claims a place there first.</summary>
public abstract class AmbientAnchorBase : Component
{
    /// <summary>Whether a gang hangs out here; then nobody else comes.</summary>
    public bool IsGangOwned { get; private set; }

    /// <summary>Whether whoever it belongs to is away or busy before it: nobody else comes here, and nobody sells anything.</summary>
    public bool IsLeft { get; set; }

    public abstract bool IsFree { get; }

    /// <summary>Whether nobody is here at all.</summary>
    public abstract bool IsEmpty { get; }

    /// <summary>What somebody does who has a place here.</summary>
    public abstract AmbientNPCState Activity { get; }

    public virtual int SlotCount => 1;

    /// <summary>How many come together, at the least.</summary>
    public virtual int FewestTogether => 1;

    /// <summary>Whether passers-by may stop here too.</summary>
    public virtual bool IsForPassersBy => true;

    /// <summary>Whether somebody is here who hopes for one more.</summary>
    public virtual bool IsWaitingForCompany => false;

    public virtual Vector3 AnchorPosition => Transform.Position;

    public void SetGangOwned(bool value) => IsGangOwned = value;

    public abstract bool TryClaim(AmbientNPC? npc);

    public abstract void Release(AmbientNPC npc);

    /// <summary>Where somebody stands or sits who has claimed a place.</summary>
    public abstract Transform? PlaceOf(AmbientNPC npc);

    public virtual Quaternion FacingAt(Transform place) => place.Rotation;

    /// <summary>Whom somebody here is occupied with.</summary>
    public virtual AmbientNPC? PartnerOf(AmbientNPC npc) => null;

    /// <summary>How long a passer-by stays.</summary>
    public abstract float StaySeconds(AmbientFigurantConfigSO config);

    /// <summary>What he does next, and for how long.</summary>
    /// <param name="isFirst">Whether he has only just come.</param>
    public abstract AnchorAct NextAct(AmbientNPC npc, AmbientFigurantConfigSO config, bool isFirst);

    /// <summary>Something that goes on until he leaves, after a movement with which it begins.</summary>
    protected static AnchorAct Linger(string enter, string loop, AmbientFigurantConfigSO config, bool isFirst) =>
        isFirst && enter.Length > 0 ? new AnchorAct(enter, config.sitEnterBlendDuration) : new AnchorAct(loop, double.PositiveInfinity);
}

/// <summary>One thing that somebody does at his place. Without a clip he goes on as before.</summary>
public readonly record struct AnchorAct(string? Clip, double Seconds, bool IsTalking = false);
