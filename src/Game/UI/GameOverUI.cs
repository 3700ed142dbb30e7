using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Quests;

namespace Corvane.Game.UI;

/// <summary>Stops the game when the player is knocked out or has lost somebody or something, until he tries again.</summary>
public sealed class GameOverUI : Component
{
    private const string Hold = "knocked out";

    public Label? titleText;
    public Label? reasonText;
    public Button? restartButton;
    public Group? canvasGroup;
    public Rectangle? contentPanel;

    /// <summary>Where he gets up; without it, where he fell.</summary>
    public SceneSO? targetScene;
    public float fadeDuration = 0.5f;
    public float scaleDuration = 0.5f;

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private GameRegistry _gameRegistry = null!;
    [Inject] private QuestRegistry _questRegistry = null!;
    [Inject] private IPlayerService _playerService = null!;

    private Action? _revive;

    /// <param name="revive">Gets the player up again; called once, before the journey. Two defeats at once are both made good.</param>
    public void Show(Action revive)
    {
        _revive += revive;
        Object.SetActive(true);
        bool isKnockedOut = _playerService.PlayerManager?.Stats is not { CurrentHealth: > 0f };
        titleText?.Bind(isKnockedOut ? "GAMEOVER_TITLE" : "GAMEOVER_LOST_TITLE");
        reasonText?.Bind(isKnockedOut ? "GAMEOVER_TEXT" : "GAMEOVER_LOST_TEXT");
    }

    protected override void OnWake() => restartButton?.Clicked.Add(Restart);

    protected override void OnEnable()
    {
        _uiRegistry.SetCursorLock(false);
        Time.TakeHold(Hold);
        canvasGroup?.FadeTo(1f, fadeDuration).From(0f);
        contentPanel?.ScaleTo(1f, scaleDuration).From(Vector3.Zero).WithEase(EaseKind.OutBack);
    }

    protected override void OnDisable()
    {
        Time.ReleaseHold(Hold);
        canvasGroup?.KillTweens();
        contentPanel?.KillTweens();
    }

    private void Restart()
    {
        Action? revive = _revive;
        _revive = null;
        Object.SetActive(false);
        _uiRegistry.SetCursorLock(true);
        revive?.Invoke();
        SceneSO? start = _questRegistry.GetPriorityActiveQuest()?.gameOverScene;
        _questRegistry.ResetAllActiveQuestProgress();
        if ((start ?? targetScene ?? _gameRegistry.CurrentScene) is { } scene)
        {
            _gameRegistry.SwitchScene(scene, 0, false, true, null);
        }
    }
}
