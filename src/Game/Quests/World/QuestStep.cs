using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Voices;
using Corvane.Game.Town;

namespace Corvane.Game.Quests.World;

/// <summary>The step that somebody or something in the world is there for: whether it is its turn, how far it is, and what is called out in it.</summary>
public sealed class QuestStep
{
    private const int TimesAfterwards = 3;

    private static readonly char[] s_digits = [.. "0123456789"];

    private readonly QuestManager? _quests;
    private readonly TimeManager? _time;
    private readonly Talks? _talks;
    private readonly TownScenes? _town;
    private readonly StreetNews? _news;

    public QuestStep(Host host, string questId, AdditionalQuestSpawn spawn)
    {
        (_quests, _time, _talks) = (host.Services.Resolve<QuestManager>(), host.Services.Resolve<TimeManager>(), host.Services.Resolve<Talks>());
        (_town, _news) = (host.Services.Resolve<TownScenes>(), host.Services.Resolve<StreetNews>());
        (QuestId, Spawn) = (questId, spawn);
        int split = spawn.call.IndexOf('/');
        (Calls, Moment) = split < 0 ? (spawn.call, "") : (spawn.call[..split], spawn.call[(split + 1)..]);
    }

    /// <summary>Whatever stands there for no quest, as in a talk.</summary>
    public QuestStep(Host host)
        : this(host, "", new AdditionalQuestSpawn())
    {
    }

    public string QuestId { get; }

    public AdditionalQuestSpawn Spawn { get; }

    /// <summary>The block with what is called out here, and its moment, where only one of them is meant.</summary>
    public string Calls { get; }

    public string Moment { get; }

    public RuntimeQuest? Quest => _quests?.GetQuest(QuestId);

    /// <summary>How far it is; nothing for what belongs to the whole quest.</summary>
    public QuestObjective? Progress => Quest?.GetObjective(Spawn.tiedToObjectiveId);

    public bool IsDone => Progress is { isCompleted: true };

    /// <summary>Whether the quest needs nobody at this hour.</summary>
    public bool IsResting => Quest is not { status: QuestStatus.Active } quest || _quests!.IsWaiting(quest);

    /// <summary>Whether what happens now counts.</summary>
    public bool IsOpen => Progress is { isCompleted: false } && Quest is { status: QuestStatus.Active } && !IsToCome;

    /// <summary>Whether the player is on his way to it, and to nothing else.</summary>
    public bool IsFollowed => _quests?.GetPriorityActiveQuest() is { } followed && followed.questId == QuestId;

    /// <summary>Whether the quest runs, and hasn't come to it yet or waits for another hour.</summary>
    public bool IsToCome => Quest is { status: QuestStatus.Active } quest && Progress is { } step && !quest.IsObjectiveActionable(step, _time!.CurrentTimeOfDay);

    /// <summary>Whether the step before it was a fight.</summary>
    public bool FollowsFight => Quest is { } quest && Progress is { } step && quest.objectives.IndexOf(step) is var at and > 0 && quest.objectives[at - 1].IsFight;

    public void Complete() => _quests?.SetObjectiveCompleted(QuestId, Spawn.tiedToObjectiveId);

    public void Count(int amount = 1) => _quests?.UpdateObjectiveProgress(QuestId, Spawn.tiedToObjectiveId, amount);

    /// <summary>For those who walk far: the part of the town where they began may go meanwhile.</summary>
    internal void BelongToTown(SceneObject walker)
    {
        if (walker.Scene is var part && _town?.Has(part.Name) == true && walker.World.GetScene(TownScenes.Ground) is { } town && part != town)
        {
            walker.World.MoveToScene(walker, town);
        }
    }

    /// <summary>Lets somebody call out what belongs to this moment.</summary>
    /// <returns>Whether there was anything to say.</returns>
    public bool Say(string moment) => _talks?.Say(Calls, moment) == true;

    /// <summary>The same after the quest: the news first, then moment by number (day1, day2), and not for ever what everybody knows by now.</summary>
    public bool SayFresh(string moment)
    {
        if (_news?.Next(who => who == Spawn.person) is { Count: > 0 } lines)
        {
            lines.ForEach(line => _talks!.Say(line));
            return true;
        }

        string stem = moment.TrimEnd(s_digits);
        for (int i = 1; stem.Length < moment.Length && _talks?.LinesOf(Calls, $"{stem}{i}").FirstOrDefault() is { } line; i++)
        {
            if (line.Who == Spawn.person && _talks.SayFresh(Calls, $"{stem}{i}", 1))
            {
                return true;
            }
        }

        return _talks?.SayFresh(Calls, moment, TimesAfterwards, SaidLately.LongRest) == true;
    }
}
