/*
 * Starts a running race at a place in the world: it can be used only while no race is in progress,
 * and using it hands over to the race manager.
 */
using Corvane.Game.Quests;

namespace Corvane.Game.Minigames.Race;

/// <summary>At the starting line: the interact key begins a race.</summary>
public sealed class RunningRaceTrigger : MinigameTrigger
{
    public string triggerName = "RACE_RUN";
    public RunningRaceManager? raceManager;

    protected override bool Serves(ObjectiveType step) => step == ObjectiveType.WinRunningRace;

    protected override void OnWake() => objName = triggerName;

    /// <summary>
    /// Without a manager this is still open, so that Act can log why nothing starts.
    /// </summary>
    protected override bool IsOpen() => base.IsOpen() && raceManager is not { IsRaceInProgress: true };

    protected override bool Act()
    {
        Leave();
        if (raceManager == null)
        {
            Log.Warning("[RunningRaceTrigger] RunningRaceManager not found! Cannot start race.");
            return false;
        }

        raceManager.StartRace();
        return true;
    }
}
