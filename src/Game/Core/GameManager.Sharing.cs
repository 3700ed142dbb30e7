using System.Collections;
using Corvane.Game.Economy.Kiosk;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Things;

namespace Corvane.Game.Core;

/// <summary>
/// What everybody shares: the events of the scene flow, the claim on one press of the interact key, what holds play back, and
/// the calls that open the screens.
/// </summary>
public sealed partial class GameManager
{
    /// <summary>The hold of a conversation.</summary>
    public const string TalkLock = "Dialogue";

    /// <summary>The screen with the town's boards.</summary>
    public const string LeaderboardScene = "Leaderboard";

    private readonly List<string> _interactionLocks = [];
    private readonly HashSet<object> _minigames = [];
    private long _interactClaimedFrame = -1;
    private ShopPage _shopPage;

    public event Action? OnInteract;

    /// <summary>Raised for every journey that somebody asks for, also one that is then refused; not for the way to the main menu.</summary>
    public event Action<SceneSO>? OnBeforeSwitchScene;

    public event Action? OnSwitchScene;

    public event Action? OnLoadingComplete;

    /// <summary>Raised when walking on led into another place, without a switch.</summary>
    public event Action<SceneSO>? OnCurrentSceneChanged;

    public event Action? OnInteractionUnlocked;

    public bool IsInteractionLocked => _interactionLocks.Count > 0;

    /// <summary>Whether a place or screen is on its way in or out: until then nobody can ask for another.</summary>
    public bool IsSwitching => IsLoading || _isSceneOperationInProgress;

    /// <summary>Whether a break is possible: nothing holds play back, or only a talk, which can wait.</summary>
    public bool MayPause
    {
        get
        {
            for (int i = 0; i < _interactionLocks.Count; i++)
            {
                if (_interactionLocks[i] != TalkLock)
                {
                    return false;
                }
            }

            return !IsLoading;
        }
    }

    /// <summary>The shop whose goods the item shop's screen shows.</summary>
    public string ActiveItemShopName { get; private set; } = "";

    public IReadOnlyList<ItemSO> ActiveItemShopItems { get; private set; } = [];

    public IReadOnlyList<string> ActiveItemShopCategoryNames { get; private set; } = [];

    /// <summary>The board at which their screen opens.</summary>
    public LeaderboardKind ActiveLeaderboard { get; private set; }

    /// <summary>The quest at which their screen opens.</summary>
    public string ActiveQuestPage { get; private set; } = "";

    /// <summary>The style at which their screen opens.</summary>
    public string ActiveStyle { get; private set; } = "";

    public void UpdateCurrentSceneForStreaming(SceneSO? scene)
    {
        if (scene != null && CurrentScene != scene)
        {
            CurrentScene = scene;
            OnCurrentSceneChanged?.Invoke(scene);
        }
    }

    /// <summary>Whether the interact key does something in this frame.</summary>
    public bool IsInteracting => _interactClaimedFrame == Time.FrameNumber;

    /// <summary>True for the first who asks in a frame, so that one press does one thing.</summary>
    public bool TryClaimInteract()
    {
        if (_interactClaimedFrame == Time.FrameNumber)
        {
            return false;
        }

        _interactClaimedFrame = Time.FrameNumber;
        return true;
    }

    /// <summary>Holds back play: no mounting, no pause menu.</summary>
    public void PushInteractionLock(string reason) => _interactionLocks.Add(reason);

    public void PopInteractionLock(string reason)
    {
        if (_interactionLocks.Remove(reason) && _interactionLocks.Count == 0)
        {
            OnInteractionUnlocked?.Invoke();
        }
    }

    public void ClearInteractionLocks()
    {
        if (_interactionLocks.Count > 0)
        {
            _interactionLocks.Clear();
            OnInteractionUnlocked?.Invoke();
        }
    }

    /// <summary>Opens the quests at one of them, else at the one that the player follows; closes them when they are open.</summary>
    public void OpenQuest(string questId = "")
    {
        ActiveQuestPage = questId;
        LoadScene("Quest");
    }

    public void OpenBackpack() => LoadScene("Backpack");

    /// <summary>Opens the kiosk, or leaves it.</summary>
    public void OpenShop() => LoadScene(ShopUI.ScreenScene);

    /// <summary>Opens the kiosk at its photo booth, as soon as the last screen is gone.</summary>
    public void OpenGacha()
    {
        _shopPage = ShopPage.Gacha;
        Run(OpenWhenFree());

        IEnumerator OpenWhenFree()
        {
            while (IsSwitching)
            {
                yield return null;
            }

            OpenShop();
        }
    }

    /// <summary>The page at which the kiosk opens this time.</summary>
    internal ShopPage TakeShopPage()
    {
        (ShopPage page, _shopPage) = (_shopPage, ShopPage.Main);
        return page;
    }

    public void OpenItemShop(string shopName, IReadOnlyList<ItemSO> items, IReadOnlyList<string> categoryNames)
    {
        (ActiveItemShopName, ActiveItemShopItems, ActiveItemShopCategoryNames) = (shopName, items, categoryNames);
        LoadScene("Item Shop");
    }

    /// <summary>Leaves the shop.</summary>
    public void OpenItemShop() => OpenItemShop("", [], []);

    public void OpenParty() => LoadScene("Party");

    /// <summary>Opens the styles and their blows at one of them, else at the player's own; closes them when they are open.</summary>
    public void OpenStyleTree(string styleId = "")
    {
        ActiveStyle = styleId;
        LoadScene("StyleTree");
    }

    /// <summary>Opens the town's boards at one of them, or closes them when they are open.</summary>
    public void OpenLeaderboard(LeaderboardKind board)
    {
        ActiveLeaderboard = board;
        LoadScene(LeaderboardScene);
    }

    /// <summary>Opens the letter to another school, or puts it away.</summary>
    public void OpenSchools() => LoadScene(SchoolsScreen);

    public void OpenCharSelection() => LoadScene("CharacterSelection");

    /// <summary>Opens the settings, or closes them when they are open.</summary>
    public void OpenSettings() => LoadScene("Settings");

    public void CloseSettings() => OpenSettings();

    public void OpenExam() => LoadScene(ExamScreen);

    public bool IsExamOpen => World.GetScene(ExamScreen) != null;

    /// <summary>Whether the player is at a game, or still reads how well he did: news of quests wait until he is back.</summary>
    public bool IsInMinigame => IsExamOpen || _minigames.Count > 0;

    /// <summary>Opens the music game, or leaves it when it is open.</summary>
    public void OpenMusicGame() => LoadScene(MusicScreen);

    /// <summary>The song that the music game begins with when it opens; nothing for its list.</summary>
    public string PendingQuestSong { get; set; } = "";

    /// <summary>Says that a game of its own begins, until the same one ends it.</summary>
    public void BeginMinigame(object game) => _minigames.Add(game);

    public void EndMinigame(object game) => _minigames.Remove(game);

    public void NotifyInteract() => OnInteract?.Invoke();

    internal void NotifySwitchScene() => OnSwitchScene?.Invoke();

    internal void NotifyLoadingComplete() => OnLoadingComplete?.Invoke();
}
