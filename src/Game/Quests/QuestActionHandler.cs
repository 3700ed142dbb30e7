using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Talk;

namespace Corvane.Game.Quests;

/// <summary>
/// Does what a quest asks for at its start and its end. Whatever changes the scene stands in one line: the ending scene of
/// a quest, its journey, and only then what the next quest begins with.
/// </summary>
public sealed class QuestActionHandler : IDisposable
{
    private const string SwitchLock = "QuestSceneSwitch", ChapterFlag = "chapter_title_";

    /// <summary>Whoever was interrupted hears a scene again after so many seconds.</summary>
    private const float SecondsToNext = 4f;

    /// <summary>Whoever has been away for so long has to be told again.</summary>
    private const double HoursAway = 3.0;

    /// <summary>So many seconds on his feet end a silence, and so many after he has put away his phone.</summary>
    private const float WalksOn = 1f, AfterPage = 0.2f;

    private readonly Host _host;
    private readonly QuestManager _quests;
    private readonly UIRegistry _uiRegistry;
    private readonly GameManager _game;
    private readonly ICombatModeService _fights;
    private readonly SaveSystemManager _saves;
    private readonly Talks _talks;
    private readonly DialogueNotices _notices;
    private readonly QuietMoment _quiet;
    private readonly Screens _screens;
    private readonly StyleMasteryService _styles;
    private readonly Queue<IEnumerator> _line = new();
    private readonly HashSet<string> _heldFights = [];
    private readonly HashSet<string> _opening = [], _ending = [];
    private Routine? _worker, _step, _page;
    private bool _wasAway;

    public QuestActionHandler(Host host, QuestManager quests, UIRegistry ui, GameManager game, ICombatModeService fights, SaveSystemManager saves, Talks talks, DialogueNotices notices, QuietMoment quiet, StyleMasteryService styles, Screens screens)
    {
        _styles = styles;
        _host = host;
        _quests = quests;
        _uiRegistry = ui;
        _game = game;
        _fights = fights;
        _saves = saves;
        _talks = talks;
        _notices = notices;
        _quiet = quiet;
        _screens = screens;
        quests.QuestStarted += OnQuestStarted;
        quests.QuestCompleted += OnQuestCompleted;
        quests.QuestFailed += OnQuestFailed;
        quests.OnObjectiveUpdated += OnObjectiveUpdated;
        quests.OnQuestsLoadedFromSave += OnSceneLoaded;
        quests.OnActiveQuestsReset += HoldFights;
        game.OnLoadingComplete += OnSceneLoaded;
        game.OnCurrentSceneChanged += OnSceneLoaded;
        saves.OnReloadFromSave += GoOnAfterBreak;
    }

    /// <summary>Whoever tests something else can do without the scenes that quests begin with.</summary>
    public bool PlaysOpenings { get; set; } = true;

    /// <summary>Whether a quest's first or last scene is about to begin.</summary>
    public bool IsOpeningDue => _opening.Count + _ending.Count > 0 && _host.Services.Resolve<DialogueNotices>() is not { Running: not null };

    public void Dispose()
    {
        Forget();
        _saves.OnReloadFromSave -= GoOnAfterBreak;
        _quests.QuestStarted -= OnQuestStarted;
        _quests.QuestCompleted -= OnQuestCompleted;
        _quests.QuestFailed -= OnQuestFailed;
        _quests.OnObjectiveUpdated -= OnObjectiveUpdated;
        _quests.OnQuestsLoadedFromSave -= OnSceneLoaded;
        _quests.OnActiveQuestsReset -= HoldFights;
        _game.OnLoadingComplete -= OnSceneLoaded;
        _game.OnCurrentSceneChanged -= OnSceneLoaded;
    }

    private bool IsFightOn => _host.Services.Resolve<EnemyAIManager>() is { IsFightOn: true };

    private static string OpeningFlag(RuntimeQuest quest) => "QuestOpened_" + quest.questId;

    private void OnQuestStarted(RuntimeQuest quest)
    {
        HoldFights();
        if (quest.openingCutscene || quest.autoTeleport)
        {
            _saves.SetGameFlag(OpeningFlag(quest), false);
            OnSceneLoaded();
        }
    }

    /// <summary>Another game begins: nothing that was still to come in the last one belongs to it.</summary>
    internal void Forget()
    {
        _line.Clear();
        _worker?.Stop();
        _step?.Stop();
        _page?.Stop();
        _opening.Clear();
        _ending.Clear();
        _notices.IsSilenceKept = false;
    }

    private static bool HasEnding(RuntimeQuest quest) => quest.endingCutscene && quest.cutsceneEndingName.Length > 0;

