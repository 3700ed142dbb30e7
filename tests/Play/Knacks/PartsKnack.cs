using Corvane.Game.Quests.Riding;

namespace Corvane.Play.Knacks;

/// <summary>What falls off he picks up without getting off.</summary>
internal sealed class PartsKnack(Wanderer player) : Knack<LosesParts>(player)
{
    public override bool IsRidden => Game != null;
}
