/*
 * Plays fights with model players instead of people and prints how each manner of playing fares.
 * Run picks the kind of test from the first word, and the test spreads its jobs over threads. Each
 * job makes a FightField of its own, grows the player to a level and plays the same seeds with
 * each manner, so that only the manner differs. Most tests hand their records to Tell, which
 * prints one line; Thoughtless and Answers print tables of their own. Only Thoughtless can return
 * something other than 0.
 */
using Corvane.Play.Fights;

namespace Corvane.Soak.Fights;

/// <summary>Lets the model players fight at every level, and tells how they fare: who looks has to do better than who hammers.</summary>
internal static class ModelFights
{
    /// <summary>
    /// The player's levels in Thoughtless and Groups; s_everybody has somebody for each of them.
    /// </summary>
    private static readonly int[] s_levels = [1, 8, 15, 22];

    /// <summary>Who fights on while the player runs.</summary>
    private static readonly string[] s_friends = ["joko"];

    /// <summary>One of each type.</summary>
    private static readonly (string Name, int Level)[] s_types =
    [
        ("gilang", 10), ("putri", 10), ("robi", 10), ("tasya", 10), ("hendra", 10), ("wening", 10), ("marcell", 10), ("ketut", 10), ("silvi", 10), ("darma", 10), ("tika", 10), ("dodi", 10),
    ];

    /// <summary>
    /// The level is what the player is grown to before he meets that person, so each type is met
    /// early, midway and late.
    /// </summary>
    private static readonly (string Type, (string Name, int Level)[] Who)[] s_everybody =
    [
        ("swarm", [("ipul", 1), ("udin", 8), ("putri", 15), ("putri", 22)]), ("dirty", [("wawan", 1), ("mince", 8), ("tika", 15), ("ilham", 22)]),
        ("tank", [("gembul", 1), ("gembul", 8), ("slamet", 15), ("jerri", 22)]), ("grappler", [("bolot", 1), ("banu", 8), ("ketut", 15), ("ketut", 22)]),
        ("berserker", [("codet", 1), ("codet", 8), ("tasya", 15), ("regina", 22)]), ("counter", [("wening", 1), ("wening", 8), ("nathan", 15), ("aurelia", 22)]),
        ("thrower", [("robi", 1), ("robi", 8), ("rahma", 15), ("rahma", 22)]), ("rusher", [("gilang", 1), ("gilang", 8), ("agil", 15), ("bastian", 22)]),
        ("shield", [("parjo", 1), ("parjo", 8), ("marcell", 15), ("monik", 22)]), ("chain", [("dodi", 1), ("dodi", 8), ("gatot", 15), ("lintang", 22)]),
    ];

    /// <summary>
    /// The level serves twice: the player is grown to it in a duel, and Thoughtless looks for the
    /// leader nearest to the player's level.
    /// </summary>
    private static readonly (string Name, int Level)[] s_leaders =
    [
        ("bondan", 3), ("anton", 7), ("yoga", 8), ("kevin", 10), ("rizky", 11), ("dimas", 14), ("fajar", 15), ("rafael", 16), ("haryo", 19), ("galih", 22),
    ];

