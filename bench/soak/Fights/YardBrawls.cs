/*
 * Plays the yard brawls with a model player and his allies, once for each school, manner and seed.
 * Each fight builds a new PlayedGame, brings the player to the right level with friends and things
 * to wear, starts the brawl and steps it frame by frame. FightWatch looks at the enemies and the
 * player, LookAtFriends at the allies, and both fill the same list of complaints. Complaints and
 * errors decide the result of Run; a lost brawl is printed, but isn't added to them here.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Gangs;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Player;
using Corvane.Game.Things;
using Corvane.Play.Fights;

namespace Corvane.Soak.Fights;

/// <summary>Brawls in the other schools' yards with four friends: who wins, in what time, who stands about, and what a frame takes.</summary>
internal static class YardBrawls
{
    /// <summary>
    /// LongestIdle is in game seconds and holds for the friends here as well as for the FightWatch.
    /// </summary>
    private const float LongestIdle = 8f, MovedBy = 0.3f;

    /// <summary>At which the bus begins to run.</summary>
    private const int FirstLevel = 14;

    private static readonly string[] s_friends = ["Joko", "Bimo", "Rangga", "Yudha"], s_wears = ["gloves", "headband"];
    /// <summary>
    /// The level also picks the difficulty asset: 14, 15 and 16 become yard-1, yard-2 and yard-3,
    /// so a further school needs a further asset.
    /// </summary>
    private static readonly (string Key, int Level)[] s_schools = [("brawls/bara", FirstLevel), ("brawls/nusa", FirstLevel + 1), ("brawls/garuda", FirstLevel + 2)];

    /// <summary>
    /// Three schools by three manners make nine fights a seed, so times = 5 plays 45.
    /// </summary>
    public static int Run(int times)
    {
        int complaints = 0;
        foreach ((string key, int level) in s_schools)
        {
            foreach (PlayManner manner in (ReadOnlySpan<PlayManner>)[PlayManner.Careful, PlayManner.Clumsy, PlayManner.Hammer])
            {
                for (int seed = 1; seed <= times; seed++)
                {
                    complaints += Fight(key, level, manner, (ulong)seed);
                }
            }
        }

        Console.WriteLine($"{complaints} complaints");
        return complaints == 0 ? 0 : 1;
    }

    private static int Fight(string key, int level, PlayManner manner, ulong seed)
    {
        using var game = new PlayedGame(isHurried: true);
        Host host = game.Host;
        game.InTheStreet();
        Prepare(host, level);
        BrawlManager brawls = host.Services.Resolve<BrawlManager>()!;
        BrawlSO yard = host.Assets.Get<BrawlSO>(key)!;
        // Seeded right before the brawl starts, with 7920 for seed 1 and 15839 for seed 2. The
        // model player below has a Chance of his own, so his draws don't shift those of the game.
        host.Chance.Seed(seed * 7919 + 1);
        brawls.StartBrawl(yard, host.Assets.Get<DifficultySettings>($"difficulty/yard-{level - FirstLevel + 1}"));
        game.Until(() => !game.Registry.IsLoading);
        PlayerManager player = host.World.Find<PlayerManager>()!;
        EnemyAIManager field = host.World.Find<EnemyAIManager>()!;
        var model = new ModelPlayer(host, manner, new Chance(seed));
        var watch = new FightWatch(host, LongestIdle);
        var friends = new Dictionary<AllyAI, (Vector3 Place, double Since)>();
        // The result is dropped on purpose: taking the times here keeps the frames of loading out
        // of the mean and the worst below.
        game.TakeFrameTimes();
        double start = host.Time.Now;
        int standing = 0;
        // Ends when the brawl is over, the player has no health left or the yard's time is up,
        // whichever comes first.
        while (brawls.IsBrawlActive && player.Stats is { CurrentHealth: > 0f } && host.Time.Now - start < yard.timeLimit)
        {
            // Steers first, so that the frame acts on this input and the watches see what came of
            // it.
            model.Steer(player, field);
            game.Frame();
            watch.Look(field.GetActiveEnemies(), player);
            LookAtFriends(host, field, friends, watch.Complaints);
            // Keeps the peak of living enemies who have left the Normal state: five alive with two
            // of them Normal count as three.
            standing = Math.Max(standing, field.GetActiveEnemies().Count(static enemy => enemy is { IsDead: false, CombatState: not EnemyAI.EnemyCombatState.Normal }));
        }

        (double mean, double worst) = game.TakeFrameTimes();
        double seconds = host.Time.Now - start;
        PlayerStats stats = player.Get<PlayerStats>()!;
        // When time runs out the brawl is still active, so that counts as lost.
        bool isWon = !brawls.IsBrawlActive && player.Stats is { CurrentHealth: > 0f };
        Console.WriteLine(FormattableString.Invariant(
            $"{key} {manner,-8} {(isWon ? "won " : "lost")} after {seconds:0} s, {brawls.GetRemainingEnemyCount()} left, health {100f * stats.CurrentHealth / stats.MaxHealth:0} %, at most {standing} at once; frame {mean:0.0} ms, worst {worst:0}; {watch}"));
        watch.Complaints.ForEach(static complaint => Console.WriteLine("   " + complaint));
        return watch.Complaints.Count + game.ErrorCount;
    }

    /// <summary>As strong as whoever has come that far, with the party that he would take along.</summary>
    private static void Prepare(Host host, int level)
    {
        CharacterManager people = host.Services.Resolve<CharacterManager>()!;
        GangManager gang = host.Services.Resolve<GangManager>()!;
        foreach (CharacterBaseStats friend in s_friends.Select(name => people.GetCharacterByName(name)!))
        {
            gang.AddAvailableAlly(friend);
            gang.AddCharacterToUIParty(friend);
        }

        PlayerStats stats = host.World.Find<PlayerStats>()!;
        ReadOnlySpan<StatType> turn = [StatType.Vitality, StatType.Strength, StatType.Defense];
        // The point goes by the level just reached: 2 gives Vitality, 3 Strength, 4 Defense, 5
        // Vitality again. LevelUp has to come first, or the index would be negative at level 1.
        while (stats.CurrentLevel < level)
        {
            stats.LevelUp(false);
            stats.UpgradeStat(turn[(stats.CurrentLevel - 2) % 3]);
        }

        foreach (ItemSO thing in s_wears.Select(thing => host.Assets.Get<ItemSO>(thing)!))
        {
            stats.ApplyBuff(thing.effectType, thing.effectValue, -1f, null);
        }

        // Comes last, so that health is filled up to the maximum that levels and buffs have left.
        stats.Heal(stats.MaxHealth, false);
    }

    /// <summary>
    /// Keeps for each friend the place and time of his last sign of life. The caller owns the
    /// dictionary, which has to last for the whole fight.
    /// </summary>
    private static void LookAtFriends(Host host, EnemyAIManager field, Dictionary<AllyAI, (Vector3 Place, double Since)> friends, List<string> complaints)
    {
        double now = host.Time.Now;
        foreach (AllyAI friend in field.GetActiveAllies().OfType<AllyAI>())
        {
            Vector3 place = friend.Transform.Position;
            // Distance is taken from the stored place, not from the last frame, so slow steps add
            // up: at 0.1 a second he counts as moved after a little over three seconds.
            if (!friends.TryGetValue(friend, out (Vector3 Place, double Since) before) || friend.IsDead || !field.IsFightOn || friend.Doing == AllyAI.Task.Strike || Vector3.Distance(place, before.Place) > MovedBy)
            {
                friends[friend] = (place, now);
            }
            else if (now - before.Since > LongestIdle)
            {
                // Starts the clock anew, so a friend idle for 20 s is reported at about 8 s and 16
                // s and not in each frame.
                friends[friend] = (place, now);
                complaints.Add($"{friend.Name} does nothing ({friend.Doing}) at {place}");
            }
        }
    }
}
