using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Interaction;
using Corvane.Game.Minigames.Till;
using Corvane.Game.Quests;

namespace Corvane.Play.Knacks;

/// <summary>He lays out the change note by note, the largest first, until the story is content with him.</summary>
internal sealed class TillKnack(Wanderer player) : Knack<CashierMiniGameUI>(player)
{
    private const int Shift = 3;

    public override Urgency Urgency => Urgency.Soon;

    public override bool Play(double now)
    {
        if (Game is not { Shift: { } shift } till)
        {
            return false;
        }

        Player.Stand();
        int left = shift.Change - shift.Given, note = CashierShift.Notes.ToList().FindLastIndex(one => one <= left);
        if (shift.Served >= Shift)
        {
            Player.Press(Key.Escape, Wanderer.Reads);
        }
        else if (shift.IsServing && Player.HasPad)
        {
            LeadFrame(till, left, note);
        }
        else if (shift.IsServing)
        {
            Player.Press(left == 0 ? Key.E : left < 0 ? Key.R : Key.One + note, Wanderer.Reads);
        }

        return true;
    }

    /// <summary>Nobody takes over a till on his way to the shelf.</summary>
    public override bool Spares(Interactable offered) => offered is CashierMiniGameTrigger && Player.Step is not { type: ObjectiveType.CompleteJob };

    /// <summary>With a gamepad a frame is led from note to note.</summary>
    private void LeadFrame(CashierMiniGameUI till, int left, int note)
    {
        if (left == 0)
        {
            Player.Press(MouseButton.Left, Wanderer.Reads);
            return;
        }

        int at = till.noteButtons.FindIndex(one => one == Player.Service<UserInterface>().Focused);
        Player.Press(left < 0 ? Key.R : at == note ? Key.Enter : at < note ? Key.Right : Key.Left, 0.15);
    }
}
