using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;

namespace Corvane.Game.Core;

/// <summary>Lets something wait until the story has left the player alone for a while.</summary>
public sealed class QuietMoment(Host host, GameManager game, UserInterface screens, ICombatModeService fights)
{
    /// <param name="seconds">How long nothing else may have asked for him.</param>
    public IEnumerator Last(double seconds)
    {
        for (double since = host.Time.RealNow; host.Time.RealNow - since < seconds;)
        {
            yield return null;
            bool isQuiet = game is { IsLoading: false, IsInteractionLocked: false, CurrentScene.IsMainMenu: false } && screens.TopScreen == null && !fights.IsCombatModeEnabled;
            since = isQuiet ? since : host.Time.RealNow;
        }
    }
}
