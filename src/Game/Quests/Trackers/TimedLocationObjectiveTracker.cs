/*
 * Runs one timer at a time for a ReachWithTimeLimit step, on the BrawlController found in the
 * world. Events of quests, vehicle and loading lead to Look, which first drops a run that no
 * longer holds and then starts one for the first waiting step that qualifies. If the time runs
 * out, the Expire callback notes the loss and shows the quest as lost. Arriving in time is not
 * judged here; Look only notices that the step is completed.
 */
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Quests.World;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Quests.Trackers;

/// <summary>
/// Lets the time run for places that have to be reached before it is over. It begins with the step; a step that asks for a
/// vehicle waits until somebody sits on one.
/// </summary>
public sealed class TimedLocationObjectiveTracker : ObjectiveTracker, IDisposable
{
    /// <summary>Whoever was too late gets so many seconds more the next time.</summary>
    private const float MoreAfterLoss = 15f;

    /// <summary>
    /// Keyed by quest id and step id run together. Forget leaves it alone, so the extra time
    /// outlasts a loaded save: after two losses a limit of 60 seconds becomes 60 + 15 * 2 = 90.
    /// </summary>
    private readonly Dictionary<string, int> _losses = [];
    private readonly GameManager _game;
    private readonly Host _host;
    private readonly LostQuests _lost;
    private readonly MotorcycleManager _ride;
    /// <summary>
    /// Steps whose time ran out. Look passes over them until Forget clears the set; otherwise the
    /// next event could start the lost run again.
    /// </summary>
    private readonly HashSet<(string QuestId, string ObjectiveId)> _expiredTimers = [];
    private (RuntimeQuest Quest, QuestObjective Objective)? _running;
    private BrawlController? _timerUI;

    public TimedLocationObjectiveTracker(QuestManager quests, TimeManager time, GameManager game, Host host, LostQuests lost, MotorcycleManager ride) : base(quests, time)
    {
        (_game, _host, _lost, _ride) = (game, host, lost, ride);
        ride.OnMountedChanged += Look;
        quests.QuestStarted += Look;
        quests.QuestCompleted += Look;
        quests.QuestFailed += Look;
        quests.OnObjectiveUpdated += Look;
        quests.OnActiveQuestsReset += Look;
        quests.OnQuestsLoadedFromSave += Forget;
        quests.OnProgressReset += Forget;
        game.OnLoadingComplete += Arrive;
    }

    public void Dispose()
    {
        Forget();
        _ride.OnMountedChanged -= Look;
        Quests.QuestStarted -= Look;
        Quests.QuestCompleted -= Look;
        Quests.QuestFailed -= Look;
        Quests.OnObjectiveUpdated -= Look;
        Quests.OnActiveQuestsReset -= Look;
        Quests.OnQuestsLoadedFromSave -= Forget;
        Quests.OnProgressReset -= Forget;
        _game.OnLoadingComplete -= Arrive;
    }

    private void Look(RuntimeQuest quest) => Look();

    private void Look(bool isMounted) => Look();

    private void Look(string questId, string objectiveId) => Look();

    /// <summary>Where he has come without the vehicle that the step asks for, the time begins anew as soon as he sits on one.</summary>
    private void Arrive()
    {
        if (_running is { Objective.requiredVehicleKind: not VehicleKind.None } && !_ride.IsMounted)
        {
            Stop();
        }

        Look();
    }

    private void Look()
    {
        // If the controller that held the timer is gone, the run is dropped here and can begin
        // again below with its full time.
        if (_running is { } step && (!_timerUI.IsAlive() || step.Objective.isCompleted || !Quests.GetActiveQuests().Contains(step.Quest)))
        {
            Stop();
        }

        if (_running != null || _game.IsLoading || _game.CurrentScene is not { IsMainMenu: false })
        {
            return;
        }

        // The vehicle matters only for the start; getting off later does not make Look stop the
        // run.
        foreach ((RuntimeQuest quest, QuestObjective objective) in Waiting(ObjectiveType.ReachWithTimeLimit, step => step.timeLimitSeconds > 0f && (step.requiredVehicleKind == VehicleKind.None || step.requiredVehicleKind == _ride.MountedVehicleKind)))
        {
            // Without a controller, or if it does not accept the timer, _running stays null and
            // the next step is tried.
            if (!_expiredTimers.Contains((quest.questId, objective.objectiveId))
                && (_timerUI = _host.World.Find<BrawlController>())?.StartTimedLocationTimer(objective.timeLimitSeconds + MoreAfterLoss * _losses.GetValueOrDefault(quest.questId + objective.objectiveId), Expire, this) == true)
            {
                _running = (quest, objective);
                return;
            }
        }
    }

    private void Expire()
    {
        if (_running is { } late)
        {
            // Cleared before the quest is shown as lost, so that a Look set off by it finds no run
            // to stop.
            _running = null;
            string step = late.Quest.questId + late.Objective.objectiveId;
            _losses[step] = _losses.GetValueOrDefault(step) + 1;
            _expiredTimers.Add((late.Quest.questId, late.Objective.objectiveId));
            _lost.Show(late.Quest);
        }
    }

    private void Stop()
    {
        _running = null;
        if (_timerUI.IsAlive())
        {
            _timerUI.StopTimedLocationTimer(this);
        }
    }

    private void Forget()
    {
        Stop();
        _expiredTimers.Clear();
    }
}
