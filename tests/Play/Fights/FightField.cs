/*
 * Builds a small world by hand, with ground, cameras, the player and the managers that a fight
 * needs, and steps it in fixed frames. Grow and TakeUp set up the player and keep their effect for
 * all later fights; Play then runs one fight with a ModelPlayer at the keys and a FightEye
 * watching, and clears up behind it. The host, the player and his things are shared by all fights
 * of one field, so they have to be played one after the other.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Cameras;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Start;
using Corvane.Game.Things;

namespace Corvane.Play.Fights;

/// <summary>Open ground with the real player, where one fight after the other is played and measured, many times faster than life.</summary>
public sealed class FightField : IDisposable
{
    /// <summary>
    /// Each step is a sixtieth of a second of game time however long it takes to compute; FightEye
    /// counts its pictures by this rate.
    /// </summary>
    private const double Frame = 1.0 / 60.0;

    private static readonly string[] s_gloves = ["gloves", "headband"], s_best = ["champion_gloves", "helmet", "ring"];

    private readonly string _saves = Directory.CreateTempSubdirectory("corvane-field-").FullName;
    private readonly Host _host;
    private readonly EnemyAIManager _field;
    private readonly PlayerManager _player;
    private readonly PlayerStats _stats;
    private readonly EnemySpawner _spawner;
    /// <summary>
    /// What he wears now, so that Grow can take it off again.
    /// </summary>
    private string[] _worn = [];

    public FightField(string difficulty = "normal")
    {
        _host = CorvaneGame.Create(_saves, isDeveloper: true, isDeterministic: true, seed: 1);
        SceneObject ground = _host.World.Create("Ground", scene: _host.World.Persistent);
        // The box is 1 thick and sits half of that below zero, so its top is at height 0, where
        // the player and his friends are set down. It reaches 35 from the middle to each side.
        ground.Transform.Position = new Vector3(0f, -0.5f, 0f);
        ground.Add<BoxCollider>().Size = new Vector3(70f, 1f, 70f);
        // The ground has to have its collider before this, since the navigation is baked from what
        // stands in the world.
        _host.Navigation.Add(_host.Navigation.Bake(_host.World.Persistent, []));
        // The cameras come first, because the hit feedback below looks for the combat camera in
        // the world.
        _host.World.Copy(_host.Assets.Get<Template>("player/cameras")!, null, Vector3.Zero, Quaternion.Identity);
        _player = _host.World.Copy(_host.Assets.Get<Template>("people/arga")!, null, Vector3.Zero, Quaternion.Identity).Get<PlayerManager>()!;
        _host.Services.Resolve<PlayerRegistry>()!.RegisterPlayer(_player);
        _host.World.Create("Effects").Add<VFXEffectPooler>().database = _host.Assets.Get<VFXEffectDatabase>("effects/named");
        CameraShakeDriver feel = _host.World.Create("HitFeedback").Add<CameraShakeDriver>();
        (feel.light, feel.medium, feel.strong) = (_host.Assets.Get<HitFeel>("feel/light"), _host.Assets.Get<HitFeel>("feel/medium"), _host.Assets.Get<HitFeel>("feel/strong"));
        (feel.combatCamera, feel.textTemplate) = (_host.World.Find<CombatCenteredCamera>(), _host.Assets.Get<Template>("combat/number"));
        _host.World.Create("CombatModeManager").Add<CombatModeManager>();
        SceneObject opponents = _host.World.Create("Opponents");
        opponents.Add<GameDifficultyManager>().currentDifficulty = _host.Assets.Get<DifficultySettings>("difficulty/" + difficulty);
        _field = opponents.Add<EnemyAIManager>();
        _stats = _player.Get<PlayerStats>()!;
        _spawner = _host.Services.Resolve<EnemySpawner>()!;
        Wait(0.5f);
    }

    /// <summary>
    /// Filtered anew from the log at each enumeration, so it also shows errors of later fights.
    /// </summary>
    public IEnumerable<string> Errors => _host.Log.Lines.Where(line => line.Level == LogLevel.Error).Select(line => line.Text);

    /// <summary>Everybody whom a player of that level meets: the first two are ordinary, then a tough one, then an elite.</summary>
    public static string[] OpponentsAt(int level) => level switch
    {
        < 5 => ["ipul", "wawan", "gembul", "tarno"],
        < 10 => ["udin", "mince", "bolot", "codet"],
        < 15 => ["robi", "tika", "hendra", "silvi"],
        < 20 => ["agil", "putri", "ketut", "dewi"],
        _ => ["ilham", "wira", "lintang", "sekar"],
    };

    /// <summary>One, three, six or nine of them.</summary>
    public static string GroupAt(int level, int count)
    {
        // A count other than 1, 3 or 6 gives the group of nine. Level 7 with a count of 3 gives
        // "udin, mince, bolot".
        string[] all = OpponentsAt(level);
        return string.Join(", ", (string[])(count switch
        {
            1 => [all[0]],
            3 => [all[0], all[1], all[2]],
            6 => [all[0], all[1], all[0], all[1], all[2], all[3]],
            _ => [all[0], all[1], all[0], all[1], all[0], all[1], all[2], all[2], all[3]],
        }));
    }

    /// <summary>How somebody of the table fights; leaders are a type of their own.</summary>
    public string TypeOf(string name) => _spawner.Database!.entries.Find(row => row.characterStats?.characterId == name)?.archetype?.Type.ToString() ?? name;

    /// <summary>Makes him as strong as somebody of that level is: points in turn on health, strength and defence, and what he could buy.</summary>
    public void Grow(int level)
    {
        ReadOnlySpan<StatType> turn = [StatType.Vitality, StatType.Strength, StatType.Defense];
        // Only goes up: for a level below the present one the stats stay as they are, and just the
        // things change.
        while (_stats.CurrentLevel < level)
        {
            _stats.LevelUp(false);
            // The level has already risen here, so reaching level 2 gives index 0, Vitality, level
            // 3 Strength, level 4 Defense, and level 5 Vitality again.
            _stats.UpgradeStat(turn[(_stats.CurrentLevel - 2) % 3]);
        }

        string[] wears = level >= 20 ? s_best : level >= 10 ? s_gloves : [];
        // The old things have to come off first, or their effects would add up with each call.
        Wear(_worn, -1f);
        Wear(_worn = wears, 1f);
    }

    /// <summary>Fights in a style from now on, with all its moves learned and none of them trained.</summary>
    public void TakeUp(string style)
    {
        StyleMasteryService mastery = _host.Services.Resolve<StyleMasteryService>()!;
        mastery.LoadFromSave([new() { styleId = style, unlockedNodeIds = [.. CombatStyleTree.For(mastery.Catalog!.Resolve(style))!.Nodes.Select(static node => node.NodeId)] }], style);
    }

    /// <summary>Plays one fight to its end.</summary>
    /// <param name="friends">Who fights beside him.</param>
    /// <param name="limit">After so many seconds nobody has won.</param>
    public FightRecord Play(string opponents, PlayManner manner, ulong seed, string[]? friends = null, float limit = 150f)
    {
        // The game and the model player draw from separate chances, both set by the one seed: 3
        // gives 23758 here and 3 to the player. So what one of them draws doesn't shift the
        // numbers of the other.
        _host.Chance.Seed(seed * 7919 + 1);
        _player.Teleport(Vector3.Zero, Quaternion.Identity);
        _stats.Revive();
        Wait(0.3f);
        // The friends have to be there before the eye is made, as it listens to them from its
        // constructor.
        AllyAI[] allies = [.. (friends ?? []).Select(Bring)];
        _spawner.Challenge(opponents);
        var player = new ModelPlayer(_host, manner, new Chance(seed));
        var watch = new FightEye(_host, _field, _player, allies);
        double start = _host.Time.Now;
        do
        {
            // Keys are set before the frame and the result is looked at after it; in another order
            // the eye would judge the frame before.
            player.Steer(_player, _field);
            _host.Frame(Frame);
            watch.Look();
        }
        while (_field.IsFightOn && !_stats.IsDead && _host.Time.Now - start < limit);

        // Reaching the limit counts as not won, and Finish then gives a health of 0 whatever he
        // has left. The record is taken before anything is cleared away.
        FightRecord record = watch.Finish(!_field.IsFightOn && !_stats.IsDead, _stats.CurrentHealth / _stats.MaxHealth, _host.Time.Now - start);
        // Keys still held would act on through the waiting below and into the next fight.
        player.Rest();
        foreach (AllyAI ally in allies)
        {
            ally.Object.Destroy();
        }

        _spawner.Dismiss();
        Wait(3f);
        return record;
    }

    public void Dispose()
    {
        // The host goes first, as it was given the folder that is deleted next.
        _host.Dispose();
        Directory.Delete(_saves, true);
    }

    private AllyAI Bring(string name, int index)
    {
        // Friends stand in pairs behind him, even ones at 1.5 and odd ones at -1.5. The division
        // is a whole one: 0 and 1 stand at -0.6, 2 and 3 at -1.6.
        SceneObject body = _host.World.Copy(_host.Assets.Get<Template>("people/ally")!, null, new Vector3(index % 2 == 0 ? 1.5f : -1.5f, 0f, -0.6f - index / 2), Quaternion.Identity, active: false);
        AllyAI ally = body.Get<AllyAI>()!;
        // The body is copied inactive, so that it has its data before it is switched on.
        ally.characterData = _host.Assets.Get<CharacterBaseStats>(name);
        body.SetActive(true);
        return ally;
    }

    private void Wear(string[] things, float sign)
    {
        foreach (string thing in things)
        {
            ItemSO item = _host.Assets.Get<ItemSO>(thing)!;
            // Taking off applies the same effect with the sign turned round, so the two cancel
            // out.
            _stats.ApplyBuff(item.effectType, sign * item.effectValue, -1f, null);
        }
    }

    private void Wait(float seconds)
    {
        for (double end = _host.Time.RealNow + seconds; _host.Time.RealNow < end;)
        {
            _host.Frame(Frame);
        }
    }
}
