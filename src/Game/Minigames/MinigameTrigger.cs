using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Waypoint;

namespace Corvane.Game.Minigames;

/// <summary>A place where a minigame begins. While a quest wants it won, the red kite leads here.</summary>
public abstract class MinigameTrigger : Interactable
{
    private const double SecondsBetweenLooks = 0.5;

    [Inject] private QuestManager _quests = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private QuestDirectionIndicatorService _waypoint = null!;

    private double _nextLook;
    private bool _isWanted;

    internal override bool ComesFirst => _isWanted;

    /// <summary>Whether the story wants something else here.</summary>
    protected bool IsGoalElsewhere => !_isWanted && _waypoint.ActiveGoal != null;

    /// <summary>Whether a step of this kind can be done here.</summary>
    protected abstract bool Serves(ObjectiveType step);

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Time.Now >= _nextLook)
        {
            _nextLook = Time.Now + SecondsBetweenLooks;
            Look();
        }
    }

    private void Look()
    {
        _isWanted = false;
        RuntimeQuest? quest = _quests.GetPriorityActiveQuest();
        if (quest?.objectives.Find(step => Serves(step.type) && !step.isCompleted && quest.IsObjectiveActionable(step, _time.CurrentTimeOfDay)) is { } wanted)
        {
            _isWanted = true;
            _waypoint.Claim(this, quest.questId, wanted.objectiveId, Transform, QuestDirectionIndicatorService.Local);
        }
    }
}
