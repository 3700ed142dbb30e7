using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core.Audio;
using Corvane.Game.Save;
using Corvane.Game.Talk.Files;
using Corvane.Game.UI;

namespace Corvane.Game.Talk;

/// <summary>Shows what people call out while the game goes on: one line at a time, low in the picture.</summary>
public sealed class CallsUI : Component
{
    private const float FadeTime = 0.2f, Least = 1.4f, ForLetter = 0.052f;
    private const int MostWaiting = 2;

    public Group? panel;
    public Label? text;

    [Inject] private Talks _talks = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private SettingManager _settings = null!;
    [Inject] private UIRegistry _screens = null!;

    private readonly Queue<TalkRow> _waiting = [];
    private readonly Dictionary<(string Who, string Line), string> _written = [];
    private TalkRow? _shown;
    private double _until, _nextAt;

    /// <summary>How long a line stays.</summary>
    public static float SecondsFor(string line) => Least + ForLetter * line.Length;

    protected override void OnWake()
    {
        if (panel != null)
        {
            panel.Alpha = 0f;
        }

        _talks.Said += Say;
        _notices.Started += FallSilent;
    }

    protected override void OnDestroy()
    {
        _talks.Said -= Say;
        _notices.Started -= FallSilent;
    }

    /// <summary>A conversation begins: nobody talks into it.</summary>
    private void FallSilent()
    {
        _waiting.Clear();
        _until = _nextAt = 0.0;
        if (panel != null)
        {
            panel.Alpha = 0f;
        }
    }

    /// <summary>Who comes third comes too late to be heard, and nobody says in one breath what he is just saying.</summary>
    private void Say(TalkRow row)
    {
        if (_waiting.Count < MostWaiting && !_waiting.Contains(row) && (row != _shown || Time.Now >= _until))
        {
            _waiting.Enqueue(row);
        }
    }

    protected override void OnFrame()
    {
        while (Time.Now >= _nextAt && _waiting.TryDequeue(out TalkRow? row))
        {
            // A conversation has the word.
            if (_notices is { Running: null } && row.Texts.Length > 0)
            {
                Show(row);
            }
        }

        // One text at a time: while something is explained time stands still, and whoever calls is read afterwards.
        bool isCovered = _screens.GetTutorialController() is { IsActive: true };
        float goal = Time.Now < _until && !isCovered ? 1f : 0f;
        if (panel != null && panel.Alpha != goal)
        {
            panel.Alpha = isCovered ? goal : Maths.MoveToward(panel.Alpha, goal, Time.FrameTime / FadeTime);
        }
    }

    private void Show(TalkRow row)
    {
        string line = row.Texts[Math.Min(Host.Texts.Language, row.Texts.Length - 1)].Text;
        line = _settings.CensorDialogue ? CensorshipSystem.CensorText(line) : line;
        if (text != null)
        {
            // Who calls it again calls it in the same words.
            if (!_written.TryGetValue((row.Who, line), out string? whole))
            {
                _written.Add((row.Who, line), whole = $"<color=#F6C344><b>{_talks.NameOf(row.Who)}</b></color>  {line}");
            }

            text.Text = whole;
        }

        _shown = row;
        _until = Time.Now + SecondsFor(line);
        _nextAt = _until + FadeTime;
    }
}
