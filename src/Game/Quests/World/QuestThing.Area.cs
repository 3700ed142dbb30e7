using Corvane.Engine;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Quests.World;

/// <content>Where something is hidden within a border: who has begun to search there may not run away.</content>
public partial class QuestThing
{
    private const double SecondsBetweenTries = 0.5;

    private BrawlController? _border;
    private double _triedAt;

    private void WatchBorder()
    {
        if (_border == null && !IsDone && Time.Now - _triedAt > SecondsBetweenTries && !Step.IsToCome && Step.Progress is { type: ObjectiveType.FindHiddenObject, survivalRadius: > 0f } step)
        {
            StartHiddenObjectArea(step);
        }
    }

    /// <summary>Its middle is the place that the thing is named after, not the thing itself: that would be too easy.</summary>
    private void StartHiddenObjectArea(QuestObjective step)
    {
        _triedAt = Time.Now;
        if (World.Find<BrawlController>() is { } border && _places.Find(Spawn.near) is { } middle && border.StartAreaBoundary(middle.Position, step.survivalRadius, Lose, this, true))
        {
            _border = border;
        }
    }

    private void StopHiddenObjectArea()
    {
        if (_border.IsAlive())
        {
            _border.StopAreaBoundary(this);
        }

        _border = null;
    }

    private void Lose()
    {
        _border = null;
        Player?.Get<PlayerStats>()?.Defeat();
    }
}
