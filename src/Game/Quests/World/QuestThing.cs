using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Interaction;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Talk;
using Corvane.Game.Things;
using Corvane.Game.UI;

namespace Corvane.Game.Quests.World;

/// <summary>
/// Something or somebody that the interact key does a quest's step with: a talk where there is one, then whatever the step
/// waits for.
/// </summary>
public partial class QuestThing : Interactable, IQuestThing
{
    private const float Beside = 2.5f;

    [Inject] private QuestRegistry _quests = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private GameRegistry _game = null!;
    [Inject] private DialogueObjectiveTracker _dialogueTracker = null!;
    [Inject] private InventoryManager _things = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private FindHiddenObjectTracker _hiddenTracker = null!;
    [Inject] private QuestPlaces _places = null!;
    [Inject] private UIRegistry _ui = null!;
    [Inject] private SparringController _sparring = null!;

    private string _questId = "";

    /// <summary>Nobody vanishes in the middle of a sentence.</summary>
    public virtual bool MayLeave => !IsTalking;

    public bool IsTalking { get; private set; }

    internal override bool ComesFirst => true;

    protected AdditionalQuestSpawn? Spawn { get; private set; }

    protected bool IsDone { get; private set; }

    /// <summary>Who has come early waits for his step.</summary>
    protected bool IsItsTurn => _quests.GetQuest(_questId) is not { status: QuestStatus.Active } quest
        || quest.GetObjective(Spawn?.tiedToObjectiveId ?? "") is not { } step || quest.IsObjectiveActionable(step, _time.CurrentTimeOfDay);

    protected string NameOf(string person) => _talks.NameOf(person) ?? person;

    /// <summary>Who takes part in the talk himself: here, whoever of the quest is beside it.</summary>
    protected virtual IReadOnlyDictionary<string, Transform>? TakesPart
    {
        get
        {
            List<QuestPerson> people = [];
            World.FindAll(people);
            return people.Where(person => person.Who.Length > 0 && Vector3.Distance(person.Transform.Position, Transform.Position) < Beside)
                .DistinctBy(static person => person.Who).ToDictionary(static person => person.Who, static person => person.Transform.Parent ?? person.Transform);
        }
    }

    public virtual void Bind(string questId, AdditionalQuestSpawn spawn) =>
        (_questId, Spawn, IsDone) = (questId, spawn, (spawn.IsBeside && Host.Services.Resolve<Talks>()?.WasHeard(spawn.talk) == true)
            || (spawn.wants.Length > 0 && Host.Services.Resolve<Hands>()?.WasGiven(questId, spawn.wants) == true));

    protected override bool IsOpen() => !IsDone && !IsTalking && IsThere && IsItsTurn && IsMeant() && base.IsOpen();

    protected override bool Act()
    {
        if (IsDone || IsTalking || Spawn == null || !IsItsTurn)
        {
            return false;
        }

        if (Spawn.IsToTake)
        {
            PickUp();
            return true;
        }

        if (Spawn.wants.Length > 0 && (Spawn.talk.Length == 0 || (Spawn.isOnTheWay && !_hands.Has(_questId, Spawn.wants))))
        {
            TakeOver();
            return true;
        }

        if (Spawn.talk.Length == 0)
        {
            if (Spawn.person.Length == 0)
            {
                Say();
            }

            Finish();
            return true;
        }

        IsTalking = true;
        Leave();
        _talks.Start(Spawn.talk, success =>
        {
            IsTalking = false;
            if (success && this.IsAlive() && (Spawn.needs.Length == 0 || _talks.Holds(Spawn.needs)) && !Spars())
            {
                Exchange();
                Finish();
            }
        }, TakesPart);
        return true;
    }

    /// <summary>Nobody vanishes in the middle of a match either.</summary>
    private bool Spars()
    {
        if (Spawn is not { spars: true } || Host.Assets.Get<NPCDataSO>("friends/" + Spawn.person) is not { } friend)
        {
            return false;
        }

        string words = _talks.Find(Spawn.talk + "_won") != null ? Spawn.talk : "";
        IsTalking = _sparring.StartMatch(friend, Transform.Parent ?? Transform, outcome =>
        {
            IsTalking = false;
            if (outcome == SparringOutcome.Win && this.IsAlive())
            {
                Finish();
            }
        }, words);
        return true;
    }

    private void Finish()
    {
        IsDone = true;
        StopHiddenObjectArea();
        Leave();
        if (_quests.GetQuest(_questId) is { status: QuestStatus.Available })
        {
            // Whoever has listened to the end has said yes, unless three others are waiting already.
            _quests.StartSideQuest(_questId);
            IsDone = _quests.IsQuestActive(_questId);
            if (!IsDone)
            {
                _ui.ShowLeaderboardToast(Host.Texts.Get("QUESTS_FULL"));
            }

            _dialogueTracker.OnNPCDialogue(Spawn!.person, _questId);
            return;
        }

        if (!Spawn!.IsGoal || _quests.GetQuest(_questId) is not { status: QuestStatus.Active } quest || quest.GetObjective(Spawn.tiedToObjectiveId) is not { } step)
        {
            return;
        }

        switch (step.type)
        {
            case ObjectiveType.TalkToNPC:
                _dialogueTracker.OnNPCDialogue(Spawn.person.Length > 0 ? Spawn.person : step.npcId, _questId);
                break;
            case ObjectiveType.CollectItems when step.targetType.Length == 0:
                // What nobody keeps has no place in the backpack and is only counted.
                _quests.UpdateObjectiveProgress(_questId, step.objectiveId, 1);
                break;
            case ObjectiveType.CollectItems:
                _things.AddItem(_things.Find(step.targetType));
                break;
            case ObjectiveType.PurchaseItem:
                Sell(step.targetType);
                break;
            case ObjectiveType.FindHiddenObject:
                _hiddenTracker.OnHiddenObjectFound(step.targetType);
                break;
            case ObjectiveType.CompleteExam:
                // The mark decides; who may come again, comes again.
                IsDone = false;
                _game.OpenExam();
                break;
            default:
                _quests.SetObjectiveCompleted(_questId, step.objectiveId);
                break;
        }
    }

    /// <summary>
    /// What somebody hands over the counter while he talks costs what it costs in his shop. Who has less gives what he has,
    /// so the story ends at no till.
    /// </summary>
    private void Sell(string itemId)
    {
        if (_things.Find(itemId) is { } item)
        {
            if (_money.Gold > 0)
            {
                _money.SpendCurrency(CurrencyType.Gold, Math.Min((int)item.itemPrice, _money.Gold));
            }

            _things.AddItem(item);
        }

        _quests.OnItemPurchased(itemId);
    }
}
