namespace Corvane.Game.Town.Crowd;

/// <summary>What somebody in the streets is doing.</summary>
public enum AmbientNPCState
{
    Walking = 0,
    Idle = 1,
    Sit = 2,
    Chat = 3,
    Shop = 4,
    Pose = 5,
    Scared = 6,
}
