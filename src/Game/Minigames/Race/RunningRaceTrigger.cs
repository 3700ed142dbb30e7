using Corvane.Game.Interaction;

namespace Corvane.Game.Minigames.Race;

/// <summary>At the starting line: the interact key begins a race.</summary>
public sealed class RunningRaceTrigger : Interactable
{
    public string triggerName = "RACE_RUN";
    public RunningRaceManager? raceManager;

    protected override void OnWake() => objName = triggerName;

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
