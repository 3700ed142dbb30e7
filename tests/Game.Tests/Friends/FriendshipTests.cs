/*
 * Checks friendships and phone messages against a whole game that is left standing in its menu.
 * The tests change levels, gifts, quests or the clock through the game's managers and then read
 * back what RelationshipSystemManager and PhoneMessageService made of it. Several of them write
 * save data by hand and announce a reload, since both services take up their state again at that
 * moment. Others drive the clock forward hour by hour, because messages come with the passing of
 * time.
 */
using Corvane.Game.Core;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Things;
using Corvane.Play;

namespace Corvane.Game.Tests.Friends;

public sealed class FriendshipTests : IDisposable
{
    private readonly OpenGame _game = new();

    /// <summary>
    /// xUnit makes a new instance for each test case, so each one gets a game of its own, and none
    /// starts before the menu is there.
    /// </summary>
    public FriendshipTests() => _game.Until(() => _game.IsInMenu);

    private RelationshipSystemManager Bonds => _game.Host.World.Find<RelationshipSystemManager>()!;

    private PhoneMessageService Phone => _game.Host.World.Find<PhoneMessageService>()!;

    public void Dispose() => _game.Dispose();

    [Theory]
    [InlineData(true, 19, RelationshipStage.Stranger)]
    [InlineData(true, 49, RelationshipStage.Friend)]
    [InlineData(true, 50, RelationshipStage.Dating)]
    [InlineData(true, 75, RelationshipStage.Partner)]
    [InlineData(true, 90, RelationshipStage.Lover)]
    [InlineData(false, 20, RelationshipStage.Acquaintance)]
    [InlineData(false, 45, RelationshipStage.Friend)]
    [InlineData(false, 100, RelationshipStage.BestFriend)]
    public void How_well_two_know_each_other_says_what_they_are(bool canBeDated, int level, RelationshipStage stage)
    {
        var bond = new RelationshipData("x", "X") { canBeDated = canBeDated };
        // Change returns the difference it made. A new bond therefore starts at 0, and the level
        // of the row is also the amount added: 49 is still Friend for somebody who can be dated,
        // 50 is Dating.
        Assert.Equal(level, bond.Change(level, DateTime.UnixEpoch));
        Assert.Equal(stage, bond.currentStage);
    }

    [Fact]
    public void Presents_count_by_taste_and_never_twice_in_a_row()
    {
        ItemSO Thing(string id) => _game.Host.Services.Resolve<InventoryManager>()!.Find(id)!;
        // Returns what one present changed, as the difference of the level before and after. The
        // level is read anew on both sides, so the order of the three steps matters.
        int Give(string item)
        {
            int before = Bonds.GetRelationshipData("sinta")!.relationshipLevel;
            Bonds.GiveGiftToCharacter("sinta", Thing(item));
            return Bonds.GetRelationshipData("sinta")!.relationshipLevel - before;
        }

        // The presents are given in this order, and each result depends on those before it. Shoes
        // bring 15 and then 0, egg 5 and then 0, but chocolate costs 5 both times: repeating wipes
        // out a gain, not a loss. The level runs 15, 15, 20, 20, 25, 20, 15.
        Assert.Equal([15, 0, 5, 0, 5, -5, -5], new[] { "shoes", "shoes", "egg", "egg", "tea", "chocolate", "chocolate" }.Select(Give));
        // Seven presents, but four different things: a repeated one adds no second entry.
        Assert.Equal(4, Bonds.GetRelationshipData("sinta")!.receivedGifts.Count);

        // What he likes best is a joy again after a week.
        _game.Host.Services.Resolve<TimeManager>()!.SetTimeAndDay(8f, 8);
        Assert.Equal([15, 5], new[] { "shoes", "egg" }.Select(Give));

        // Everybody and everything comes back from the saved text.
        Bonds.SaveRelationships();
        Bonds.ReloadFromSave();
        // 35 is the 15 left after the first seven presents plus 15 and 5 from the two after the
        // week. The gifts still number four, since shoes and egg were already among them.
        Assert.Equal((35, 4, 17), (Bonds.GetRelationshipData("sinta")!.relationshipLevel, Bonds.GetRelationshipData("sinta")!.receivedGifts.Count, Bonds.initialCharacters.Count));
    }

