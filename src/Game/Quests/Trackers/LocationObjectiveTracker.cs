/*
 * Each subscribed event ends in the CheckPlace without parameters, which compares the current
 * scene with the waiting steps and completes the first fitting one of each of three types. The
 * other overloads only drop the arguments of their events. Because they are named methods and not
 * lambdas, Dispose can take each subscription back.
 */
using Corvane.Game.Core;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Quests.Trackers;

/// <summary>Notices where the player is: on arrival, and when a step opens that leads to where he stands already.</summary>
public sealed class LocationObjectiveTracker : ObjectiveTracker, IDisposable
{
    private readonly GameManager _game;
    private readonly TimeManager _time;
    private readonly MotorcycleManager _ride;

    public LocationObjectiveTracker(QuestManager quests, TimeManager time, GameManager game, MotorcycleManager ride) : base(quests, time)
    {
        (_game, _time, _ride) = (game, time, ride);
        ride.OnMountedChanged += CheckPlace;
        game.OnLoadingComplete += CheckPlace;
        game.OnCurrentSceneChanged += CheckPlace;
        time.OnTimeOfDayChanged += CheckPlace;
        quests.QuestStarted += CheckPlace;
        quests.OnObjectiveUpdated += CheckPlace;
    }

    public void Dispose()
    {
        _ride.OnMountedChanged -= CheckPlace;
        _game.OnLoadingComplete -= CheckPlace;
        _game.OnCurrentSceneChanged -= CheckPlace;
        _time.OnTimeOfDayChanged -= CheckPlace;
        Quests.QuestStarted -= CheckPlace;
        Quests.OnObjectiveUpdated -= CheckPlace;
    }

    private void CheckPlace(SceneSO scene) => CheckPlace();

    private void CheckPlace(bool isMounted) => CheckPlace();

    private void CheckPlace(TimeOfDay period) => CheckPlace();

    private void CheckPlace(RuntimeQuest quest) => CheckPlace();

    private void CheckPlace(string questId, string objectiveId) => CheckPlace();

    private void CheckPlace()
    {
        // Without a scene, in the main menu or while loading, nothing counts; OnLoadingComplete
        // brings the next check.
        if (_game.CurrentScene is { IsMainMenu: false } here && !_game.IsLoading)
        {
            CompleteFirst(ObjectiveType.ReachLocation, step => Leads(step, here));
            CompleteFirst(ObjectiveType.ReachWithTimeLimit, step => Leads(step, here));
            // A talk step with a matching ridesTo is done by arriving in that scene, whatever the
            // vehicle.
            CompleteFirst(ObjectiveType.TalkToNPC, step => step.ridesTo == here.sceneName);
        }
    }

    /// <summary>
    /// An empty locationName never matches, and another scene of the same sceneArea counts as
    /// arrival too. HasCome stands last, so ConsumeTransitionVehicleKind is called only for a step
    /// whose place already fits.
    /// </summary>
    private bool Leads(QuestObjective step, SceneSO here) => step.locationName.Length > 0
        && (step.locationName == here.sceneName || _game.GetSceneData(step.locationName)?.sceneArea == here.sceneArea) && HasCome(step.requiredVehicleKind);

    /// <summary>Whether he is here on what the step asks for, or has just got off it.</summary>
    private bool HasCome(VehicleKind kind) => kind == VehicleKind.None || (_ride.IsMounted ? _ride.MountedVehicleKind : _ride.ConsumeTransitionVehicleKind()) == kind;
}
