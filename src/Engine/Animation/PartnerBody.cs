using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>The body of the other one in a hold or a throw, in the axes of whoever holds on to it.</summary>
public struct PartnerBody
{
    public bool IsThere;

    public Vector3 Head, Chest, Hips, RightHand, LeftHand;

    public Quaternion HeadTurn, ChestTurn, HipsTurn, RightHandTurn, LeftHandTurn;
}