    [Fact]
    public void Whoever_is_replaced_hears_of_it_and_forgets_everything()
    {
        // Both are refused at the level they start with. Laras and maya are then raised to 80 and
        // 75, and 75 is where Partner begins for those who can be dated.
        Assert.False(Bonds.SetAsCurrentGirlfriend("laras"));
        Assert.False(Bonds.SetAsCurrentGirlfriend("joko"));
        Bonds.IncreaseRelationshipLevel("laras", 80);
        Bonds.IncreaseRelationshipLevel("maya", 75);
        Assert.True(Bonds.SetAsCurrentGirlfriend("laras"));
        Assert.True(Bonds.SetAsCurrentGirlfriend("maya"));
        // Choosing maya replaces laras without a call to remove her. Laras keeps the mark of
        // having been the girlfriend and gets a discovery that is still to be resolved.
        Assert.Equal(("maya", true, true), (Bonds.GetCurrentGirlfriendId(), Bonds.HasPendingCheatDiscovery("laras"), Bonds.HasBeenGirlfriend("laras")));
        // The two calls run from left to right. The first returns the whole level that laras
        // loses, 80, and uses the discovery up; the second finds nothing pending and returns 0.
        Assert.Equal((80, 0), (Bonds.ResolveCheatDiscovery("laras"), Bonds.ResolveCheatDiscovery("laras")));
        Bonds.RemoveCurrentGirlfriend();
        // Being left costs less than being deceived: maya falls from 75 to 50, while laras is at
        // 0.
        Assert.Equal((0, 50, null), (Bonds.GetRelationshipData("laras")!.relationshipLevel, Bonds.GetRelationshipData("maya")!.relationshipLevel, Bonds.GetCurrentGirlfriendId()));
    }

    [Fact]
    public void Friends_and_messages_of_older_games_are_still_there()
    {
        SaveSystemManager saves = _game.Host.Services.Resolve<SaveSystemManager>()!;
        saves.SetStringValue("RelationshipsData", "{ \"relationships\": [ { \"characterId\": \"bimo\", \"characterName\": \"Bimo\", \"relationshipLevel\": 55 } ] }");
        saves.SetStringValue("PhoneMessagesData", "{ \"messages\": [ { \"id\": 7, \"characterId\": \"bimo\" } ], \"nextMessageId\": 8, \"lastProcessedDay\": 1 }");
        // The second load shows that taking over the old text can be repeated: bimo stays at 55,
        // and Assert.Single would fail if message 7 came in twice.
        for (int i = 0; i < 2; i++)
        {
            saves.NotifyReloadFromSave();
            Assert.Equal((55, 7), (Bonds.GetRelationshipData("bimo")!.relationshipLevel, Assert.Single(Phone.GetInbox()).id));
        }

        Assert.Equal("", saves.GetStringValue("RelationshipsData") + saves.GetStringValue("PhoneMessagesData"));
    }

    [Fact]
    public void Damaged_friendships_are_kept_beside_new_ones()
    {
        SaveSystemManager saves = _game.Host.Services.Resolve<SaveSystemManager>()!;
        // The text breaks off in the middle, so it can't be read as JSON. The reload has to go on
        // with fresh friendships, where bimo is at 0, and keep the broken text under the same key
        // with _damaged behind it.
        saves.SetStringValue("RelationshipsData", "{ \"relationships\": [ { \"characterId\": ");
        Bonds.ReloadFromSave();
        Assert.Equal((0, true), (Bonds.GetRelationshipData("bimo")!.relationshipLevel, saves.GetStringValue("RelationshipsData_damaged").StartsWith("{ \"rel")));

        saves.SetStringValue("PhoneMessagesData", "{ \"messages\": [ {");
        saves.NotifyReloadFromSave();
        Assert.Equal((0, "{ \"messages\": [ {"), (Phone.GetInbox().Count, saves.GetStringValue("PhoneMessagesData_damaged")));
    }

    [Fact]
    public void Whoever_gets_the_phone_has_two_messages_on_it_once()
    {
        QuestManager quests = _game.Host.Services.Resolve<QuestManager>()!;
        // The second round starts and completes the same quest again. The inbox has to show the
        // same two senders, not four.
        for (int i = 0; i < 2; i++)
        {
            quests.StartQuest("M05");
            quests.CompleteQuestById("M05");
            Assert.Equal(["bimo", "joko"], Phone.GetInbox().Select(message => message.characterId));
        }

        Assert.All(Phone.GetInbox(), message => Assert.True(Phone.CanReply(message.characterId)));
    }

