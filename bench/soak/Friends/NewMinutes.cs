using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk.Files;

namespace Corvane.Soak.Friends;

/// <summary>How long things take somebody who reads all of it, walks there, and fights as people do. Fights and games were timed with model players.</summary>
internal sealed class NewMinutes(Host host)
{
    /// <summary>Seconds a word, a line and an answer, and metres a second on foot; streets are longer than the straight line.</summary>
    private const double Word = 0.3, Line = 0.6, Answer = 2.5, Pace = 4.5, Streets = 1.35;

    /// <summary>Farther apart two places are another part of the world, behind a door.</summary>
    private const float OtherWorld = 700f;
    private const double Door = 8.0;

    /// <summary>Where one hears of most things.</summary>
    private const string Post = "warung";

    public double OfTalk(TalkScript talk) => talk.Rows.Where(static row => row.Texts.Length > 0 && row.Only <= 1).Sum(static row => Line + Word * row.Texts[0].Text.Split(' ').Length) + talk.Rows.Count(static row => row.Kind == TalkRowKind.Ask) * Answer;

    public double OfWay(Vector3 from, Vector3 to) => Vector3.Distance(from, to) is var metres && metres < OtherWorld ? metres * Streets / Pace : Door;

    /// <summary>From wherever one hears of it to its end.</summary>
    public double OfQuest(QuestSO quest)
    {
        QuestPlaces places = host.Services.Resolve<QuestPlaces>()!;
        Game.Talk.Talks talks = host.Services.Resolve<Game.Talk.Talks>()!;
        double seconds = 0.0;
        Vector3? last = places.Find(quest.questObject is { near.Length: > 0 } offer ? offer.near : Post)?.Position;
        foreach (ObjectiveConfig step in quest.objectiveConfigs)
        {
            foreach (AdditionalQuestSpawn spawn in step.spawns.Where(static spawn => spawn.IsGoal))
            {
                if (places.Find(spawn.near, spawn.at) is { } spot)
                {
                    seconds += last is { } from ? OfWay(from, spot.Position) : 0.0;
                    last = spot.Position;
                }

                seconds += talks.Find(spawn.talk) is { } talk ? OfTalk(talk) : 0.0;
            }

            seconds += OfStep(step.Kind, Math.Max(1, step.requiredCountOverride));
        }

        return seconds + (talks.Find(quest.cutsceneEndingName) is { } end ? OfTalk(end) : 0.0);
    }

    private static double OfStep(ObjectiveType kind, int count) => kind switch
    {
        ObjectiveType.KillEnemies when count == 1 => 75.0,
        ObjectiveType.KillEnemies => 14.0 * count,
        ObjectiveType.SurviveTime or ObjectiveType.ProtectNPC or ObjectiveType.ReachWithTimeLimit => 90.0,
        ObjectiveType.WinBrawl => 120.0,
        ObjectiveType.WinBoxing => 120.0,
        ObjectiveType.WinBoxingTournament => 240.0,
        ObjectiveType.WinRunningRace or ObjectiveType.WinSparring or ObjectiveType.CompleteExam => 45.0,
        ObjectiveType.WinMusic => 90.0,
        ObjectiveType.CompleteJob => 60.0,
        ObjectiveType.PurchaseItem => 25.0,
        ObjectiveType.FindHiddenObject => 20.0,
        ObjectiveType.CollectItems => 6.0 * count,
        _ => 0.0,
    };
}
