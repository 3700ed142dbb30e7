using Corvane.Game.Quests.Carrying;

namespace Corvane.Play.Knacks;

/// <summary>What somebody holds out to him he takes as he rides past.</summary>
internal sealed class PassingKnack(Wanderer player) : Knack<TakesInPassing>(player)
{
    public override bool IsRidden => Game != null;
}
