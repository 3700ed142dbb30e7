/*
 * Holds one RelationshipData for each character id and changes its level through gifts, liked
 * answers and direct calls. Initialize loads the save, adds the initial characters and then
 * listens for reloads and for answers. Gifts and answers end in IncreaseRelationshipLevel or
 * DecreaseRelationshipLevel, where RelationshipData.Change does the sum and the outcome goes to
 * listeners, trackers, the floating text and the save system. What somebody likes or dislikes is
 * read from the initialCharacters assets, not from the live data.
 */
using System.Globalization;
using Corvane.Engine;
using Corvane.Engine.Sound;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Things;

namespace Corvane.Game.Friends;

/// <summary>Remembers how well the player knows everybody, and tells whoever wants to hear of it when that changes.</summary>
public sealed partial class RelationshipSystemManager : Component
{
    private const float WordsAbove = 1.9f, NumberSize = 1.4f, WordsSize = 0.8f;

    private static readonly Color s_up = new(0.35f, 1f, 0.4f), s_down = new(1f, 0.35f, 0.35f);

    public List<CharacterRelationshipData> initialCharacters = [];
    public bool autoInitializeOnStart = true;
    public SoundClip? relationshipUpSfx;
    public SoundClip? relationshipDownSfx;

    /// <summary>
    /// The live state, by character id. The save record holds a separate list of entries, which
    /// SaveRelationships has to bring up to date.
    /// </summary>
    private readonly Dictionary<string, RelationshipData> _relationships = [];
    /// <summary>
    /// Scratch space for ShowFloatingPopup, refilled at each call; it isn't a lasting list of who
    /// is there.
    /// </summary>
    private readonly List<SocialNPC> _people = [];

    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private RelationshipObjectiveTracker _relationshipTracker = null!;
    [Inject] private GiftObjectiveTracker _giftTracker = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private CameraShakeDriver _feel = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private InventoryManager _inventory = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private FriendTalks _friendTalks = null!;

    public event Action<string, int>? OnRelationshipLevelChanged;

    public event Action<string>? OnCharacterDated;

    public event Action<string>? OnCharacterBecamePartner;

    public FriendshipGrowth Growth => Host.Assets.Get<FriendshipGrowth>(FriendshipGrowth.SharedKey)!;

    /// <summary>
    /// Meant to run once: a second call would subscribe both handlers again, and each liked answer
    /// would then count twice.
    /// </summary>
    public void Initialize()
    {
        Log.Info("[RelationshipSystemManager] Initializing...");
        ReloadFromSave();
        _saves.OnReloadFromSave += ReloadFromSave;
        _talks.Liked += OnLiked;
    }

    public void ReloadFromSave()
    {
        // The save comes first. Adding the initial characters afterwards fills in those it lacks
        // and leaves the progress of the others alone.
        LoadRelationships();
        if (autoInitializeOnStart)
        {
            AddInitialCharacters();
        }
    }

    /// <summary>A new game: nobody knows the player.</summary>
    public void ClearAllRelationships()
    {
        _relationships.Clear();
        _saves.GetSaveData()?.Friends.relationships.Clear();
        // Done whatever autoInitializeOnStart says. The starting values are in the dictionary
        // alone until SaveRelationships next writes them to the record.
        AddInitialCharacters();
        Log.Info("[RelationshipSystemManager] All relationships cleared (new game).");
    }

    public RelationshipData? GetRelationshipData(string id) => _relationships.GetValueOrDefault(id);

    /// <summary>
    /// Searches the initial characters, so somebody known merely from a liked answer gives null,
    /// and has neither favourite nor disliked gifts.
    /// </summary>
    public CharacterRelationshipData? GetCharacterDataSO(string id) => initialCharacters.Find(data => data.characterId == id);

    public bool IsFavoriteGift(string id, ItemSO item) => GetCharacterDataSO(id)?.favoriteGifts.Contains(item) ?? false;

