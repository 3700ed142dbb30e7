
namespace Corvane.Game.Core;

/// <summary>
/// What everybody shares: the events of the scene flow, the claim on one press of the interact key, and what holds
/// play back.
/// </summary>
public sealed partial class GameManager
{
    /// <summary>The hold of a conversation.</summary>
    public const string TalkLock = "Dialogue";

    private readonly List<string> _interactionLocks = [];
    private readonly HashSet<object> _minigames = [];
    private long _interactClaimedFrame = -1;

    public event Action? OnInteract;

    /// <summary>Raised for every journey that somebody asks for, also one that is then refused; not for the way to the main menu.</summary>
    public event Action<SceneSO>? OnBeforeSwitchScene;

    /// <summary>Raised in the frame whose picture of this place stands until the next one is there, when the player walks out of it.</summary>
    public event Action? OnLastPicture;

    /// <summary>Raised on the way to places where an advertisement may come.</summary>
    public event Action? OnInterruptibleJourney;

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

    /// <summary>Whether the player is at a game, or still reads how well he did: news of quests wait until he is back.</summary>
    public bool IsInMinigame => World.GetScene(Screens.Exam) != null || _minigames.Count > 0;

    /// <summary>Says that a game of its own begins, until the same one ends it.</summary>
    public void BeginMinigame(object game) => _minigames.Add(game);

    public void EndMinigame(object game) => _minigames.Remove(game);

    public void NotifyInteract() => OnInteract?.Invoke();

    internal void NotifySwitchScene() => OnSwitchScene?.Invoke();

    internal void NotifyLoadingComplete() => OnLoadingComplete?.Invoke();
}
