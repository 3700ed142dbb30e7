/*
 * Plays a whole game through key presses, clicks and stepped time, and checks what menus, phone,
 * map, quest pages and save books then show. A test usually goes from the title into the street,
 * opens a screen by key, button or service, and reads the state of its components or of a service
 * such as the save system. Input and scene changes need game time to take effect, so steps are
 * separated by Frames, Seconds or Until, and an assertion placed before such a wait would read the
 * old state. Slots are numbered from 1, whereas the menu's array of books starts at 0.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs;
using Corvane.Game.Gangs.Party;
using Corvane.Game.Gangs.Territories;
using Corvane.Game.Kit;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Town;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI.Map;
using Corvane.Game.UI.Menus;
using Corvane.Game.UI.Phone;
using Corvane.Game.UI.Styles;
using Corvane.Play;

namespace Corvane.Game.Tests.UI;

public sealed class MenuTests : IDisposable
{
    /// <summary>
    /// xUnit builds a new instance of the class for each test case, each row of a theory included,
    /// so no test inherits quests, books or open screens from another through this field.
    /// </summary>
    private readonly OpenGame _game = new OpenGame().InTheMenu();

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Looked up at each use and not kept, so a test that leaves for the title and comes back asks
    /// the game anew.
    /// </summary>
    private SaveSystemManager Saves => _game.Service<SaveSystemManager>();

    /// <summary>The map's places without a door bear their names once, however often somebody has left for the title.</summary>
    [Fact]
    public void Names_stand_on_the_map_once_in_every_game()
    {
        // One round would only show that a single game names its places once; the second finds
        // names left over from the first.
        for (int games = 0; games < 2; games++)
        {
            _game.InTheStreet();
            _game.CompleteQuests("M01");
            _game.Press(Key.M);
            _game.Seconds(1.0);
            // Signs without a title are dropped first, because several of them would form one
            // group under the empty name and count as a double.
            string[] names = [.. _game.The<MiniMapManager>().Signs.Select(static sign => sign.Title).Where(static title => title.Length > 0)];
            // Only the names of groups with more than one member remain, so a failure lists the
            // doubled names themselves.
            Assert.Equal([], names.GroupBy(static name => name).Where(static same => same.Count() > 1).Select(static same => same.Key));
            Assert.Contains("Warung_Intan", names);
            _game.Press(Key.Escape);
            _game.Seconds(1.0);
            _game.Registry.ReturnToMainMenu();
            // Until ends at once if its condition already holds, so the return gets half a second
            // to begin before the end of loading is awaited.
            _game.Seconds(0.5);
            _game.Until(() => !_game.Registry.IsLoading);
        }
    }

    /// <summary>With the last answer its buttons go; the focus must not fall on somebody else's line, whose messages would then cover what the friend says to it.</summary>
    [Fact]
    public void Whoever_has_answered_everything_stays_with_his_friend()
    {
        _game.InTheStreet();
        // Two threads from two people, of which the second is the one to be answered. The next id
        // is one above the highest in use.
        Saves.GetSaveData()!.Friends.phone = new PhoneMessagesSaveData
        {
            messages = [new InboxMessage { id = 1, characterId = "sinta", type = MessageType.Idle }, new InboxMessage { id = 2, characterId = "bimo", type = MessageType.Meeting }],
            nextMessageId = 3,
        };
        // The messages were put straight into the save data, so the game has to be told to read it
        // again before the phone is opened.
        Saves.NotifyReloadFromSave();
        _game.Press(Key.P);
        _game.Seconds(1.0);
        _game.Press(Key.Enter);
        _game.Seconds(1.0);
        PhoneMessagesUI messages = _game.The<PhoneMessagesUI>();
        string first = messages.threadName!.Text;
        _game.Press(Key.Down);
        _game.Seconds(0.5);
        string second = messages.threadName.Text;
        // The differing names prove that Down really moved to the other thread, and the active
        // button that this thread still waits for an answer. Without both, the last assertion
        // could pass with nothing answered.
        Assert.Equal((true, true), (first != second, messages.warmButton!.Object.IsActive));
        _game.Press(Key.Enter);
        _game.Seconds(0.5);
        _game.Press(Key.Enter);
        _game.Seconds(1.0);
        // The button is gone, yet the thread is still the second one: the focus did not jump back
        // to the first.
        Assert.Equal((false, second), (messages.warmButton.Object.IsActive, messages.threadName.Text));
    }

    /// <summary>Newest last, whatever is answered when: an answer to something older quotes it. Up and down lead on in the list, and M shows the town.</summary>
    [Fact]
    public void Messages_stay_where_they_were_and_keys_lead_on()
    {
        _game.InTheStreet();
        string[] friends = ["sinta", "bimo", "joko", "citra", "intan", "maya", "tegar", "damar", "laras"];
        // Numbers follow the reversed order, so laras gets id 1 and sinta id 9. With 20 and 21
        // added below, sinta has three messages and the newest of all, which puts an old and a new
        // message into one thread.
        List<InboxMessage> messages = [.. friends.Reverse().Select((friend, number) => new InboxMessage { id = number + 1, characterId = friend, locKey = $"{friend}_meet/missed", type = MessageType.Meeting })];
        messages.Add(new InboxMessage { id = 20, characterId = "sinta", locKey = "sinta_messages/invite1", type = MessageType.Invite });
        messages.Add(new InboxMessage { id = 21, characterId = "sinta", locKey = "sinta_meet/step1", type = MessageType.Meeting });
        Saves.GetSaveData()!.Friends.phone = new PhoneMessagesSaveData { messages = messages, nextMessageId = 22 };
        Saves.NotifyReloadFromSave();
        _game.Press(Key.P);
        _game.Seconds(1.0);
        _game.Press(Key.Enter);
        _game.Seconds(1.0);
        PhoneMessagesUI app = _game.The<PhoneMessagesUI>();
        string[] before = Read();
        // With too few lines the comparison of the unchanged part below would prove little.
        Assert.True(before.Length >= 4);
        _game.Press(Key.Enter);
        _game.Seconds(0.3);
        _game.Press(Key.Enter);
        _game.Seconds(0.5);
        string[] after = Read();
        // All lines but the last must keep their text and order. With four lines before, the first
        // three are compared, and the fourth may change because the quote is added to it. The
        // quoted text is what follows the first '>' of the old line; without a '>' IndexOf gives
        // -1, and the slice starts at 0 with the whole line.
        Assert.Equal(before[..^1], after[..(before.Length - 1)]);

        // What he answers to is quoted above it, with the name of whoever wrote it.
        Assert.Contains(": " + before[^1][(before[^1].IndexOf('>', StringComparison.Ordinal) + 1)..], after[before.Length - 1], StringComparison.Ordinal);

        // Starts at 1 because the first friend's thread is already open: eight presses lead
        // through nine friends.
        for (int i = 1; i < friends.Length; i++)
        {
            _game.Press(Key.Down);
            _game.Seconds(0.1);
        }

        ScrollList list = app.list!.Object.GetAbove<ScrollList>()!;
        // Walking down must have moved the list away from 1, or the check after Refresh would hold
        // without Refresh having done anything.
        Assert.True(list.Position < 1f);
        app.Refresh();
        _game.Frames(2);
        Assert.Equal(1f, list.Position);
        _game.Press(Key.M);
        // One press does both: the phone closes and the map opens at full size.
        Assert.Equal((false, true), (_game.The<PhoneController>().Object.IsActive, _game.The<MiniMapManager>().IsExpanded));

        // Reads the bubbles afresh at each call, in the order of the children, taking the first
        // label below each; the lists before and after the answer are therefore independent of
        // each other.
        string[] Read() => [.. app.bubbles!.Children.Select(static line => line.Object.GetBelow<Label>()!.Text)];
    }

    /// <summary>
    /// The mark tells the two outcomes apart: 7 as long as the old book lives, 0 once it has been
    /// begun anew. Escape stands for no and Enter for yes.
    /// </summary>
    [Fact]
    public void A_filled_book_is_only_begun_anew_after_a_yes()
    {
        _game.InTheStreet();
        _game.Service<SaveSystemManager>().SetIntValue("mark", 7);
        _game.Registry.ReturnToMainMenu();
        // Both conditions are needed: the menu must exist before it is fetched, and loading must
        // be over before it is clicked.
        _game.Until(() => _game.Host.World.Find<MainMenuUI>() != null && !_game.Registry.IsLoading);
        MainMenuUI menu = _game.The<MainMenuUI>();
        _game.Click(menu, "Page/Lines/Play");
        _game.Frames(30);
        Button fresh = menu.newGameBtn!, load = menu.loadGameBtn!;
        Assert.True(load.IsActiveAndEnabled);
        fresh.Click();
        _game.Frames(2);
        _game.Press(Key.Escape);
        // After the no, the book still exists and no game has started loading.
        Assert.True(Saves.HasSave(1));
        Assert.False(_game.Registry.IsLoading);

        // Another book is empty: there is nothing to go on with.
        menu.saveSlots[1]!.slotButton!.Click();
        Assert.False(load.IsActiveAndEnabled);
        // saveSlots[1] is slot 2, since the array counts from 0 and the slots from 1.
        Assert.Equal(2, Saves.GetSelectedSlot());
        // Back to the filled book, so that the yes is given for the one that carries the mark.
        menu.saveSlots[0]!.slotButton!.Click();
        fresh.Click();
        _game.Frames(2);
        _game.Press(Key.Enter);
        _game.Until(() => _game.Registry.GetPlayer() != null && !_game.Registry.IsLoading);
        Assert.Equal(0, Saves.GetIntValue("mark"));
    }

    /// <summary>
    /// Right moves the frame from the first book to the second, and a single Enter must both select
    /// it and start the game. A player who exists while nothing loads shows that the game is
    /// running.
    /// </summary>
    [Fact]
    public void The_book_under_the_frame_opens_with_one_press()
    {
        _game.Click(_game.The<MainMenuUI>(), "Page/Lines/Play");
        _game.Frames(30);
        _game.Press(Key.Right);
        _game.Frames(2);
        _game.Press(Key.Enter);
        _game.Until(() => _game.Registry.GetPlayer() != null && !_game.Registry.IsLoading);
        Assert.Equal(2, Saves.GetSelectedSlot());
    }

    /// <summary>
    /// No key or click picks a book here: Enter acts on whatever has the focus when the page opens,
    /// so the selected slot shows which book the menu itself preferred.
    /// </summary>
    [Fact]
    public void Whoever_goes_on_goes_on_in_the_book_that_was_written_last()
    {
        _game.InTheStreet();
        // Lets the game run a little, so that book 2 is written later than anything saved at the
        // start.
        _game.Seconds(2);
        Saves.SaveGame(2);
        _game.Leave();
        _game.Click(_game.The<MainMenuUI>(), "Page/Lines/Play");
        _game.Frames(30);
        _game.Press(Key.Enter);
        _game.Until(() => _game.Registry.GetPlayer() != null && !_game.Registry.IsLoading);
        Assert.Equal(2, Saves.GetSelectedSlot());
    }

    /// <summary>Invitations would run out, and friends write of days that nobody has had.</summary>
    [Fact]
    public void Behind_the_title_no_time_passes()
    {
        _game.InTheStreet();
        QuestManager quests = _game.Service<QuestManager>();
        quests.StartQuest("M03");
        quests.CompleteQuestById("M03");
        _game.Leave();
        TimeManager clock = _game.The<TimeManager>();
        float left = clock.CurrentTime;
        _game.Seconds(2);
        // The clock is still enabled, so it is not this flag that holds the time still behind the
        // title. The time is compared exactly, as even a small step would be wrong.
        Assert.Equal((true, left), (clock.IsTimeEnabled, clock.CurrentTime));
    }

    /// <summary>
    /// Each row gives an active quest, a completed one and the line expected on the book. In the
    /// second row the number comes from the completed M77, not from the active S09; in the third
    /// neither id holds a number.
    /// </summary>
    [Theory]
    [InlineData("M03", "M07", "Late")]
    [InlineData("S09", "M77", "Quest 77")]
    [InlineData("M", "Mx", "Wearing Him")]
    public void A_book_tells_how_far_the_story_is(string active, string completed, string expected)
    {
        _game.Click(_game.The<MainMenuUI>(), "Page/Lines/Play");
        _game.Frames(2);
        SaveSlotUI slot = _game.The<MainMenuUI>().saveSlots[0]!;
        // The book is filled from data made by hand, so no file is needed. The blank date must
        // appear as "-", the level must be the 12 of the current character arga and not the 3 of
        // sinta who comes first, and the scene House must read "Home".
        slot.Initialize(new SaveData
        {
            Quests = { activeQuestsProgress = [new ActiveQuestSaveData { questId = active }], completedQuestIds = [completed, "S02"] },
            Profile =
            {
                lastSaveDate = " ", currentCharacterId = "arga", currentScene = "House",
                characterStats = [new CharacterStatsData { characterId = "sinta", currentLevel = 3 }, new CharacterStatsData { characterId = "arga", currentLevel = 12 }],
            },
        }, true);
        Assert.Equal(expected, slot.questText!.Text);
        Assert.StartsWith("-\nLevel 12", slot.infoText!.Text);
        Assert.EndsWith("\nHome", slot.infoText.Text);

        // In town it is the name that stood there on the small map: the street, or between the streets the district, whatever the scene is called.
        TownPlaces.Street street = _game.Service<TownScenes>().Places.streets.First(street => street.title == "Jalur Kali Selatan");
        slot.SaveData!.Profile.currentScene = "City_Central";
        // Two spots under the same scene name: halfway between the first two points of the street,
        // where its title is due, and a spot where the district's name is due.
        foreach ((Vector3 stands, string name) in ((Vector3, string)[])[(Vector3.Lerp(street.points[0], street.points[1], 0.5f), street.title), (new Vector3(64f, 1.35f, 62f), "Alun-Alun")])
        {
            slot.SaveData.Profile.place = [stands.X, stands.Y, stands.Z, 0f];
            // The text is built by Initialize, so a changed place only shows after it is called
            // again.
            slot.Initialize(slot.SaveData, true);
            Assert.EndsWith($"\n{name}", slot.infoText.Text);
        }
    }

    [Fact]
    public void Saving_into_a_used_book_asks_and_tells_the_truth_afterwards()
    {
        _game.InTheStreet();
        _game.Press(Key.Escape);
        PauseUI pause = _game.The<PauseUI>();
        Assert.True(pause.IsActiveAndEnabled);
        Assert.Equal(0f, _game.Host.Time.Scale);
        _game.Click(pause, "Page/Lines/Save");
        // The click comes at once after the break has opened and must not open the picker; the
        // same click works 0.3 seconds later.
        Assert.False(pause.saveSlotPicker!.IsActive);
        _game.Seconds(0.3);
        _game.Click(pause, "Page/Lines/Save");
        SaveSlotPickerUI picker = _game.The<SaveSlotPickerUI>();
        _game.Seconds(0.3);
        _game.Click(picker, "Page/Books/Book2");
        _game.Seconds(0.2);
        // The parts of a tuple are evaluated from left to right, so Told, which also closes the
        // message, runs last. Saving into book 2 also makes it the selected one.
        Assert.Equal((true, 2, "Game Saved!"), (Saves.HasSave(2), Saves.GetSelectedSlot(), Told()));

        _game.Click(pause, "Page/Lines/Save");
        _game.Seconds(0.3);
        // Opened again, the picker has its focus on the book that was just written.
        Assert.Equal("Book2", _game.Service<UserInterface>().Focused?.Object.Name);
        _game.Click(picker, "Page/Books/Book1");
        Assert.True(_game.The<ConfirmationUI>().IsActiveAndEnabled);
        _game.Press(Key.Escape);
        // Book 1 is in use, so the picker asks first; after the no, book 2 must still be the
        // selected one.
        Assert.Equal(2, Saves.GetSelectedSlot());

        // A slot that can't be written is never called saved.
        picker.SaveToSlot(9);
        _game.Seconds(0.2);
        Assert.Equal(_game.Host.Texts.Get(SaveTexts.Failed), Told());

        // Returns the text of the open message and closes it with Enter. The text is read before
        // the key press, and the message has to go so that the next click reaches the screen
        // below.
        string Told()
        {
            MessageDialogUI message = _game.The<MessageDialogUI>();
            Assert.True(message.IsActiveAndEnabled);
            string text = message.messageText!.Text;
            _game.Press(Key.Enter);
            _game.Frames(2);
            return text;
        }
    }

    [Fact]
    public void A_game_that_a_damaged_book_refuses_goes_on_in_its_own()
    {
        // The damaged file must lie in the folder before a game starts on it, which is why this
        // test opens a second game of its own beside the shared one.
        string saves = Directory.CreateTempSubdirectory("corvane-damaged-").FullName;
        File.WriteAllText(Path.Combine(saves, SaveSystemManager.GetFileNameForSlot(2)), "damaged");
        using (OpenGame game = new OpenGame(saves: saves).InTheMenu())
        {
            MessageDialogUI message = game.The<MessageDialogUI>();
            // The message already appears at the title and is closed there before the game goes
            // into the street.
            game.Until(() => message.IsActiveAndEnabled);
            message.okButton!.Click();
            game.InTheStreet();
            SaveSystemManager book = game.Service<SaveSystemManager>();
            // Written into the running book, to show later that the refused save left its contents
            // alone.
            book.SetIntValue("mark", 7);
            SaveSlotPickerUI picker = game.The<SaveSlotPickerUI>();
            game.Press(Key.Escape);
            picker.Object.SetActive(true);
            picker.SaveToSlot(2);
            game.Seconds(0.2);
            Assert.Equal(game.Host.Texts.Get(SaveTexts.Disabled), message.messageText!.Text);
            // Slot 2 was refused, so the game stays with slot 1 and still knows its mark.
            Assert.Equal((1, 7), (book.GetSelectedSlot(), book.GetIntValue("mark")));
        }

        // Comes after the using block, so the game that works on the folder is disposed before the
        // folder is deleted.
        Directory.Delete(saves, true);
    }

    [Fact]
    public void A_break_stands_still_until_the_last_screen_closes_and_ends_when_the_game_goes_on_without_it()
    {
        _game.InTheStreet();
        PauseUI pause = _game.The<PauseUI>();
        // While somebody holds an interaction lock, Escape must not open the break. The lock is
        // given back under the same name it was taken with.
        _game.Registry.PushInteractionLock("talk");
        _game.Press(Key.Escape);
        Assert.False(pause.IsActiveAndEnabled);
        _game.Registry.PopInteractionLock("talk");

        // Here the break opens without Escape: a pad is connected, X is pressed and let go, and
        // the pad is taken away. The frames between let the game see press and release as separate
        // states.
        _game.Host.Devices.SetPad(0, true);
        _game.Host.Devices.Set(0, PadButton.X, true);
        _game.Frames();
        _game.Host.Devices.Set(0, PadButton.X, false);
        _game.Frames();
        _game.Host.Devices.SetPad(0, false);
        _game.Frames(2);
        Assert.True(pause.IsActiveAndEnabled);

        _game.Seconds(0.4);
        _game.Click(pause, "Page/Lines/Settings");
        _game.Until(() => _game.Host.World.Find<SettingsUI>() != null);
        _game.Seconds(0.3);
        // The settings replace the break on the screen, but time must stay at 0; the game would
        // otherwise run on behind them.
        Assert.Equal((false, 0f), (pause.IsActiveAndEnabled, _game.Host.Time.Scale));
        _game.Press(Key.Escape);
        _game.Until(() => _game.Host.World.Find<SettingsUI>() == null);
        _game.Seconds(0.3);
        Assert.Equal((true, 0f), (pause.IsActiveAndEnabled, _game.Host.Time.Scale));
        _game.Registry.PushInteractionLock("cutscene");
        _game.Frames(2);
        // A lock taken while the break is open closes it and lets time run at 1 again, so a
        // cutscene does not stand still.
        Assert.Equal((false, 1f), (pause.IsActiveAndEnabled, _game.Host.Time.Scale));
    }

    [Fact]
    public void Back_leads_from_a_screen_to_the_break_or_the_phone_where_it_was_opened()
    {
        _game.InTheStreet();
        PauseUI pause = _game.The<PauseUI>();
        PhoneController phone = _game.The<PhoneController>();
        // Each row holds where one starts, the button pressed there and the scene it opens. The
        // scene's name is also passed to the assertions, so a failure tells which row it was.
        foreach ((SceneObject from, Button? button, string screen) in ((SceneObject, Button?, string)[])
            [(pause.Object, pause.questButton, "Quest"), (pause.Object, pause.shopButton, "Shop"), (pause.Object, pause.charSelectionButton, "CharacterSelection"),
             (phone.Object, phone.leaderboardAppButton, "Leaderboard"), (phone.Object, phone.styleTreeAppButton, "StyleTree")])
        {
            from.SetActive(true);
            _game.Seconds(0.5);
            // Focused before the click, because after the way back exactly this button must have
            // the focus again.
            button!.Focus();
            button.Click();
            _game.Until(() => _game.Host.World.GetScene(screen) != null && !_game.Registry.IsLoading);
            _game.Seconds(1.0);
            Assert.False(from.IsActive, screen);
            _game.Press(Key.Escape);
            _game.Until(() => _game.Host.World.GetScene(screen) == null);
            _game.Seconds(0.5);
            Assert.True(from.IsActive, screen);
            Assert.Equal(button, _game.User.Focused);
            _game.Press(Key.Escape);
            _game.Seconds(0.5);
            // The second Escape closes the break or the phone as well and time runs at 1, which is
            // also the state the next row starts from.
            Assert.Equal((false, 1f), (from.IsActive, _game.Host.Time.Scale));
        }
    }

    /// <summary>One chooses one friend after the other: the key that leads to the next must not lead to who was just chosen, and send him home.</summary>
    [Fact]
    public void Whoever_chooses_friends_by_keys_stays_among_those_who_wait()
    {
        _game.InTheStreet();
        GangManager gang = _game.Service<GangManager>();
        foreach (string friend in (string[])["joko", "bimo", "citra"])
        {
            gang.AddAvailableAlly(_game.Host.Assets.Get<CharacterBaseStats>(friend)!);
        }

        _game.Service<Screens>().Open(Screens.Party);
        _game.Until(() => _game.Host.World.Find<GangSelectionUI>() != null);
        _game.Seconds(0.5);
        for (int chosen = 1; chosen <= 3; chosen++)
        {
            _game.Press(Key.Right);
            _game.Seconds(0.2);
            _game.Press(Key.Enter);
            _game.Seconds(0.3);
            // The count must rise by one each round. If Right led back to the friend just chosen,
            // Enter would send him home, and the second round would end with 0 instead of 2.
            Assert.Equal(chosen, gang.GetAllCharactersInUIParty().Count);
        }
    }

    [Fact]
    public void The_page_of_a_finished_quest_tells_what_came_of_it()
    {
        _game.InTheStreet();
        QuestManager quests = _game.Service<QuestManager>();
        quests.CompleteQuestById("M01");
        _game.Service<Screens>().Open(Screens.Quests);
        _game.Until(() => _game.Host.World.Find<QuestUI>() != null);
        _game.Seconds(0.3);
        QuestUI page = _game.The<QuestUI>();
        // The page of M01 is expected to show the first line of the text that stands before M02,
        // so what came of a quest is taken from the one that follows.
        page.SelectQuest(quests.GetQuest("M01")!);
        Assert.Equal(_game.Host.Texts.Get("M02_BEFORE", "Quest").Split('\n')[0], page.descriptionText!.Text);

        // Another list begins at its top, however far this one was scrolled.
        page.rows!.Offset = new Vector2(0f, 400f);
        page.tabs!.Choose(2);
        Assert.Equal(0f, page.rows.Offset.Y);
    }

    /// <summary>What a blow can do stands in one line on a sheet of paper.</summary>
    [Fact]
    public void What_a_blow_can_do_fits_on_its_sheet()
    {
        _game.InTheStreet();
        _game.Service<Screens>().Open(Screens.Styles);
        _game.Until(() => _game.Host.World.Find<StyleTreeUI>() != null);
        _game.Seconds(0.5);
        StyleTreeUI styles = _game.The<StyleTreeUI>();
        // Lines that are too long are collected and only judged at the end, so one run names them
        // all, in both languages and for each style.
        List<string> tooLong = [];
        for (int language = 0; language < 2; language++)
        {
            _game.Host.Texts.SetLanguage(language);
            foreach (Button style in styles.tabs!.Buttons)
            {
                style.Click();
                _game.Seconds(0.1);
                // Gathered anew after each change of style, so that the buttons clicked are those
                // now below the tree.
                List<Button> stops = [];
                styles.treeContent!.Object.GetAllBelow(stops);
                foreach (Button stop in stops)
                {
                    stop.Click();
                    // Measured directly after the click with no frame between, so the width must
                    // already belong to the new text.
                    if (styles.statLinesText!.ContentWidth > styles.statLinesText.Rectangle.Width)
                    {
                        tooLong.Add(styles.statLinesText.Text);
                    }
                }
            }
        }

        Assert.Empty(tooLong);
    }

    /// <summary>The styles send to the photo booth whoever hasn't learned one; he has never seen the kiosk's front.</summary>
    [Fact]
    public void Back_from_the_photo_booth_leads_to_the_style_that_it_prints()
    {
        _game.InTheStreet();
        PhoneController phone = _game.The<PhoneController>();
        phone.Object.SetActive(true);
        _game.Seconds(0.5);
        phone.styleTreeAppButton!.Click();
        WaitFor("StyleTree");
        StyleTreeUI styles = _game.The<StyleTreeUI>();
        // The third style is chosen because it isn't the first: coming back to the page with a
        // choice of 2 shows that the choice was kept.
        styles.tabs!.Buttons[2].Click();
        _game.Seconds(0.3);
        styles.equipButton!.Click();
        WaitFor("Shop");
        _game.Press(Key.Escape);
        WaitFor("StyleTree");
        // The page is fetched again and not taken from styles, so that what is read belongs to the
        // screen now open. The phone must stay closed, since the first Escape leads back only one
        // step.
        Assert.Equal((2, false), (_game.The<StyleTreeUI>().tabs!.Chosen, phone.Object.IsActive));
        _game.Press(Key.Escape);
        _game.Until(() => phone.Object.IsActive);

        // Waits until the scene is there and the switch is over, then a second more, so that the
        // next click or key meets a screen that has settled.
        void WaitFor(string screen)
        {
            _game.Until(() => _game.Host.World.GetScene(screen) != null && !_game.Registry.IsSwitching);
            _game.Seconds(1.0);
        }
    }

    [Fact]
    public void The_large_map_shows_where_a_promise_goes_on()
    {
        _game.InTheStreet();
        QuestManager quests = _game.Service<QuestManager>();
        // Registered as active directly from its definition, without being started or tracked by
        // the test; the mark fetched below has to appear for it nonetheless.
        quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(quests.FindDefinition("S02")!, _game.Host.Texts), QuestStatus.Active);
        _game.Press(Key.M);
        _game.Seconds(0.5);
        PromiseMark mark = _game.The<PromiseMark>();
        MiniMapObject sign = mark.Get<MiniMapObject>()!;
        sign.Sign!.Click();
        _game.Frames(2);
        Assert.Equal(("S02", quests.GetQuest("S02")!.title), (mark.Quest.questId, _game.The<MapSlip>().nameText!.Text));
        quests.SetTrackedQuest("S02");
        _game.Seconds(1.5);
        // Once the quest is tracked, its promise mark must be gone from the map.
        Assert.Null(_game.Host.World.Find<PromiseMark>());
    }

    /// <summary>From inside a house too: one press, and he stands a few steps before where his quest goes on.</summary>
    [Fact]
    public void The_map_leads_from_a_room_next_to_his_quest()
    {
        _game.InTheStreet();
        _game.CompleteQuests("M01", "M02", "M03", "M04", "M05", "M06", "M07", "M08");
        QuestManager quests = _game.Service<QuestManager>();
        quests.ClearAllQuests();
        _game.CompleteQuests("M01", "M02", "M03", "M04", "M05", "M06", "M07", "M08");
        quests.StartQuest("M10");
        // Fixes the hour, so the result does not hang on the time at which a game begins.
        _game.The<TimeManager>().SetTime(14f);
        _game.Registry.LoadScene("House");
        _game.Seconds(0.5);
        _game.Until(() => !_game.Registry.IsLoading);
        _game.Seconds(2.0);
        _game.Press(Key.M);
        _game.Seconds(0.5);
        MapSlip slip = _game.The<MapSlip>();
        // Read before the journey, so that the player's new position is measured against the goal
        // the map was showing.
        Vector3 goal = _game.Service<QuestRoute>().Goal!.Value.Position;
        Assert.Equal((true, false, _game.Host.Texts.Get("MAP_GO")), (slip.goButton!.Object.IsActive, slip.goButton.IsLocked, slip.goButton.GetBelow<Label>()!.Text));
        slip.goButton.Click();
        // Waits for the start of loading and then for its end. The second wait alone would pass at
        // once, and the distance would be measured in the old room.
        _game.Until(() => _game.Registry.IsLoading);
        _game.Until(() => !_game.Registry.IsLoading);
        // The lower bound matters as much as the upper: he arrives near the goal, but not on top
        // of it.
        Assert.InRange(Vector3.Distance(goal, _game.Registry.GetPlayer()!.Transform.Position), 4f, 20f);
    }

    [Fact]
    public void The_schedule_shows_a_gang_on_the_map_which_leads_there()
    {
        _game.InTheStreet();
        _game.CompleteQuests("M07");
        _game.The<TimeManager>().SetTime(14f);
        PhoneController phone = _game.The<PhoneController>();
        MiniMapManager map = _game.The<MiniMapManager>();
        MapSlip slip = _game.The<MapSlip>();
        // Looked up twice: the first time to see that Escape leads from the map back to the phone,
        // the second to travel from the map.
        LookUp();
        _game.Press(Key.Escape);
        _game.Seconds(0.5);
        Assert.Equal((false, true), (map.IsExpanded, phone.Object.IsActive));
        // Closed in between, so that LookUp begins both times with the phone put away.
        phone.Close();
        LookUp();
        slip.goButton!.Click();
        _game.Until(() => _game.Registry.IsLoading);
        _game.Until(() => !_game.Registry.IsLoading);
        GangHangoutManager gangs = _game.Service<GangHangoutManager>();
        // He must arrive within sight of the gang's middle, but at least 5 away from it.
        Assert.InRange(Vector3.Distance(_game.Registry.GetPlayer()!.Transform.Position, gangs.MiddleOf(gangs.Find("strays_depo")!)), 5f, 13f);

        void LookUp()
        {
            phone.Object.SetActive(true);
            _game.Seconds(0.5);
            phone.gangScheduleAppButton!.Click();
            _game.Seconds(0.5);
            phone.gangScheduleUI!.list!.Children[0].Object.Get<Button>()!.Click();
            // The map button is only needed if clicking the entry has not opened the large map
            // already.
            if (!map.IsExpanded)
            {
                phone.gangScheduleUI.mapButton!.Click();
            }

            _game.Seconds(0.5);
            Assert.Equal((true, "Depo", "The Strays"), (map.IsExpanded, slip.nameText!.Text, slip.kindText!.Text));
        }
    }

    [Fact]
    public void A_link_opens_its_page_and_one_without_an_address_says_so()
    {
        var opened = new List<string>();
        // Replaces the opening of pages by a list, so no browser starts and each address can be
        // checked.
        _game.Host.Platform.PageOpener = page => opened.Add(page.AbsoluteUri);
        Button button = _game.Host.World.Create("Link", transform: new Rectangle()).Add<Button>();
        // Sits on the same object as the button, whose click it must answer. Its url is still
        // unset at the first click.
        SocialMediaButton link = button.Object.Add<SocialMediaButton>();
        button.Click();
        Assert.Contains(_game.Host.Log.Lines, line => line.Text == "[SocialMediaButton] 'Link' has no URL configured.");
        link.url = "https://example.org/";
        button.Click();
        // Exactly one entry after two clicks: the first, without an address, left a line in the
        // log and opened nothing.
        Assert.Equal(["https://example.org/"], opened);
    }
}