    public bool IsDislikedGift(string id, ItemSO item) => GetCharacterDataSO(id)?.dislikedGifts.Contains(item) ?? false;

    public void AddCharacterFromData(CharacterRelationshipData? data)
    {
        if (data == null)
        {
            return;
        }

        if (_relationships.TryGetValue(data.characterId, out RelationshipData? known))
        {
            // For somebody already known just this rule is taken from the asset; level, flags and
            // thresholds stay as they were played or saved.
            known.canBeDated = data.canBeDated;
            return;
        }

        var added = new RelationshipData(data.characterId, data.characterName)
        {
            relationshipLevel = data.startingRelationshipLevel,
            canBeDated = data.canBeDated,
            datingThreshold = data.datingThreshold,
            partnerThreshold = data.partnerThreshold,
            loverThreshold = data.loverThreshold,
            bestFriendThreshold = data.bestFriendThreshold,
            isDateable = data.canBeDated && data.startsAsDateable,
            isPartner = data.canBeDated && data.startsAsPartner,
        };
        // Follows the initializer, because the stage has to fit the starting level and flags just
        // set.
        added.UpdateStage();
        _relationships.Add(data.characterId, added);
    }

    /// <summary>
    /// An unknown id is ignored, not added. The amount may be below zero, as it can be for a
    /// disliked gift, and then gets no charm bonus.
    /// </summary>
    public void IncreaseRelationshipLevel(string id, int amount, bool applyCharmBonus = false)
    {
        if (!_relationships.TryGetValue(id, out RelationshipData? data))
        {
            return;
        }

        if (applyCharmBonus && amount > 0)
        {
            // With a charm of 10 and 0.2 per point, 2 is added, and an amount of 5 becomes 7. The
            // lower bound keeps a negative charm from making a gift worth less.
            amount += Maths.Round(MathF.Max(0f, Charm * Growth.charmRelationshipBonusPerPoint));
        }

        // Nobody knows a friend through and through who hasn't told his whole story.
        int change = data.Change(amount, Host.Calendar.LocalNow, _friendTalks.HasMore(id) ? RelationshipData.Full - 1 : RelationshipData.Full);
        if (change != 0)
        {
            OnRelationshipLevelChanged?.Invoke(id, data.relationshipLevel);
            _relationshipTracker.OnRelationshipChanged(id, data.relationshipLevel);
            // Reported at each change, not just when the stage is a new one, with the stage as it
            // stands after Change.
            _quests.OnRelationshipStageReached(id, (int)data.currentStage);
            ShowChange(id, change);
            _saves.SaveSoon();
        }
        else if (amount > 0)
        {
            // Something was given but the level didn't move, for instance because it is at its
            // ceiling. The tracker still hears of it and the player sees the amount asked for,
            // while the event, the quests and the save are left out.
            _relationshipTracker.OnRelationshipChanged(id, data.relationshipLevel);
            ShowChange(id, amount);
        }
    }

    /// <param name="isShown">Without it whoever asks for it shows the change, when it is time.</param>
    /// <returns>What it has changed.</returns>
    public int DecreaseRelationshipLevel(string id, int amount, bool isShown = true)
    {
        // The amount is how much to take, so it is negated here. An unknown id gives 0, which is
        // why data can't be null in the branch below.
        int change = _relationships.TryGetValue(id, out RelationshipData? data) ? data.Change(-amount, Host.Calendar.LocalNow) : 0;
        if (change != 0)
        {
            OnRelationshipLevelChanged?.Invoke(id, data!.relationshipLevel);
            _relationshipTracker.OnRelationshipChanged(id, data!.relationshipLevel);
            if (isShown)
            {
                ShowChange(id, change);
            }

            _saves.SaveSoon();
        }

        return change;
    }

