using Corvane.Game.Core;

namespace Corvane.Game.Quests.World;

/// <content>Several have asked for something: to whom he has to bring what he holds, he remembers himself, if he can.</content>
public sealed partial class Hands
{
    /// <summary>Whoever comes no nearer to any of them for so long is shown the right one.</summary>
    private const double Remembers = 7.0;

    /// <summary>So long he looks where to take it.</summary>
    private const double ReadsNext = 3.0;

    /// <summary>That much is a step towards somebody, and no turn on the spot.</summary>
    private const float Nearer = 0.5f;

    /// <summary>How near he has been to each of them since he took it.</summary>
    private readonly Dictionary<AdditionalQuestSpawn, float> _nearest = [];
    private double _nearerAt, _takenAt = double.NegativeInfinity;

    /// <summary>Whether he has tried somebody else, or found nobody: from then on it is no secret.</summary>
    private bool _isToldWhose;
    private string _mistakenIn = "";

    /// <summary>Whether he is still finding out himself who wants what he holds. Nobody remembers whom he has never heard, or what was only called out as he came by.</summary>
    public bool IsRemembering(RuntimeQuest quest, QuestObjective step, Func<AdditionalQuestSpawn, float> away)
    {
        if (_isToldWhose || _thing.Length == 0 || _questId != quest.questId || !step.HasOrders || step.IsAsking)
        {
            return false;
        }

        bool isWanted = false, hasChoice = false;
        foreach (AdditionalQuestSpawn spawn in quest.additionalSpawns)
        {
            if (IsTaker(spawn, step) && spawn.person.Length > 0 && !WasGiven(_questId, spawn.wants))
            {
                isWanted |= spawn.wants == _thing && WasHeard(spawn);
                hasChoice |= spawn.wants != _thing;
                float now = away(spawn);
                if (!_nearest.TryGetValue(spawn, out float before) || now < before - Nearer)
                {
                    (_nearest[spawn], _nearerAt) = (now, _host.Time.Now);
                }
            }
        }

        _isToldWhose = isWanted && hasChoice && _host.Time.Now - _nearerAt >= Remembers;
        return isWanted && hasChoice && !_isToldWhose;
    }

    /// <summary>Whether the quest that he follows has somebody who waits for what he holds: until it is there, nobody else's own story begins.</summary>
    public bool AreWaitedFor => _thing.Length > 0 && _quests.GetPriorityActiveQuest() is { } quest && quest.questId == _questId
        && quest.additionalSpawns.Exists(spawn => spawn.wants == _thing && spawn.person.Length > 0 && quest.GetObjective(spawn.tiedToObjectiveId) is { isCompleted: false });

    /// <summary>Whether somebody waits for what he holds, and nobody has refused it yet: then only whoever looks for another thing is offered one, and nobody reads that he has taken the wrong one.</summary>
    internal bool IsRight => AreWaitedFor && !_isToldWhose;

    internal bool IsJustTaken => _host.Time.Now - _takenAt < ReadsNext;

    /// <summary>Whether somebody or something of a quest lacks what he holds now. What is for a later step keeps him from nothing.</summary>
    internal bool IsWantedIn(RuntimeQuest quest, TimeOfDay now)
    {
        if (!IsFor(quest.questId))
        {
            return false;
        }

        foreach (AdditionalQuestSpawn spawn in quest.additionalSpawns)
        {
            if (spawn.wants == _thing && quest.GetObjective(spawn.tiedToObjectiveId) is { isCompleted: false } step && quest.IsObjectiveActionable(step, now))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>He has held it out to somebody who doesn't want it, and who says whose it looks like.</summary>
    internal void Mistake() => (_isToldWhose, _mistakenIn) = (true, _questId);

    /// <summary>Whether that has happened in a quest: whoever sits there has seen it.</summary>
    internal bool HasMistaken(string questId) => _mistakenIn == questId;

    private void ForgetWhose()
    {
        _nearest.Clear();
        _isToldWhose = false;
    }
}
