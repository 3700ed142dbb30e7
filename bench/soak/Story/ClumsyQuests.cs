/*
 * Plays single quests from saved games with a clumsy automatic player, and prints how often and at
 * which objectives he was knocked out. Run plays each quest with the seeds from 1 to times. Play
 * gets one game through the menu, then steers it frame by frame until the quest is completed or 40
 * minutes are over.
 */
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Game.Core;
using Corvane.Game.Quests;
using Corvane.Play;

namespace Corvane.Soak.Story;

/// <summary>How often the story's fights knock out somebody who fights badly.</summary>
internal static class ClumsyQuests
{
    private const double LongestMinutes = 40.0;

    public static int Run(string[] quests, string folder, int times)
    {
        // Up to three games run at once and their lines come in the order in which they end, so
        // each line names its quest and seed.
        Parallel.ForEach(from quest in quests from seed in Enumerable.Range(1, times) select (quest, seed), new ParallelOptions { MaxDegreeOfParallelism = 3 }, job =>
            Console.WriteLine($"{job.quest} {job.seed}: {Play(job.quest, Path.Combine(folder, job.quest), job.seed)}"));
        // The figures are there to be read: many defeats or an unfinished quest don't make the run
        // fail.
        return 0;
    }

    private static string Play(string quest, string kept, int seed)
    {
        using var game = new PlayedGame(isHurried: true, kept, (ulong)seed);
        Host host = game.Host;
        game.Until(() => game.IsInMenu);
        while (game.IsInMenu)
        {
            host.Devices.Set(Key.Enter, true);
            game.Seconds(0.05);
            host.Devices.Set(Key.Enter, false);
            game.Seconds(0.5);
        }

        game.Until(() => !game.IsInMenu && !game.Registry.IsLoading && game.Registry.GetPlayer() != null);
        var wanderer = new Wanderer(host, seed) { Skill = FightingSkill.Clumsy };
        host.Services.Bind(wanderer);
        QuestManager story = game.Service<QuestManager>();
        TimeManager time = game.Service<TimeManager>();
        var where = new List<string>();
        double start = host.Time.RealNow;
        while (!story.IsQuestCompleted(quest) && host.Time.RealNow - start < LongestMinutes * 60.0)
        {
            // Comparing the count before and after a frame ties a defeat to the objective that is
            // current just then.
            int before = wanderer.Defeats;
            wanderer.Steer();
            game.Frame();
            if (wanderer.Defeats > before)
            {
                where.Add(story.GetQuest(quest)?.GetCurrentObjective(time.CurrentTimeOfDay)?.objectiveId ?? "before");
            }
        }

        string end = story.IsQuestCompleted(quest) ? "" : ", and he never got to its end";
        return FormattableString.Invariant($"knocked out {where.Count} times ({string.Join(", ", where)}) in {(host.Time.RealNow - start) / 60.0:0} min{end}");
    }
}
