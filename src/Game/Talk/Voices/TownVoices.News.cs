/*
 * Lets a passer-by tell the news of finished quests; true keeps ListenInStreet from going on to
 * district talk.
 */
using Corvane.Engine;
using Corvane.Game.Talk.Files;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Talk.Voices;

/// <content>What is said of quests that are over.</content>
public sealed partial class TownVoices
{
    [Inject] private StreetNews _streetNews = null!;

    private bool TellNews(AmbientNPC passer)
    {
        List<TalkRow> lines = _streetNews.Next(who => CanSay(passer.Figure?.Person ?? "", who));
        foreach (TalkRow line in lines)
        {
            Say(line, passer.Transform.Position);
        }

        if (lines.Count > 0)
        {
            // The first line is his and those behind it are answers, so its text alone sets his
            // time.
            passer.Speak(CallsUI.SecondsFor(lines[0].Texts[0].Text));
        }

        return lines.Count > 0;
    }
}