    /// <param name="what">"thoughtless", or against how many, or "types" or "leaders"; which players; how many fights of each; and which friends fight beside him, or which leaders come.</param>
    public static int Run(string[] what)
    {
        // This needs at least three words. With fewer, "against" falls through to the end, where
        // it is no valid number and throws.
        if (what is ["against", var level, var names, ..])
        {
            return Against(int.Parse(level), names, what.Length > 3 ? int.Parse(what[3]) : 6, [.. what.Skip(4)]);
        }

        if (what is ["thoughtless", ..])
        {
            return Thoughtless(what.Length > 1 ? int.Parse(what[1]) : 4);
        }

        if (what is ["answers", ..])
        {
            return Answers(what.Length > 1 ? int.Parse(what[1]) : 8, [.. what.Skip(2)]);
        }

        // Names are split at commas and read without regard to case; an unknown one throws.
        PlayManner[] manners = what.Length > 1 ? [.. what[1].Split(',').Select(name => Enum.Parse<PlayManner>(name, true))] : [PlayManner.Careful, PlayManner.Clumsy, PlayManner.Hammer, PlayManner.SpecialHammer];
        int seeds = what.Length > 2 ? int.Parse(what[2]) : 2;
        // Any other first word is read as a list of group sizes: "3,6 careful 4 joko" plays groups
        // of three and six, carefully, with four seeds and joko as a friend. For leaders the words
        // from the fourth on choose who comes, and none means all of them. Duels with types end
        // after 60 s, with leaders after 180 s.
        return what is ["styles", ..] ? Styles(manners, seeds) : what is ["types", ..] ? Duels(s_types, manners, seeds, 60f) : what is ["leaders", ..] ? Duels([.. s_leaders.Where(leader => what.Length < 4 || what[3..].Contains(leader.Name))], manners, seeds, 180f) : Groups(what.Length > 0 ? [.. what[0].Split(',').Select(int.Parse)] : [1, 3, 6, 9], manners, seeds, [.. what.Skip(3)]);
    }

    /// <summary>Whoever doesn't look wins at most a third of what somebody clumsy wins who does, against three, six and a leader of his own level.</summary>
    private static int Thoughtless(int seeds)
    {
        PlayManner[] manners = [PlayManner.Clumsy, PlayManner.Hammer, PlayManner.SpecialHammer, PlayManner.GuardedRhythm, PlayManner.BlindRoller, PlayManner.SpecialRoller, PlayManner.Runner];
        var wins = new System.Collections.Concurrent.ConcurrentDictionary<(string, PlayManner), int>();
        // Four levels and seven manners make 28 jobs, of which at most four run at once.
        Parallel.ForEach(from level in s_levels from manner in manners select (level, manner), new ParallelOptions { MaxDegreeOfParallelism = 4 }, job =>
        {
            using var field = new FightField();
            field.Grow(job.level);
            // Level 1 gets bondan, who is 3; the other levels have a leader of exactly their own.
            string leader = s_leaders.MinBy(leader => Math.Abs(leader.Level - job.level)).Name;
            // The runner alone has a friend, since somebody has to do the fighting while he runs.
            string[] friends = job.manner == PlayManner.Runner ? s_friends : [];
            foreach ((string what, string opponents) in (ReadOnlySpan<(string, string)>)[("three", FightField.GroupAt(job.level, 3)), ("six", FightField.GroupAt(job.level, 6)), ("leader", leader)])
            {
                int won = Enumerable.Range(1, seeds).Count(seed => field.Play(opponents, job.manner, (ulong)seed, friends).IsWon);
                // The jobs of all four levels add to the same key, possibly at the same moment, so
                // the sum has to be made inside the dictionary.
                wins.AddOrUpdate((what, job.manner), won, (_, before) => before + won);
            }
        });

        bool isFair = true;
        foreach (((string what, PlayManner manner), int won) in wins.OrderBy(static pair => pair.Key))
        {
            // Multiplied instead of divided, to stay in whole numbers: if the clumsy one wins 12,
            // four wins are allowed (12 > 12 is false) and five are too often (15 > 12). If he
            // wins none, a single win is too often.
            bool isToo = manner != PlayManner.Clumsy && won * 3 > wins[(what, PlayManner.Clumsy)];
            isFair &= !isToo;
            Console.WriteLine($"{what,-7} {manner,-14} won {won,2} of {seeds * s_levels.Length}{(isToo ? "  too often" : "")}");
        }

        // The exit code lets a script see the failure.
        return isFair ? 0 : 1;
    }

    /// <summary>Whoever loses all his health might as well have fought so much longer.</summary>
    private const double SecondsForHealth = 25.0;

