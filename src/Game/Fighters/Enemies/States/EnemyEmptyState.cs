namespace Corvane.Game.Fighters.Enemies.States;

/// <summary>His body is busy with something that he didn't choose.</summary>
internal sealed class EnemyEmptyState : IEnemyState;
