using System.Text.RegularExpressions;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Minigames.Exam;
using Corvane.Game.Talk;

namespace Corvane.Play;

/// <summary>How long somebody needs for what stands on a screen: he reads all of it, thinks about questions, and then finds the key.</summary>
public sealed partial class Reader(Host host)
{
    private const double WordsPerSecond = 200.0 / 60.0, FindsKey = 0.6, Thinks = 2.5;

    private readonly List<Label> _labels = [];
    private string _text = "";
    private double _since;

    /// <summary>Whether he is ready to go on.</summary>
    public bool HasRead(Component screen)
    {
        bool isAsked = screen is SchoolExamController;
        string text;
        if (screen is DialogueScreen { IsWaitingChoice: false } talk)
        {
            text = talk.actorSpeech?.Text ?? "";
        }
        else
        {
            isAsked |= screen is DialogueScreen;
            _labels.Clear();
            screen.Object.GetAllBelow(_labels);
            text = string.Join(' ', _labels.Select(static label => label.Text));
        }

        // A clock that runs on is no news.
        text = MarksAndNumbers().Replace(text, "");
        if (text != _text)
        {
            (_text, _since) = (text, host.Time.RealNow);
        }

        double needs = FindsKey + (isAsked ? Thinks : 0.0) + text.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries).Length / WordsPerSecond;
        return host.Time.RealNow - _since >= needs && screen is not DialogueScreen { IsWaitingForInput: false, IsWaitingChoice: false };
    }

    [GeneratedRegex("<[^>]*>|[0-9:.,%/+-]+")]
    private static partial Regex MarksAndNumbers();
}
