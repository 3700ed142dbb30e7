/*
 * Starts a talk through the UIRegistry, either when a collider tagged Player enters or on
 * enabling, and deals with its end in OnDialogueComplete. StartDialogueGuarded is the gate for
 * both ways in. Beside that, quest and time events lead to RefreshDirectionIndicator, which claims
 * or releases the waypoint anew from the current state. OnEnable and OnDisable mirror each other:
 * each handler added in the one is taken off in the other.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Talk;

/// <summary>
/// Begins a talk when the player walks into its volume, or by itself. It shows him the way while a quest asks for this
/// talk, and begins the quest's fight after it. Talks call its other operations: cameras, ways, seats.
/// </summary>
public sealed partial class DialogueTrigger : Component, IVisited
{
    public DialogueTreeController? dt;
    public QuestObject? questObject;

    /// <summary>Whom it speaks for.</summary>
    public string npcId = "";
    public bool autoStartDialogue;
    public List<SceneObject?> cameraObj = [];
    public SceneObject? locationOverride;

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private DialogueObjectiveTracker _dialogueTracker = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private QuestDirectionIndicatorService _waypoint = null!;

    /// <summary>
    /// OnDisable leaves it set, so switching the component off and on doesn't let the quest begin
    /// twice.
    /// </summary>
    private bool _questStarted;

    public Transform DirectionTarget => locationOverride?.Transform ?? Transform;

    /// <summary>Begins the talk, or lets one go on that waits for the player. While others talk nothing happens.</summary>
    [Callable]
    public void StartDialogueGuarded()
    {
        // A paused tree of its own passes the first test, for that is the talk that waits for the
        // player; a talk running in DialogueNotices stops it all the same.
        if (dt is { IsRunning: true, IsPaused: false } || Host.Services.Resolve<DialogueNotices>() is { Running: not null })
        {
            return;
        }

        if (dt != null)
        {
            _uiRegistry.StartDialogue(dt, OnDialogueComplete);
        }
    }

    public void OnDialogueComplete(bool success)
    {
        // Cameras and waypoint are given back before the test, so that a talk broken off leaves
        // neither behind.
        DeactivateCameras();
        _waypoint.Release(this);
        if (!this.IsAlive() || !success)
        {
            return;
        }

        // The quest object starts before the tracker hears of the talk. The refresh comes last: if
        // the step is then again a talk with this npcId, it claims the waypoint back.
        StartQuestObjectOnce();
        _dialogueTracker.OnNPCDialogue(npcId);
        RefreshDirectionIndicator();
    }

    [Callable]
    public void StartQuestObjectOnce()
    {
        // An inactive questObject doesn't use up the one start: the flag stays false and a later
        // call can still succeed.
        if (questObject is { IsActiveAndEnabled: true } && !_questStarted)
        {
            _questStarted = true;
            questObject.StartQuest();
        }
    }

    public void OnVisitorEntered(Collider visitor)
    {
        if (visitor.Object.Tag == "Player")
        {
            StartDialogueGuarded();
        }
    }

    public void OnVisitorLeft(Collider visitor)
    {
    }

    protected override void OnEnable()
    {
        _quests.OnTrackedQuestChanged += RefreshDirectionIndicator;
        _quests.QuestStarted += OnQuest;
        _quests.QuestCompleted += OnQuest;
        _quests.OnObjectiveUpdated += OnStep;

        // The current step is looked up by time of day, so a new period can change whom the
        // waypoint must show.
        _time.OnTimeOfDayChanged += OnPeriod;

        RefreshDirectionIndicator();
        if (!autoStartDialogue)
        {
            return;
        }

        if (_game.IsLoading)
        {
            _game.OnLoadingComplete += StartAfterLoading;
        }
        else
        {
            StartDialogueGuarded();
        }
    }

    protected override void OnDisable()
    {
        // Also takes off a start that still waits, so that a component disabled during loading
        // begins no talk after it.
        _game.OnLoadingComplete -= StartAfterLoading;

        _quests.OnTrackedQuestChanged -= RefreshDirectionIndicator;
        _quests.QuestStarted -= OnQuest;
        _quests.QuestCompleted -= OnQuest;
        _quests.OnObjectiveUpdated -= OnStep;

        _time.OnTimeOfDayChanged -= OnPeriod;

        Transform.KillTweens();
        DeactivateCameras();
        _waypoint.Release(this);
    }

    private void StartAfterLoading()
    {
        // Unsubscribes first, so that a later loading doesn't begin the talk again.
        _game.OnLoadingComplete -= StartAfterLoading;
        StartDialogueGuarded();
    }

    private void OnQuest(RuntimeQuest quest) => RefreshDirectionIndicator();

    private void OnStep(string questId, string objectiveId) => RefreshDirectionIndicator();

    private void OnPeriod(TimeOfDay period) => RefreshDirectionIndicator();

    /// <summary>Claims the waypoint while the followed quest's step is a talk with this one.</summary>
    private void RefreshDirectionIndicator()
    {
        // An empty npcId never claims; otherwise it would match a step whose npcId is empty too.
        if (npcId.Length > 0 && _quests.GetPriorityActiveQuest() is { } quest
            && quest.GetCurrentObjective(_time.CurrentTimeOfDay) is { } step && step.npcId == npcId)
        {
            _waypoint.Claim(this, quest.questId, step.objectiveId, DirectionTarget, QuestDirectionIndicatorService.Local);
        }
        else
        {
            _waypoint.Release(this);
        }
    }
}
