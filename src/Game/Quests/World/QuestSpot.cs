using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Talk;

namespace Corvane.Game.Quests.World;

/// <summary>A spot to walk into: it plays its talk, where it has one, and the step is done.</summary>
public sealed class QuestSpot : Component, IVisited, IQuestThing
{
    /// <summary>Whoever stays after he was interrupted hears it again.</summary>
    private const double SecondsToNext = 4.0;

    [Inject] private QuestRegistry _quests = null!;
    [Inject] private Talks _talks = null!;

    private string _questId = "";
    private AdditionalQuestSpawn? _spawn;
    private bool _isReached, _isInside;
    private double _next = double.PositiveInfinity;

    public bool MayLeave => !_isReached || _quests.GetQuest(_questId)?.GetObjective(_spawn!.tiedToObjectiveId)?.isCompleted != false;

    public void Bind(string questId, AdditionalQuestSpawn spawn) => (_questId, _spawn) = (questId, spawn);

    public void OnVisitorEntered(Collider visitor)
    {
        if (visitor.Object.Tag == "Player")
        {
            _isInside = true;
            Reach();
        }
    }

    public void OnVisitorLeft(Collider visitor) => _isInside &= visitor.Object.Tag != "Player";

    protected override void OnFrame()
    {
        if (_isInside && Time.Now >= _next)
        {
            Reach();
        }
    }

    private void Reach()
    {
        if (_isReached || _spawn == null || (_spawn.isOnTheWay && _talks.WasHeard(_spawn.talk)))
        {
            return;
        }

        (_isReached, _next) = (true, double.PositiveInfinity);
        if (_spawn.talk.Length == 0)
        {
            Finish(true);
        }
        else
        {
            _talks.Start(_spawn.talk, Finish);
        }
    }

    /// <summary>He for whom it was too early or too late comes again.</summary>
    private void Finish(bool success)
    {
        (_isReached, _next) = (success, success ? double.PositiveInfinity : Time.Now + SecondsToNext);
        if (success && _spawn is { IsGoal: true, tiedToObjectiveId.Length: > 0 })
        {
            _quests.SetObjectiveCompleted(_questId, _spawn.tiedToObjectiveId);
            _isReached = _quests.GetQuest(_questId)?.GetObjective(_spawn.tiedToObjectiveId) is not { isCompleted: false };
        }
    }
}
