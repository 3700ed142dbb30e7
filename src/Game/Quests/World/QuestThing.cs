using Corvane.Engine;
using Corvane.Game.Interaction;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Talk;

namespace Corvane.Game.Quests.World;

/// <summary>
/// Something or somebody that the interact key does a quest's step with: a talk where there is one, then whatever the step
/// waits for. It shows the way to itself.
/// </summary>
public class QuestThing : Interactable, IQuestThing
{
    [Inject] private QuestRegistry? _quests = null;
    [Inject] private Talks? _talks = null;
    [Inject] private QuestDirectionIndicatorService? _waypoint = null;
    [Inject] private DialogueObjectiveTracker? _dialogueTracker = null;
    [Inject] private CollectItemsObjectiveTracker? _itemTracker = null;
    [Inject] private FindHiddenObjectTracker? _hiddenTracker = null;

    private string _questId = "";

    /// <summary>Nobody vanishes in the middle of a sentence.</summary>
    public virtual bool MayLeave => !IsTalking;

    public bool IsTalking { get; private set; }

    protected AdditionalQuestSpawn? Spawn { get; private set; }

    protected bool IsDone { get; private set; }

    protected string NameOf(string person) => _talks?.NameOf(person) ?? person;

    /// <summary>What goes into the talk, for whoever takes part in it himself.</summary>
    protected virtual IReadOnlyDictionary<string, Transform>? TakesPart => null;

    public virtual void Bind(string questId, AdditionalQuestSpawn spawn) => (_questId, Spawn, IsDone) = (questId, spawn, false);

    protected override void OnEnable()
    {
        base.OnEnable();
        if (Spawn is { tiedToObjectiveId.Length: > 0 })
        {
            _waypoint?.Claim(this, _questId, Spawn.tiedToObjectiveId, Transform, QuestDirectionIndicatorService.Local);
        }
    }

    protected override void OnDisable()
    {
        _waypoint?.Release(this);
        base.OnDisable();
    }

    protected override bool IsOpen() => !IsDone && !IsTalking && base.IsOpen();

    protected override bool Act()
    {
        if (IsDone || IsTalking || Spawn == null)
        {
            return false;
        }

        if (Spawn.talk.Length == 0 || _talks == null)
        {
            Finish();
            return true;
        }

        IsTalking = true;
        Leave();
        _talks.Start(Spawn.talk, success =>
        {
            IsTalking = false;
            if (success && this.IsAlive())
            {
                Finish();
            }
        }, TakesPart);
        return true;
    }

    private void Finish()
    {
        IsDone = true;
        Leave();
        _waypoint?.Release(this);
        if (_quests?.GetQuest(_questId) is not { status: QuestStatus.Active } quest || quest.GetObjective(Spawn!.tiedToObjectiveId) is not { } step)
        {
            return;
        }

        switch (step.type)
        {
            case ObjectiveType.TalkToNPC:
                _dialogueTracker?.OnNPCDialogue(step.npcId, _questId);
                break;
            case ObjectiveType.CollectItems:
                _itemTracker?.OnItemCollected(step.targetType);
                break;
            case ObjectiveType.FindHiddenObject:
                _hiddenTracker?.OnHiddenObjectFound(step.targetType);
                break;
            default:
                _quests.SetObjectiveCompleted(_questId, step.objectiveId);
                break;
        }
    }
}
