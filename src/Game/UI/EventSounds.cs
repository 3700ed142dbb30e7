/*
 * Turns game events into sound effects by comparing what is reported now with what was seen last.
 * Handlers are attached in OnEnable and taken off in OnDisable, while changes in the hands and
 * waiting messages are looked for on each frame. Most sounds go through Play, which drops them
 * during loading and in the main menu. The remembered gold, item count and held thing are updated
 * even when the sound is dropped, so a loaded state becomes the new baseline. Door sounds bypass
 * Play and are paired across a scene change by _isInDoor.
 */
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;
using Corvane.Game.Town;
using Corvane.Game.UI.Goods;

namespace Corvane.Game.UI;

/// <summary>Lets the player hear what he gets, gives and finishes, and the doors that he goes through.</summary>
public sealed class EventSounds : Component
{
    [Inject] private AudioManager _audio = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private TownScenes _town = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private PhoneMessageService _messages = null!;
    [Inject] private InventoryManager _inventory = null!;
    [Inject] private Hands _hands = null!;
    [Inject] private DialogueNotices _notices = null!;

    private string _held = "";
    private int _gold, _things;
    private bool _isInDoor;

    /// <summary>The phone keeps still as long as all news does, and on the way to another place.</summary>
    private bool _hasMessage;

    /// <summary>
    /// False as well when there is no current scene, because the pattern does not match null.
    /// </summary>
    private bool IsPlaying => _game is { IsLoading: false, CurrentScene.IsMainMenu: false };

    protected override void OnEnable()
    {
        _money.OnGoldUpdated += OnMoney;
        _inventory.Changed += OnThings;
        _quests.OnObjectiveUpdated += OnStep;
        _messages.OnMessageReceived += OnMessage;
        _game.OnBeforeSwitchScene += OnLeaving;
        _game.OnLoadingComplete += OnArrived;
    }

    protected override void OnDisable()
    {
        _money.OnGoldUpdated -= OnMoney;
        _inventory.Changed -= OnThings;
        _quests.OnObjectiveUpdated -= OnStep;
        _game.OnBeforeSwitchScene -= OnLeaving;
        _game.OnLoadingComplete -= OnArrived;
        _messages.OnMessageReceived -= OnMessage;
    }

    protected override void OnFrame()
    {
        if (_hands.Thing != _held)
        {
            _held = _hands.Thing;
            Play("Cloth");
        }

        // A flag and not a count: several messages that arrive while news is held back give one
        // sound once it may be told.
        if (_hasMessage && IsPlaying && _notices.MayTellNews)
        {
            _hasMessage = false;
            Play("Message");
        }
    }

    private void OnMessage(InboxMessage message) => _hasMessage = true;

    private void OnMoney(int gold)
    {
        // Going from 50 to 80 plays the coin, going from 80 to 30 does not. The new amount is
        // stored either way, or the next gain would be measured against an old sum.
        if (gold > _gold)
        {
            Play("Coin");
        }

        _gold = gold;
    }

    private void OnThings()
    {
        int count = _inventory.GetOwnedItems().Count;

        // A shop has a sound of its own.
        if (count > _things && World.Find<ItemShopUI>() == null)
        {
            Play("Cloth");
        }

        _things = count;
    }

    private void OnStep(string questId, string objectiveId)
    {
        foreach (RuntimeQuest quest in _quests.GetActiveQuests())
        {
            if (quest.questId == questId && quest.objectives.Find(step => step.objectiveId == objectiveId) is { } objective)
            {
                // One of several that are picked up or found, or the last of them.
                Play(objective.isCompleted ? "ObjectiveReveal" : objective.type is ObjectiveType.CollectItems or ObjectiveType.FindHiddenObject ? "Cloth" : "");
                return;
            }
        }

        // Reached when no active quest holds this step, for instance because its quest is no
        // longer in the active list. It then sounds like a completed step.
        Play("ObjectiveReveal");
    }

    private void OnLeaving(SceneSO target)
    {
        // A door needs two different places, neither of them the main menu, and at least one
        // outside the town's own scenes. Passing from one town scene to another stays silent.
        _isInDoor = _game.CurrentScene is { IsMainMenu: false } here && !target.IsMainMenu && !SceneSO.IsSame(here, target)
            && !(_town.Has(here.sceneName) && _town.Has(target.sceneName));
        if (_isInDoor)
        {
            _audio.PlaySFX("DoorOpen");
        }
    }

    private void OnArrived()
    {
        // The flag is cleared here, so an arrival without a door before it makes no closing sound.
        if (_isInDoor)
        {
            _isInDoor = false;
            _audio.PlaySFX("DoorClose");
        }
    }

    /// <summary>What a saved game brings back makes no sound.</summary>
    private void Play(string sound)
    {
        if (IsPlaying && sound.Length > 0)
        {
            _audio.PlaySFX(sound);
        }
    }
}
