using System.Globalization;
using System.Text;
using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Talk;

namespace Corvane.Play;

/// <summary>Writes down minute by minute what there was to decide, win, find or hear, and how long the hands were idle.</summary>
public sealed class Diary
{
    private readonly Host _host;
    private readonly GameManager _game;
    private readonly DialogueNotices _notices;
    private readonly ICombatModeService _fights;
    private readonly SaveSystemManager _saves;
    private readonly QuestManager _quests;
    private readonly TimeManager _time;
    private readonly SortedDictionary<int, Page> _pages = [];
    private readonly Dictionary<string, double> _ways = [];
    private readonly double _begun;
    private double _idleSince, _last, _unsaved;
    private string _lastTalk = "";

    public Diary(Host host)
    {
        _host = host;
        _game = host.Services.Resolve<GameManager>()!;
        _notices = host.Services.Resolve<DialogueNotices>()!;
        _fights = host.Services.Resolve<ICombatModeService>()!;
        _saves = host.Services.Resolve<SaveSystemManager>()!;
        _begun = _last = _idleSince = host.Time.RealNow;
        Talks talks = host.Services.Resolve<Talks>()!;
        talks.Said += row => Note($"\"{row.Texts.FirstOrDefault()?.Text}\" ({row.Who})");
        talks.Liked += (who, amount) => Note($"{who} {amount:+0;-0}");
        _notices.Started += () => _lastTalk = _notices.Running?.Name ?? "";
        _notices.Started += () => Note($"talk {_notices.Running?.Name}");
        _notices.ChoiceRequested += request => Note($"answer 1 of {request.Options.Count}");
        (_quests, _time) = (host.Services.Resolve<QuestManager>()!, host.Services.Resolve<TimeManager>()!);
        _quests.OnObjectiveUpdated += (quest, step) => Note($"step {quest}/{step}");
        _quests.QuestCompleted += quest => Note($"DONE {quest.questId}");
        _fights.OnCombatEnabled += () => Note("fight");
        _fights.OnCombatDisabled += () => Note("fight over");
        _game.OnCurrentSceneChanged += scene => Note($"in {scene.sceneName}");
    }

    /// <summary>The longest time in a talk without an answer to give.</summary>
    public double LongestTalk { get; private set; }

    /// <summary>The talk in which that was.</summary>
    public string LongestTalkName { get; private set; } = "";

    /// <summary>The most seconds of play that a crash would have cost outside of fights, and the last talk by then.</summary>
    public double LongestUnsaved { get; private set; }

    public string LongestUnsavedIn { get; private set; } = "";

    /// <summary>How much of the time outside of talks and fights went by on the way to what came next.</summary>
    public double WalkingShare => _pages.Values.Sum(static page => page.Walking) / Math.Max(1.0, _pages.Values.Sum(static page => page.Free));

    /// <summary>The steps to which the way took longest, with its seconds.</summary>
    public string LongestWays => string.Join(Environment.NewLine, _ways.OrderByDescending(static way => way.Value).Take(30).Select(static way => $"{way.Value,4:0} s  {way.Key}"));

    public double Minutes => (_host.Time.RealNow - _begun) / 60.0;

    /// <summary>Everything so far, a minute a line.</summary>
    public string Pages => string.Join(Environment.NewLine, _pages.Select(static page => $"{page.Key,3}  {page.Value}"));

    /// <summary>Called after each frame.</summary>
    public void Write()
    {
        double now = _host.Time.RealNow, passed = now - _last;
        _last = now;
        bool isPlaying = _notices.Running == null || _host.World.Find<DialogueScreen>() is { IsInGame: true };
        if (isPlaying || _host.World.Find<DialogueScreen>() is { IsWaitingChoice: true })
        {
            _idleSince = now;
        }
        else if (now - _idleSince > LongestTalk)
        {
            (LongestTalk, LongestTalkName) = (now - _idleSince, _notices.Running!.Name);
        }

        // What was fought for meanwhile doesn't count.
        _unsaved = _saves.UnsavedSeconds < passed * 2.0 ? 0.0 : _unsaved + (_fights.IsCombatModeEnabled ? 0.0 : passed);
        if (_unsaved > LongestUnsaved)
        {
            (LongestUnsaved, LongestUnsavedIn) = (_unsaved, _lastTalk);
        }

        Page page = Today;
        if (_game.IsLoading)
        {
            page.Loading += passed;
        }
        else if (!isPlaying)
        {
            page.Talking += passed;
        }
        else if (_fights.IsCombatModeEnabled)
        {
            page.Fighting += passed;
        }
        else
        {
            page.Free += passed;
            if (_host.Services.Resolve<Wanderer>() is { IsOnHisWay: true })
            {
                page.Walking += passed;
                RuntimeQuest? quest = _quests.GetPriorityActiveQuest();
                string step = $"{quest?.questId}/{quest?.GetCurrentObjective(_time.CurrentTimeOfDay)?.objectiveId}";
                _ways[step] = _ways.GetValueOrDefault(step) + passed;
            }
        }
    }

    /// <summary>Notes how long there was nothing to hear, to fight for or to finish.</summary>
    public void NoteQuiet(double seconds) => Note($"({seconds:0} s of quiet)");

    private Page Today
    {
        get
        {
            int minute = (int)Minutes;
            return _pages.TryGetValue(minute, out Page? page) ? page : _pages[minute] = new Page();
        }
    }

    private void Note(string what) => Today.Notes.Add(what);

    private sealed class Page
    {
        public double Talking, Fighting, Free, Walking, Loading;

        public readonly List<string> Notes = [];

        public override string ToString()
        {
            var text = new StringBuilder();
            foreach ((string name, double seconds) in (ReadOnlySpan<(string, double)>)[("talk", Talking), ("fight", Fighting), ("free", Free), ("walk", Walking), ("load", Loading)])
            {
                text.Append(CultureInfo.InvariantCulture, $"{name} {seconds,2:0}  ");
            }

            return text.Append("| ").AppendJoin(" · ", Notes).ToString();
        }
    }
}
