using Corvane.Game.Combat.Blows;
using Corvane.Game.Player;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>Whether the player has learnt more than he has made of it.</summary>
public sealed class HasStatPoints : ConditionTask
{
    protected override bool Check() => Service<IPlayerService>()?.GetComponent<PlayerStats>() is { AvailableStatPoints: > 0 };
}