    [Theory]
    [InlineData("M06", "joko", 7f, true)]
    [InlineData("M07", "intan", 7f, true)]
    [InlineData("M08", "joko", 7f, false)]
    [InlineData("M08", "joko", 13f, true)]
    public void Whoever_the_story_needs_writes_at_his_hour_and_once(string questId, string from, float hour, bool writes)
    {
        QuestManager quests = _game.Host.Services.Resolve<QuestManager>()!;
        TimeManager clock = _game.Host.World.Find<TimeManager>()!;
        clock.SetTimeAndDay(22f, 2);
        quests.StartQuest("M05");
        quests.CompleteQuestById("M05");
        quests.StartQuest(questId);
        for (int day = 3; day < 5; day++)
        {
            // Going to 22 o'clock of the day before lets the clock pass through a night into the
            // tested hour, in both rounds. Day 3 may bring the message; day 4 must not bring it
            // again.
            clock.SetTimeAndDay(22f, day - 1);
            clock.SetTimeAndDay(hour, day);
            // The quest number picks the messages: M06 looks for keys that begin with phone06. The
            // two messages that come with M05 don't count here.
            Assert.Equal(writes ? [from] : [], Phone.GetInbox().Where(message => message.locKey.StartsWith("phone" + questId[1..])).Select(message => message.characterId));
        }
    }

    /// <summary>Otherwise it would cost friendship that nobody could say yes, and whoever still waits never writes again.</summary>
    [Fact]
    public void An_invitation_can_still_be_answered_after_later_messages()
    {
        SaveSystemManager saves = _game.Host.Services.Resolve<SaveSystemManager>()!;
        // The index gives the messages the ids 1 to 3, so nextMessageId has to go on with 4. The
        // invitation is the oldest, with an idle message and a meeting after it.
        saves.GetSaveData()!.Friends.phone = new PhoneMessagesSaveData
        {
            messages = [.. new[] { MessageType.Invite, MessageType.Idle, MessageType.Meeting }.Select((type, number) => new InboxMessage { id = number + 1, characterId = "sinta", type = type })],
            nextMessageId = 4,
        };
        saves.NotifyReloadFromSave();
        const string Court = "sinta_invite_StreetCourt";
        Assert.True(_game.Host.Services.Resolve<SaidLately>()!.IsNew(Court, ""));
        // The awaited message must be the invitation, although two newer ones follow it. Its
        // answer closes the whole conversation, which the CanReply check after it relies on.
        Assert.Equal(MessageType.Invite, Phone.GetAwaitedMessage("sinta")!.type);
        Phone.Reply(Phone.GetAwaitedMessage("sinta")!.id, 1);

        // What else she wrote is past by then. And she is there, though they were there today.
        Assert.False(Phone.CanReply("sinta"));
        Assert.Equal(Court, Assert.Single(_game.Host.Services.Resolve<Meetings>()!.Agreed).talk);
    }

    [Fact]
    public void Friends_write_once_a_day_and_lose_patience()
    {
        Bonds.IncreaseRelationshipLevel("sinta", 30);
        // This replaces sinta's timetable in the asset that this game has loaded. The days below
        // then depend on this one afternoon entry and not on the hours written in the asset.
        _game.Host.Assets.Get<NPCDataSO>("friends/sinta")!.schedule = [new NPCScheduleEntry { timeOfDay = TimeOfDay.Afternoon }];
        TimeManager clock = _game.Host.World.Find<TimeManager>()!;
        // Leads the clock through morning, noon and late afternoon of one day, so that a message
        // due at any of these three moments can arrive before the inbox is counted.
        void Sleep(int day)
        {
            clock.SetTimeAndDay(8f, day);
            clock.SetTime(13f);
            clock.SetTime(17f);
        }

        for (int day = 2; day <= 12; day++)
        {
            int before = Phone.GetInbox().Count;
            Sleep(day);
            Assert.InRange(Phone.GetInbox().Count - before, 0, 1);
        }

        // Without this the loop would also pass if nobody ever wrote, since 0 new messages a day
        // lie within its range.
        Assert.NotEmpty(Phone.GetInbox());
        Assert.All(Phone.GetInbox(), message => Assert.Equal("sinta", message.characterId));
        InboxMessage last = Phone.GetAwaitedMessage("sinta")!;
        int level = Bonds.GetRelationshipData("sinta")!.relationshipLevel;
        Phone.Reply(last.id, 1);
        // Answer 1 is the warm one: it adds 2 to the level and puts an entry with the suffix _warm
        // at the end of the conversation. The state is read from the message fetched before the
        // reply, so Reply has to change that very object.
        Assert.Equal((level + 2, MessageState.Replied, last.locKey + "_warm"),
            (Bonds.GetRelationshipData("sinta")!.relationshipLevel, last.state, Phone.GetConversation("sinta")[^1].locKey));

        // Another game has other messages.
        _game.Host.Services.Resolve<SaveSystemManager>()!.ResetForNewGame();
        Assert.Empty(Phone.GetInbox());
    }
}