    private string EndingOf(RuntimeQuest quest) =>
        quest.cutsceneEndingLater.Length > 0 && !_talks.MayPlay(quest.cutsceneEndingName) ? quest.cutsceneEndingLater : quest.cutsceneEndingName;

    private void OnQuestCompleted(RuntimeQuest quest)
    {
        if ((HasEnding(quest) || quest is { switchSceneAfterComplete: true, targetScene: not null }) && _ending.Add(quest.questId))
        {
            // The slot remembers it with the quest's end: whoever leaves now comes back to it.
            _saves.GetSaveData()?.Quests.endingsToCome.Add(quest.questId);
        }

        if (quest.endsQuietly)
        {
            // What comes next isn't shown between the last talk and the last scene either.
            _notices.IsSilenceKept = true;
            Add(_ending.Contains(quest.questId) ? End(quest) : KeepQuiet(quest));
            GoOn(quest);
            return;
        }

        if (quest.questType == QuestType.Daily)
        {
            // What a day brings is told at the edge, and interrupts nothing.
            TellBriefly(quest);
            if (_ending.Contains(quest.questId))
            {
                Add(End(quest));
            }

            GoOn(quest);
            return;
        }

        ShowPage(quest, () =>
        {
            if (_ending.Contains(quest.questId))
            {
                Add(End(quest));
            }

            GoOn(quest);
        });
    }

    /// <summary>Whoever reads his mark or his wage reads that first.</summary>
    private void ShowPage(RuntimeQuest quest, Action read)
    {
        if (IsHeldUp())
        {
            _page = _host.Routines.Run(null, Wait());
        }
        else
        {
            _uiRegistry.ShowVictoryScreen(quest, read);
        }

        IEnumerator Wait()
        {
            yield return Engine.Wait.Until(() => !IsHeldUp() && _game is { IsLoading: false, CurrentScene.IsMainMenu: false });
            _uiRegistry.ShowVictoryScreen(quest, read);
        }

        // Whoever was given something says thank you first, and no fight is covered before its last blow and its last word.
        bool IsHeldUp() => _game.IsInMinigame || _uiRegistry.IsMessageShown || (_fights.IsCombatModeEnabled && (IsFightOn || _host.World.Find<CallsUI>() is { IsBeingRead: true })) || _notices.IsSilenceKept;
    }

    /// <summary>What the player left before he had seen it to its end.</summary>
    private void ResumeEndings()
    {
        List<string> toCome = _saves.GetSaveData()?.Quests.endingsToCome ?? [];

        // The game may end between a scene's last line and the note that it is over.
        toCome.RemoveAll(questId => !_ending.Contains(questId) && _quests.GetQuest(questId) is { } quest && HasEnding(quest) && _talks.WasHeard(EndingOf(quest)));
        foreach (string questId in toCome)
        {
            if (_quests.GetQuest(questId) is { status: QuestStatus.Completed } quest && _ending.Add(questId))
            {
                Add(End(quest));
            }
        }
    }

    private IEnumerator End(RuntimeQuest quest)
    {
        if (!_ending.Contains(quest.questId))
        {
            // Both the page that was still open and the game that was loaded have asked for it.
            yield break;
        }

        yield return HasEnding(quest) ? PlayCutscene(EndingOf(quest)) : Travel(quest.targetScene!, 0);
        _ending.Remove(quest.questId);
        _saves.GetSaveData()?.Quests.endingsToCome.Remove(quest.questId);
        _saves.SaveSoon();
        if (quest.endsQuietly)
        {
            yield return KeepQuiet(quest);
        }
        else
        {
            OnSceneLoaded();
        }
    }

    /// <summary>After a while a line at the edge tells what it paid. Only whoever joins the gang has a page of his own.</summary>
    private IEnumerator KeepQuiet(RuntimeQuest quest)
    {
        yield return KeepSilence(quest.silentSeconds);
        if (quest.reward is { characterReward: not null })
        {
            bool isRead = false;
            _uiRegistry.ShowVictoryScreen(quest, () => isRead = true);
            yield return Wait.Until(() => isRead);
        }
        else
        {
            TellBriefly(quest);
        }

        OnSceneLoaded();
    }

    private void TellBriefly(RuntimeQuest quest)
    {
        IEnumerable<string> paid = quest.reward?.Describe(_host.Texts, _styles).Select(static line => line.Amount > 0 ? $"{line.Name} +{line.Amount:N0}" : line.Name) ?? [];
        string title = quest.questType == QuestType.Daily ? _host.Texts.Get("QUEST_DAY_DONE", values: [quest.title]) : quest.title;
        _uiRegistry.ShowLeaderboardToast($"<b>{title}</b>\n{string.Join("  ·  ", paid)}".TrimEnd(), true);
    }

