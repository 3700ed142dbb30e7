using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Talk;
using Corvane.Game.Things;
using Corvane.Game.Town;

namespace Corvane.Game.Quests.World;

/// <summary>
/// Something or somebody that the interact key does a quest's step with: a talk where there is one, then whatever the step
/// waits for.
/// </summary>
public partial class QuestThing : Interactable, IQuestThing
{
    /// <summary>Whether the key does it anywhere near, as long as it has nothing better to do.</summary>
    public bool isEverywhere;

    /// <summary>Whether that is more than looking into the shops one passes.</summary>
    public bool comesBeforeShops;

    /// <summary>Whoever of the quest stands so near takes part in its talk.</summary>
    public float beside = 2.5f;

    /// <summary>From so many metres on he comes up to whom or what the step is about.</summary>
    private const float ComesUp = 6f;

    /// <summary>Notes so near each other hang on one post, and how often is asked which of them lies on top.</summary>
    private const float OnePost = 0.6f;
    private const double LooksThrough = 0.3;

    /// <summary>So many degrees aside somebody looks who reads.</summary>
    private const float Reads = 50f;

    /// <summary>So begins the name of what he does with his hands.</summary>
    private const string Work = "WORK_";

    [Inject] private QuestManager _quests = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private DialogueObjectiveTracker _dialogueTracker = null!;
    [Inject] private InventoryManager _inventory = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private FindHiddenObjectTracker _hiddenTracker = null!;
    [Inject] private QuestPlaces _places = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private SparringController _sparring = null!;
    [Inject] private QuestDirectionIndicatorService _waypoint = null!;

    private InteractionMarker? _sign;
    private QuestStep? _step;
    private StepPart? _part;
    private readonly List<QuestThing> _others = [];
    private double _refusedAt, _looksAt;
    private bool _isOnTop;

    /// <summary>Nobody vanishes in the middle of a sentence.</summary>
    public virtual bool MayLeave => !IsTalking;

    public bool IsTalking { get; private set; }

    internal override Vector3 LookedAt => _part?.SignPlace ?? (BesideIt ?? (comesBeforeShops ? Player?.Transform : null) ?? _stands?.Transform ?? Transform).Position;

    /// <summary>Whoever stands beside a thing and says something about it.</summary>
    internal override Vector3? AnswersFrom => interactionType == InteractionType.DIALOGUE || Spawn.person.Length > 0 || Spawn.talk.Length > 0 || _part != null ? base.AnswersFrom
        : _talks.LinesOf(Step.Calls, Step.Moment).FirstOrDefault()?.Who is { } speaker && TakesPart?.GetValueOrDefault(speaker) is { } beside ? beside.Position : null;

    internal override float SignHeight => _part?.SignPlace != null ? 0f : _stands != null ? OverSmallThings : interactionType == InteractionType.INTERACT && _sign.IsAlive() && BesideIt == null ? _sign.Transform.Position.Y - LookedAt.Y : base.SignHeight;

    internal override bool HasHisEyes => _part is { HasHisEyes: true };

    internal override bool KeepsToRim => _part is { NeedsPicture: true } || (isEverywhere && IsFighting && _part?.SignPlace == null);

    internal override bool IsToBeWatched => _part is { HasKey: true, IsToBeWatched: true };

    internal override bool ComesFirst => !IsPassedBy && (!isEverywhere || BesideIt != null);

    internal override bool WantsLook => IsPassedBy;

    /// <summary>For what is played with the key one stands where it is played: a step before it only the kite's is offered.</summary>
    protected override bool ServesFromStep => (_part == null || IsNextOnWay) && !isEverywhere && !IsPassedBy;

    protected override bool IsDoneThere => _part != null || base.IsDoneThere;

    protected override bool ServesFighters => _part is { ServesFighters: true };

    internal override bool DoesStep => Spawn.IsGoal && _waypoint.ActiveStep == (Step.QuestId, Spawn.tiedToObjectiveId);

    internal override bool IsSought => DoesStep || (Spawn.IsGoal && Step is { IsOpen: true, IsFollowed: true });

    internal override bool IsMeantOnSight => Spawn is { IsToTake: true, isOnTheWay: true };

    internal override bool ComesLast => isEverywhere && !comesBeforeShops && BesideIt == null;

    /// <summary>Whoever comes up to the dog that he is to call means the dog, and not the shop beside it.</summary>
    private Transform? BesideIt => isEverywhere && _part is { IsForTarget: true, Target: { } it } && Player is { } player && Vector3.Distance(it.Position, player.Transform.Position) < (DoesStep ? MathF.Max(beside, ComesUp) : beside) ? it : null;

    internal override Transform? StandsFor => BesideIt;

    internal override bool IsGoalItself => TakesPartInStep && _part is not { IsForTarget: false };

    internal override bool IsAwaited => _part is { IsAwaited: true } || Spawn is { wants.Length: > 0 } && _hands.Has(Step.QuestId, Spawn.wants);

