using Corvane.Game.Quests.Washing;

namespace Corvane.Play.Knacks;

/// <summary>He has been told that water spills.</summary>
internal sealed class BucketKnack(Wanderer player) : Knack<FullBucket>(player)
{
    public override bool IsCareful => Game is { IsCarried: true };
}
