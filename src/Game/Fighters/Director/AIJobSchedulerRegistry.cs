using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Fighters.Director;

/// <summary>Holds what reckons for all fighters. Without it nobody knows anything, and everybody finds out for himself.</summary>
public sealed class AIJobSchedulerRegistry : ManagerRegistry<EnemyAIJobScheduler>
{
    public bool HasValidResult(EnemyAI? enemy) => Instance?.HasValidResult(enemy) ?? false;

    public AICalculationResult GetResult(EnemyAI? enemy) => Instance?.GetResult(enemy) ?? default;

    public bool HasValidAllyResult(BaseCharacterAI? ally) => Instance?.HasValidAllyResult(ally) ?? false;

    public AllyCalculationResult GetAllyResult(BaseCharacterAI? ally) => Instance?.GetAllyResult(ally) ?? default;
}
