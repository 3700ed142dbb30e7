using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Quests.Gate;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Quests.Carrying;

/// <summary>The parking ticket in the player's hand beside his own, and over them what there is to know.</summary>
public sealed class TicketUI : Component
{
    private const float FadeTime = 0.2f;

    public Group? panel;
    public Label? words;

    /// <summary>Both tickets.</summary>
    public SceneObject? tickets;
    public Label? number;
    public Label? price;

    private (ParkingTicket? Ticket, string Words) _shown = (null, "");

    /// <summary>What somebody has said, noted on paper: nobody says it now.</summary>
    public static string Quote(Talks talks, int language, TalkRow said) =>
        $"<color=#B3242F><b>{talks.NameOf(said.Who)}:</b></color> \u201c{said.Texts[Math.Min(language, said.Texts.Length - 1)].Text}\u201d";

    /// <summary>Without either, everything is put away.</summary>
    public void Show(ParkingTicket? ticket, string text)
    {
        if ((ticket, text) == _shown || panel == null || words == null || number == null || price == null)
        {
            return;
        }

        _shown = (ticket, text);
        panel.FadeTo(ticket == null && text.Length == 0 ? 0f : 1f, FadeTime);
        words.Text = text;
        words.Object.SetActive(text.Length > 0);
        tickets?.SetActive(ticket != null);
        if (ticket is { } held)
        {
            number.Text = held.Number.ToString(System.Globalization.CultureInfo.InvariantCulture);
            price.Text = Host.Texts.Get(held.Feet > 1 ? "TICKET_TWO" : "TICKET_ONE", values: [held.Price]);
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