    internal override bool MayBeTried => Spawn is { wants.Length: > 0, person.Length: > 0 } && IsCarrying;

    private protected QuestStep Step => _step ??= new QuestStep(Host);

    /// <summary>What has no use yet may have a word for whoever tries it all the same.</summary>
    internal override bool Reply() => IsAnsweredByPart;

    private protected bool IsAnsweredByPart => _part?.OnSpokenTo() == true;

    private protected AdditionalQuestSpawn Spawn => Step.Spawn;

    internal bool IsDone { get; private set; }

    /// <summary>Whether it is a line on a page that somebody may promise to keep.</summary>
    private bool IsNotice => Spawn is { person.Length: 0, talk.Length: 0 } && Step.Quest is { status: QuestStatus.Available };

    /// <summary>Whether it is a notice that one only comes past: the one to which the kite leads is what he has come for.</summary>
    private bool IsPassedBy => IsNotice && !IsNextOnWay;

    /// <summary>Whether the key would do something here.</summary>
    internal bool IsServing => IsOpen();

    protected string NameOf(string person) => _talks.NameOf(person) ?? person;

    /// <summary>Who takes part in the talk himself: here, whoever of the quest is beside it.</summary>
    protected virtual IReadOnlyDictionary<string, Transform>? TakesPart
    {
        get
        {
            List<QuestPerson> people = [];
            World.FindAll(people);
            return people.Where(person => person.Who.Length > 0 && Vector3.Distance(person.Transform.Position, Transform.Position) < beside)
                .DistinctBy(static person => person.Who).ToDictionary(static person => person.Who, static person => person.Transform.Parent ?? person.Transform);
        }
    }

    public virtual void Bind(QuestStep step)
    {
        (_step, _part) = (step, GetAbove<StepPart>(true));
        IsDone = (Spawn.IsBeside && Host.Services.Resolve<Talks>()?.WasHeard(Spawn.talk) == true)
            || (Spawn.wants.Length > 0 && Host.Services.Resolve<Hands>()?.WasGiven(step.QuestId, Spawn.wants) == true)
            || Host.Services.Resolve<Hands>()?.WasCounted(step.QuestId, Spawn) == true;
    }

    /// <summary>Says what the key does now.</summary>
    internal void Offer(string prompt, InteractionType kind = InteractionType.INTERACT)
    {
        if (prompt != objName || kind != interactionType)
        {
            (objName, interactionType) = (prompt, kind);
            ShowPrompt();
        }
    }

    /// <summary>Does what the key does, once an activity is over that had it before.</summary>
    internal void GoOn() => Act();

    protected override void OnEnable()
    {
        if (IsNotice)
        {
            objName = Host.Texts.Get("QUEST_READ", values: [Step.Quest!.title]);
        }

        base.OnEnable();
        OfferInHand(true);
        received?.SetActive(IsDone);
        _sign ??= GetBelow<InteractionMarker>();
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        OfferInHand(false);
        StopHiddenObjectArea();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        ShowWhatStands();
        WatchBorder();
        ShowSign();
    }

    /// <summary>The kite hangs over it already where the quest goes on here. Only what the key would do something with has a sign.</summary>
    private void ShowSign()
    {
        bool isShown = IsThereForKey && (!IsNotice || IsOnTop) && _waypoint.ActiveTarget != Transform;
        if (_sign.IsAlive() && _sign.Object.ActiveSelf != isShown)
        {
            _sign.Object.SetActive(isShown);
        }
    }

    /// <summary>
    /// Of several notes on one post only one can be read: the one that the player is after, else the one that he hasn't said no to
    /// for longest.
    /// </summary>
    private bool IsOnTop
    {
        get
        {
            if (Time.Now >= _looksAt)
            {
                _looksAt = Time.Now + LooksThrough;
                _others.Clear();
                World.FindAll(_others);
                _isOnTop = true;
                foreach (QuestThing other in _others)
                {
                    _isOnTop &= other == this || !other.IsNotice || Vector3.Distance(other.Transform.Position, Transform.Position) >= OnePost || !other.IsThereForKey || !other.LiesOver(this);
                }
            }

            return _isOnTop;
        }
    }

    private bool LiesOver(QuestThing other) => _quests.GetPriorityActiveQuest()?.questId is { } followed && (followed == Step.QuestId || followed == other.Step.QuestId) ? followed == Step.QuestId
        : _refusedAt != other._refusedAt ? _refusedAt < other._refusedAt : string.CompareOrdinal(Step.QuestId, other.Step.QuestId) < 0;

    /// <summary>Nobody reads a notice in passing.</summary>
    private bool IsLookedAt => Player is not { } player || Maths.Angle(PlayerLook, Maths.Level(LookedAt - player.Transform.Position)) < Reads;

    protected override bool IsOpen() => IsThereForKey && (!IsNotice || ((!IsPassedBy || IsLookedAt) && IsOnTop)) && !IsTalking && IsMeant();

