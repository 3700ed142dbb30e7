namespace Corvane.Engine.Animation;

/// <summary>What the numbers of a hand or a foot are measured from.</summary>
public enum KeySpace
{
    Chest,
    Floor,
    Root,
    Hips,
    PartnerHead,
    PartnerChest,
    PartnerHips,
    PartnerRightHand,
    PartnerLeftHand,
}