    /// <summary>Against each type another answer to a blow is the best one, and none is against most.</summary>
    private static int Answers(int seeds, string[] only)
    {
        PlayManner[] manners = [PlayManner.Guarding, PlayManner.Stepping, PlayManner.Beginning, PlayManner.Throwing];
        // The words choose types as s_everybody names them, such as "tank"; without any, all are
        // played.
        Parallel.ForEach(s_everybody.Where(one => only.Length == 0 || only.Contains(one.Type)), new ParallelOptions { MaxDegreeOfParallelism = 4 }, one =>
        {
            foreach ((string name, int level) in one.Who)
            {
                using var field = new FightField();
                field.Grow(level);
                // One row for each manner in the order of manners, which costs and the printing
                // below rely on.
                FightRecord[][] all = [.. manners.Select(manner => Enumerable.Range(1, seeds).Select(seed => field.Play(name, manner, (ulong)seed, limit: 60f)).ToArray())];
                // Time and lost health become one number: 20 s with 60 % health left costs 20 +
                // 0.4 * 25 = 30. The average needs at least one seed, or it throws.
                double[] costs = [.. all.Select(static fights => fights.Average(static fight => fight.Seconds + (1f - fight.Health) * SecondsForHealth))];
                // The cheapest answer gets the star; equal costs all get one.
                IEnumerable<string> told = manners.Select((manner, i) => FormattableString.Invariant(
                    $"{manner,-9} {100f * all[i].Average(static fight => fight.Health),3:0} % {all[i].Average(static fight => fight.Seconds),4:0.0} s {costs[i],4:0.0}{(costs[i] == costs.Min() ? "*" : " ")}"));
                // Written in one call, so lines of different threads don't mix, though their order
                // changes from run to run.
                Console.WriteLine($"{one.Type,-10} {level,2}  {string.Join("  ", told)}");
            }
        });
        return 0;
    }

    /// <summary>One fight as a quest has it, by everybody who might come to it.</summary>
    private static int Against(int level, string names, int seeds, string[] friends)
    {
        // The three manners run side by side, each in a field of its own, with the player at the
        // given level and not at that of the opponents.
        Parallel.ForEach([PlayManner.Careful, PlayManner.Clumsy, PlayManner.Hammer], manner =>
        {
            using var field = new FightField();
            field.Grow(level);
            Tell($"{names} {manner}", [.. Enumerable.Range(1, seeds).Select(seed => field.Play(names, manner, (ulong)seed, friends, limit: 150f))]);
        });
        return 0;
    }

    /// <summary>Against so many at once, with two seeds at each level.</summary>
    private static int Groups(int[] counts, PlayManner[] manners, int seeds, string[] friends)
    {
        // The default four sizes, four manners and four levels make 64 jobs, each with as many
        // fights as there are seeds.
        var jobs = (from count in counts from manner in manners from level in s_levels select (Count: count, Manner: manner, Level: level)).ToList();
        var records = new System.Collections.Concurrent.ConcurrentDictionary<(int, PlayManner, int), FightRecord[]>();
        Parallel.ForEach(jobs, new ParallelOptions { MaxDegreeOfParallelism = 4 }, job =>
        {
            using var field = new FightField();
            field.Grow(job.Level);
            string opponents = FightField.GroupAt(job.Level, job.Count);
            // More than six opponents get 200 s instead of 150. Each job writes under its own key,
            // so no sums are needed here.
            records[job] = [.. Enumerable.Range(1, seeds).Select(seed => field.Play(opponents, job.Manner, (ulong)seed, friends, limit: job.Count > 6 ? 200f : 150f))];
        });

        // Printed only after all jobs are done, so the lines come in the order asked for.
        foreach (int count in counts)
        {
            foreach (PlayManner manner in manners)
            {
                // The levels are joined in rising order, so with two seeds the first two of the
                // eight numbers at the end of the line belong to level 1.
                Tell($"{count} {manner}", [.. s_levels.SelectMany(level => records[(count, manner, level)])]);
            }
        }

        return 0;
    }

