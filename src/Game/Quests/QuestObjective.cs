using Corvane.Engine.Localisation;
using Corvane.Game.Core;
using Corvane.Game.Save.Records;
using static Corvane.Game.Quests.ObjectiveType;

namespace Corvane.Game.Quests;

/// <summary>One step of a quest in play.</summary>
public sealed class QuestObjective
{
    private readonly ObjectiveConfig _config;

    public QuestObjective(ObjectiveConfig config, QuestSO.QuestTimeRequirement questTime)
    {
        _config = config;
        SourceObjective = config.template!;
        objectiveId = config.GetEffectiveObjectiveId();
        type = SourceObjective.objectiveType;
        required = config.GetEffectiveRequiredCount();
        targetType = config.GetEffectiveTargetId();
        cutsceneId = config.GetEffectiveCutsceneId();
        cutsceneName = config.GetEffectiveCutsceneName();
        locationName = config.GetEffectiveLocationName();
        hintLocationName = config.GetEffectiveHintLocationName();
        requiredVehicleKind = config.GetEffectiveRequiredVehicleKind();
        npcId = config.GetEffectiveNpcId();
        npcName = config.GetEffectiveTargetName();
        timeLimitSeconds = config.GetEffectiveTimeLimit();
        timeRequirement = config.GetEffectiveTimeRequirement(questTime);
        survivalRadius = config.GetEffectiveSurvivalRadius();
        completeEvenIfWrong = config.GetEffectiveCompleteEvenIfWrong();
        bool isAboutPlace = type is ReachLocation or DefendLocation or ReachWithTimeLimit;
        targetDisplayName = isAboutPlace && locationName.Length > 0 ? locationName : npcName.Length > 0 ? npcName : type == SurviveTime ? $"{timeLimitSeconds}s" : targetType;
    }

    public ObjectiveSO SourceObjective { get; }

    public string objectiveId { get; }

    private string _description = "", _asks = "", _now = "";

    /// <summary>What to do, in the language of the moment.</summary>
    public string description => IsAsking ? _asks : _now.Length > 0 && !isCompleted ? _now : _description;

    /// <summary>How many have said what they want, where several have to be asked first.</summary>
    public int Heard
    {
        get => Math.Max(field, current);
        set;
    }

    /// <summary>Whether it begins with asking everybody what he wants: that text ends in _ASK.</summary>
    public bool HasOrders => _asks.Length > 0;

    /// <summary>Whether that isn't done yet.</summary>
    public bool IsAsking => HasOrders && !isCompleted && Heard < required;

    public ObjectiveType type { get; }

    public bool isCompleted { get; private set; }

    public int current { get; private set; }

    /// <summary>Daily quests ask for more as the player grows.</summary>
    public int required { get; set; }

    /// <summary>What an event has to name to count here.</summary>
    public string targetType { get; }

    public string cutsceneId { get; }

    public string cutsceneName { get; }

    public string locationName { get; }

    public string hintLocationName { get; }

    public VehicleKind requiredVehicleKind { get; }

    public string ridesTo => _config.ridesTo;

    public bool isAlone => _config.isAlone;

    public bool suppressEnemyEncounters => _config.suppressEnemyEncounters;

    public bool hideDirectionIndicator => _config.hideDirectionIndicator;

    public string npcId { get; }

    public string npcName { get; }

    public string targetDisplayName { get; }

    /// <summary>Whether it is done with somebody wherever he is just then.</summary>
    public bool IsAboutFriend => type is GiftNPC or RaiseRelationship or ReachRelationshipStage or RecruitAlly && npcId.Length > 0;

    public float timeLimitSeconds { get; }

    public QuestSO.QuestTimeRequirement timeRequirement { get; }

    public float survivalRadius { get; }

    public bool completeEvenIfWrong { get; }

    public IReadOnlyList<string> unlockAfterObjectiveIds => _config.unlockAfterObjectiveIds ?? [];

    /// <summary>Whether it can be lost.</summary>
    public bool IsFight => type is KillEnemies or SurviveTime or ProtectNPC or ProtectAlly or EscortNPC or DefendLocation or ReachWithTimeLimit;

    /// <summary>Whether a share of it can be told while it is being done.</summary>
    public bool HasShare => _config.parts > 0 && !isCompleted;

    /// <summary>Kinds that count are done when they have counted enough, all others when what they wait for has happened.</summary>
    private bool IsCounted => type is KillEnemies or CollectItems or RaiseRelationship || (type == FindHiddenObject && required > 1);

    /// <summary>What brings the player nearer to it just now, a key of table "Quest"; nothing for the step itself, and what is ticked is the step.</summary>
    public string Task { get; set; } = "";

    public void UpdateLocalization(Texts texts)
    {
        string words = _config.descriptionOverride;
        _now = Task.Length > 0 ? texts.Get(Task, "Quest", fallback: Task) : "";
        _description = words.Length > 0 ? texts.Get(words, "Quest", fallback: words) : SourceObjective.GetLocalizedDescription(texts, targetDisplayName);
        _asks = words.Length > 0 && Task.Length == 0 ? texts.Get(words + "_ASK", "Quest", fallback: "") : "";
    }

    /// <summary>Counts on, or back where a friendship has cooled.</summary>
    public void Count(int amount)
    {
        current = (int)Math.Clamp((long)current + amount, 0, int.MaxValue);
        isCompleted = IsCounted ? current >= required : isCompleted;
    }

    public void Complete()
    {
        isCompleted = true;
        current = IsCounted ? Math.Max(current, required) : current;
    }

    public void Reset()
    {
        isCompleted = false;
        (current, Heard) = (0, 0);
    }

    /// <summary>How far it is, in a word or a number; nothing for places to go to.</summary>
    public string GetProgressText(Texts texts) => type switch
    {
        _ when IsAsking => $"{Heard}/{required}",
        _ when HasShare && _config.countsParts => $"{Math.Min(current, _config.parts)}/{_config.parts}",
        _ when HasShare => $"{Math.Min(current, _config.parts) * 100 / _config.parts}%",
        _ when IsCounted || type == ReachLocation && required > 1 => $"{Math.Min(current, required)}/{required}",
        ReachLocation or ReachWithTimeLimit => "",
        WatchCutscene => texts.Get(cutsceneName, "Quest", fallback: cutsceneName),
        ComingSoon => texts.Get("NOT_AVAILABLE"),
        TalkToNPC => texts.Get(isCompleted ? "COMPLETED" : "NOT_YET_SPOKEN"),
        SurviveTime when !isCompleted => $"{(int)timeLimitSeconds / 60:00}:{(int)timeLimitSeconds % 60:00}",
        SurviveTime or EscortNPC or ProtectNPC or DefendLocation or FindHiddenObject or GiftNPC or ProtectAlly or CompleteExam =>
            texts.Get(isCompleted ? "COMPLETED" : "IN_PROGRESS"),
        _ => isCompleted ? "1/1" : "0/1",
    };

    public QuestObjectiveProgress ToSave() => new()
    {
        objectiveId = objectiveId,
        current = current,
        isCompleted = isCompleted,
        hasWatched = isCompleted && type == WatchCutscene,
        hasReached = isCompleted && type is ReachLocation or ReachWithTimeLimit,
        hasSpokenTo = isCompleted && type == TalkToNPC,
    };

    public void Restore(int savedCount, bool wasCompleted)
    {
        current = savedCount;
        if (wasCompleted)
        {
            Complete();
        }
        else
        {
            Count(0);
        }
    }
}
