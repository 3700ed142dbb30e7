using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Talk;

namespace Corvane.Game.Quests.World;

/// <summary>A spot to walk into: it plays its talk, where it has one, and the step is done.</summary>
public sealed class QuestSpot : Component, IVisited, IQuestThing
{
    [Inject] private QuestRegistry _quests = null!;
    [Inject] private Talks _talks = null!;

    private string _questId = "";
    private AdditionalQuestSpawn? _spawn;
    private bool _isReached;

    public bool MayLeave => !_isReached || _quests.GetQuest(_questId)?.GetObjective(_spawn!.tiedToObjectiveId)?.isCompleted != false;

    public void Bind(string questId, AdditionalQuestSpawn spawn) => (_questId, _spawn) = (questId, spawn);

    public void OnVisitorEntered(Collider visitor)
    {
        if (visitor.Object.Tag != "Player" || _isReached || _spawn == null || (_spawn.isOnTheWay && _talks.WasHeard(_spawn.talk)))
        {
            return;
        }

        _isReached = true;
        if (_spawn.talk.Length == 0)
        {
            Finish(true);
        }
        else
        {
            _talks.Start(_spawn.talk, Finish);
        }
    }

    public void OnVisitorLeft(Collider visitor)
    {
    }

    /// <summary>Whoever was interrupted comes again, and so does he for whom it was too early or too late.</summary>
    private void Finish(bool success)
    {
        _isReached = success;
        if (success && _spawn is { IsGoal: true, tiedToObjectiveId.Length: > 0 })
        {
            _quests.SetObjectiveCompleted(_questId, _spawn.tiedToObjectiveId);
            _isReached = _quests.GetQuest(_questId)?.GetObjective(_spawn.tiedToObjectiveId) is not { isCompleted: false };
        }
    }
}
