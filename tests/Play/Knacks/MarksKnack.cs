using System.Numerics;
using Corvane.Game.Quests.Signs;

namespace Corvane.Play.Knacks;

/// <summary>He treads on one after the other, and counts his steps.</summary>
internal sealed class MarksKnack(Wanderer player) : Knack<Marks>(player)
{
    public override bool IsCareful => Game is { IsPlaying: true };

    public override Vector3? Goal(double now) => Game is { IsInHand: true, Target: { } mark } ? mark.Position : null;
}