    public void GiveGiftToCharacter(string id, ItemSO? item)
    {
        if (item == null || !_relationships.TryGetValue(id, out RelationshipData? data))
        {
            return;
        }

        if (!data.receivedGifts.Contains(item))
        {
            data.receivedGifts.Add(item);
        }

        string gift = item.itemID.Length > 0 ? item.itemID : item.Key;
        // Counts repeats, not gifts: the first of a kind gives 0, the same again 1, then 2, and
        // another item starts over at 0. It is set before the value is worked out, which uses it.
        data.sameGiftStreak = gift == data.lastGiftItemId ? data.sameGiftStreak + 1 : 0;
        data.lastGiftItemId = gift;
        // A favourite delights again after enough days: with 3 days between and the last one on
        // day 4, day 6 is too early and day 7 counts.
        bool isJoy = IsFavoriteGift(id, item) && (data.favoriteGiftDay == 0 || Math.Abs(_time.CurrentDay - data.favoriteGiftDay) >= Growth.daysBetweenFavorites);
        data.favoriteGiftDay = isJoy ? _time.CurrentDay : data.favoriteGiftDay;
        // A favourite given too early is judged like any other gift. With 5 for a gift and -2 for
        // each repeat, a streak of 2 gives 1, and a streak of 3 gives 0 instead of -1.
        int value = isJoy ? Growth.favoriteGift : IsDislikedGift(id, item) ? Growth.dislikedGift
            : Math.Max(0, Growth.otherGift + Growth.sameGiftAgain * data.sameGiftStreak);

        IncreaseRelationshipLevel(id, value, true);
        _giftTracker.OnGiftGiven(id, item.itemID);
    }

    /// <summary>Words over somebody's head, if he is there, and the sound that goes with them.</summary>
    public void ShowFloatingPopup(string id, string text, bool positive)
    {
        // Also guards the look at the first character further down.
        if (text.Length == 0)
        {
            return;
        }

        // The sound is played even if nobody with this id is in the world; the text needs a body
        // to float over.
        _audio.PlaySFX(positive ? relationshipUpSfx : relationshipDownSfx, 1f);
        _people.Clear();
        World.FindAll(_people);
        if (_people.Find(person => person.npcData?.relationShipData?.characterId == id)?.Transform is { } person)
        {
            // Text that begins with a letter is drawn in the smaller size; a change such as "+5"
            // begins with a sign and gets the larger one.
            _feel.ShowText(text, person.Position + System.Numerics.Vector3.UnitY * WordsAbove, positive ? s_up : s_down, char.IsLetter(text[0]) ? WordsSize : NumberSize);
        }
    }

    protected override void OnDestroy()
    {
        _saves.OnReloadFromSave -= ReloadFromSave;
        _talks.Liked -= OnLiked;
    }

    /// <summary>Somebody liked an answer, or didn't. People without a place in the phone remember it too.</summary>
    private void OnLiked(string id, int amount)
    {
        if (!_relationships.ContainsKey(id))
        {
            // Added as platonic, since there is no asset to say otherwise; without an entry the
            // two methods below would ignore the id. AddCharacterFromData may allow dating later.
            _relationships.Add(id, new RelationshipData(id, _talks.NameOf(id)) { canBeDated = false });
        }

        if (amount < 0)
        {
            // The sign is turned because the method takes a loss as a positive number: -3 is
            // passed as 3.
            DecreaseRelationshipLevel(id, -amount);
        }
        else
        {
            IncreaseRelationshipLevel(id, amount, true);
        }
    }

    /// <summary>
    /// 0 until the player is ready or if there are no stats, so the bonus falls away instead of
    /// failing.
    /// </summary>
    private float Charm => _players.IsPlayerReady ? _players.GetComponent<PlayerStats>()?.Charm ?? 0f : 0f;

    private void AddInitialCharacters() => initialCharacters.ForEach(AddCharacterFromData);

    /// <summary>
    /// The format always writes a sign: 5 gives "+5" and -3 gives "-3".
    /// </summary>
    private void ShowChange(string id, int change) => ShowFloatingPopup(id, change.ToString("+0;-0", CultureInfo.InvariantCulture), change > 0);
}
