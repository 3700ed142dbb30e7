/*
 * Starts the running race from a talk, either at once when the current scene shares the school's
 * area, or after switching there. In the second case Execute leaves the task running, and OnFrame
 * polls until loading is over and the delay has passed. Both ways meet in StartRace, which ends
 * the task with success or failure.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;
using Corvane.Game.Minigames.Race;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Talk.Tasks;

/// <summary>Begins a running race, and goes to the school for it first if that is somewhere else.</summary>
public sealed class StartRunningRaceAction : ActionTask
{
    /// <summary>Where the course is.</summary>
    [MustBeSet] public SceneSO? schoolScene;
    public float delayAfterTeleport = 1f;

    private bool _isWaitingForSceneLoad;
    private float _waited;

    public override string Summary => "🏃 Start Running Race" + (schoolScene == null ? " (School scene not set!)" : "");

    protected override void Execute()
    {
        if (Service<GameManager>() is not { CurrentScene: { } scene } game)
        {
            Fail("CurrentScene is null!", true);
        }
        else if (schoolScene == null)
        {
            Fail("School SceneSO not assigned!", true);
        }
        else if (scene.sceneArea == schoolScene.sceneArea)
        {
            StartRace();
        }
        else
        {
            (_isWaitingForSceneLoad, _waited) = (true, 0f);
            game.SwitchScene(schoolScene, 0, false, true, null);
        }
    }

    protected override void OnFrame()
    {
        // The order of the tests matters: time is added only on frames when nothing loads, so with
        // a delay of 1 and frames of 0.25 the race starts on the fourth such frame.
        if (_isWaitingForSceneLoad && Service<GameManager>() is not { IsLoading: true } && (_waited += Host.Time.FrameTime) >= delayAfterTeleport)
        {
            _isWaitingForSceneLoad = false;
            StartRace();
        }
    }

    private void StartRace()
    {
        if (Host.World.Find<RunningRaceManager>() is { } race)
        {
            race.StartRace();
            EndAction();
        }
        else
        {
            Fail("RunningRaceManager not found in scene! Make sure it exists in the School scene.", true);
        }
    }
}
