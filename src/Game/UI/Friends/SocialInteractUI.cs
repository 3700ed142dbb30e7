/*
 * Runs the menu for one friend, from greeting to goodbye. OpenUI stores the person, his data and
 * his level, which the other methods read, then lets ShowActions choose talks and buttons. Clicks
 * lead to an action, some through Ask for a confirmation, and most actions leave by Play, Spend or
 * CloseUI. All of these call Hide, which clears the current person, so whatever is needed
 * afterwards has to be copied first. CloseUI also ends the interaction, while Hide alone leaves
 * that to the caller or to the talk that follows.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Quests;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Things;
using Corvane.Game.Town;
using Corvane.Game.UI.Dialogs;

namespace Corvane.Game.UI.Friends;

/// <summary>
/// What one can do with a friend: on the board what there is to choose, on the sheet who he is and what he says. He has time
/// for one thing a day.
/// </summary>
public sealed partial class SocialInteractUI : Component
{
    /// <summary>
    /// Relationship levels from which a date and a confession are offered. ConfessFrom is also the
    /// level at which the chance of a yes is still zero.
    /// </summary>
    private const int DateFrom = 50, ConfessFrom = 75;

    /// <summary>Where the line for presents stands, from above.</summary>
    private const int AfterTalks = 2;

    /// <summary>Who has said hello to everything looks at one.</summary>
    private const string Silence = "...";

    /// <summary>Whoever has refused in his own words says this from then on.</summary>
    private const string Done = "SOCIAL_DAILY_DONE";

    public Label? npcNameText;
    public Portrait? npcPortraitImage;
    public Bar? relationshipSlider;
    public Label? relationshipPercentText;

    /// <summary>How he says hello, or that he has no more time today.</summary>
    public Label? greetingText;

    /// <summary>Tells, before one chooses, that he has time for one thing.</summary>
    public Label? noteText;
    public SceneObject? uiPanel;

    /// <summary>Gone while there is nothing to choose.</summary>
    public SceneObject? board;
    public Button? giveGiftButton;
    public Button? buyButton;
    public Button? talkTopicButton;
    public Button? talkHobbiesButton;
    public Button? invitePlaceButton;
    public Button? dateButton;
    public Button? recruitButton;
    public Button? companyButton;
    public Button? confessButton;
    public Button? breakupButton;
    public Button? closeButton;
    public string openSFX = "ui_open";

    [Inject] private UserInterface _interface = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private CombatModeRegistry _fights = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private RelationshipSystemManager _relationships = null!;
    [Inject] private InventoryManager _inventory = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private FriendTalks _friendTalks = null!;
    [Inject] private SaidLately _said = null!;
    [Inject] private TalkDays _days = null!;
    [Inject] private Meetings _meetings = null!;
    [Inject] private TownScenes _town = null!;
    [Inject] private Greetings _greetings = null!;
    [Inject] private GangManager _gang = null!;
    [Inject] private Companions _companions = null!;
    [Inject] private NPCSpawner _friends = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private TimeManager _time = null!;

    /// <summary>
    /// Set together in OpenUI and cleared together in Hide. The level beside them is a snapshot
    /// from opening and is not refreshed while the menu is up.
    /// </summary>
    private SocialNPC? _currentSocialNPC;
    private NPCDataSO? _currentNPCData;
    private int _currentRelationship;
    /// <summary>
    /// Talks picked in ShowActions for this opening; null means there is none, and the button stays
    /// hidden. The click handlers read them at the moment of the click.
    /// </summary>
    private string? _topicTalk, _hobbyTalk, _inviteTalk, _dateTalk;
    /// <summary>
    /// True while a confirmation of this menu is up, so that Hide knows it has to take that down as
    /// well.
    /// </summary>
    private bool _isAsking;

    /// <summary>
    /// Follows the current friend, so code that needs it after Hide, such as a callback at the end
    /// of a talk, must keep a copy.
    /// </summary>
    private string BondId => _currentNPCData?.relationShipData?.characterId ?? "";

    private string FriendName => _currentSocialNPC?.objName ?? "";

    public void OpenUI(SocialNPC person)
    {
        if (person.npcData is not { } friend)
        {
            Log.Warning("[SocialInteractUI] Cannot open UI: Invalid NPC data");
            person.EndInteraction();
            return;
        }

        Object.SetActive(true);
        (_currentSocialNPC, _currentNPCData, _currentRelationship) = (person, friend, LevelOf(friend));
        // A present that the current quest step wants delivered is given at once, without showing
        // the choices. This comes before the question of time, so it works on a day that is
        // already used up.
        if (FindBrought(friend.npcId) is { } brought)
        {
            _selectedGiftItem = brought;
            ConfirmGift();
            return;
        }

        npcNameText?.Text = FriendName;
        if (npcPortraitImage != null)
        {
            npcPortraitImage.Person = friend.relationShipData?.characterSprite ?? "";
        }

        ShowLevel();
        bool hasTime = _days.HasTimeToday(friend.npcId);
        // Without time he refuses. With time, he greets if nothing was done with him today;
        // otherwise there is no line and the silence below stands in.
        TalkRow? hello = !hasTime ? _greetings.Refuse(friend) : _days.HasInteractedToday(friend.npcId) ? null : _greetings.InPassing(friend);
        greetingText?.Text = Say(hello) ?? (hasTime ? Silence : Text(Done));
        ShowActions(friend, hasTime);
        // A quest that asks for a present brings the gift button back even when ShowActions has
        // hidden it for want of time.
        bool isPresentAsked = _quests.AskForPresent(friend.npcId, _time.CurrentTimeOfDay);
        if (isPresentAsked)
        {
            Show(giveGiftButton, true);
        }

        // Company, presents and sparring are the choices that can remain without time. If none of
        // them is showing, the menu would have nothing to offer.
        if (!hasTime && companyButton is not { Object.ActiveSelf: true } && giveGiftButton is not { Object.ActiveSelf: true } && sparringButton is not { Object.ActiveSelf: true })
        {
            // For a word in passing no page opens.
            CloseUI();
            // The menu is closed by now, so friend and line come from locals and not from the
            // fields.
            SayInPassing(friend, hello);
            return;
        }

        noteText?.Text = hasTime ? Text("SOCIAL_ONE_THING", FriendName) : "";
        ShowGifts(false);

        // The choice begins with the first thing that can be done, and whoever has come to give something finds that at the top.
        giveGiftButton?.Transform.SiblingIndex = isPresentAsked ? 0 : AfterTalks;
        // Read after the gift line has been moved, because the order of the children decides which
        // button comes first. Children without a button and hidden ones drop out.
        List<Button?> lines = giveGiftButton?.Transform.Parent?.Children.Select(static line => line.Object.Get<Button>()).Where(static line => line is { Object.ActiveSelf: true }).ToList() ?? [];
        // Prefers a button that is not locked. If all are locked the first of them is taken, so
        // the focus still has somewhere to go.
        Button? first = lines.Find(static line => string.IsNullOrEmpty(line!.LockReason)) ?? lines.FirstOrDefault();
        Get<Screen>()!.First = first;
        // Comes after ShowGifts, which puts the focus on the gift button when the choices return.
        if (_interface.IsFocusSeen)
        {
            first?.Focus();
        }

        if (openSFX.Length > 0)
        {
            _audio.PlaySFX(openSFX);
        }
    }

    private void SayInPassing(NPCDataSO friend, TalkRow? refusal)
    {
        if (refusal != null)
        {
            _talks.Say(refusal);
        }
        else
        {
            _talks.CallOut(friend.npcId, Done);
        }
    }

    /// <summary>Says goodbye.</summary>
    public void CloseUI()
    {
        // Kept before Hide, which sets the field to null; otherwise the interaction would never be
        // ended.
        SocialNPC? person = _currentSocialNPC;
        Hide();
        person?.EndInteraction();
    }

    /// <summary>A fight, another place or a talk that begins has no time for goodbyes.</summary>
    public void ForceCloseUI()
    {
        // The events can fire while the menu is already shut, and then there is nobody to part
        // from.
        if (Object.IsActive)
        {
            CloseUI();
            Log.Info("[SocialInteractUI] Force closed due to scene switch, combat or talk");
        }
    }

    protected override void OnWake()
    {
        closeButton?.Clicked.Add(Back);
        giveGiftButton?.Clicked.Add(GiveGift);
        buyButton?.Clicked.Add(Buy);
        talkTopicButton?.Clicked.Add(() => Spend(_topicTalk));
        talkHobbiesButton?.Clicked.Add(() => Spend(_hobbyTalk));
        invitePlaceButton?.Clicked.Add(() => Agree(_inviteTalk));
        dateButton?.Clicked.Add(() => Agree(_dateTalk));
        // The chance is worked out at the click, from the same level that Recruit uses for its
        // roll, so the number in the question is the one that counts.
        recruitButton?.Clicked.Add(() => Ask(Text("SOCIAL_RECRUIT_CONFIRM", FriendName, _currentNPCData!.GetRecruitAcceptChance(_currentRelationship)), Recruit));
        companyButton?.Clicked.Add(GoOnTogether);
        sparringButton?.Clicked.Add(() => Ask(Text("SOCIAL_SPARRING_CONFIRM", FriendName), Spar));
        confessButton?.Clicked.Add(Confess);
        breakupButton?.Clicked.Add(() => Ask(Text("SOCIAL_BREAKUP_CONFIRM", FriendName), BreakUp));
        confirmGiftButton?.Clicked.Add(ConfirmGift);
    }

    protected override void OnEnable()
    {
        _game.OnSwitchScene += ForceCloseUI;
        _fights.OnCombatEnabled += ForceCloseUI;
        _notices.Started += ForceCloseUI;
    }

    protected override void OnDisable()
    {
        _game.OnSwitchScene -= ForceCloseUI;
        _fights.OnCombatEnabled -= ForceCloseUI;
        _notices.Started -= ForceCloseUI;
    }

    protected override void OnFrame()
    {
        // Also true when no person is set. If he is disabled or removed while the menu is up, it
        // closes.
        if (_currentSocialNPC is not { IsActiveAndEnabled: true })
        {
            ForceCloseUI();
            return;
        }

        FollowFocus();
    }

    private static void Show(Button? button, bool isThere) => button?.Object.SetActive(isThere);

    private static void Caption(Button? button, string icon, string text)
    {
        button?.Transform.Find("Icon")?.Object.Get<Label>()?.Text = $"<sprite name=\"{icon}\">";
        button?.Transform.Find("Caption")?.Object.Get<Label>()?.Text = text;
    }

    private string Text(string key, params object?[] values) => Host.Texts.Get(key, values: values);

    /// <summary>
    /// Someone the relationship system does not know yet is registered on the way, so opening the
    /// menu can add an entry. Without bond data the level is 0; if registering still gives no
    /// entry, the starting level is used.
    /// </summary>
    private int LevelOf(NPCDataSO friend)
    {
        if (friend.relationShipData is not { } bond)
        {
            return 0;
        }

        if (_relationships.GetRelationshipData(bond.characterId) == null)
        {
            _relationships.AddCharacterFromData(bond);
        }

        return _relationships.GetRelationshipData(bond.characterId)?.relationshipLevel ?? bond.startingRelationshipLevel;
    }

    private void ShowLevel()
    {
        // The bar runs from 0 to 1: level 45 gives 0.45, and the label shows 45%.
        relationshipSlider?.SetSilently(_currentRelationship / 100f);
        // A friend without an entry counts as Stranger, which gives the key STAGE_STRANGER. The
        // plain stage name is shown if that key has no text.
        string stage = _relationships.GetRelationshipData(BondId)?.GetStageAsString() ?? nameof(RelationshipStage.Stranger);
        relationshipPercentText?.Text = $"{_currentRelationship}%  {Host.Texts.Get("STAGE_" + stage.ToUpperInvariant(), fallback: stage)}";
    }

    /// <summary>
    /// A language beyond the row's texts falls back to the last one: with two texts, language 3
    /// takes index 1. The row must hold at least one text.
    /// </summary>
    private string? Say(TalkRow? line) => line?.Texts[Math.Min(Host.Texts.Language, line.Texts.Length - 1)].Text;

    private void ShowActions(NPCDataSO friend, bool hasTime)
    {
        // Keeps the topics that have a talk at this level. Rested ones are preferred, but if none
        // is rested all of them stay in the draw, so the button does not vanish for that reason.
        NPCTopic[] topics = Array.FindAll(friend.preferredTopics, about => _friendTalks.GetTopicDialogue(friend.npcId, about, _currentRelationship) != null);
        NPCTopic[] rested = Array.FindAll(topics, about => _friendTalks.IsRested(_friendTalks.GetTopicDialogue(friend.npcId, about, _currentRelationship)!));
        topics = rested.Length > 0 ? rested : topics;
        NPCTopic topic = topics.Length > 0 ? Host.Chance.Pick(topics) : NPCTopic.None;
        NPCHobby hobby = friend.hobbies.Length > 0 ? friend.hobbies[0] : NPCHobby.None;
        NPCFavoritePlace place = friend.InvitePlace;
        bool isGirlfriend = _relationships.IsCurrentGirlfriend(BondId);
        _topicTalk = _friendTalks.GetTopicDialogue(friend.npcId, topic, _currentRelationship);
        _hobbyTalk = _friendTalks.GetHobbyDialogue(friend.npcId, hobby, _currentRelationship);
        _inviteTalk = _friendTalks.GetInviteDialogue(friend.npcId, place);
        _dateTalk = _friendTalks.GetDateDialogue(friend.npcId, place);
        Caption(giveGiftButton, "gift", Text("SOCIAL_GIVE_GIFT"));
        Caption(talkTopicButton, "comment", Text("SOCIAL_TALK_ABOUT", Named("TOPIC_", topic)));
        Caption(talkHobbiesButton, "star", Text("SOCIAL_TALK_ABOUT", Named("HOBBY_", hobby)));
        Caption(invitePlaceButton, "location-dot", Text("SOCIAL_INVITE_PLACE", Named("PLACE_", place)));
        Caption(dateButton, "heart", Text("SOCIAL_DATE_AT", Named("PLACE_", place)));
        Caption(confessButton, "envelope", $"{Text("SOCIAL_CONFESS")}  ({Maths.Round(ConfessChance * 100f)}%)");
        Caption(breakupButton, "heart-crack", Text("SOCIAL_BREAKUP"));
        Interactable? counter = hasTime ? _currentSocialNPC!.Counter : null;
        Caption(buyButton, "bag-shopping", counter?.objName ?? "");
        Show(buyButton, counter != null);
        Show(giveGiftButton, hasTime);
        // Having nothing to give locks the button with a reason and does not hide it.
        giveGiftButton?.LockReason = Presents(friend.npcId).Any() ? null : Text("SOCIAL_GIFT_NOTHING");
        Show(talkTopicButton, hasTime && _topicTalk != null);
        Show(talkHobbiesButton, hasTime && _hobbyTalk != null);
        // Inviting him to the place where he already stands makes no sense, so the button is
        // hidden there.
        Show(invitePlaceButton, hasTime && _inviteTalk != null && !_currentSocialNPC!.IsAt(_meetings.PlaceOf(_inviteTalk)));
        Show(dateButton, hasTime && friend.canDate && _currentRelationship >= DateFrom && _dateTalk != null);
        Show(confessButton, hasTime && friend.canDate && _currentRelationship >= ConfessFrom && !isGirlfriend);
        Show(breakupButton, hasTime && isGirlfriend);
        // These two come with rules of their own and may show a button although there is no time;
        // OpenUI relies on that when it decides whether to open the page.
        ShowSparring(friend, hasTime);
        ShowGang(friend, hasTime);
    }

    /// <summary>
    /// The key is the prefix and the upper-case name of the value, so NPCTopic.None gives
    /// TOPIC_NONE. A new enum value needs a text under such a key.
    /// </summary>
    private string Named<T>(string prefix, T value) where T : struct, Enum => Text(prefix + value.ToString().ToUpperInvariant());

    /// <summary>
    /// Rises evenly from 0 at level 75 to 1 at level 100; level 80 gives 5 / 25 = 0.2, shown as
    /// 20%. Lower levels are held at 0.
    /// </summary>
    private float ConfessChance => Maths.Clamp01((_currentRelationship - ConfessFrom) / (100f - ConfessFrom));

    /// <summary>From the presents one comes back to the other choices.</summary>
    private void Back()
    {
        if (giftUIPanel is { ActiveSelf: true })
        {
            ShowGifts(false);
        }
        else
        {
            CloseUI();
        }
    }

    /// <summary>
    /// Does not end the interaction: whoever calls this either does so himself or gives the person
    /// something else to do.
    /// </summary>
    private void Hide()
    {
        // A question left standing would be about somebody who is no longer the current person.
        if (_isAsking)
        {
            _isAsking = false;
            World.Find<ConfirmationUI>()?.HideConfirmation();
        }

        (_currentSocialNPC, _currentNPCData) = (null, null);
        Object.SetActive(false);
    }

    private void Ask(string question, Action act)
    {
        SocialNPC? asked = _currentSocialNPC;
        _isAsking = true;
        _uiRegistry.ShowConfirmation(question, () =>
        {
            // Reset before acting, since the action usually hides the menu, and Hide would
            // otherwise try to dismiss a question that has been answered.
            _isAsking = false;
            // The answer counts if the same person is still there and still the current one; the
            // actions read the current fields, not what was asked about.
            if (asked.IsAlive() && asked == _currentSocialNPC)
            {
                act();
            }
        }, () => _isAsking = false);
    }

    private void Buy()
    {
        // Fetched first, because closing forgets the person. The counter replies once the menu is
        // out of the way.
        Interactable? counter = _currentSocialNPC?.Counter;
        CloseUI();
        counter?.Reply();
    }

    private void Spend(string? talk)
    {
        if (talk != null && _currentSocialNPC is { } person)
        {
            // Hide and not CloseUI: the interaction goes on in the talk that SpendTime is given.
            Hide();
            person.SpendTime(talk);
        }
    }

    /// <summary>Some things are done elsewhere. Whoever belongs to the gang comes along at once, if it is time for it; everybody else waits there.</summary>
    private void Agree(string? talk)
    {
        // A talk without a place of its own is held here and now through Spend, which ignores
        // null.
        if (talk == null || _currentNPCData is not { } friend || _meetings.PlaceOf(talk) is not { } place)
        {
            Spend(talk);
            return;
        }

        bool isNow = _meetings.Agree(friend.npcId, talk);
        // He comes at once if the meeting is now, he is an available ally, he has an agent, and
        // the party has room. Otherwise the message tells where and when to meet him.
        bool comesAlong = isNow && friend.recruitAllyCharacter is { } ally && _gang.IsAllyAvailable(ally) && _currentSocialNPC?.agent != null && !_gang.IsUIPartyFull;
        // Both texts are made before the menu closes, because FriendName is read from the current
        // person.
        string where = PhoneFormat.PlaceOf(place, _town.Places, Host.Texts), answer = comesAlong ? Text("SOCIAL_MEETING_TOGETHER", FriendName, where)
            : Text("SOCIAL_MEETING", FriendName, where, isNow ? Text("SOCIAL_MEETING_NOW") : _meetings.HoursOf(talk));
        if (comesAlong)
        {
            // Closes the menu by itself, without a spoken answer, so the other branch has to call
            // CloseUI.
            AskAlong(false);
        }
        else
        {
            CloseUI();
        }

        _uiRegistry.ShowMessageDialog(answer, null);
    }

    /// <summary>Leaves the menu for a talk; without one it says in a word how it went.</summary>
    private void Play(string? talk, Action? ended, string message)
    {
        SocialNPC? person = _currentSocialNPC;
        Hide();
        // With a talk, the callback is handed on to it and the message is not used. Without one,
        // or if the person is gone, the interaction ends here, the callback runs at once, and the
        // message is shown unless it is empty.
        if (talk != null && person.IsAlive())
        {
            person.PlayDialogue(talk, ended);
            return;
        }

        person?.EndInteraction();
        ended?.Invoke();
        if (message.Length > 0)
        {
            _uiRegistry.ShowMessageDialog(message, null);
        }
    }

    private void Confess()
    {
        if (_currentNPCData is not { } friend)
        {
            return;
        }

        // The day is used up whatever the answer is.
        _days.MarkAsInteractedToday(friend);
        string id = BondId;
        // The relationship is changed when the draw succeeds, and not before. If
        // SetAsCurrentGirlfriend returns false, the confession ends as a refusal in spite of the
        // lucky draw.
        if (Host.Chance.Value < ConfessChance && _relationships.SetAsCurrentGirlfriend(id))
        {
            // Kept for the callback, which runs after Play has cleared the current person.
            SocialNPC? her = _currentSocialNPC;
            void Tell() => _relationships.ShowFloatingPopup(id, Text("SOCIAL_GIRLFRIEND_NEW"), true);
            Play(_friendTalks.GetAnswer(friend.npcId, "confess_yes"), () => _relationships.PlayGirlfriendHugCutscene(her, Tell), Text("SOCIAL_CONFESS_ACCEPT", FriendName));
        }
        else
        {
            // It counts while she still says it: leaving her in the middle of the sentence changes nothing.
            int lost = _relationships.DecreaseRelationshipLevel(id, -_relationships.Growth.refusedConfession, isShown: false);
            // The loss is already booked; the popup with its number waits for the end of the talk.
            // A loss of 0 shows no number.
            Play(_friendTalks.GetAnswer(friend.npcId, "confess_no"), () => _relationships.ShowFloatingPopup(id, lost != 0 ? $"{lost}" : "", false), Text("SOCIAL_CONFESS_REJECT", FriendName));
        }
    }

    private void BreakUp()
    {
        // Copied because the popup comes after Hide. RemoveCurrentGirlfriend takes no id, which
        // fits since the button is shown for the current girlfriend alone.
        string id = BondId;
        _relationships.RemoveCurrentGirlfriend();
        Play(_friendTalks.GetAnswer(_currentNPCData?.npcId ?? "", "breakup"), () => _relationships.ShowFloatingPopup(id, Text("SOCIAL_GIRLFRIEND_OVER"), false), Text("SOCIAL_BREAKUP_DONE", FriendName));
    }
}
