using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Things;

namespace Corvane.Game.Gangs.Brawls;

/// <summary>A fight for a school's yard: where, against whom, for how long, and what it pays.</summary>
public sealed class BrawlSO : Asset
{
    [MustBeSet] public SceneSO? brawlScene;
    public Vector3 playerSpawnPosition;
    public Vector3 playerSpawnRotation;
    public List<BrawlSpawnPoint> enemySpawnPoints = [];

    /// <summary>Otherwise whoever still stands when the time is over has won.</summary>
    public bool requireAllEnemiesDefeatedToWin = true;

    /// <summary>Seconds; 0 or less for no limit.</summary>
    public float timeLimit = -1f;
    [AtLeast(0)] public int xpReward = 100;
    [AtLeast(0)] public int moneyReward = 50;
    public ItemSO? itemReward;

    /// <summary>Where one gets off on the way home, among the arrival points of the place from which one came.</summary>
    public int returnSpawnPosition;
    public bool showTimeRemaining = true;
}

/// <summary>Somebody who comes out to fight, and when.</summary>
public sealed class BrawlSpawnPoint
{
    /// <summary>Where he comes from, for messages.</summary>
    public string spawnPointName = "";
    public Vector3 spawnPosition;
    public Vector3 spawnRotation;
    public CharacterBaseStats? characterStats;

    /// <summary>Seconds after the beginning, or less: nobody waits for a yard to get empty.</summary>
    public float spawnDelay;
}
