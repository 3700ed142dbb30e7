using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Quests.Waypoint;

/// <summary>
/// Whoever knows where a quest goes on claims the one waypoint of the game. It shows the claim of the quest that the
/// player follows, the nearest to the goal first; what no longer holds is dropped by itself.
/// </summary>
public sealed class QuestDirectionIndicatorService(QuestManager quests, TimeManager time)
{
    /// <summary>Whose claim wins: the way there, a door, the end of a ride, the thing or person itself.</summary>
    public const int WorldProxy = 100, Portal = 200, VehicleDestination = 300, Local = 400;

    private readonly List<Claimed> _claims = [];

    private sealed class Claimed(object owner)
    {
        public object Owner { get; } = owner;

        public string QuestId = "", ObjectiveId = "";
        public Transform? Target;
        public Vector3 Position;
        public int Priority;
        public bool IsSecret;
    }

    public int ClaimCount => _claims.Count;

    /// <summary>Whose claim is shown.</summary>
    public object? ActiveOwner { get; private set; }

    /// <summary>What it leads to, if that is somebody or something and not just a place.</summary>
    public Transform? ActiveTarget { get; private set; }

    /// <summary>Where the way leads on if nobody and nothing waits there: the door to go through, for one.</summary>
    public Vector3? ActivePosition { get; private set; }

    /// <summary>Where the step itself is done, if that is what it leads to and not the way there.</summary>
    public Vector3? ActiveGoal { get; private set; }

    /// <summary>Which quest and which of its steps it leads to.</summary>
    public (string QuestId, string ObjectiveId) ActiveStep { get; private set; } = ("", "");

    /// <param name="objectiveId">The step that is done there; nothing for the whole quest.</param>
    public void Claim(object owner, string questId, string? objectiveId, Transform target, int priority) =>
        Set(owner, questId, objectiveId, target, target.Position, priority);

    public void ClaimPosition(object owner, string questId, string? objectiveId, Vector3 position, int priority) =>
        Set(owner, questId, objectiveId, null, position, priority);

    /// <summary>He is where it is, and finds it himself: what else there is to do there waits, and nothing is shown.</summary>
    public void ClaimSecret(object owner, string questId, string? objectiveId, Vector3 position) =>
        Set(owner, questId, objectiveId, null, position, Local, true);

    public void Release(object owner)
    {
        for (int i = 0; i < _claims.Count; i++)
        {
            if (_claims[i].Owner == owner)
            {
                _claims.RemoveAt(i);
                return;
            }
        }
    }

    /// <summary>Chooses what to show at this moment, and where that is now.</summary>
    public bool TryGetTarget(out Vector3 target)
    {
        Claimed? best = null;
        RuntimeQuest? followed = quests.GetPriorityActiveQuest();
        for (int i = _claims.Count - 1; i >= 0; i--)
        {
            Claimed claim = _claims[i];
            if (!IsValid(claim))
            {
                _claims.RemoveAt(i);
            }
            else if (claim.QuestId == followed?.questId && IsShown(claim, followed) && (best == null || claim.Priority >= best.Priority))
            {
                // Older claims stand first and win among equals.
                best = claim;
            }
        }

        (ActiveOwner, ActiveTarget, ActivePosition) = (best?.Owner, best?.Target, best is { Target: null, IsSecret: false } ? best.Position : null);
        ActiveStep = best == null ? ActiveStep : (best.QuestId, best.ObjectiveId);
        ActiveGoal = best is { Priority: Local } ? best.Target?.Position ?? best.Position : null;
        target = best?.Target?.Position ?? best?.Position ?? Vector3.Zero;
        return best is { IsSecret: false };
    }

    private void Set(object owner, string questId, string? objectiveId, Transform? target, Vector3 position, int priority, bool isSecret = false)
    {
        Claimed? claim = null;
        foreach (Claimed other in _claims)
        {
            claim = other.Owner == owner ? other : claim;
        }

        if (claim == null)
        {
            _claims.Add(claim = new Claimed(owner));
        }

        (claim.QuestId, claim.ObjectiveId, claim.Target, claim.Position, claim.Priority, claim.IsSecret) = (questId, objectiveId ?? "", target, position, priority, isSecret);
    }

    private bool IsValid(Claimed claim) => claim.Owner.IsAlive() && (claim.Target == null || claim.Target.IsAlive())
        && quests.GetQuest(claim.QuestId) is { status: QuestStatus.Active or QuestStatus.Available } quest
        && (claim.ObjectiveId.Length == 0 || (quest.GetObjective(claim.ObjectiveId) is { isCompleted: false } step && quest.IsObjectiveActive(step)));

    private bool IsShown(Claimed claim, RuntimeQuest quest)
    {
        QuestObjective? step = claim.ObjectiveId.Length > 0 ? quest.GetObjective(claim.ObjectiveId) : quest.GetCurrentObjective(time.CurrentTimeOfDay);
        return step == null || (!step.hideDirectionIndicator && (claim.ObjectiveId.Length == 0 || RuntimeQuest.IsObjectiveTimeRequirementMet(step, time.CurrentTimeOfDay)));
    }
}
