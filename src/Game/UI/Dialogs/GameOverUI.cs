using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Friends;
using Corvane.Game.Gangs;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Gangs.Territories;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.UI.Dialogs;

/// <summary>Stops the game when the player is knocked out or has lost somebody or something, until he tries again.</summary>
public sealed class GameOverUI : Component
{
    private const string Hold = "knocked out", LostFlag = "lost_first", AdviceStart = "ADVICE_";

    /// <summary>Seconds until he has got his bearings.</summary>
    private const float BeforeWord = 1.5f;

    /// <summary>Whoever has kept so many points fights with the strength of somebody far younger.</summary>
    private const int ManyPoints = 3;

    public Label? titleText;
    public Label? reasonText;

    /// <summary>Which quest begins anew, or is lost until somebody asks for it again.</summary>
    public Label? questText;
    public Button? restartButton;
    public Group? canvasGroup;
    public Rectangle? contentPanel;

    /// <summary>Who looks after whoever has lost, and who does it where that is himself.</summary>
    public Image? visitor;
    public string visitorName = "", otherVisitor = "";

    /// <summary>Where he gets up, unless the story goes on near where he fell; without it, where he fell.</summary>
    public SceneSO? targetScene;

    /// <summary>What friends say to whoever wakes up there for the first time.</summary>
    public string wakingTalk = "";

    /// <summary>What those say, one at a time, who fought beside him and are there when he gets up.</summary>
    public string friendsCalls = "";
    public float fadeDuration = 0.5f;
    public float scaleDuration = 0.5f;

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private BrawlManager _brawls = null!;
    [Inject] private StreetFight _fight = null!;
    [Inject] private NextToFight _nextToFight = null!;
    [Inject] private AudioManager _audio = null!;

    [Inject] private GangManager _gang = null!;
    [Inject] private NPCSpawner _friends = null!;
    [Inject] private Whereabouts _whereabouts = null!;

    [Inject] private UserInterface _interface = null!;

    private Action? _revive;
    private double _shownAt;
    private int _defeats, _gotUp, _encouraged = -1;
    private RuntimeQuest? _quest;

    /// <summary>The last fight belonged to no quest, and none begins anew because of it.</summary>
    private bool _wasStreetFight;

    /// <param name="revive">Gets the player up again; called once, before the journey. Two defeats at once are both made good.</param>
    /// <param name="lost">The quest whose end this is.</param>
    public void Show(Action revive, RuntimeQuest? lost)
    {
        bool isSecond = _revive != null;
        _revive += revive;
        Object.SetActive(true);
        if (!isSecond)
        {
            _shownAt = Time.RealNow;
            _audio.PlaySFX("Lost");
        }

        bool isKnockedOut = _players.PlayerManager?.Stats is not { CurrentHealth: > 0f };
        titleText?.Bind(isKnockedOut ? "GAMEOVER_TITLE" : "GAMEOVER_LOST_TITLE");
        restartButton?.Object.GetBelow<Label>()?.Key = isKnockedOut ? "GAMEOVER_AGAIN" : "GAMEOVER_TRY";
        _wasStreetFight = lost == null && _fight.IsOn;
        _quest = lost ?? (_brawls.IsBrawlActive || _wasStreetFight ? null : _quests.GetPriorityActiveQuest());
        if (isKnockedOut && _gotUp % 2 == 1 && WhoWouldCome() is { } friend)
        {
            reasonText?.Bind("ADVICE_COMPANY", values: [friend.npcName, _whereabouts.Of(friend)]);
        }
        else if (isKnockedOut && _gotUp % 2 == 1 && _players.GetComponent<PlayerStats>() is { AvailableStatPoints: >= ManyPoints and var points })
        {
            reasonText?.Bind("ADVICE_POINTS", values: points);
        }
        else if (isKnockedOut && _players.GetComponent<PlayerStats>()?.LastAttacker is { } by && by.IsHere() && by.Object.Get<EnemyAI>() is { } winner)
        {
            reasonText?.Bind(AdviceAgainst(winner), values: winner.characterData?.characterName);
        }
        else if (!isKnockedOut && lost != null && _quests.NextStepOf(lost) is { type: ObjectiveType.ReachWithTimeLimit } late)
        {
            reasonText?.Bind("GAMEOVER_LATE_TEXT", values: late.description);
        }
        else
        {
            reasonText?.Bind(isKnockedOut ? "GAMEOVER_TEXT" : _brawls.IsBrawlActive ? "GAMEOVER_TIME_TEXT" : "GAMEOVER_LOST_TEXT");
        }

        visitor?.PictureName = "bust-" + (_players.GetComponent<PlayerStats>()?.characterData?.characterId == visitorName ? otherVisitor : visitorName);
        questText?.Object.SetActive(_quest != null);
        NameQuest(Host.Texts.Language);
    }

