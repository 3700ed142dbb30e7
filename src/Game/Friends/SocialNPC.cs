using Corvane.Engine;

namespace Corvane.Game.Friends;

/// <summary>A friend in the flesh.</summary>
public sealed partial class SocialNPC : Component
{
    public NPCDataSO? npcData;
}