    /// <summary>Whether the key does something here for whoever comes and looks at it. Who has come early waits for his step, and nobody reads a notice with his hands full.</summary>
    private bool IsThereForKey => !IsDone && (!IsNotice || _hands.Thing.Length == 0) && (_talks.QuietFor.Length == 0 || _talks.QuietFor == Step.QuestId) && IsThere && !Step.IsToCome && _part is not { IsOffered: false } && IsOfUse && base.IsOpen();

    protected override bool Act()
    {
        if (IsDone || IsTalking || Step.IsToCome)
        {
            return false;
        }

        if (_part is { HasKey: true })
        {
            return _part.OnKey();
        }

        if (Spawn.IsToTake)
        {
            PickUp();
            return true;
        }

        if (Spawn.wants.Length > 0 && (Spawn.talk.Length == 0 || (!_hands.Has(Step.QuestId, Spawn.wants) && (Spawn.isOnTheWay || IsToBeFetched))))
        {
            TakeOver();
            return true;
        }

        if (Spawn.talk.Length == 0)
        {
            if (IsNotice)
            {
                AskForPromise();
                return true;
            }

            if (Spawn.person.Length == 0)
            {
                Say();
            }

            if (holdsOut.Length > 0)
            {
                _hands.HoldOut(holdsOut);
            }
            else if (objName.StartsWith(Work, StringComparison.Ordinal) && !isEverywhere)
            {
                Player?.Animator?.ReachFor(LookedAt);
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

    /// <summary>Nobody promises anything without having read what.</summary>
    private void AskForPromise()
    {
        RuntimeQuest offered = Step.Quest!;
        _uiRegistry.ShowConfirmation(Host.Texts.Get("QUEST_PROMISE", values: [offered.title, offered.description]), () =>
        {
            if (this.IsAlive() && IsNotice)
            {
                Say();
                Finish();
                TellPromised(offered);
            }
        }, () => _refusedAt = Time.Now);
    }

    /// <summary>Where the kite flies there at once nothing more has to be said; else he reads when it will, or how he lets it.</summary>
    private void TellPromised(RuntimeQuest promised)
    {
        if (_quests.GetPriorityActiveQuest() == promised || !_quests.IsQuestActive(promised.questId))
        {
            return;
        }

        _uiRegistry.ShowLeaderboardToast(_quests.IsWaiting(promised) && _quests.NextStepOf(promised) is { } step
            ? Host.Texts.Get("QUEST_PROMISED_LATER", values: [promised.title, RuntimeQuest.ResolveTimeLabel(step.timeRequirement, Host.Texts)])
            : Host.Texts.Get("QUEST_PROMISED", values: [promised.title]));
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
        if (leaves.IsAlive())
        {
            leaves.Transform.SetParent(null);
            World.MoveToScene(leaves, Object.Scene);
            leaves.SetActive(true);
        }

        if (Spawn.isOneOfMany)
        {
            _hands.Count(Step.QuestId, Spawn);
        }

        StopHiddenObjectArea();
        Leave();
        if (Step.Quest is { status: QuestStatus.Available })
        {
            // Whoever has listened to the end has said yes, unless three others are waiting already.
            _quests.StartSideQuest(Step.QuestId);
            IsDone = _quests.IsQuestActive(Step.QuestId);
            if (!IsDone)
            {
                _uiRegistry.AnswerKey(Host.Texts.Get("QUESTS_FULL"));
            }

            _dialogueTracker.OnNPCDialogue(Spawn.person, Step.QuestId);
            return;
        }

        if (!Spawn.IsGoal || Step is not { Quest.status: QuestStatus.Active, Progress: { } step })
        {
            return;
        }

        switch (step.type)
        {
            case ObjectiveType.TalkToNPC:
                _dialogueTracker.OnNPCDialogue(Spawn.person.Length > 0 ? Spawn.person : step.npcId, Step.QuestId);
                break;
            case ObjectiveType.CollectItems when step.targetType.Length == 0:
                // What nobody keeps has no place in the backpack and is only counted.
                Step.Count();
                break;
            case ObjectiveType.CollectItems:
                _inventory.AddItem(_inventory.Find(step.targetType));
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
                _screens.Open(Screens.Exam);
                break;
            default:
                Step.Complete();
                break;
        }
    }

    /// <summary>
    /// What somebody hands over the counter while he talks costs what it costs in his shop. Who has less gives what he has,
    /// so the story ends at no till.
    /// </summary>
    private void Sell(string itemId)
    {
        if (_inventory.Find(itemId) is { } item)
        {
            if (_money.Gold > 0)
            {
                _money.SpendCurrency(CurrencyType.Gold, Math.Min((int)item.itemPrice, _money.Gold));
            }

            _inventory.AddItem(item);
        }

        _quests.OnItemPurchased(itemId);
    }
}