    private IEnumerator KeepSilence(float seconds)
    {
        _notices.IsSilenceKept = true;
        try
        {
            float walked = 0f;
            double begun = _host.Time.RealNow;
            IPlayerService? players = _host.Services.Resolve<IPlayerService>();
            Actions? keys = _host.Services.Resolve<UserInterface>()?.Actions;
            for (IEnumerator quiet = _quiet.Last(seconds, AfterPage); walked < WalksOn && !HasReadOn() && quiet.MoveNext();)
            {
                // Whoever walks on, or presses a key that goes on, has let it sink in, and wants to know where to.
                walked += players?.PlayerManager is { Speed: > 1f } ? _host.Time.FrameTime : 0f;
                yield return quiet.Current;
            }

            bool HasReadOn() => keys != null && (keys.IsAnswerTo(begun) || (keys[Actions.Player]["Interact"].WasPressed && keys.IsCalmSince(begun)));
        }
        finally
        {
            _notices.IsSilenceKept = false;
        }
    }

    private void GoOn(RuntimeQuest quest)
    {
        HoldFights();
        if (!_fights.IsCombatModeForced() && !IsFightOn)
        {
            _fights.ExitCombat();
        }

        _quests.StartNextQuest(quest);
    }

    private void OnQuestFailed(RuntimeQuest quest) => HoldFights();

    private void OnSceneLoaded(SceneSO scene) => OnSceneLoaded();

    private void OnSceneLoaded()
    {
        HoldFights();
        if (_game.CurrentScene is not { IsMainMenu: false } here || _game.IsLoading)
        {
            return;
        }

        ResumeEndings();
        foreach (RuntimeQuest quest in _quests.GetActiveQuests())
        {
            if (TryFetchPlayer(quest, here) || TryOpen(quest, here))
            {
                return;
            }
        }

        ShowChapter();
    }

    private void OnObjectiveUpdated(string questId, string objectiveId) => ShowChapter();

    /// <summary>The title of a chapter comes after its first scene.</summary>
    private void ShowChapter()
    {
        if (_opening.Count + _ending.Count > 0 || _notices.IsSilenceKept)
        {
            return;
        }

        foreach (RuntimeQuest quest in _quests.GetActiveQuests())
        {
            string title = ChapterFlag + quest.questId;
            if (quest.IsChapterTitleDue && !_saves.GetGameFlag(title))
            {
                _saves.SetGameFlag(title, true);
                _wasAway = false;
                _uiRegistry.ShowStory(new StoryBanner(_host.Texts.Get("CHAPTER", values: [quest.chapNumber]).ToUpperInvariant(), _host.Texts.Get(quest.chapTitle, "Quest", fallback: quest.chapTitle), StoryBefore(quest), quest.about));
                return;
            }
        }

        if (_wasAway && Array.Find([.. _quests.GetActiveQuests()], static quest => quest.about.Count > 0) is { } next)
        {
            _wasAway = false;
            _uiRegistry.ShowStory(new StoryBanner(_host.Texts.Get("STORY_SO_FAR").ToUpperInvariant(), next.title, StorySoFar(next), next.about));
        }
    }

    /// <summary>In the middle of a quest what was wanted at its beginning is over, and what comes next is true.</summary>
    private string StorySoFar(RuntimeQuest quest) => quest.objectives is [{ isCompleted: true }, ..] && _quests.NextStepOf(quest) is { description.Length: > 0 } step
        ? $"{StoryBefore(quest).Split('\n')[0]}\n{_host.Texts.Get("STORY_NOW", values: [step.description])}" : StoryBefore(quest);

    private string StoryBefore(RuntimeQuest quest) => _host.Texts.Get(quest.questId + "_BEFORE", "Quest", fallback: "");

    /// <summary>Another game is in force; whoever goes on after some hours hears who wants what.</summary>
    private void GoOnAfterBreak()
    {
        Forget();
        _wasAway = _saves.HoursSinceSaved > HoursAway;
    }

    /// <summary>A quest fetches the player from anywhere once; the area that leads to it always does.</summary>
    private bool TryFetchPlayer(RuntimeQuest quest, SceneSO here)
    {
        if (!quest.autoTeleport || quest.autoTeleportTargetScene is not { } target || SceneSO.IsSame(here, target)
            || (quest.autoTeleportFromAnywhere ? _saves.GetGameFlag(OpeningFlag(quest)) : here.sceneArea != quest.autoTeleportFromArea))
        {
            return false;
        }

        // Its opening scene waits for the arrival.
        _saves.SetGameFlag(OpeningFlag(quest), !quest.openingCutscene);
        Add(Travel(target, quest.autoTeleportSpawnIndex));
        return true;
    }

