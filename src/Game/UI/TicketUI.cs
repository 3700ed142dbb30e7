/*
 * Shows a ticket and a spoken claim on one fading panel, and leaves everything alone when asked
 * for the pair it already shows.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.UI;

/// <summary>The parking ticket in the player's hand beside his own, and over them what somebody says about tickets.</summary>
public sealed class TicketUI : Component
{
    private const float FadeTime = 0.2f;

    public Group? panel;
    public Label? claim;
    public SceneObject? held;
    public Label? number;
    public Label? price;

    [Inject] private Talks _talks = null!;

    /// <summary>
    /// Starts as a pair of nulls, which matches the panel that OnWake makes invisible.
    /// </summary>
    private (ParkingTicket? Ticket, TalkRow? Claim) _shown;

    /// <summary>Holds them up; without either, both are put away.</summary>
    public void Show(ParkingTicket? ticket, TalkRow? said)
    {
        if ((ticket, said) == _shown || panel == null)
        {
            return;
        }

        _shown = (ticket, said);
        panel.FadeTo(ticket == null && said == null ? 0f : 1f, FadeTime);
        held?.SetActive(ticket != null);
        if (claim != null)
        {
            // A text missing in the chosen language falls back to the last one there is: language
            // 4 with three texts gives index 2.
            claim.Text = said == null ? "" : $"<color=#F6C344><b>{_talks.NameOf(said.Who)}</b></color>  {said.Texts[Math.Min(Host.Texts.Language, said.Texts.Length - 1)].Text}";
        }

        // Without a ticket the old number and price stay in their labels, as held is hidden.
        if (ticket is { } shown && number != null && price != null)
        {
            number.Text = shown.Number.ToString(System.Globalization.CultureInfo.InvariantCulture);
            price.Text = Host.Texts.Get(shown.Feet > 1 ? "TICKET_TWO" : "TICKET_ONE", values: [shown.Price]);
        }
    }

    protected override void OnWake()
    {
        if (panel != null)
        {
            panel.Alpha = 0f;
        }
    }
}
