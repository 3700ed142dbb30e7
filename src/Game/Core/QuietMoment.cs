using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;

namespace Corvane.Game.Core;

/// <summary>Lets something wait until the story has left the player alone for a while.</summary>
public sealed class QuietMoment(Host host, GameManager game, UserInterface screens, ICombatModeService fights)
{
    /// <param name="seconds">How long nothing else may have asked for him.</param>
    /// <param name="afterPage">How long that is once he has opened something himself: by then he is busy again.</param>
    public IEnumerator Last(double seconds, double afterPage = double.PositiveInfinity)
    {
        for (double since = host.Time.RealNow; host.Time.RealNow - since < seconds;)
        {
            yield return null;
            bool isQuiet = game is { IsLoading: false, IsInteractionLocked: false, CurrentScene.IsMainMenu: false } && screens.TopScreen == null && !fights.IsCombatModeEnabled;
            since = isQuiet ? since : host.Time.RealNow;
            seconds = screens.TopScreen != null && !game.IsInteractionLocked ? Math.Min(seconds, afterPage) : seconds;
        }
    }
}
