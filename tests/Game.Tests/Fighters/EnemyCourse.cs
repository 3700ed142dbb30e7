/*
 * Builds the ground, paths, effects, combat mode and director that the enemy tests need around a
 * PlayerCourse, which supplies the host and the player and is disposed with it. The constructor
 * has to lay the ground before the paths are baked, and lets 0.1 s pass before the test goes on.
 * After that a test places enemies with Meet or Challenge, moves time with Frame or Wait, and
 * takes its hits from Blow.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Tests.Player;

namespace Corvane.Game.Tests.Fighters;

/// <summary>The real player among real enemies, on a field of 40 metres.</summary>
internal sealed class EnemyCourse : IDisposable
{
    private readonly PlayerCourse _course = new();
    private NavigationMesh? _ways;

    public EnemyCourse(string difficulty = "normal")
    {
        SceneObject field = Host.World.Create("Field", scene: Host.World.Persistent);
        // A box 1 m high with its middle at -0.5 has its top at 0, the height at which Meet places
        // people.
        field.Transform.Position = new Vector3(0f, -0.5f, 0f);
        field.Add<BoxCollider>().Size = new Vector3(40f, 1f, 40f);
        FindWays();
        Host.World.Create("Effects").Add<VFXEffectPooler>().database = Host.Assets.Get<VFXEffectDatabase>("effects/named");
        Mode = Host.World.Create("CombatModeManager").Add<CombatModeManager>();
        SceneObject opponents = Host.World.Create("Opponents");
        opponents.Add<GameDifficultyManager>().currentDifficulty = Host.Assets.Get<DifficultySettings>("difficulty/" + difficulty);
        Director = opponents.Add<EnemyAIManager>();
        Wait(0.1f);
    }

    public Host Host => _course.Host;

    public CombatModeManager Mode { get; }

    public EnemyAIManager Director { get; }

    public PlayerStats Stats => _course.Player.Get<PlayerStats>()!;

    public Transform Player => _course.Body;

    private EnemySpawner Spawner => Host.Services.Resolve<EnemySpawner>()!;

    /// <summary>Somebody of the table who is ready to fight, so many metres ahead of the player.</summary>
    public EnemyAI Meet(string name, float ahead = 5f, string quest = "", float aside = 0f)
    {
        EnemyEntry row = Spawner.Database!.entries.Find(entry => entry.characterStats!.characterId == name)!;
        // The name has to be a characterId of the table. Half a turn lets him face the player.
        EnemyAI enemy = Spawner.Spawn(row, new Vector3(aside, 0f, ahead), 180f, quest)!;
        enemy.EnterCombatModeFunction(false);
        Mode.EnterCombatImmediate();
        Wait(0.1f);
        return enemy;
    }

    /// <summary>Looks again where one can walk, after something was built.</summary>
    public void FindWays()
    {
        // The old paths go first; otherwise those from before the change would stay registered
        // beside the new ones.
        if (_ways != null)
        {
            Host.Navigation.Remove(_ways);
        }

        Host.Navigation.Add(_ways = Host.Navigation.Bake(Host.World.Persistent, []));
    }

    public void Challenge(string names) => Spawner.Challenge(names);

    /// <summary>
    /// HitDirection points back from somebody who stands ahead, at +Z, to the player.
    /// </summary>
    public HitData Blow(float damage, HitPower power = HitPower.Medium) => new()
    {
        DamageAmount = damage, Power = power, Attacker = Player, HitDirection = -Vector3.UnitZ, OverrideHitSound = "", OverrideHitVFX = "",
    };

    public void Frame() => _course.Frame();

    public void Wait(float seconds) => _course.Wait(seconds);

    public void Dispose() => _course.Dispose();
}
