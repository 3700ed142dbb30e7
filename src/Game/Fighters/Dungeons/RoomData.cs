using Corvane.Engine.Content;
using Corvane.Game.Characters;
using Corvane.Game.Core;

namespace Corvane.Game.Fighters.Dungeons;

/// <summary>A room of a dungeon, and who comes in one wave after the other.</summary>
public sealed class RoomData : Asset
{
    [MustBeSet] public SceneSO? scene;
    [MustBeSet] public EnemySpawnWave[] spawnWaves = [];

    /// <summary>More than these never stand at the same time.</summary>
    [AtLeast(1)] public int maxEnemiesAtOnce = 10;

    public sealed class EnemySpawnWave
    {
        public string waveName = "";

        /// <summary>Of whom they are drawn.</summary>
        [MustBeSet] public CharacterBaseStats?[] enemies = [];

        /// <summary>How many come: at least and at most.</summary>
        public int[] enemyCount = [3, 5];

        /// <summary>Seconds between two of them, and after the last has fallen.</summary>
        [AtLeast(0)] public float spawnInterval = 0.5f;
        [AtLeast(0)] public float postWaveDelay = 1f;

        /// <summary>Whether they come only at the points with one of the tags.</summary>
        public bool useSpecificSpawnPoints;
        public string[] spawnPointTags = [];
    }
}
