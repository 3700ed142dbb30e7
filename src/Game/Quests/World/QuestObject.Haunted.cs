using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Quests.World;

/// <content>Those who are frightened away instead of beaten.</content>
public sealed partial class QuestObject
{
    private const string Runner = "quests/world/runsoff";

    /// <summary>Whether the next ones don't know yet that somebody is there.</summary>
    internal bool IsUnnoticed { get; set; }

    /// <summary>Whether somebody fights here now.</summary>
    internal bool IsFought => IsOn || _opening is { IsRunning: true };

    /// <summary>Those whose turn it is, as long as they stand.</summary>
    internal List<EnemyAI> Next => _spawnedEnemies.FindAll(enemy => IsStanding(enemy) && RoundOf(enemy) == _round);

    /// <summary>He runs, and counts like everybody who lies there.</summary>
    internal void Frighten(EnemyAI enemy)
    {
        if (!_entries.Remove(enemy, out QuestEnemySpawnEntry? entry))
        {
            return;
        }

        (Note(Enemies.IndexOf(entry)).isDown, Note(Enemies.IndexOf(entry)).phase) = (true, 0);
        if (Host.Assets.Get<Template>(Runner) is { } template)
        {
            SceneObject runner = World.Copy(template, null, enemy.Transform.Position, enemy.Transform.Rotation, false);
            World.MoveToScene(runner, Object.Scene!);
            if (runner.GetBelow<PersonFigure>(true) is { } figure && enemy.Object.GetBelow<PersonFigure>(true) is { } own)
            {
                figure.Person = own.Person;
            }

            runner.SetActive(true);
        }

        enemy.Object.Destroy();
        _killTracker.OnEnemyKilled(_spawner.Database?.GetByCharacterStats(entry.characterStats)?.enemyType ?? "", Step.QuestId);
    }
}
