/*
 * Picks a long run by the command line and hands its result back as the exit code. Main matches
 * the whole argument list against patterns, fills in defaults for what is left out and calls one
 * of the classes that do the work. What matches nothing ends in Explain, which prints the usage.
 * Apart from players, each command's patterns fix the number of arguments, so one too many also
 * leads to Explain.
 */
using System.Globalization;
using Corvane.Soak.Fights;
using Corvane.Soak.Friends;
using Corvane.Soak.Memory;
using Corvane.Soak.Money;
using Corvane.Soak.Pace;
using Corvane.Soak.Pictures;
using Corvane.Soak.Places;
using Corvane.Soak.Saving;
using Corvane.Soak.Sounds;
using Corvane.Soak.Story;
using Corvane.Soak.Talks;

namespace Corvane.Soak;

/// <summary>Runs that take too long for the tests: dotnet run --project bench/soak -- saves 200.</summary>
internal static class Program
{
    /// <summary>
    /// Patterns are tried from top to bottom, so a fixed word such as fast or menu must stand above
    /// the variable of the same length that would take it too. Text that is no number throws in the
    /// Parse calls and doesn't reach Explain. The two runs of evenings are joined with |, not ||,
    /// so both take place and a failure of either shows in the exit code.
    /// </summary>
    private static int Main(string[] arguments) => arguments switch
    {
        ["saves"] => KilledGames.Run(200),
        ["saves", var kills] => KilledGames.Run(int.Parse(kills)),
        ["save-until-killed", var folder] => KilledGames.SaveUntilKilled(folder),
        ["town"] => TownWalk.Run(50),
        ["town", var journeys] => TownWalk.Run(int.Parse(journeys)),
        ["rides"] => ClumsyRides.Run(100, ""),
        ["rides", "fast"] => FastRide.Run(),
        ["rides", var laps] => ClumsyRides.Run(int.Parse(laps), ""),
        ["rides", var laps, var key] => ClumsyRides.Run(int.Parse(laps), key),
        ["switches"] => SceneSwitches.Run(56),
        ["switches", var switches] => SceneSwitches.Run(int.Parse(switches)),
        ["fights", "open"] => StreetFights.Measure(),
        ["fights"] => StreetFights.Run(60),
        ["fights", var minutes] => StreetFights.Run(int.Parse(minutes)),
        ["fights", "pictures", var folder] => FightPictures.Run(folder, folder + ".txt", 40, 1),
        ["fights", "pictures", var folder, var truth, var seed] => FightPictures.Run(folder, truth, 40, ulong.Parse(seed)),
        ["fights", "pictures", var folder, var truth, var seed, var where, var who] => FightPictures.Run(folder, truth, 12, ulong.Parse(seed), where, who),
        ["yards"] => YardBrawls.Run(2),
        ["yards", var times] => YardBrawls.Run(int.Parse(times)),
        ["players", .. var what] => ModelFights.Run(what),
        ["talks"] => TalksEverywhere.Run(500),
        ["talks", var talks] => TalksEverywhere.Run(int.Parse(talks)),
        ["friends"] => FriendsByTheHour.Run(14),
        ["friends", var days] => FriendsByTheHour.Run(int.Parse(days)),
        ["evenings"] => SixPurses.Run() | TwoWeeks.Run(14, isAfter: false),
        ["evenings", "money"] => SixPurses.Run(),
        ["evenings", "after"] => TwoWeeks.Run(14, isAfter: true),
        ["evenings", "after", var who] => TwoWeeks.Run(14, isAfter: true, who),
        ["evenings", var who] => TwoWeeks.Run(14, isAfter: false, who),
        ["evenings", var who, "whole"] => TwoWeeks.Run(TwoWeeks.Whole, isAfter: false, who),
        ["evenings", var who, var days] => TwoWeeks.Run(int.Parse(days), isAfter: false, who),
        ["story"] => WholeStory.Run("story", null),
        ["story", "clumsily", var quests, var folder] => ClumsyQuests.Run(quests.Split(','), folder, 3),
        ["story", "clumsily", var quests, var folder, var times] => ClumsyQuests.Run(quests.Split(','), folder, int.Parse(times)),
        ["story", "from", var quest] => WholeStory.Run("story", quest),
        ["story", "from", var quest, var folder] => WholeStory.Run(folder, quest),
        ["story", var folder] => WholeStory.Run(folder, null),
        ["met", var folder] => MetInTown.Run(folder),
        ["replay"] => RecordedPlay.Run(10),
        ["replay", var minutes] => RecordedPlay.Run(int.Parse(minutes)),
        ["random"] => RandomPlay.Run(1.0, 1),
        ["random", var hours] => RandomPlay.Run(double.Parse(hours, CultureInfo.InvariantCulture), 1),
        ["random", var hours, var seed] => RandomPlay.Run(double.Parse(hours, CultureInfo.InvariantCulture), int.Parse(seed)),
        ["pictures"] => LongPictures.Run(null),
        ["pictures", var script] => LongPictures.Run(script),
        ["screens"] => EveryScreen.Run("screens"),
        ["screens", var folder] => EveryScreen.Run(folder),
        ["memory"] => PlayInWindow.Run(60, 1),
        ["memory", "menu"] => MenuInWindow.Run(15.0),
        ["memory", var minutes] => PlayInWindow.Run(int.Parse(minutes), 1),
        ["memory", var minutes, var seed] => PlayInWindow.Run(int.Parse(minutes), int.Parse(seed)),
        ["sounds"] => HeardTown.Run("sounds"),
        ["sounds", var folder] => HeardTown.Run(folder),
        ["districts", var folder] => HeardTown.RunDistricts(folder),
        ["districts", var folder, var only] => HeardTown.RunDistricts(folder, only),
        ["districts", var folder, var only, var hour] => HeardTown.RunDistricts(folder, only, int.Parse(hour)),
        ["pace"] => Paces.Run(5),
        ["pace", var times] => Paces.Run(int.Parse(times)),
        ["pace-menu"] => Paces.TellMenu(),
        ["pace-frames", var script, var saves] => Paces.TellFrames(script, saves),
        _ => Explain(),
    };

