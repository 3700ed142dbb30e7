/*
 * Follows the friends through the town in a whole running game: where they stand at which hour,
 * what they say, and what happens when quests, fights, doors, meetings or the party want the same
 * person. Most tests go into the street, set the clock and the flags they need, bring the player
 * to a friend with Meet, and use the social menu as a player would. A friend can be in the world
 * as a SocialNPC of the NPCSpawner, as an AllyAI of the party or as a person of a quest. Many
 * checks make sure that he is in just one of these forms. Time matters throughout: the managers
 * react to the clock and need some moments of running game before their answer can be read.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Input;
using Corvane.Engine.Navigation;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Things;
using Corvane.Game.Town;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI.Friends;
using Corvane.Game.Vehicles;
using Corvane.Play;

namespace Corvane.Game.Tests.Friends;

[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class TownFriendsTests : IDisposable
{
    private const float Afternoon = 13f, Evening = 18f;

    private readonly OpenGame _game = new();

    /// <summary>
    /// The list and its friends are the loaded assets themselves. A test that clears unlockQuestId
    /// changes them for its whole game.
    /// </summary>
    private List<NPCDataSO> Everybody => _game.Host.Assets.Get<PhoneContactsSO>("PhoneContacts")!.socialContacts;

    private NPCSpawner Spawner => Get<NPCSpawner>();

    private PlayerManager Player => _game.Host.World.Find<PlayerManager>()!;

    /// <summary>
    /// The menu has to be found while it is closed as well, since the tests also read that it is
    /// not active. True lets the search include it then.
    /// </summary>
    private SocialInteractUI Menu => _game.Host.World.Find<SocialInteractUI>(true)!;

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Everybody_has_firm_ground_at_every_hour_and_is_in_one_place_only()
    {
        // One ground mesh for each scene, read once. A scene without any is remembered as null and
        // not looked for again.
        Dictionary<string, NavigationMesh?> grounds = [];
        List<MeetingPlaces.Place> meetings = _game.Host.Assets.Get<MeetingPlaces>(MeetingPlaces.SharedKey)!.places;
        List<TownPlaces.Street> streets = Get<TownScenes>().Places.streets;
        // Faults are gathered instead of failing at the first one, so a single run names whatever
        // is wrong in the data. The list starts with meeting places whose talk doesn't exist.
        List<string> faults = [.. meetings.Where(place => Get<Talks>().Find(place.talk) == null).Select(static place => $"nobody talks of {place.talk}")];
        foreach (NPCDataSO friend in Everybody)
        {
            // A friend's places are those of his timetable and those of his meetings, which are
            // recognised by the talk's name. The underscore keeps an id from also matching a
            // longer one that begins with it.
            foreach (NPCScheduleEntry entry in friend.schedule.Concat(meetings.Where(place => place.talk.StartsWith(friend.npcId + "_", StringComparison.Ordinal)).Select(static place => place.where)))
            {
                string what = $"{friend.npcId} {entry.timeOfDay} {entry.near}";
                if (Get<QuestPlaces>().Find(entry.near, entry.at) is not { } spot)
                {
                    faults.Add($"{what}: no such place");
                    continue;
                }

                if (!grounds.TryGetValue(spot.Scene, out NavigationMesh? ground))
                {
                    // A scene without a ground of its own is measured against that of
                    // World_Collision.
                    grounds.Add(spot.Scene, ground = NavigationSurface.Read(_game.Host, spot.Scene) ?? NavigationSurface.Read(_game.Host, "World_Collision"));
                }

                // The smallest distance to any triangle counts. Without a mesh the range is empty
                // and the result infinite, so a place without ground is reported below and not
                // passed over.
                float nearest = Enumerable.Range(0, ground?.TriangleCount ?? 0).Select(i => ground![i]).Select(triangle => Distance(triangle.A, triangle.B, triangle.C, spot.Position)).DefaultIfEmpty(float.PositiveInfinity).Min();
                if (nearest > 1.5f)
                {
                    faults.Add($"{what}: the nearest ground is {nearest:0.0} m from {spot.Position}");
                }

                faults.AddRange(streets.Where(street => street.drive && IsOnRoadway(street, spot.Position)).Select(street => $"{what}: on the road, {street.title}"));
                if (entry.scheduleThing.Length > 0 && !Get<HandThings>().Has(entry.scheduleThing))
                {
                    faults.Add($"{what}: there is no {entry.scheduleThing}");
                }
            }

            // Entries for the same hours and days compete. All but the last of such a group need a
            // quest that blocks them, or two would hold at once. A lone entry leaves nothing after
            // SkipLast and is fine; of two, the first must name a blocking quest.
            faults.AddRange(friend.schedule.GroupBy(entry => (entry.timeOfDay, entry.activeDays)).Where(static group => group.SkipLast(1).Any(static entry => entry.blockingQuestIds.Count == 0)).Select(group => $"{friend.npcId} is in two places: {group.Key}"));
        }

        Assert.True(faults.Count == 0, string.Join('\n', faults));
    }

    [Fact]
    public void Whoever_looks_for_a_friendly_match_at_night_finds_nobody_and_everything_else_goes_on()
    {
        _game.InTheStreet();
        QuestManager quests = Get<QuestManager>();
        quests.ClearAllQuests();
        // D06 wants a sparring match. At 3 o'clock at night there is no partner for it, yet the
        // quest has to stay the one that is shown, and the search must not raise an error.
        quests.RegisterDailyQuest(RuntimeQuest.FromDefinition(_game.Host.Assets.Get<QuestSO>("D06")!, _game.Host.Texts));
        Get<TimeManager>().SetTime(3f);
        _game.Seconds(2.0);
        Assert.Equal("D06", quests.GetPriorityActiveQuest()?.questId);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Whoever_leaves_while_she_says_no_has_heard_it()
    {
        _game.InTheStreet();
        // Without a quest to unlock them, the friends are in town from the start and the test
        // needn't play the story first.
        Everybody.ForEach(static friend => friend.unlockQuestId = "");
        SocialNPC maya = Meet("maya", Evening);
        // With her first part marked as heard, Interact opens the menu; otherwise that talk would
        // come first.
        Get<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + "maya_step1", true);
        RelationshipData bond = Get<RelationshipSystemManager>().GetRelationshipData("maya")!;
        // Adds just what is missing to 75, so the level is exactly 75 whatever it was before.
        bond.Change(75 - bond.relationshipLevel, DateTime.UnixEpoch);
        Assert.True(maya.Interact(null));
        Menu.confessButton!.Click();
        _game.Until(() => Get<DialogueNotices>().Running != null);
        // Leaves for the main menu in the middle of her answer. The loss has to be booked when she
        // begins to speak, not when the talk ends, or leaving in time would avoid it.
        _game.Registry.ReturnToMainMenu();
        _game.Until(() => _game.IsInMenu);
        Assert.InRange(bond.relationshipLevel, 0, 74);
        Get<SaveSystemManager>().LoadGame(1);
        _game.Seconds(1.0);
        // The saved game must hold the loss too. The lower bound of 1 rules out a bond that was
        // lost in saving and came back empty.
        Assert.InRange(Get<RelationshipSystemManager>().GetRelationshipData("maya")!.relationshipLevel, 1, 74);
    }

    [Fact]
    public void Whoever_is_spoken_to_stays_until_he_is_let_go_and_a_fight_frees_the_player()
    {
        _game.InTheStreet();
        Assert.False(Spawner.IsNPCSpawned("sinta"));
        SocialNPC damar = Meet("damar", Afternoon);
        Get<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + "damar_step1", true);
        // Set directly, without a confession, so that the menu offers the break-up that is clicked
        // further down.
        Get<RelationshipSystemManager>().GetRelationshipData("damar")!.isCurrentGirlfriend = true;
        Assert.True(damar.Interact(null));
        Assert.True(Menu.Object.IsActive && damar.IsInteracting);
        // While he is being spoken to, another attempt is turned down; it must not open the menu a
        // second time.
        Assert.False(damar.Interact(null));

        // His hour ends while the menu asks.
        Get<TimeManager>().SetTime(Evening);
        // His afternoon is over, but he stays as long as the menu is open. The two seconds give
        // the spawner time to take him away if it were going to.
        _game.Seconds(2.0);
        Assert.True(Spawner.IsNPCSpawned("damar"));

        // A fight takes the question with it, and nobody can answer it any more.
        Menu.breakupButton!.Click();
        ConfirmationUI question = _game.Host.World.Find<ConfirmationUI>()!;
        Assert.True(question.Object.IsActive);
        Get<ICombatModeService>().EnterCombatImmediate();
        _game.Seconds(1.0);
        Assert.False(Menu.Object.IsActive || question.Object.IsActive);
        // Once released he is either gone already or on his way, since his hour has passed.
        Assert.True(damar.IsDestroyed || damar.IsWalking);
        Get<ICombatModeService>().ExitCombat();
        _game.Until(() => _game.IsPlayable);
        Assert.Empty(_game.Errors);
    }

    [Theory]
    [InlineData("a fight")]
    [InlineData("a border")]
    [InlineData("a quest that needs him")]
    [InlineData("the end of his hour")]
    public void Whatever_comes_between_leaves_friend_and_player_free(string trouble)
    {
        _game.InTheStreet();
        Get<InventoryManager>().AddItem(Get<InventoryManager>().Find("egg")!);
        Get<RelationshipSystemManager>().GetRelationshipData("damar")!.isCurrentGirlfriend = true;
        QuestSO quest = _game.Host.Assets.Get<QuestSO>("quests/story/M03")!;
        // Raised before each act, so each one has a fresh day: a talk or a present may use up the
        // friend's time for the day it falls on.
        int day = 0;
        foreach (string act in (string[])["a talk", "a present", "a question", "a hug", "a walk"])
        {
            Get<TimeManager>().SetTimeAndDay(Afternoon, ++day);
            // Only for the talk the first part counts as unheard, and Interact then starts it. For
            // the other acts it has to be heard, so that Interact opens the menu.
            Get<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + "damar_step1", act != "a talk");
            SocialNPC damar = Meet("damar", Afternoon);
            // Only the hug reports its own end through a callback. For the other acts this is true
            // from the start, and the waits below depend on the game being playable again.
            bool isOver = act != "a hug";
            // The walk tries eight targets on a circle of 4 m, 45 degrees apart, because walls or
            // cars may close some of them. It is enough that WalkInTo accepts one.
            Action? begin = act switch
            {
                "a hug" => () => Get<RelationshipSystemManager>().PlayGirlfriendHugCutscene(damar, () => isOver = true),
                "a walk" => () => Assert.Contains(Enumerable.Range(0, 8), side => damar.WalkInTo(damar.Body.Position + Vector3.Transform(Vector3.UnitX, Maths.Turn(side * 45f)) * 4f, 0f)),
                _ => () => Assert.True(damar.Interact(null)),
            };
            begin();
            (act == "a present" ? Menu.giveGiftButton : act == "a question" ? Menu.breakupButton : null)?.Click();
            _game.Seconds(0.3);
            Assert.True(damar.IsInteracting || damar.IsWalking, act);
            // Holding each other means less than 0.6 m between them and looking at each other: a
            // product of the two directions below -0.95 allows about 18 degrees off the straight
            // line.
            Assert.True(isOver || (Vector3.Distance(damar.Body.Position, Player.Transform.Position) < 0.6f && Vector3.Dot(damar.Body.Forward, Player.Transform.Forward) < -0.95f), "they don't hold each other");

            AdditionalQuestSpawn? needed = null;
            switch (trouble)
            {
                case "a fight":
                    Get<ICombatModeService>().EnterCombatImmediate();
                    _game.Seconds(0.5);
                    Get<ICombatModeService>().ExitCombat();
                    break;
                case "a border":
                    _game.Registry.SwitchScene(_game.Place("City"), 0, true, false, null);
                    _game.Seconds(0.2);
                    break;
                case "a quest that needs him":
                    needed = new AdditionalQuestSpawn { questObject = new AssetKey<Template>("quests/world/person"), near = "CLOTHING_SHOP_OUTSIDE", person = "damar" };
                    // The extra person goes into the quest before it starts, so that starting it
                    // calls damar away. He is taken out again at the end of the round, as the
                    // asset serves the next acts too.
                    quest.additionalSpawns.Add(needed);
                    Get<QuestManager>().StartQuest("M03");
                    break;
                default:
                    Get<TimeManager>().SetTime(Evening);
                    break;
            }

            // What isn't broken off comes to its own end. Meanwhile one doesn't see two of him.
            _game.Seconds(1.0);
            List<PersonFigure> figures = [];
            _game.Host.World.FindAll(figures);
            // Only figures that are switched on count. A hidden second body may exist while he
            // passes from one form to another.
            Assert.True(figures.Count(figure => figure.Enabled && figure.Person == "damar") <= 1, $"{act}: he is there twice");
            // Whatever the trouble didn't end is ended here, first the talk and then the menu.
            // Then everything has to come free by itself.
            Get<DialogueNotices>().Running?.Controller!.Stop(false);
            if (Menu.Object.IsActive)
            {
                Menu.ForceCloseUI();
            }

            _game.Until(() => _game.IsPlayable && isOver);
            _game.Seconds(1.0);
            Assert.False(Menu.Object.IsActive || _game.Host.World.Find<ConfirmationUI>() is { Object.IsActive: true }, act);
            // If he is still there he must be out of the talk, and either walking or solid again.
            // A friend who stands still without his solid body could be walked through.
            Assert.True(damar.IsDestroyed || (!damar.IsInteracting && (damar.IsWalking || damar.solid!.Enabled)), act);

            // Away from him: before the player he may stand in the way.
            Vector3 before = Player.Transform.Position;
            _game.Host.Devices.Set(Key.S, true);
            _game.Seconds(0.6);
            _game.Host.Devices.Set(Key.S, false);
            Assert.True(Vector3.Distance(before, Player.Transform.Position) > 0.5f, $"{act}: the player stands still");
            if (needed != null)
            {
                // Now the quest has him and the spawner doesn't. Both at once would put two of him
                // in the street.
                Assert.True(Get<QuestWorldSpawner>().Holds("damar") && !Spawner.IsNPCSpawned("damar"), act);
                quest.additionalSpawns.Remove(needed);
                // The change of scene clears away the quest's person. The next act starts only
                // when the quest no longer holds him, since Meet needs him in his ordinary place.
                _game.Registry.SwitchScene(_game.Place("City"), 0, true, false, null);
                _game.Until(() => !Get<QuestWorldSpawner>().Holds("damar") && _game.IsPlayable);
            }
        }

        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Who_belongs_to_the_gang_spars_from_the_first_day()
    {
        _game.InTheStreet();
        Get<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + "damar_step1", true);
        SocialNPC damar = Meet("damar", Afternoon);
        Assert.True(damar.Interact(null));
        // Before he belongs to the gang the button is hidden. Joining is enough to show it; the
        // friendship level is not touched in between.
        Assert.False(Menu.sparringButton!.Object.IsActive);
        Menu.CloseUI();
        Get<GangManager>().AddAvailableAlly(damar.npcData!.recruitAllyCharacter!);
        _game.Seconds(0.6);
        Assert.True(damar.Interact(null));
        Assert.True(Menu.sparringButton.Object.IsActive);
    }

    [Fact]
    public void Who_belongs_to_the_gang_comes_along_also_after_loading_and_the_next_morning()
    {
        _game.InTheStreet();
        Get<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + "damar_step1", true);
        SocialNPC damar = Meet("damar", Afternoon);
        Get<RelationshipSystemManager>().GetRelationshipData("damar")!.Change(30, DateTime.UnixEpoch);
        Get<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + "damar_step2", true);
        Assert.True(damar.Interact(null));
        // At this level the invitation to the gang is shown but locked, and walking along isn't
        // offered at all, because that is only for members.
        Assert.True(Menu.recruitButton!.IsLocked);
        Assert.False(Menu.companyButton!.Object.IsActive);
        Menu.CloseUI();

        // The better they know each other, the surer he comes.
        Get<RelationshipSystemManager>().GetRelationshipData("damar")!.Change(70, DateTime.UnixEpoch);
        // The higher level makes further parts of his story due. They are marked as heard, so that
        // the next Interact opens the menu and not one of these talks.
        foreach (int step in (int[])[3, 4])
        {
            Get<SaveSystemManager>().SetGameFlag($"{Talks.SeenFlag}damar_step{step}", true);
        }

        _game.Seconds(0.6);
        Assert.True(damar.Interact(null));
        Menu.recruitButton.Click();
        _game.Host.World.Find<ConfirmationUI>()!.okButton!.Click();
        Assert.Equal("damar_recruit_yes", Get<DialogueNotices>().Running?.Name);
        // True lets the talk count as heard to its end, and what it brings about happens then: he
        // joins the gang only with this call.
        Get<DialogueNotices>().Running!.Controller!.Stop(true);
        Assert.Equal(["damar"], Get<GangManager>().GetAvailableAllies().Select(ally => ally.characterId));

        _game.Until(() => _game.IsPlayable && damar.IsPlayerInRange);
        Assert.True(damar.Interact(null));
        Menu.companyButton.Click();
        _game.Seconds(1.0);
        AllyAI ally = _game.Host.World.Find<AllyAI>()!;
        // One body takes the place of the other: he now follows as an AllyAI, and the spawner no
        // longer has him.
        Assert.Equal(("damar", true, false), (ally.characterData!.characterId, ally.ShouldFollowPlayer, Spawner.IsNPCSpawned("damar")));
        Assert.Equal(_game.Host.Texts.Get("PHONE_WITH_YOU"), Get<Whereabouts>().Of(Everybody.Find(friend => friend.npcId == "damar")!));

        // Through a door he comes along.
        _game.Registry.SwitchScene(_game.Place("Gym"), 0, true, false, null);
        // Some time has to pass first: right after the call the game may still look playable in
        // the old scene, and the wait below would return at once.
        _game.Seconds(0.2);
        _game.Until(() => _game.IsPlayable);
        _game.Seconds(1.0);
        // Fetched again, because the scene has changed and the earlier body needn't be the one
        // that came through the door. At least 0.3 m keeps him from standing inside the player.
        ally = _game.Host.World.Find<AllyAI>()!;
        Assert.InRange(Vector3.Distance(ally.Transform.Position, Player.Transform.Position), 0.3f, 4f);

        // A saved game remembers him.
        _game.Registry.ReturnToMainMenu();
        _game.Until(() => _game.IsInMenu);
        Assert.Null(_game.Host.World.Find<AllyAI>());
        _game.Registry.StartGame();
        _game.Seconds(0.2);
        _game.Until(() => _game.IsPlayable);
        _game.Seconds(1.0);
        Assert.Equal("damar", _game.Host.World.Find<AllyAI>()?.characterData?.characterId);

        // Nobody spends the night beside him, but in the morning he waits outside. Sent home by the party's screen, he stays there.
        Get<TimeManager>().SetTimeAndDay(8f, 2);
        _game.Seconds(1.0);
        // The player is still in the gym on the new morning, and the ally must not be with him
        // there. He turns up only after the way out to the city.
        Assert.Null(_game.Host.World.Find<AllyAI>());
        _game.Registry.SwitchScene(_game.Place("City"), 0, true, false, null);
        _game.Seconds(0.2);
        _game.Until(() => _game.IsPlayable);
        _game.Until(() => _game.Host.World.Find<AllyAI>()?.characterData?.characterId == "damar");
        Get<GangManager>().RemoveCharacterFromUIParty(damar.npcData!.recruitAllyCharacter!);
        _game.Seconds(1.0);
        Assert.Null(_game.Host.World.Find<AllyAI>());
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Whom_the_story_has_sent_away_nobody_takes_along_and_whom_it_needs_nobody_sends_home()
    {
        _game.InTheStreet();
        CharacterBaseStats rangga = _game.Host.Assets.Get<CharacterBaseStats>("rangga")!, joko = _game.Host.Assets.Get<CharacterBaseStats>("joko")!;
        (GangManager gang, Companions party) = (Get<GangManager>(), Get<Companions>());
        gang.AddAvailableAlly(rangga);
        gang.AddAvailableAlly(joko);
        party.ComeAlong(rangga, Player.Transform.Position + Vector3.UnitX * 1.5f, 0f);
        _game.Seconds(1.0);
        Assert.True(party.Has("rangga"));
        Get<QuestManager>().StartQuest("M12");
        _game.Seconds(1.5);
        // M12 takes rangga out of the player's company but doesn't forget him: ComesLater says
        // that he returns when the quest allows it.
        Assert.Equal((false, true), (party.Has("rangga"), party.ComesLater(rangga)));

        // Whom the story insists on is put into the party, before rangga here, and can't be
        // removed. An empty list lifts that, and the same removal then succeeds.
        gang.Insist(["joko"]);
        Assert.Equal([joko, rangga], gang.GetAllCharactersInUIParty());
        Assert.False(gang.RemoveCharacterFromUIParty(joko));
        gang.Insist([]);
        Assert.True(gang.RemoveCharacterFromUIParty(joko));
    }

    /// <summary>Also where he arrives with his back in a corner.</summary>
    [Fact]
    public void Nobody_comes_out_of_a_door_inside_somebody_else()
    {
        _game.InTheStreet();
        string[] friends = ["joko", "rangga", "bimo", "nanda"];
        foreach (string friend in friends)
        {
            CharacterBaseStats who = _game.Host.Assets.Get<CharacterBaseStats>(friend)!;
            Get<GangManager>().AddAvailableAlly(who);
            Get<Companions>().ComeAlong(who, Player.Transform.Position + Vector3.UnitX * 1.5f, 0f);
        }

        _game.Registry.LoadScene("Barber_Shop");
        // Looks at the very first moment after loading, without waiting on. Given time, people who
        // arrive inside each other could drift apart and hide the fault.
        _game.Until(() => !_game.Registry.IsLoading);
        List<AllyAI> all = [];
        _game.Host.World.FindAll(all);
        Vector3[] places = [.. all.Select(static ally => ally.Transform.Position)];
        Assert.True(places.Length > 1);
        // Compares each place with the later ones and with the player, so a pair is looked at
        // once. Less than 0.6 m apart counts as standing in each other; the count above makes sure
        // that there is a pair at all.
        Assert.Equal([], places.Where((place, i) => places.Skip(i + 1).Append(Player.Transform.Position).Any(other => Vector3.Distance(place, other) < 0.6f)));

        // And the first thing one sees is the player, not their backs.
        _game.Seconds(0.6);
        Vector3 eye = _game.Host.Cameras.Main!.View.Position;
        // Names the friends who stand between the lens and the player, so a failure says who is in
        // the way.
        Assert.Equal([], all.Where(friend => PlacesBeside.Covers(friend.Transform.Position, eye, Player.Transform.Position)).Select(static friend => friend.Name));
    }

    /// <summary>Whoever has come to give her what the story says gives it, and looks for it on no page.</summary>
    [Fact]
    public void The_key_gives_what_a_quest_wants_given()
    {
        _game.InTheStreet();
        QuestManager quests = Get<QuestManager>();
        quests.ClearAllQuests();
        _game.CompleteQuests("M01", "M02", "M03", "M04", "M05");
        quests.StartQuest("M06");
        // Completes the steps before the present in order. ToArray settles the list first;
        // otherwise the query would go on reading objectives while they are being completed.
        foreach (QuestObjective earlier in quests.GetQuest("M06")!.objectives.TakeWhile(static step => step.objectiveId != "present").ToArray())
        {
            earlier.Complete();
        }

        Get<InventoryManager>().AddItem("noodle", 2);
        SocialNPC intan = Meet("intan", Evening);
        Assert.True(intan.Interact(null));
        // The quest's wish goes before the menu: the key hands the thing over at once.
        Assert.False(Menu.Object.IsActive);
        // Several talks may follow one another, so whichever runs is ended at each look until the
        // step is done. More than five seconds counts as failed.
        _game.Until(() =>
        {
            Get<DialogueNotices>().Running?.Controller!.Stop(true);
            return quests.GetQuest("M06")!.GetObjective("present")!.isCompleted;
        }, 5.0);
        Assert.Single(Get<InventoryManager>().GetOwnedItems(), static item => item.itemID == "noodle");
    }

    /// <summary>A quest wants him at the player's side in the next fight, where he is already.</summary>
    [Fact]
    public void A_friend_who_comes_along_is_never_there_twice()
    {
        _game.InTheStreet();
        CharacterBaseStats joko = _game.Host.Assets.Get<CharacterBaseStats>("joko")!;
        Get<GangManager>().AddAvailableAlly(joko);
        Get<QuestManager>().ClearAllQuests();
        Get<QuestManager>().StartQuest("M18");
        foreach (QuestObjective earlier in Get<QuestManager>().GetQuest("M18")!.objectives.TakeWhile(static step => step.objectiveId != "rescue").ToArray())
        {
            earlier.Complete();
        }

        Get<Companions>().ComeAlong(joko, Player.Transform.Position + Vector3.UnitX * 1.5f, 0f);
        _game.Seconds(2.0);
        Vector3 stands = Get<Companions>().Find("joko")!.Position;
        // Completing the rescue moves the quest on to the fight that wants joko at the player's
        // side, while he already stands there.
        Get<QuestManager>().SetObjectiveCompleted("M18", "rescue");
        for (int i = 0; i < 20; i++)
        {
            _game.Seconds(0.1);
            List<AllyAI> all = [];
            _game.Host.World.FindAll(all);
            // Looked at every tenth of a second for two seconds, so a double that exists only
            // briefly is caught. He must also stay within 4 m of where he stood: the quest has to
            // use the joko who is there, not replace him by one elsewhere.
            AllyAI one = Assert.Single(all, static ally => ally.characterData?.characterId == "joko" && ally.IsActiveAndEnabled);
            Assert.InRange(Vector3.Distance(stands, one.Transform.Position), 0f, 4f);
        }
    }

    [Fact]
    public void Whoever_is_sent_home_walks_off()
    {
        _game.InTheStreet();
        CharacterBaseStats joko = _game.Host.Assets.Get<CharacterBaseStats>("joko")!;
        Companions party = Get<Companions>();
        Get<GangManager>().AddAvailableAlly(joko);
        Player.LookAhead();
        _game.Seconds(1.0);
        Vector3 stands = Player.Transform.Position + Player.Transform.Forward * 4f;
        party.ComeAlong(joko, stands, 0f);
        _game.Frames();
        Get<GangManager>().RemoveCharacterFromUIParty(joko);
        _game.Seconds(0.1);
        // Once out of the party he is the spawner's again, in a new body that must begin where the
        // old one stood. If he appeared at his usual place, he would vanish before the player's
        // eyes.
        SceneObject body = Get<NPCSpawner>().GetSpawnedNPC("joko")!;
        Assert.Equal((false, true), (party.Has("joko"), Vector3.Distance(body.Transform.Position, stands) < 1.5f));
        // Gone altogether is as good as 3 m away, since the spawner may remove him on his way.
        _game.Until(() => body.IsDestroyed || Vector3.Distance(body.Transform.Position, stands) > 3f);
    }

    [Fact]
    public void Whoever_walks_beside_the_player_has_his_day_for_him_too_and_takes_what_an_errand_asks_for()
    {
        _game.InTheStreet();
        NPCDataSO bimo = Everybody.Find(static friend => friend.npcId == "bimo")!;
        Get<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + "bimo_step1", true);
        Get<GangManager>().AddAvailableAlly(bimo.recruitAllyCharacter!);
        Companions party = Get<Companions>();
        party.ComeAlong(bimo.recruitAllyCharacter!, Player.Transform.Position + Vector3.UnitX * 1.5f, 0f);
        _game.Seconds(1.0);
        Assert.True(party.TalkTo("bimo"));
        // For the talk he leaves the party and becomes an ordinary friend with the whole menu. Has
        // is therefore false while it is open, though nobody has sent him away.
        Assert.Equal((true, true, false), (Menu.Object.IsActive, Menu.giveGiftButton!.Object.IsActive, party.Has("bimo")));
        Assert.True(Menu.giveGiftButton.IsLocked, "there is nothing to give");
        _game.Seconds(2.0);
        Menu.CloseUI();
        _game.Seconds(1.5);
        // After the menu closes he goes back into the party by himself, and his other body has to
        // be gone.
        Assert.Equal((true, false), (party.Has("bimo"), Spawner.IsNPCSpawned("bimo")));

        // With nothing left for today he only walks along, until somebody wants him to have something.
        Get<InventoryManager>().AddItem("egg", 1);
        Get<TalkDays>().MarkAsInteractedToday(bimo);
        // His time for today is used up and no quest wants anything, so TalkTo refuses and he
        // simply walks on.
        Assert.False(party.TalkTo("bimo"));
        Get<QuestManager>().RegisterDailyQuest(RuntimeQuest.FromDefinition(_game.Host.Assets.Get<QuestSO>("D04")!, _game.Host.Texts));
        // The place of a friend who walks along is where he walks, not the one in his timetable.
        // D04 has to lead the player to him there.
        Assert.InRange(Vector3.Distance(Spawner.FindPlaceOf("bimo")!.Value.Position, Player.Transform.Position), 0f, 5f);
        Assert.True(party.TalkTo("bimo"));
        // Because of the errand he can be given something though his day is spent. The other
        // topics stay hidden.
        Assert.Equal((true, false, false), (Menu.giveGiftButton.Object.IsActive, Menu.giveGiftButton.IsLocked, Menu.talkTopicButton!.Object.IsActive));

        // He goes his own way when he is told to.
        Menu.companyButton!.Click();
        _game.Seconds(1.5);
        Assert.Equal((false, 0), (party.Has("bimo"), Get<GangManager>().GetAllCharactersInUIParty().Count));
        Assert.Empty(_game.Errors);
    }

    /// <summary>Past Intan he has to sneak by himself, and three packets of noodles are for her.</summary>
    [Fact]
    public void Nobody_comes_along_where_the_story_wants_him_alone_and_what_it_needs_is_nobodys_present()
    {
        _game.InTheStreet();
        NPCDataSO bimo = Everybody.Find(static friend => friend.npcId == "bimo")!;
        Get<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + "bimo_step1", true);
        Get<TimeManager>().SetTimeAndDay(8f, 2);
        Get<GangManager>().AddAvailableAlly(bimo.recruitAllyCharacter!);
        Get<InventoryManager>().AddItem("noodle", 1);
        Companions party = Get<Companions>();
        party.ComeAlong(bimo.recruitAllyCharacter!, Player.Transform.Position + Vector3.UnitX * 1.5f, 0f);
        _game.Seconds(1.0);
        Assert.True(party.TalkTo("bimo"));
        // Noodles may be given away freely as long as no quest asks for them; compare Need further
        // down, after M06 has begun.
        Assert.False(Menu.giveGiftButton!.IsLocked);
        Menu.CloseUI();
        _game.Seconds(1.5);

        QuestManager quests = Get<QuestManager>();
        quests.ClearAllQuests();
        quests.StartQuest("M06");
        _game.Seconds(1.0);
        // M06 has to be done alone. Sixty metres of distance let bimo stay behind, and the wait
        // ends when the party no longer has him.
        Player.Teleport(Player.Transform.Position + Vector3.UnitX * 60f, Quaternion.Identity);
        _game.Until(() => !party.Has("bimo"));
        Assert.True(party.ComesLater(bimo.recruitAllyCharacter!));
        // From now on noodles are reserved for the quest. Once the quests are cleared that ends,
        // and bimo comes back unasked.
        Assert.True(quests.Need("noodle"));

        quests.ClearAllQuests();
        _game.Until(() => party.Has("bimo"));
        Assert.False(quests.Need("noodle"));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Whoever_was_left_waiting_can_be_asked_along_again()
    {
        _game.InTheStreet();
        NPCDataSO damar = Everybody.Find(static friend => friend.npcId == "damar")!;
        Get<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + "damar_step1", true);
        Get<TimeManager>().SetTimeAndDay(Afternoon, 1);
        Get<GangManager>().AddAvailableAlly(damar.recruitAllyCharacter!);
        Companions party = Get<Companions>();
        party.ComeAlong(damar.recruitAllyCharacter!, Player.Transform.Position + Vector3.UnitX * 1.5f, 0f);
        _game.Seconds(1.0);
        _game.Host.World.Find<AllyAI>()!.WaitHere();
        // Told to wait and left 60 m behind, he drops out for good: IsAlong is false as well, so
        // he doesn't return by himself as somebody would whom the story held back.
        Player.Teleport(Player.Transform.Position + Vector3.UnitX * 60f, Quaternion.Identity);
        _game.Seconds(1.5);
        Assert.Equal((false, false), (party.Has("damar"), party.IsAlong(damar.recruitAllyCharacter!)));

        SocialNPC there = Meet("damar", Afternoon);
        // Asks again and again until he answers, since right after the player's arrival he needn't
        // be ready yet.
        _game.Until(there.Answer);
        Assert.True(Menu.Object.IsActive);
        Menu.companyButton!.Click();
        _game.Seconds(0.5);

        // He says that he comes, and then he does.
        DialogueTree answer = Get<DialogueNotices>().Running!;
        Assert.Equal("damar_recruit_yes", answer.Name);
        // The talk has to be heard to its end before he follows. Breaking it off with false
        // wouldn't be a yes.
        answer.Controller!.Stop(true);
        _game.Seconds(1.0);
        Assert.True(party.Has("damar"));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Whoever_is_played_stands_nowhere_else_and_belongs_to_the_party_again_afterwards()
    {
        _game.InTheStreet();
        NPCDataSO bimo = Everybody.Find(static friend => friend.npcId == "bimo")!;
        CharacterManager characters = Get<CharacterManager>();
        // Kept to change back to later, when bimo has to return to the party.
        CharacterBaseStats arga = characters.GetCurrentCharacter()!;
        Get<GangManager>().AddAvailableAlly(bimo.recruitAllyCharacter!);
        Companions party = Get<Companions>();
        party.ComeAlong(bimo.recruitAllyCharacter!, Player.Transform.Position + Vector3.UnitX * 1.5f, 0f);
        void PlayAs(CharacterBaseStats who)
        {
            // Both the current and the chosen character are set before the refresh, which builds
            // the player from them where he stands. The pause lets party and spawner take notice.
            characters.SetCurrentCharacter(who);
            characters.SetPlayerSelectedCharacter(who);
            _game.Registry.RefreshPlayerCharacterInPlace();
            _game.Seconds(1.5);
        }

        PlayAs(bimo.recruitAllyCharacter!);
        // The player can't meet himself: bimo is in neither the party nor the street, and his
        // timetable has no place for him either.
        Assert.Equal((false, 0, false), (party.Has("bimo"), Get<GangManager>().GetAllCharactersInUIParty().Count, Spawner.IsNPCSpawned("bimo")));
        Assert.Null(Spawner.WhereIs(bimo));

        // What was agreed with him waits too.
        Meetings meetings = Get<Meetings>();
        Get<SaveSystemManager>().GetSaveData()!.Friends.meetings.Add(new MeetingRecord { characterId = "bimo", talk = "bimo_step2", day = 1 });
        // The meeting still exists and has its place, but it isn't listed as agreed while its
        // friend is being played. It must not be deleted, since it is expected back after the
        // change.
        Assert.NotNull(meetings.PlaceOf("bimo_step2"));
        Assert.Empty(meetings.Agreed);
        PlayAs(arga);
        Assert.Equal("bimo", Assert.Single(meetings.Agreed).characterId);
        _game.Until(() => party.Has("bimo"));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Nobody_says_hello_in_the_same_words_twice_in_a_day()
    {
        _game.InTheStreet();
        Greetings greetings = Get<Greetings>();
        NPCDataSO damar = Everybody.Find(friend => friend.npcId == "damar")!;
        string? Hello() => greetings.Of(damar)?.When;
        Get<TimeManager>().SetTimeAndDay(Afternoon, 1);
        // The three calls run from left to right, and each greeting uses up what it says: first
        // the one for the hour, then the one for any time, then nothing more.
        Assert.Equal(("afternoon", "any", null), (Hello(), Hello(), Hello()));

        // He notices who is there, and after the third day that nobody was.
        CharacterBaseStats joko = _game.Host.Assets.Get<CharacterBaseStats>("joko")!;
        Get<GangManager>().AddAvailableAlly(joko);
        Get<Companions>().ComeAlong(joko, Player.Transform.Position + Vector3.UnitX, 0f);
        Assert.Equal(("with_joko", null), (Hello(), Hello()));

        // The next day has another word for him, also in a game that was loaded.
        TalkRow? Say(int day)
        {
            // The evening brings words that the afternoon didn't have. Two days are asked so that
            // the second has to differ from the first.
            Get<TimeManager>().SetTimeAndDay(Evening, day);
            return greetings.Of(damar);
        }

        TalkRow[] heard = [.. Enumerable.Range(1, 2).Select(Say).OfType<TalkRow>()];
        // OfType drops a missing greeting, so this fails when one of the days brought none as well
        // as when both brought the same.
        Assert.Equal(2, heard.Distinct().Count());
        Get<SaveSystemManager>().SaveGame();
        // By now five greetings were said: afternoon, any, with_joko and the two of the evenings.
        // They have to be in the save data, or a loaded game would repeat them.
        Assert.True(Get<SaveSystemManager>().GetSaveData()!.Friends.said.Count > 4);
        Get<TimeManager>().SetTimeAndDay(Afternoon, 1);
        // Refusing a second talk has its own words, and these too are said only once a day.
        Assert.Equal(("twice_today", null), (greetings.Refuse(damar)?.When, greetings.Refuse(damar)?.When));
        Get<TalkDays>().MarkAsInteractedToday(damar);
        // From day 1, when they last spoke, to day 4 is long enough for him to remark on the
        // absence.
        Get<TimeManager>().SetTimeAndDay(Afternoon, 4);
        _game.Seconds(1.0);

        // What he hasn't said for a week comes first.
        Assert.Equal(("long_absence", "any", "with_joko", "afternoon"), (Hello(), Hello(), Hello(), Hello()));

        // Whoever walks beside the player never runs out of words.
        Assert.All(Enumerable.Range(0, 9), _ => Assert.NotNull(greetings.InPassing(damar)));

        // Whoever came on his motorcycle hears about it.
        Get<SaveSystemManager>().SetGameFlag("motorcycle_owned_0", true);
        // Tegar is marked as spoken to today, so no long absence comes before the remark. With the
        // motorcycle 3 m from the player it is then the first thing he mentions.
        Get<MotorcycleManager>().Park(Player.Transform.Position + Vector3.UnitX * 3f, 0f);
        Get<TalkDays>().MarkAsInteractedToday(Everybody.Find(friend => friend.npcId == "tegar")!);
        Assert.Equal("motorcycle", greetings.Of(Everybody.Find(friend => friend.npcId == "tegar")!)?.When);
    }

    [Fact]
    public void A_talk_that_is_broken_off_leaves_the_friend_free_and_the_day_unspent()
    {
        _game.InTheStreet();

        // His first talk is had on the roof, not before the arcade.
        SocialNPC damar = Meet("damar", Afternoon);
        Assert.True(damar.Interact(null));
        _game.Seconds(1.0);
        // In the afternoon he stands somewhere else than his first talk requires, so the menu
        // opens and no talk runs. At 9 o'clock the same key starts it.
        Assert.Equal((true, null), (Menu.IsActiveAndEnabled, Get<DialogueNotices>().Running));
        Menu.CloseUI();
        damar = Meet("damar", 9f);
        Assert.True(damar.Interact(null));
        _game.Seconds(1.0);
        Assert.True(damar.IsInteracting);
        // False breaks the talk off, true would count it as heard. The friend must be free in the
        // same moment, and his day still to be had.
        Get<DialogueNotices>().Running!.Controller!.Stop(false);
        Assert.False(damar.IsInteracting);
        Assert.False(Get<TalkDays>().HasInteractedToday("damar"));

        // Once it was heard the next part waits for a better friendship, and for the next day.
        Get<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + "damar_step1", true);
        Get<TalkDays>().MarkAsInteractedToday(damar.npcData!);
        // The second part needs a level of 25: at 24 there is none, at 25 it is damar_step2. The
        // first one isn't offered again, since its flag is set.
        Assert.Equal((null, "damar_step2"), (Get<FriendTalks>().NextStep("damar", 24), Get<FriendTalks>().NextStep("damar", 25)));
        Get<TimeManager>().SetTimeAndDay(Afternoon, 3);
        Assert.False(Get<TalkDays>().HasInteractedToday("damar"));
    }

    [Fact]
    public void Who_works_in_a_room_is_the_friend_himself()
    {
        _game.InTheStreet();
        _game.Registry.SwitchScene(_game.Place("Gym"), 0, true, false, null);
        _game.Seconds(0.2);
        _game.Until(() => _game.IsPlayable);
        _game.Seconds(2.0);
        List<PersonFigure> people = [];
        _game.Host.World.FindAll(people);
        // The room has its own people and the spawner its friends. Tegar belongs to both, so
        // without an agreement between them he would be there twice.
        Assert.Single(people, person => person.Person == "tegar");
        SocialNPC tegar = Spawner.GetSpawnedNPC("tegar")!.GetBelow<SocialNPC>()!;
        Player.Teleport(tegar.Body.Position + tegar.Body.Forward, Quaternion.Identity);
        _game.Until(() => tegar.IsPlayerInRange);
        Assert.True(tegar.Interact(null));
        _game.Seconds(1.0);
        // He does more than stand at his work: spoken to, he begins his own story with the first
        // part.
        Assert.Equal("tegar_step1", Get<DialogueNotices>().Running?.Name);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Who_works_in_a_room_by_day_comes_back_for_an_appointment_at_night()
    {
        _game.InTheStreet();
        Everybody.ForEach(static friend => friend.unlockQuestId = "");
        Get<TimeManager>().SetTime(21f);
        // At 21 o'clock he would no longer be in the classroom for his work. Only the appointment
        // brings him there, and then as one person.
        Get<Meetings>().Agree("busari", "busari_step4");
        _game.Registry.SwitchScene(_game.Place("Classroom"), 0, true, false, null);
        _game.Seconds(0.2);
        _game.Until(() => _game.IsPlayable && Spawner.IsNPCSpawned("busari"));
        List<PersonFigure> people = [];
        _game.Host.World.FindAll(people);
        Assert.Single(people, static person => person.Person == "busari");
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Whoever_a_quest_borrows_is_there_once_and_has_time_again_before_ones_eyes()
    {
        _game.InTheStreet();
        Everybody.ForEach(static friend => friend.unlockQuestId = "");
        Get<TimeManager>().SetTime(9f);
        _game.Registry.SwitchScene(_game.Place("Classroom"), 0, true, false, null);
        _game.Seconds(0.2);
        _game.Until(() => _game.IsPlayable && Spawner.IsNPCSpawned("busari"));
        QuestPlaces.Spot desk = Get<QuestPlaces>().Find("Classroom/busari")!.Value;
        // The player is put 2 m in front of the desk and turned by 180 degrees against its
        // direction, so the two face each other and any change happens before his eyes.
        Vector3 before = desk.Position + Vector3.Transform(Vector3.UnitZ * 2f, Maths.Turn(desk.Yaw));
        Player.Teleport(before, Maths.Turn(desk.Yaw + 180f));
        Player.LookAhead();
        _game.Seconds(1.0);
        int most = 0;
        // Runs the game in steps of a sixtieth of a second and keeps the highest number of busaris
        // seen. A double that lasts a single frame is enough to raise it to 2.
        void Watch(double seconds)
        {
            for (double end = _game.Host.Time.RealNow + seconds; _game.Host.Time.RealNow < end;)
            {
                _game.Seconds(1.0 / 60.0);
                List<PersonFigure> figures = [];
                _game.Host.World.FindAll(figures);
                most = Math.Max(most, figures.Count(static figure => figure.Person == "busari"));
            }
        }

        Get<QuestManager>().RegisterDailyQuest(RuntimeQuest.FromDefinition(_game.Host.Assets.Get<QuestSO>("D11")!, _game.Host.Texts));
        Watch(2.0);
        Assert.True(Get<QuestWorldSpawner>().IsInQuest("busari"));
        Get<QuestManager>().UnregisterDailyQuest("D11");
        Watch(2.0);
        // The highest number must be exactly 1 over both changes, to the quest and back.
        // Afterwards the spawner has him again, without the player having left.
        Assert.Equal((1, true), (most, Spawner.IsNPCSpawned("busari")));
    }

    [Fact]
    public void Whoever_a_quest_has_in_another_part_of_town_is_nowhere_else()
    {
        _game.InTheStreet();
        Everybody.ForEach(static friend => friend.unlockQuestId = "");
        Get<QuestManager>().ClearAllQuests();
        Get<TimeManager>().SetTime(9f);
        _game.Registry.SwitchScene(_game.Place("Front_School"), 0, true, false, null);
        _game.Seconds(0.2);
        _game.Until(() => _game.IsPlayable && Spawner.IsNPCSpawned("intan"));

        // She reads before the school, until the story has her at her counter.
        Get<QuestManager>().StartQuest("M07");
        NPCDataSO intan = Everybody.Find(static friend => friend.npcId == "intan")!;
        // The quest's place lies in another part of town. The spawner must give her up here even
        // so, and not only when the quest's person appears.
        _game.Until(() => !Spawner.IsNPCSpawned("intan") && Spawner.WhereIs(intan) == null);
        // FindPlaceOf tells where she can be met, now in the scene of the warung. WhereIs tells
        // only where her own day puts her, which is nowhere while the quest needs her.
        Assert.Equal((Get<QuestPlaces>().Find("warung")!.Value.Scene, null), (Spawner.FindPlaceOf("intan")?.Scene, Spawner.WhereIs(intan)));
        Assert.Equal(_game.Host.Texts.Get("PHONE_WAITS_FOR_YOU"), Get<Whereabouts>().Of(intan));

        // Her step is for the morning.
        Get<TimeManager>().SetTime(Afternoon);
        // The step belongs to the morning. When that is over, her own day applies again though the
        // quest goes on.
        _game.Until(() => Spawner.WhereIs(intan) != null);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Who_has_something_to_show_waits_where_it_belongs_two_friends_a_day()
    {
        _game.InTheStreet();
        Everybody.ForEach(static friend => friend.unlockQuestId = "");
        foreach (string who in (string[])["bimo", "damar"])
        {
            // With the first part heard and the level raised by 30, both are past the 25 that the
            // second part needs, so each has something to show.
            Get<SaveSystemManager>().SetGameFlag($"{Talks.SeenFlag}{who}_step1", true);
            Get<RelationshipSystemManager>().GetRelationshipData(who)!.Change(30, DateTime.UnixEpoch);
        }

        // In the evening it is too late for both, whose hours are earlier: one of them is there the next day, and writes then.
        string[] Invitations() => [.. Get<PhoneMessageService>().GetInbox().Select(static message => message.locKey).Where(static key => key.Contains("_meet/", StringComparison.Ordinal))];
        Get<QuestManager>().RegisterQuestFromSave(RuntimeQuest.FromDefinition(_game.Host.Assets.Get<QuestSO>("quests/story/M05")!, _game.Host.Texts), QuestStatus.Completed);
        Get<TimeManager>().SetTimeAndDay(8f, 1);
        // The day is led from morning to evening, past the hours of both meetings. One is then
        // agreed for day 2, nobody waits anywhere yet, and no invitation has been written.
        Get<TimeManager>().SetTime(Evening);
        _game.Seconds(0.1);
        Meetings meetings = Get<Meetings>();
        MeetingRecord meeting = meetings.Agreed.Single();
        NPCScheduleEntry place = meetings.PlaceOf(meeting.talk)!;
        Assert.Equal((2, null), (meeting.day, meetings.WhereWaits(meeting.characterId)));
        Assert.StartsWith("tomorrow ", meetings.HoursOf(meeting.talk), StringComparison.Ordinal);
        Assert.Empty(Invitations());
        float hour = TimeManager.GetRepresentativeHour(place.timeOfDay);
        Get<TimeManager>().SetTimeAndDay(hour, 2);
        Assert.Equal([$"{meeting.characterId}_meet/step2"], Invitations());
        SocialNPC friend = Meet(meeting.characterId, hour);
        // The very entry of the meeting has to be in force, and not one of his timetable that
        // happens to be near it.
        Assert.Same(place, Spawner.WhereIs(friend.npcData!));
        Assert.True(friend.Interact(null));
        Assert.Equal(meeting.talk, Get<DialogueNotices>().Running?.Name);
        Get<DialogueNotices>().Running!.Controller!.Stop(true);
        _game.Seconds(0.1);

        // It was his own story: the player may still choose something.
        Assert.Equal((true, true), (Get<TalkDays>().HasInteractedToday(meeting.characterId), Get<TalkDays>().HasTimeToday(meeting.characterId)));

        // The other one asks on the same day, and nobody after him; on the next one whoever is known best for what he hasn't told yet.
        string[] Asked(float hour, int day)
        {
            // Moves the clock and returns the talks for which meetings now stand agreed. A tenth
            // of a second lets the managers follow.
            Get<TimeManager>().SetTimeAndDay(hour, day);
            _game.Seconds(0.1);
            return [.. meetings.Agreed.Select(static meeting => meeting.talk)];
        }

        string second = Assert.Single(Asked(22f, 2));
        // Which of the two came first is left open, so both talks are sorted before they are
        // compared.
        Assert.Equal(["bimo_step2", "damar_step2"], new[] { meeting.talk, second }.Order());
        Get<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + second, true);
        // The friend's id is the part of the talk's name before the underscore: damar_step2 gives
        // damar. With both meetings over, the evening of day 2 must bring no third.
        meetings.End(second.Split('_')[0], second);
        Assert.Empty(Asked(Evening, 2));
        // Takes the last friend in the list who has a part to tell at level 0 and a place for it.
        // Raised by 9 he is known better than the others, so he must be asked for although he
        // stands last: the level decides, not the order.
        string last = Everybody.Select(static friend => friend.npcId).Last(who => who is not ("bimo" or "damar") && Get<FriendTalks>().NextStep(who, 0) is { } step && meetings.PlaceOf(step) != null);
        Get<RelationshipSystemManager>().GetRelationshipData(last)!.Change(9, DateTime.UnixEpoch);
        Assert.Equal([last + "_step1"], Asked(8f, 3));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Who_has_told_what_he_wants_of_the_day_keeps_what_he_has_promised()
    {
        _game.InTheStreet();
        Everybody.ForEach(static friend => friend.unlockQuestId = "");
        Get<TimeManager>().SetTime(Afternoon);
        Get<QuestManager>().RegisterDailyQuest(RuntimeQuest.FromDefinition(_game.Host.Assets.Get<QuestSO>("D02")!, _game.Host.Texts));
        _game.Until(() => Get<QuestWorldSpawner>().IsInQuest("joko"));
        // His part in the quest is done with this step, though the quest itself goes on. From here
        // the appointment has to win, and his place must be the pier.
        Get<QuestManager>().SetObjectiveCompleted("D02", "ask");
        Get<Meetings>().Agree("joko", "joko_step2");
        _game.Seconds(1.0);
        NPCScheduleEntry pier = Get<Meetings>().PlaceOf("joko_step2")!;
        Assert.Equal(Get<QuestPlaces>().Find(pier.near, pier.at, pier.yaw)!.Value.Position, Spawner.FindPlaceOf("joko")!.Value.Position);
        Assert.Empty(_game.Errors);
    }

    /// <summary>Offers, errands and steps of a side quest wait until the two have met; only the story goes first, and then nobody is said to wait.</summary>
    [Theory]
    [InlineData("offer")]
    [InlineData("step")]
    [InlineData("left behind")]
    [InlineData("story")]
    public void Whoever_has_an_appointment_is_there_whatever_else_wants_him(string wanted)
    {
        _game.InTheStreet();
        Everybody.ForEach(static friend => friend.unlockQuestId = "");
        QuestManager quests = Get<QuestManager>();
        quests.ClearAllQuests();
        Get<TimeManager>().SetTimeAndDay(Afternoon, 2);
        var spawn = new AdditionalQuestSpawn { questObject = new AssetKey<Template>("quests/world/person"), near = "CLOTHING_SHOP_OUTSIDE", person = "joko" };
        // The same spawn is put where the case wants it: as the one who offers the quest, as a
        // person of its steps, or as somebody left behind after it. The story case uses a story
        // quest with a step; the others use a side quest.
        QuestSO quest = _game.Host.Assets.Get<QuestSO>(wanted == "story" ? "quests/story/M03" : "quests/side/S01")!;
        (quest.questObject, quest.additionalSpawns, quest.leavesBehind) = (wanted == "offer" ? spawn : null, wanted is "step" or "story" ? [spawn] : [], wanted == "left behind" ? [spawn] : []);
        // An offer must not be registered, because it comes up only while the quest isn't taken.
        // Its conditions are cleared and the area is asked for its quests. Of the others, only the
        // one who is left behind needs a completed quest.
        if (wanted == "offer")
        {
            (quest.unlockAfterQuestId, quest.minPlayerLevel) = ("", 0);
            quests.StartQuestsForArea(SpawnArea.CITY);
        }
        else
        {
            quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(quest, _game.Host.Texts), wanted == "left behind" ? QuestStatus.Completed : QuestStatus.Active);
        }

        _game.Seconds(1.0);
        QuestPlaces.Spot there = Get<QuestPlaces>().Find(spawn.near, spawn.at)!.Value;

        Meetings meetings = Get<Meetings>();
        meetings.Agree("joko", "joko_step2");
        _game.Seconds(1.0);
        bool isStory = wanted == "story";
        // Only the story outranks an appointment. Then it is neither listed as agreed nor shown
        // among the appointments, so that nobody is sent to a place where no one waits.
        Assert.Equal(isStory, meetings.Agreed.All(static meeting => meeting.characterId != "joko"));
        Assert.Equal(isStory, quests.GetAppointments().All(static appointment => appointment.questId != "joko_step2"));
        NPCScheduleEntry pier = meetings.PlaceOf("joko_step2")!;
        if (!isStory)
        {
            Assert.Equal(Get<QuestPlaces>().Find(pier.near, pier.at, pier.yaw)!.Value.Position, Spawner.FindPlaceOf("joko")!.Value.Position);
            // The appointment has to end first; only then may the quest have him, which the last
            // wait checks for all four cases.
            meetings.End("joko", "joko_step2");
        }

        Player.Teleport(there.Position - Vector3.UnitZ * 3f, Quaternion.Identity);
        _game.Until(() => Get<QuestWorldSpawner>().IsInQuest("joko"));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void When_the_story_lets_an_afternoon_pass_the_friend_writes_and_waits_on_the_next_day()
    {
        _game.InTheStreet();
        Everybody.ForEach(static friend => friend.unlockQuestId = "");
        Get<QuestManager>().RegisterQuestFromSave(RuntimeQuest.FromDefinition(_game.Host.Assets.Get<QuestSO>("quests/story/M05")!, _game.Host.Texts), QuestStatus.Completed);
        TimeManager time = Get<TimeManager>();
        time.SetTimeAndDay(8f, 2);
        Meetings meetings = Get<Meetings>();
        meetings.Agree("joko", "joko_step2");
        int Written() => Get<PhoneMessageService>().GetInbox().Count(static message => message.locKey == "joko_meet/missed");
        Assert.Equal((2, 0), (meetings.Agreed.Single(static meeting => meeting.characterId == "joko").day, Written()));

        // The afternoon of the meeting goes by without the player. It moves to day 3, and one
        // message tells him so.
        time.SetTime(Evening);
        Assert.Equal((3, 1), (meetings.Agreed.Single(static meeting => meeting.characterId == "joko").day, Written()));
        // The next morning must neither move the meeting again nor write a second message. At its
        // hour joko is there.
        time.SetTimeAndDay(8f, 3);
        Assert.Equal((3, 1), (meetings.Agreed.Single(static meeting => meeting.characterId == "joko").day, Written()));
        time.SetTime(Afternoon);
        Assert.NotNull(meetings.WhereWaits("joko"));
    }

    [Fact]
    public void Nobody_asks_the_player_to_two_places_on_one_morning()
    {
        _game.InTheStreet();
        QuestManager quests = Get<QuestManager>();
        quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(_game.Host.Assets.Get<QuestSO>("quests/story/M05")!, _game.Host.Texts), QuestStatus.Completed);
        Get<TimeManager>().SetTimeAndDay(22f, 1);
        // Agreed at 22 o'clock, so the meeting can only fall on the next day, the one on which M06
        // wants the player too.
        Get<Meetings>().Agree("joko", "joko_step1");
        quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(_game.Host.Assets.Get<QuestSO>("quests/story/M06")!, _game.Host.Texts), QuestStatus.Active);
        bool IsAsked() => Get<PhoneMessageService>().WasWritten("joko_meet/step1");
        Get<TimeManager>().SetTimeAndDay(8f, 2);
        _game.Seconds(1.0);
        // While M06 is active nothing has been written by the morning of day 2. The meeting isn't
        // lost by that: its message has to come on day 3, when the story leaves the morning free.
        Assert.False(IsAsked());

        // The day after, the story has gone on.
        quests.ClearAllQuests();
        quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(_game.Host.Assets.Get<QuestSO>("quests/story/M05")!, _game.Host.Texts), QuestStatus.Completed);
        Get<TimeManager>().SetTimeAndDay(22f, 2);
        _game.Seconds(1.0);
        Get<TimeManager>().SetTimeAndDay(8f, 3);
        _game.Seconds(1.0);
        Assert.True(IsAsked());
    }

    [Fact]
    public void Two_weeks_go_by_and_nobody_is_lost()
    {
        _game.InTheStreet();
        List<string> faults = [];
        for (int day = 1; day <= 14; day++)
        {
            // Four hours on 14 days make 56 looks at the town. The last hour, 22, lets the next
            // day begin with a night behind it.
            foreach (float hour in (float[])[8f, Afternoon, Evening, 22f])
            {
                Get<TimeManager>().SetTimeAndDay(hour, day);
                Spawner.RefreshNPCs();
                _game.Seconds(0.1);
                // Refreshed a second time after a moment of running game, so what the first
                // refresh began has settled before people are counted.
                Spawner.RefreshNPCs();
                List<SocialNPC> people = [];
                _game.Host.World.FindAll(people);
                faults.AddRange(people.GroupBy(person => person.NPCId).Where(group => group.Count() > 1).Select(group => $"day {day}, {hour}: {group.Key} twice"));
                foreach (NPCDataSO friend in Everybody)
                {
                    // A friend is due when his day gives him a place, that place is found, its
                    // scene is loaded and no quest holds him. Otherwise his absence is right.
                    bool isDue = Spawner.WhereIs(friend) is { } entry && Get<QuestPlaces>().Find(entry.near, entry.at) is { } spot && _game.Host.World.GetScene(spot.Scene) != null && !Get<QuestWorldSpawner>().Holds(friend.npcId);
                    // Works both ways: somebody due who isn't there is missing, somebody there who
                    // isn't due is left over.
                    if (isDue != people.Exists(person => person.NPCId == friend.npcId))
                    {
                        faults.Add($"day {day}, {hour}: {friend.npcId} {(isDue ? "is missing" : "is left over")}");
                    }
                }
            }
        }

        Assert.Empty(faults.Concat(_game.Errors));
    }

    /// <summary>Pavements take two fifths of a street at most.</summary>
    private static bool IsOnRoadway(TownPlaces.Street street, Vector3 place) => street.points.Zip(street.points.Skip(1)).Any(part =>
    {
        // Measures, seen from above, how far the place is from this stretch of the street's middle
        // line. With two fifths for pavements the roadway has three, so its edge lies 0.3 of the
        // width from the middle: 3 m in a street of 10 m.
        Vector3 way = Maths.Level(part.Second - part.First), from = Maths.Level(place - part.First);
        float along = Math.Clamp(Vector3.Dot(from, way) / way.LengthSquared(), 0f, 1f);
        return (from - way * along).Length() < street.width * 0.3f;
    });

    private static float Distance(Vector3 a, Vector3 b, Vector3 c, Vector3 point)
    {
        float nearest = float.PositiveInfinity;
        // Tries points spread over the triangle, u along one side and v along the other, with u +
        // v up to 1 to stay inside it. The result is an estimate that is never below the true
        // distance, coarser the larger the triangle is.
        for (float u = 0f; u <= 1f; u += 0.1f)
        {
            for (float v = 0f; u + v <= 1f; v += 0.1f)
            {
                nearest = MathF.Min(nearest, Vector3.Distance(a + (b - a) * u + (c - a) * v, point));
            }
        }

        return nearest;
    }

    private T Get<T>() where T : class => _game.Host.Services.Resolve<T>()!;

    /// <summary>Brings the player before a friend.</summary>
    private SocialNPC Meet(string who, float hour)
    {
        Get<TimeManager>().SetTime(hour);
        // The friend has to be due at this hour. If his day has no entry for it, WhereIs returns
        // null and the next line fails.
        NPCScheduleEntry entry = Spawner.WhereIs(Everybody.Find(friend => friend.npcId == who)!)!;
        QuestPlaces.Spot spot = Get<QuestPlaces>().Find(entry.near, entry.at)!.Value;
        Player.Teleport(spot.Position - Vector3.UnitZ, Quaternion.Identity);
        // The player goes there first, because his being there is what brings the scene in.
        // Refreshing before it is loaded would find no place to put the friend.
        _game.Until(() => _game.Host.World.GetScene(spot.Scene) != null);
        Spawner.RefreshNPCs();
        // Waits until the friend stands still and the player is within his reach, so the caller
        // can use Interact at once.
        _game.Until(() => Spawner.GetSpawnedNPC(who)?.GetBelow<SocialNPC>() is { IsPlayerInRange: true, IsWalking: false });
        return Spawner.GetSpawnedNPC(who)!.GetBelow<SocialNPC>()!;
    }
}
