using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <summary>Where somebody stands about in a manner of his own.</summary>
public sealed class PoseAnchor : AmbientAnchorBase
{
    /// <summary>Who stands here, if it is always the same one; nothing for anybody.</summary>
    public string person = "";

    /// <summary>Whether only somebody who sells things stands here.</summary>
    public bool isStall;

    /// <summary>A shutter comes down before this place late in the evening.</summary>
    public bool closesAtNight;

    public Transform? pose;
    public string loopAnimName = "Idle";
    public string enterAnimName = "";

    /// <summary>What he has in his hands meanwhile.</summary>
    public string thing = "";

    public AmbientNPC? Occupant { get; private set; }

    public override AmbientNPCState Activity => AmbientNPCState.Pose;

    public override bool IsForPassersBy => false;

    public override bool IsFree => Occupant == null;

    public override bool IsEmpty => Occupant == null;

    public override Vector3 AnchorPosition => SnapTransform.Position;

    public Transform SnapTransform => pose ?? Transform;

    public override bool TryClaim(AmbientNPC? npc)
    {
        if (npc == null || Occupant != null)
        {
            return false;
        }

        Occupant = npc;
        return true;
    }

    public override Transform? PlaceOf(AmbientNPC npc) => SnapTransform;

    public override float StaySeconds(AmbientFigurantConfigSO config) => float.PositiveInfinity;

    public override AnchorAct NextAct(AmbientNPC npc, AmbientFigurantConfigSO config, bool isFirst) => Linger(enterAnimName, loopAnimName, config, isFirst);

    public override void Release(AmbientNPC npc)
    {
        if (Occupant == npc)
        {
            Occupant = null;
        }
    }
}