    /// <summary>
    /// Writes to the error stream, which keeps the usage out of piped output. A new command needs a
    /// line here and an arm in Main, as nothing ties the two together.
    /// </summary>
    private static int Explain()
    {
        // KILLS is 200 if left out. Main also knows save-until-killed FOLDER, which KilledGames
        // starts as a process of its own in order to kill it.
        Console.Error.WriteLine("saves [KILLS]         kills the game again and again while it saves");
        Console.Error.WriteLine("town [JOURNEYS]       loads and unloads the largest part of the town while the player walks");
        Console.Error.WriteLine("rides [LAPS] [NAME]   lets somebody clumsy ride laps through the town, and tells how many he rides without touching a wall");
        Console.Error.WriteLine("rides fast            rides through the whole town at 30 m/s, and tells what was late");
        // 56 by default. Memory growth can show only if SWITCHES covers at least two rounds
        // through the places.
        Console.Error.WriteLine("switches [SWITCHES]   goes from place to place");
        Console.Error.WriteLine("fights [MINUTES]      fights all over the town, against everybody");
        Console.Error.WriteLine("fights open          tells how three, six and nine stand around a player on open ground");
        // TRUTH and SEED come as a pair, and so do PLACE and NAMES; one or three of the four match
        // nothing. Without the first pair the truth is FOLDER with .txt added, and the seed is 1.
        // With all four, 12 is passed instead of 40.
        Console.Error.WriteLine("fights pictures FOLDER [TRUTH SEED [PLACE NAMES]] takes forty pictures at random moments of fights of six, and writes whom one hits in them and who strikes next");
        Console.Error.WriteLine("yards [TIMES]         lets model players and four friends fight for the other schools' yards, and tells how they fare");
        // Everything after players is passed on as an array, empty if nothing follows, so
        // ModelFights has to make out what the words mean.
        Console.Error.WriteLine("players [3,6 or types or leaders] [MANNERS] [SEEDS] [FRIENDS] lets model players fight in open ground at every level, and tells how they fare");
        Console.Error.WriteLine("players thoughtless [SEEDS] tells whether anybody who doesn't look wins more than a third of what a clumsy player wins");
        Console.Error.WriteLine("talks [TALKS]         starts talks all over the town and looks for hidden faces");
        Console.Error.WriteLine("friends [DAYS]        visits a friend at every change of the hour, and tells who appears out of nothing");
        // Since after and money are matched before WHO, "evenings after whole" takes whole as WHO.
        // The forms with after pass 14 days and accept no other number.
        Console.Error.WriteLine("evenings [after] [WHO] [DAYS or whole] lives two weeks, or until three weeks after the story, after the first chapter, or after the whole story, as six kinds of player (story, friends, fights, everything, tenMinutes, moneyFirst), and tells what each day brought and what was heard too often");
        Console.Error.WriteLine("evenings money        reckons what each way to earn brings at most, and what the same six have from the first bus until three weeks after the story");
        // "from M05" loads the game in FOLDER/M05 and starts with quest 5. After each quest the
        // game is kept under the next one's name, up to M21 after the last, and met begins from
        // that one.
        Console.Error.WriteLine("story [from QUEST] [FOLDER] plays from the first bus to the credits, tells a line a quest, and keeps a saved game before each, from which another run can go on");
        // The list is split at commas without trimming, so it must hold no spaces. Each quest
        // needs its saved game under FOLDER, as story leaves it. TIMES is 3 by default.
        Console.Error.WriteLine("story clumsily M02,M08 FOLDER [TIMES] plays quests from such a saved game as somebody who fights badly, and tells where he is knocked out");
        Console.Error.WriteLine("met FOLDER            lives two weeks in town after a story that was played with that folder, and tells what of all that content can name has never happened");
        Console.Error.WriteLine("replay [MINUTES]      plays the same minutes twice and compares every frame");
        // HOURS is read with the invariant culture, so half an hour is 0.5 on every machine.
        Console.Error.WriteLine("random [HOURS] [SEED] presses random keys everywhere, faster than life");
        Console.Error.WriteLine("pictures [SCRIPT]     goes everywhere once as a player does, in a window, and tells which pictures took long, and why");
        Console.Error.WriteLine("screens [FOLDER]      opens every screen by keys, mouse and gamepad alone, in both languages, in a small and a wide window, and makes one sheet of pictures");
        Console.Error.WriteLine("memory [MINUTES] [SEED] does everything everywhere in a window, and tells how much memory that takes");
        Console.Error.WriteLine("memory menu           tells how much memory the main menu takes");
        Console.Error.WriteLine("sounds [FOLDER]       records a quarter of an hour in town and the rare sounds, and tells what was seen and not heard");
        // ONE may be a part of a district's name, in the same case: market finds "old market".
        // HOUR needs ONE before it and picks from 7, 13 and 20; another hour selects nothing.
        Console.Error.WriteLine("districts FOLDER [ONE] [HOUR] records ten minutes in each of five districts at three hours, and tells how often music begins, how long nothing is heard, and whether talks are");
        Console.Error.WriteLine("pace [TIMES]          tells how soon the menu is there and how long frames take");
        // Runs such as town and switches return 1 when they fail, so 2 lets a script tell a wrong
        // command from a failed check.
        return 2;
    }
}
