/*
 * Confirms the school selection with Enter, but only while the player's errand is to win a brawl;
 * with another errand an open selection is left alone and Play returns false.
 */
using Corvane.Engine.Input;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Quests;

namespace Corvane.Play.Knacks;

/// <summary>He writes to the first school on the list.</summary>
internal sealed class LetterKnack(Wanderer player) : Knack<SchoolSelectionUI>(player)
{
    public override Urgency Urgency => Urgency.Soon;

    public override bool Play(double now)
    {
        if (Game == null || Player.Errand is not { type: ObjectiveType.WinBrawl })
        {
            return false;
        }

        Player.Stand();
        Player.Press(Key.Enter, Wanderer.Reads);
        return true;
    }
}