    /// <summary>The same five fights in each style, with everything learned.</summary>
    private static int Styles(PlayManner[] manners, int seeds)
    {
        (string Name, string Opponents)[] fights = [("one", "gilang"), ("three", FightField.GroupAt(10, 3)), ("six", FightField.GroupAt(10, 6)), ("tall", "hendra"), ("thrower", "robi"), ("leader", "anton")];
        // Each style meets each fight in a field of its own, where the manners then play one after
        // another. The player is level 10 throughout, so differences come from style and manner.
        Parallel.ForEach(from style in (string[])["street", "silat", "boxing"] from fight in fights select (style, fight), new ParallelOptions { MaxDegreeOfParallelism = 4 }, job =>
        {
            using var field = new FightField();
            field.Grow(10);
            field.TakeUp(job.style);
            foreach (PlayManner manner in manners)
            {
                Tell($"{job.fight.Name} {job.style} {manner}", [.. Enumerable.Range(1, seeds).Select(seed => field.Play(job.fight.Opponents, manner, (ulong)seed, limit: 150f))]);
            }
        });
        return 0;
    }

    /// <summary>One against one.</summary>
    private static int Duels((string Name, int Level)[] opponents, PlayManner[] manners, int seeds, float limit)
    {
        // Each opponent is one job, and the player is grown to that opponent's level. Lines appear
        // as the fights end, so their order may change between runs.
        Parallel.ForEach(opponents, new ParallelOptions { MaxDegreeOfParallelism = 4 }, opponent =>
        {
            using var field = new FightField();
            field.Grow(opponent.Level);
            foreach (PlayManner manner in manners)
            {
                // The line is labelled with the opponent's type and not his name.
                Tell($"{field.TypeOf(opponent.Name)} {manner}", [.. Enumerable.Range(1, seeds).Select(seed => field.Play(opponent.Name, manner, (ulong)seed, limit: limit))]);
            }
        });
        return 0;
    }

    /// <summary>
    /// Needs at least one fight, since averages and the first and last entry are taken. It sorts
    /// the array it is given, so a caller who needs the order afterwards has to pass a copy.
    /// </summary>
    public static void Tell(string what, FightRecord[] fights)
    {
        // Made before the sorting, so that the health values at the end of the line keep the order
        // of the seeds.
        string each = string.Join(" ", fights.Select(static fight => FormattableString.Invariant($"{100f * fight.Health:0}")));
        // By length, so that the first entry is the shortest fight and the last one the longest.
        Array.Sort(fights, static (a, b) => a.Seconds.CompareTo(b.Seconds));
        Console.WriteLine(FormattableString.Invariant(
            $"{what,-26} won {fights.Count(fight => fight.IsWon),2} of {fights.Length,2}, {100f * fights.Average(fight => fight.Health),3:0} % left, {fights[0].Seconds,3:0}-{fights[^1].Seconds,3:0} s, {fights.Average(static fight => fight.Seconds):0.0} on average; {fights.Sum(fight => fight.Blows),4} blows, {fights.Sum(fight => fight.Unseen)} unseen, {fights.Max(fight => fight.InARow)} in a row, silence {fights.Max(fight => fight.Silence):0.0} s, friends {100f * fights.Average(fight => fight.FriendsShare):0} %, view turns {fights.Average(static fight => fight.View.Turning):0}°/s, by {fights.Max(static fight => fight.View.Widest):0}° in 0.4 s, covers {100f * fights.Average(static fight => fight.View.Covered):0} %, mixes {100f * fights.Average(static fight => fight.View.Mixed):0} %, means one far away {100f * fights.Average(static fight => fight.View.Astray):0.0} %, flickers {fights.Sum(static fight => fight.View.Flickers)}; friends hide {100f * fights.Average(static fight => fight.View.Hidden):0.0} %, somebody between {100f * fights.Average(static fight => fight.View.Between):0.0} %, entangled {100f * fights.Average(static fight => fight.View.Entangled):0.0} %, {100f * fights.Average(static fight => fight.View.Short):0} % of blows short; {each}"));
    }
}
