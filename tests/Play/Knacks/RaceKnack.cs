/*
 * Runs the race step by step, and also gets past the result panel and stretches without a runner
 * or usable step rules.
 */
using Corvane.Engine.Input;
using Corvane.Game.Minigames.Race;

namespace Corvane.Play.Knacks;

/// <summary>One foot, and the other.</summary>
internal sealed class RaceKnack(Wanderer player) : Knack<RunningRaceManager>(player)
{
    public override Urgency Urgency => Urgency.Soon;

    public override bool Play(double now)
    {
        if (Game is not { IsRaceInProgress: true } race)
        {
            return false;
        }

        Player.Stand();
        bool isOver = Player.Host.World.Find<RunningRaceUI>() is { resultPanel.Object.IsActive: true };
        // A visible result comes first and gets Enter; a missing runner gets Space at 1.0, missing
        // or zero step rules Space at 0.17.
        if (isOver || race.PlayerRunner is not { } runner || race.Rules is not { stepSeconds: > 0f } rules)
        {
            Player.Press(isOver ? Key.Enter : Key.Space, isOver ? Wanderer.Reads : race.PlayerRunner == null ? 1.0 : 0.17);
        }
        else if (runner.IsReady)
        {
            Player.Press(!rules.takesTurns ? Key.Space : runner.IsRightNext ? Key.D : Key.A, 0.1);
        }

        return true;
    }
}