    private bool TryOpen(RuntimeQuest quest, SceneSO here)
    {
        if (!PlaysOpenings || !quest.openingCutscene || quest.cutsceneOpeningName.Length == 0 || here.sceneArea != quest.questLocation
            || _saves.GetGameFlag(OpeningFlag(quest)) || !_opening.Add(quest.questId))
        {
            return false;
        }

        Add(Open(quest));
        return true;
    }

    /// <summary>A quest that wants a fight holds the player in it, in its own area and as long as it runs.</summary>
    private void HoldFights()
    {
        SpawnArea? area = _game.CurrentScene?.sceneArea;
        foreach (RuntimeQuest quest in _quests.GetActiveQuests())
        {
            if (quest.forceCombatMode && quest.questLocation == area && _heldFights.Add(quest.questId))
            {
                _fights.SetForceCombatMode(true, SourceOf(quest.questId));
            }
        }

        _heldFights.RemoveWhere(questId =>
        {
            if (_quests.GetQuest(questId) is { status: QuestStatus.Active } quest && quest.questLocation == area)
            {
                return false;
            }

            _fights.SetForceCombatMode(false, SourceOf(questId));
            return true;
        });
    }

    private static string SourceOf(string questId) => "Quest:" + questId;

    private void Add(IEnumerator step)
    {
        _line.Enqueue(step);
        if (_worker is not { IsRunning: true })
        {
            _worker = _host.Routines.Run(null, Work());
        }
    }

    private IEnumerator Work()
    {
        // Whoever called is still at work.
        yield return null;
        while (_line.TryDequeue(out IEnumerator? step))
        {
            yield return Wait.Until(() => !_game.IsLoading);
            _step = _host.Routines.Run(null, step);
            yield return _step;
        }
    }

    /// <summary>Only a scene that was seen to its end is remembered: whoever leaves in the middle sees it again.</summary>
    private IEnumerator Open(RuntimeQuest quest)
    {
        yield return PlayCutscene(quest.cutsceneOpeningName);
        _opening.Remove(quest.questId);
        if (_quests.IsQuestActive(quest.questId) || _quests.IsQuestCompleted(quest.questId))
        {
            _saves.SetGameFlag(OpeningFlag(quest), true);
            OnSceneLoaded();
        }
    }

    /// <summary>Lets a scene play until somebody has seen it to its end.</summary>
    /// <param name="sceneName">A talk, or a scene of its own.</param>
    private IEnumerator PlayCutscene(string sceneName)
    {
        if (_host.Services.Resolve<Talks>() is { } talks && talks.Find(sceneName) != null)
        {
            bool? isSeen = null;
            while (isSeen != true)
            {
                // Nobody tells a story to somebody who is being hit, or who still reads his mark. Whoever has left for the menu may come back to another game, and that forgets this one.
                yield return Wait.Until(() => !IsFightOn && _game is { IsLoading: false, IsInMinigame: false, CurrentScene.IsMainMenu: false } && _host.Services.Resolve<DialogueNotices>() is not { Running: not null });
                if (!_fights.IsCombatModeForced())
                {
                    // Nobody listens to a story with his fists up.
                    _fights.ExitCombat();
                }

                isSeen = null;
                talks.Start(sceneName, success => isSeen = success);
                yield return Wait.Until(() => isSeen != null);
                if (isSeen == false)
                {
                    yield return Wait.Seconds(SecondsToNext);
                }
            }

            _quests.OnCutsceneWatched(sceneName);
            yield break;
        }

        if (_host.World.GetScene(sceneName) != null)
        {
            yield break;
        }

        if (!_host.World.CanLoad(sceneName))
        {
            _host.Log.Error($"[QuestActionHandler] There is no scene '{sceneName}' to play.");
            yield break;
        }

        _screens.Open(sceneName);
        yield return Wait.Until(() => _host.World.GetScene(sceneName) != null);
        yield return Wait.Until(() => _host.World.GetScene(sceneName) == null);
        _quests.OnCutsceneWatched(sceneName);
    }

    private IEnumerator Travel(SceneSO target, int place)
    {
        _game.PushInteractionLock(SwitchLock);
        try
        {
            _fights.ExitCombat();
            yield return null;
        }
        finally
        {
            _game.PopInteractionLock(SwitchLock);
        }

        _game.SwitchScene(target, place, false, true, null);
        yield return Wait.Until(() => !_game.IsLoading);
    }
}
