/*
 * Runs the game one frame at a time and lets a scripted player fight groups of enemies, while a
 * FightWatch gathers complaints. Measure and Run each start a host, then repeat one round: move
 * the player with GoSomewhere, call up a group by a list of type names, step frames, and dismiss
 * whoever is left. Measure only strikes, and shares one watch among ten fights of the same size;
 * Run presses keys at random, and Fight gives each fight its own watch. Both return 0 if all went
 * well and 1 if not. Start has to come first, because the rest takes the player and the managers
 * in the world for granted.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Start;
using Corvane.Game.Town;

namespace Corvane.Soak.Fights;

/// <summary>Fights all over the town, against all types: nobody may get stuck, fall out of the world or stand about, and each fight has to end.</summary>
internal static class StreetFights
{
    /// <summary>
    /// LongestEnd is in game seconds: so long may combat mode last once a fight is over.
    /// </summary>
    private const double FrameSeconds = 1.0 / 60.0, LongestEnd = 12.0;
    private const float OpenGround = 7f;

    /// <summary>
    /// Both callers index this modulo its length, so a new enum member joins the fights without a
    /// change here.
    /// </summary>
    private static readonly string[] s_types = Enum.GetNames<ArchetypeType>();

    /// <summary>How a fight looks on open ground, against three, six and nine: ten times half a minute each.</summary>
    public static int Measure()
    {
        using Host host = Start();
        // The places and the pauses between blows draw from this one sequence, so one more draw
        // anywhere shifts all that follow.
        var places = new Chance(3);
        bool isFair = true;
        foreach (int count in (ReadOnlySpan<int>)[3, 6, 9])
        {
            // One watch serves all ten fights of a size, so the printed summary covers them
            // together.
            var watch = new FightWatch(host);
            for (int i = 0; i < 10; i++)
            {
                // A refused place returns before any frame is run, and each new try draws another
                // one, so the empty body is enough.
                while (!GoSomewhere(host, places, OpenGround))
                {
                }

                // The start moves on by five types a fight: with i = 2 and three opponents the
                // indices are 10, 11 and 12, wrapped at the number of types.
                Watch(host, string.Join(", ", Enumerable.Range(0, count).Select(n => s_types[(i * 5 + n) % s_types.Length])), watch, places);
            }

            Console.WriteLine($"{count} opponents: {watch}");
            watch.Complaints.ForEach(complaint => Console.WriteLine("   " + complaint));
            isFair &= watch.IsFair;
        }

        return isFair ? 0 : 1;
    }

    /// <summary>The player stands his ground and strikes whoever comes near.</summary>
    private static void Watch(Host host, string names, FightWatch watch, Chance chance)
    {
        PlayerManager player = host.World.Find<PlayerManager>()!;
        EnemyAIManager director = host.World.Find<EnemyAIManager>()!;
        host.Services.Resolve<EnemySpawner>()!.Challenge(names);
        // The half minute is fixed: the loop goes on even if all opponents are down sooner. The
        // variable next holds the time before which he doesn't strike again.
        double end = host.Time.Now + 30.0, next = 0.0;
        while (host.Time.Now < end)
        {
            bool isNear = director.GetActiveEnemies().Any(enemy => Vector3.Distance(enemy.Transform.Position, player.Transform.Position) < 1.7f);
            // This has to come before next is moved on. Both lines test the old value, so the
            // button is down for a single frame and released in the following one; the other way
            // round it would never be pressed.
            host.Devices.Set(MouseButton.Left, isNear && host.Time.Now > next);
            next = isNear && host.Time.Now > next ? host.Time.Now + chance.Between(0.35f, 1.2f) : next;
            host.Frame(FrameSeconds);
            watch.Look(director.GetActiveEnemies(), player);
        }

        Release(host);
        host.Services.Resolve<EnemySpawner>()!.Dismiss();
        watch.Break();
    }

    /// <summary>
    /// The minutes are game time and are only checked between fights, so the last fight is played
    /// out even when it runs over.
    /// </summary>
    public static int Run(int minutes)
    {
        using Host host = Start();
        int complaints = 0, fights = 0;
        var places = new Chance(5);
        for (double end = host.Time.Now + minutes * 60.0; host.Time.Now < end; fights++)
        {
            // No frame has passed after a refused place, so the clock stands still and the next
            // turn simply draws another.
            if (!GoSomewhere(host, places))
            {
                continue;
            }

            int count = places.WholeThrough(1, 9);
            string names = string.Join(", ", Enumerable.Range(0, count).Select(i => s_types[(fights * 5 + i) % s_types.Length]));
            List<string> told = Fight(host, names, places, out string summary);
            complaints += told.Count;
            Console.WriteLine($"{fights + 1}: {names} at {host.World.Find<PlayerManager>()!.Transform.Position:0}: {summary}");
            told.ForEach(complaint => Console.WriteLine("   " + complaint));
        }

        // Counts the whole log of this host, so errors from loading make the run fail too.
        int errors = host.Log.Lines.Count(line => line.Level == LogLevel.Error);
        Console.WriteLine($"{fights} fights in {minutes} minutes, {complaints} complaints, {errors} errors");
        return complaints + errors == 0 ? 0 : 1;
    }

    private static Host Start()
    {
        Host host = CorvaneGame.Create(Directory.CreateTempSubdirectory("corvane-fights-").FullName, false, isDeterministic: true, seed: 11);
        // Subscribed before the game starts, so that errors during loading are printed as well.
        host.Log.Written += line =>
        {
            if (line.Level == LogLevel.Error)
            {
                Console.WriteLine(line.Text);
            }
        };
        CorvaneGame.Start(host);
        // StartGame is called only after a first scene is there and loaded; the second wait then
        // lasts until the player exists.
        Until(host, () => host.World.Find<GameManager>() is { IsLoading: false, CurrentScene: not null }, 60.0);
        host.Services.Resolve<GameManager>()!.StartGame();
        Until(host, () => host.World.Find<PlayerManager>() != null && host.World.Find<GameManager>() is { IsLoading: false }, 60.0);
        host.Services.Resolve<TestSwitches>()!.Config!.unlimitedHealth = true;
        return host;
    }

    /// <summary>
    /// Goes through three stages: random play until patience runs out, a further minute in which
    /// FinishOne helps, and a wait for combat mode to end. The returned list is the watch's own,
    /// with the complaints of this method added to it.
    /// </summary>
    private static List<string> Fight(Host host, string names, Chance chance, out string summary)
    {
        PlayerManager player = host.World.Find<PlayerManager>()!;
        EnemyAIManager director = host.World.Find<EnemyAIManager>()!;
        ICombatModeService mode = host.Services.Resolve<ICombatModeService>()!;
        var watch = new FightWatch(host);
        host.Services.Resolve<EnemySpawner>()!.Challenge(names);
        // There is one comma fewer than opponents: one opponent gets 30 s, nine get 30 + 6 * 8 =
        // 78 s. The loop gives up 60 s after that, at 138 s for nine.
        double start = host.Time.Now, nextPress = 0.0, patience = 30.0 + 6.0 * names.Count(letter => letter == ',');
        while (director.IsFightOn && host.Time.Now < start + patience + 60.0)
        {
            if (host.Time.Now > nextPress)
            {
                // Nobody plays well here: he hits now and then, guards now and then, and walks about.
                nextPress = host.Time.Now + chance.Between(0.25f, 1.1f);
                // Lets go of the last choice first; otherwise an earlier button or direction would
                // stay down beside the new one.
                Release(host);
                // Strikes in 0.7 * 0.6 = 42 % of the draws, guards in 18 % and does neither in 40
                // %. The choice is held until the next draw.
                host.Devices.Set(chance.Happens(0.7f) ? MouseButton.Left : MouseButton.Right, chance.Happens(0.6f));
                host.Devices.Set(chance.Happens(0.5f) ? Key.W : Key.S, chance.Happens(0.2f));
                host.Devices.Set(Key.Q, chance.Happens(0.1f));
                host.Devices.Set(Key.LeftShift, chance.Happens(0.05f));
            }

            host.Frame(FrameSeconds);
            watch.Look(director.GetActiveEnemies(), player);
            if (host.Time.Now > start + patience)
            {
                FinishOne(host, director, player);
            }
        }

        Release(host);
        // Still on here means that not even the extra minute of finishing blows has ended it.
        if (director.IsFightOn)
        {
            watch.Complaints.Add("the fight doesn't end");
        }

        double over = host.Time.Now + LongestEnd;
        while (mode.IsCombatModeEnabled && host.Time.Now < over)
        {
            host.Frame(FrameSeconds);
        }

        if (mode.IsCombatModeEnabled)
        {
            watch.Complaints.Add("nobody is left, but the fists stay up");
            // Ends the mode by hand after the complaint, so that it doesn't reach into the next
            // fight.
            mode.ExitCombat();
        }

        // Whoever has lost the player would wait for him here for ever.
        host.Services.Resolve<EnemySpawner>()!.Dismiss();
        summary = watch.ToString();
        return watch.Complaints;
    }

    private static void FinishOne(Host host, EnemyAIManager director, PlayerManager player)
    {
        // Acts only on frame numbers divisible by 60, which is once in a game second, and on one
        // living enemy at a time. The group thus goes down one by one, and the fight has to end by
        // the usual way of a hit.
        if (host.Time.FrameNumber % 60 != 0 || director.GetActiveEnemies().FirstOrDefault(enemy => !enemy.IsDead) is not { } enemy)
        {
            return;
        }

        Vector3 way = Maths.Normalize(player.Transform.Position - enemy.Transform.Position);
        enemy.TakeDamage(new HitData { DamageAmount = 10_000f, Attacker = player.Transform, HitDirection = way, Power = HitPower.Strong, IsUnblockable = true, OverrideHitSound = "", OverrideHitVFX = "" });
    }

    /// <summary>
    /// Has to list all that Fight presses; a key added there and not here would stay down after the
    /// fight.
    /// </summary>
    private static void Release(Host host)
    {
        host.Devices.Set(MouseButton.Left, false);
        host.Devices.Set(MouseButton.Right, false);
        foreach (Key key in (ReadOnlySpan<Key>)[Key.W, Key.S, Key.Q, Key.LeftShift])
        {
            host.Devices.Set(key, false);
        }
    }

    /// <summary>Somewhere in the streets from where there is a way to everywhere.</summary>
    private static bool GoSomewhere(Host host, Chance chance, float room = 0f)
    {
        PlayerManager player = host.World.Find<PlayerManager>()!;
        WorldStreamController stream = host.World.Find<WorldStreamController>()!;
        WorldStreamController.Chunk chunk = chance.Pick(stream.chunks);
        // Reaches 0.4 of the size to each side of the centre, so a chunk 100 wide gives -40 to 40
        // and its outer tenths are left out.
        Vector3 size = chunk.bounds.Size * 0.4f, wanted = chunk.bounds.Center + new Vector3(chance.Between(-size.X, size.X), 0f, chance.Between(-size.Z, size.Z));
        if (!host.Navigation.Nearest(wanted, 60f, out Vector3 ground)
            || (room > 0f && (!host.Navigation.NearestEdge(ground, 30f, out float edge, out _, out _) || edge < room)))
        {
            return false;
        }

        // The condition below is never true, so Until just runs frames for three seconds before
        // the fight begins.
        player.Teleport(ground, Maths.Turn(chance.Between(0f, 360f)));
        Until(host, () => false, 3.0);
        return true;
    }

    /// <summary>
    /// Goes by RealNow, while the fights go by Now. The condition is tested before the first frame,
    /// and reaching the limit isn't reported: the caller just goes on.
    /// </summary>
    private static void Until(Host host, Func<bool> condition, double seconds)
    {
        for (double end = host.Time.RealNow + seconds; !condition() && host.Time.RealNow < end;)
        {
            host.Frame(FrameSeconds);
        }
    }
}