    private bool IsWakingTalkDue => wakingTalk.Length > 0 && _talks.MayPlay(wakingTalk) && !_talks.WasHeard(wakingTalk);

    /// <summary>Whoever loses alone is told now and then that he needn't be; the story itself says who comes to its fights.</summary>
    private NPCDataSO? WhoWouldCome() => _quest is not { questType: QuestType.Main } && !_brawls.IsBrawlActive && _enemies.GetActiveAllies().Count == 0
        ? _friends.FindFree(friend => friend.recruitAllyCharacter is { } ally && _gang.IsAllyAvailable(ally)) : null;

    /// <summary>What would have helped, in other words each time.</summary>
    private string AdviceAgainst(EnemyAI winner)
    {
        string who = AdviceStart + (winner.characterData?.characterId ?? "").ToUpperInvariant();
        string key = Host.Texts.Has(who + "_1") ? who : AdviceStart + (winner.rank == EnemyRank.Boss ? "LEADER" : winner.Archetype?.Type.ToString().ToUpperInvariant() ?? "ANYBODY");
        key = Host.Texts.Has(key + "_1") ? key : AdviceStart + "ANYBODY";
        int count = 1;
        while (Host.Texts.Has($"{key}_{count + 1}"))
        {
            count++;
        }

        return $"{key}_{1 + _defeats++ % count}";
    }

    protected override void OnWake() => restartButton?.Clicked.Add(Restart);

    protected override void OnEnable()
    {
        Host.Texts.LanguageChanged += NameQuest;
        _uiRegistry.SetCursorLock(false);
        Time.TakeHold(Hold);
        canvasGroup?.FadeTo(1f, fadeDuration).From(0f);
        contentPanel?.ScaleTo(1f, scaleDuration).From(Vector3.Zero).WithEase(EaseKind.OutBack);
    }

    protected override void OnDisable()
    {
        Host.Texts.LanguageChanged -= NameQuest;
        Time.ReleaseHold(Hold);
        canvasGroup?.KillTweens();
        contentPanel?.KillTweens();
    }

    private void NameQuest(int language)
    {
        bool isGone = _quest is { status: QuestStatus.Failed, questType: not QuestType.Main };
        questText?.Bind(isGone ? "GAMEOVER_QUEST_LOST" : "GAMEOVER_QUEST_AGAIN", values: _quest?.title);
    }

    private void Restart()
    {
        // The blows that he still struck when he fell press nothing.
        if (_interface.Actions.IsBlowSince(_shownAt))
        {
            return;
        }

        Action? revive = _revive;
        _revive = null;
        Object.SetActive(false);
        _uiRegistry.SetCursorLock(true);
        revive?.Invoke();
        _gotUp++;
        _saves.SetGameFlag(LostFlag, true);
        if (_brawls.IsBrawlActive)
        {
            // No quest was at stake, and the bus waits.
            _game.OnLoadingComplete -= WakeUp;
            _game.OnLoadingComplete += WakeUp;
            _brawls.OnBrawlLost();
            return;
        }

        // The first time friends carry him home, and have something to say about it.
        NextToFight.Arrival? near = IsWakingTalkDue ? null : _nextToFight.Find(_wasStreetFight);
        SceneSO? start = _quests.GetPriorityActiveQuest()?.gameOverScene;
        if (!_wasStreetFight)
        {
            _quests.ResetAllActiveQuestProgress();
        }

        if ((near?.Place ?? start ?? targetScene ?? _game.CurrentScene) is { } scene)
        {
            _game.OnLoadingComplete -= WakeUp;
            _game.OnLoadingComplete += WakeUp;
            _game.SwitchScene(scene, near?.Point ?? 0, false, true, near?.Part, near?.Sees, near?.Stands);
        }
    }

    private void WakeUp()
    {
        _game.OnLoadingComplete -= WakeUp;
        if (IsWakingTalkDue && targetScene != null && SceneSO.IsSame(_game.CurrentScene, targetScene))
        {
            _talks.Start(wakingTalk);
        }
        else
        {
            Host.Routines.After(null, BeforeWord, Encourage);
        }
    }

    /// <summary>Nobody who fought along is left out, and each time it is another sentence.</summary>
    private void Encourage()
    {
        List<TalkRow> lines = [.. _talks.LinesOf(friendsCalls, "up").Where(line => _enemies.GetActiveAllies().Any(friend => friend is AllyAI ally && ally.characterData?.characterId == line.Who))];
        if (lines.Count > 0 && !_game.IsLoading)
        {
            _encouraged = _encouraged < 0 ? Host.Chance.Whole(0, lines.Count) : _encouraged + 1;
            _talks.Say(lines[_encouraged % lines.Count]);
        }
    }
}
