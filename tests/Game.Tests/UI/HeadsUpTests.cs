/*
 * Plays the street and checks what lies over the picture: prompts, arrows, banners, news, quest
 * signs, and the pages after a victory or a defeat. A test changes something through a service, a
 * key or an object placed in the world, lets frames pass with Frames, Seconds or Until, and then
 * reads texts, alphas and positions. Nothing on the display can be read before those frames have
 * run, and many waits are chosen to fall just before or after a limit. Where a sign must fit a
 * spot in the world, the spot is projected through the main camera and compared in units of the
 * window.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Watching;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Trees;
using Corvane.Game.UI;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI.Display;
using Corvane.Game.UI.Map;
using Corvane.Game.UI.Phone;
using Corvane.Play;

namespace Corvane.Game.Tests.UI;

public sealed class HeadsUpTests : IDisposable
{
    /// <summary>
    /// Each test, and each row of data, runs on its own instance and so in a newly opened game.
    /// Quests, clock and language can be changed without putting anything back.
    /// </summary>
    private readonly OpenGame _game = new OpenGame().InTheStreet();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void The_prompt_names_the_place_in_the_language_of_the_moment_and_rests_while_the_display_is_hidden()
    {
        Label prompt = _game.The<InteractableUI>().interactText!;
        _game.Screens.SetInteractableUIText("House", InteractionType.TELEPORT);
        Assert.Contains("Home", prompt.Text);
        // The label has to follow the change of language by itself, as no new text is set in
        // between.
        _game.Host.Texts.SetLanguage(1);
        Assert.Contains("Rumah", prompt.Text);
        _game.Screens.SetInteractableUIText("whatever", InteractionType.SHOP);
        Assert.Contains("Rumah", prompt.Text);

        // An empty place at the head of the list must not keep the hiding from the panels behind
        // it. Each of them has to end up invisible and let clicks through.
        _game.The<UIManager>().playerHud.Insert(0, null);
        _game.Screens.ShowPlayerHUD(false);
        _game.Screens.SetInteractableUIText("School", InteractionType.TELEPORT);
        Assert.Contains("Rumah", prompt.Text);
        Assert.All(_game.The<UIManager>().playerHud, panel => Assert.True(panel is null or { Alpha: 0f, BlocksClicks: false }));
        _game.Screens.ShowPlayerHUD(true);
        _game.Screens.SetInteractableUIText("School", InteractionType.TELEPORT);
        Assert.Contains("SMA Harapan", prompt.Text);
    }

    /// <summary>A chapter's page comes before the street: until the key has put it away there is nothing to press, and nobody walks behind it.</summary>
    [Fact]
    public void Whoever_reads_a_chapters_page_stands_until_he_has_put_it_away()
    {
        PlayerManager player = _game.Service<PlayerRegistry>().PlayerManager!;
        Vector3 stands = player.Transform.Position;
        // Stands straight ahead of the player and well within reach, so that a prompt would be
        // there if the page did not suppress it.
        Asked asked = Interactable.Place<Asked>(_game.Host.World.Persistent, "Somebody", stands + Maths.Level(_game.Host.Cameras.Main!.Transform.Forward), 0f, static place => place.interactionType = InteractionType.DIALOGUE, reach: 5f);
        InteractableUI prompt = _game.The<InteractableUI>();
        _game.Until(() => prompt is { IsActiveAndEnabled: true, Transform.LocalScale.X: > 0.9f });
        _game.Screens.ShowStory(new StoryBanner("CHAPTER 2", "Old Friends", "Somebody owes somebody something.", ["intan"]));
        // This Enter comes too early: the page must still want to be read, and holding W for a
        // second must move nobody. The Enter after that walk puts the page away, and then the
        // prompt is back and the same key moves the player by more than half a metre.
        _game.Seconds(0.3);
        _game.Press(Key.Enter);
        Walk();
        Assert.Equal((true, false), (_game.The<DayTransitionUI>().IsToBeRead, prompt is { IsActiveAndEnabled: true, Transform.LocalScale.X: > 0f }));
        Assert.Equal(0f, Vector3.Distance(stands, player.Transform.Position), 0.05f);
        _game.Press(Key.Enter);
        _game.Seconds(0.5);
        Assert.Equal((false, true), (_game.The<DayTransitionUI>().IsToBeRead, prompt is { IsActiveAndEnabled: true, Transform.LocalScale.X: > 0.9f }));
        Assert.Same(asked, _game.Service<PlacesInReach>().Offered);
        Walk();
        Assert.True(Vector3.Distance(stands, player.Transform.Position) > 0.5f);

        void Walk()
        {
            _game.Host.Devices.Set(Key.W, true);
            _game.Seconds(1.0);
            _game.Host.Devices.Set(Key.W, false);
        }
    }

    /// <summary>Among several people nobody should have to guess whom the key means.</summary>
    [Theory]
    [InlineData(-0.9f, 1.2f, false)]
    [InlineData(0.9f, 1.2f, false)]
    [InlineData(0f, 1.6f, false)]
    [InlineData(0f, 0f, true)]
    public void The_prompt_hangs_over_the_one_it_speaks_of(float aside, float ahead, bool isPlayerHimself)
    {
        SceneCamera eye = _game.Host.Cameras.Main!;
        Transform player = _game.The<PlayerStats>().Transform;
        Vector3 forward = Maths.Normalize(Maths.Level(eye.Transform.Forward)), right = Maths.Normalize(Maths.Level(eye.Transform.Right));
        // Ahead and aside are measured along the level directions of the camera, not of the
        // player, so a positive aside lies to the right in the picture.
        Vector3 stands = player.Position + forward * ahead + right * aside;
        Asked asked = Interactable.Place<Asked>(_game.Host.World.Persistent, "Somebody", stands, 0f, place => place.interactionType = InteractionType.DIALOGUE, reach: 5f);
        _game.Seconds(1.5);
        Assert.Same(asked, _game.Service<PlacesInReach>().Offered);

        Rectangle sign = _game.The<InteractableUI>().interactText!.Rectangle;
        Vector2 window = sign.Above!.Size;
        Vector3 head = eye.View.ToShare(stands + Vector3.UnitY * 1.75f, window.X / window.Y);
        if (isPlayerHimself)
        {
            // With the other one standing where the player is, the sign has to clear him: its left
            // edge lies more than 50 units to the right of the middle.
            Assert.True(sign.Offset.X - sign.Width * 0.5f > 50f);
        }
        else
        {
            // ToShare gives parts of the window, while the offset of the sign counts sideways from
            // the middle. A share of 0.75 in a window 1000 wide is thus an offset of 250. Upwards
            // both count from the same edge, so there is nothing to subtract, and the sign may
            // hang 0 to 120 units over the head.
            Assert.InRange(sign.Offset.X - (head.X - 0.5f) * window.X, -5f, 5f);
            Assert.InRange(sign.Offset.Y - head.Y * window.Y, 0f, 120f);
        }
    }

    /// <summary>His motorcycle stands between him and the lens: no arrow leads past him to the other side.</summary>
    [Theory]
    [InlineData(-0.3f)]
    [InlineData(-0.15f)]
    [InlineData(0.15f)]
    [InlineData(0.3f)]
    public void An_arrow_points_to_where_the_thing_is_seen(float aside)
    {
        SceneCamera eye = _game.Host.Cameras.Main!;
        Transform player = _game.The<PlayerStats>().Transform;
        // Against the view direction, so the thing is nearer to the lens than the player and
        // slightly to one side of him.
        Vector3 stands = player.Position - Maths.Normalize(Maths.Level(eye.Transform.Forward)) * 1.4f + Maths.Normalize(Maths.Level(eye.Transform.Right)) * aside;
        Asked asked = Interactable.Place<Asked>(_game.Host.World.Persistent, "Something", stands, 0f, static place => place.interactionType = InteractionType.INTERACT, reach: 5f);
        _game.Seconds(1.5);
        Assert.Same(asked, _game.Service<PlacesInReach>().Offered);
        Label prompt = _game.The<InteractableUI>().interactText!;
        Vector2 window = prompt.Rectangle.Above!.Size;
        bool isLeft = eye.View.ToShare(stands, window.X / window.Y).X < eye.View.ToShare(player.Position, window.X / window.Y).X;
        // Left and right are decided by where the two appear in the picture. Only the arrow to the
        // wrong side is forbidden; a prompt without an arrow passes as well.
        Assert.DoesNotContain(isLeft ? "arrow-right" : "arrow-left", prompt.Text, StringComparison.Ordinal);
    }

    /// <summary>In the corners hang the clock and the steps of a quest: what they keep down stands beside a face, not on it.</summary>
    [Theory]
    [InlineData(2.2f, 25f)]
    [InlineData(2.2f, 35f)]
    [InlineData(-2.2f, 35f)]
    [InlineData(3.2f, 35f)]
    public void The_prompt_covers_no_face(float aside, float pitch)
    {
        // The pitch decides how high a face appears in the picture, and thus whether the sign
        // meets what hangs in the corners. It needs a second to settle before the camera is used
        // to place anybody.
        _game.The<PlayerCameraController>().SetPitch(pitch);
        _game.Seconds(1.0);
        SceneCamera eye = _game.Host.Cameras.Main!;
        Vector3 stands = _game.The<PlayerStats>().Transform.Position + Maths.Normalize(Maths.Level(eye.Transform.Forward)) * 1.5f + Maths.Normalize(Maths.Level(eye.Transform.Right)) * aside;
        Interactable.Place<Asked>(_game.Host.World.Persistent, "Somebody", stands, 0f, place => place.interactionType = InteractionType.DIALOGUE, reach: 8f);
        _game.Seconds(1.5);
        Rectangle sign = _game.The<InteractableUI>().interactText!.Rectangle;
        Vector2 window = sign.Above!.Size;
        Vector3 face = eye.View.ToShare(stands + Vector3.UnitY * 1.62f, window.X / window.Y);
        var off = new Vector2(sign.Offset.X - (face.X - 0.5f) * window.X, sign.Offset.Y - face.Y * window.Y);
        Assert.Equal("Somebody", _game.Service<PlacesInReach>().Offered?.Name);
        // The face must be in the picture and in front of the lens, or the test would pass without
        // showing anything. Being clear on one axis is enough: a sign 200 wide and 60 high is off
        // the face when its middle is 120 to the side, even at the same height.
        Assert.True(face is { X: > 0f and < 1f, Z: > 0f } && (MathF.Abs(off.X) > sign.Width * 0.5f || MathF.Abs(off.Y) > sign.Height * 0.5f), $"{off} from the face at {face}");
    }

    /// <summary>Somebody stands between the player and what the key means: the sign is neither on his face nor restless.</summary>
    [Theory]
    [InlineData(0.5f)]
    [InlineData(1.2f)]
    [InlineData(-0.8f)]
    public void The_prompt_hangs_still_beside_the_faces_of_others(float aside)
    {
        SceneCamera eye = _game.Host.Cameras.Main!;
        Transform player = _game.The<PlayerStats>().Transform;
        Vector3 forward = Maths.Normalize(Maths.Level(eye.Transform.Forward)), right = Maths.Normalize(Maths.Level(eye.Transform.Right));
        // Stands at 1.2 metres, with the thing behind him at 2 metres and a little further out, so
        // that his head comes close to where the sign would hang.
        SceneObject other = _game.Host.World.Copy(_game.Host.Assets.Get<Template>("people/sparring")!, null, player.Position + forward * 1.2f + right * aside, Quaternion.Identity);
        Interactable.Place<Asked>(_game.Host.World.Persistent, "Something", player.Position + forward * 2f + right * aside * 1.2f, 0f, static place => place.interactionType = InteractionType.INTERACT, reach: 5f);
        _game.Seconds(3.0);
        Rectangle sign = _game.The<InteractableUI>().interactText!.Rectangle;
        // The place after three seconds is the measure for the next 30 frames: the sign may stray
        // no more than 6 units from it, so slow drifting is caught as well as trembling.
        Vector2 window = sign.Above!.Size, hung = sign.Offset;
        for (int i = 0; i < 30; i++)
        {
            _game.Frames();
            // The head is looked up anew in each frame because the person is animated and moves
            // it.
            Vector3 face = eye.View.ToShare(other.Get<ClipPlayer>()!.SocketOf(Bone.Head).Transform.Position + Vector3.UnitY * 0.1f, window.X / window.Y);
            var off = new Vector2(sign.Offset.X - (face.X - 0.5f) * window.X, sign.Offset.Y - face.Y * window.Y);
            Assert.True(MathF.Abs(off.X) > sign.Width * 0.5f || MathF.Abs(off.Y) > sign.Height * 0.5f, $"{off} from the face at {face}");
            Assert.InRange(Vector2.Distance(sign.Offset, hung), 0f, 6f);
        }
    }

    [Fact]
    public void What_works_on_the_player_stands_there_once_a_kind_until_it_ends()
    {
        BuffIndicatorUI row = _game.The<BuffIndicatorUI>();
        PlayerStats player = _game.The<PlayerStats>();
        var shown = new List<ActiveBuff>();
        player.ApplyBuff(ItemEffectType.STRENGTH_BUFF, 5f, 2f, null);
        player.ApplyBuff(ItemEffectType.SPEED_BUFF, 1f, 4f, null);
        player.ApplyBuff(ItemEffectType.STRENGTH_BUFF, 5f, 6f, null);
        // Strength is given for 2 and for 6 seconds, speed for 4. Collapse leaves one entry a
        // kind, in the order in which the kinds first came, and strength keeps the 6. With room
        // for a single entry it is strength that stays.
        BuffIndicatorUI.Collapse(player.ActiveBuffs, 4, shown);
        Assert.Equal([(ItemEffectType.STRENGTH_BUFF, 6f), (ItemEffectType.SPEED_BUFF, 4f)], shown.Select(buff => (buff.Type, buff.Duration)));
        BuffIndicatorUI.Collapse(player.ActiveBuffs, 1, shown);
        Assert.Equal(6f, shown.Single().Duration);
        _game.Frames();
        Assert.Equal(2, row.ShownCount);
        // After 5 seconds speed has run out and strength has not; 2 more end that too.
        _game.Seconds(5.0);
        Assert.Equal(1, row.ShownCount);
        _game.Seconds(2.0);
        Assert.Equal(0, row.ShownCount);
    }

    /// <summary>Whoever is seen needs no arrow, and each of the others has one.</summary>
    [Fact]
    public void An_arrow_leads_to_whoever_hits_from_outside_the_picture()
    {
        PlayerStats player = _game.The<PlayerStats>();
        SceneCamera eye = _game.Host.Cameras.Main!;
        // All three stand on the line of view, at 3 metres in front and at 9 and 10 metres behind.
        // The one called beside is therefore also out of the picture.
        Transform ahead = Somebody(3f), behind = Somebody(-9f), beside = Somebody(-10f);
        _game.Service<ICombatModeService>().EnterCombatImmediate();
        _game.Frames(2);
        // The count after each blow: none for the one who is seen, one for the first behind, still
        // one when he hits again, and two when another joins in.
        Assert.Equal([0, 1, 1, 2], new[] { ahead, behind, behind, beside }.Select(attacker =>
        {
            player.TakeDamage(new HitData { DamageAmount = 1f, IsUnblockable = true, Attacker = attacker });
            _game.Frames();
            return _game.The<HitMarkers>().Count;
        }));
        _game.Seconds(1.3);
        Assert.Equal(0, _game.The<HitMarkers>().Count);

        Transform Somebody(float metres)
        {
            Transform somebody = _game.Host.World.Create("Somebody").Transform;
            somebody.Position = player.Transform.Position + Maths.Normalize(Maths.Level(eye.Transform.Forward)) * metres;
            return somebody;
        }
    }

    /// <summary>Before he strikes, and only as long as he isn't seen.</summary>
    [Fact]
    public void The_edge_of_the_picture_warns_of_whoever_strikes_next_behind_it()
    {
        _game.Service<EnemySpawner>().Challenge("gembul, ipul, wawan");
        EnemyAIManager director = _game.The<EnemyAIManager>();
        PlayerCameraController look = _game.The<PlayerCameraController>();
        HitMarkers edge = _game.The<HitMarkers>();
        // Starts from a moment when the next attacker is known and nothing warns of him. The view
        // is then turned right away from him, so a warning can only come from that turn.
        _game.Until(() => director.Next != null && edge.Coming == null);
        Vector3 way = director.Next!.Transform.Position - _game.The<PlayerStats>().Transform.Position;
        look.SetYaw(Maths.Yaw(way) + 180f);
        _game.Until(() => edge.Coming != null, 1.5);
        Assert.Same(director.Next, edge.Coming);
        _game.Until(() => edge.Coming == null);
    }

    /// <summary>He may strike at the air as often as he likes: the last one stands far behind his back.</summary>
    [Fact]
    public void Whoever_has_lost_his_opponent_is_turned_to_him()
    {
        _game.Service<EnemySpawner>().Challenge("gembul");
        EnemyAIManager director = _game.The<EnemyAIManager>();
        _game.Until(() => director.Next != null);
        // Taken once from the first view. If it were worked out in each frame it would turn with
        // the camera and always stay behind it.
        Vector3 player = _game.The<PlayerStats>().Transform.Position, far = player - Maths.Level(_game.Host.Cameras.Main!.View.Forward) * 12f;
        _game.The<SparringPartner>().Object.SetActive(false);
        for (int i = 0; i < 300; i++)
        {
            foreach (EnemyAI enemy in director.GetActiveEnemies())
            {
                // Put back before each frame, because they would otherwise walk up to the player
                // and come into view by themselves.
                enemy.Transform.Position = far;
            }

            _game.Frames();
        }

        // The angle was about 180 degrees at the beginning, so 35 or less means that the view has
        // been turned to them.
        Assert.InRange(Maths.Angle(Maths.Level(_game.Host.Cameras.Main.View.Forward), Maths.Level(far - player)), 0f, 35f);
    }

    /// <summary>What comes of a key can't wait until other news have been read. Those that can come again.</summary>
    [Fact]
    public void A_key_is_answered_though_news_stand_there()
    {
        const string News = "Done for today";
        // With this flag set the phone key has only a refusal to show, which has to push in front
        // of the news that stand there.
        _game.Service<SaveSystemManager>().SetGameFlag(PhoneOpener.AwayFlag, true);
        _game.Screens.ShowLeaderboardToast(News, true);
        _game.Until(() => Read() == News);
        _game.Press(Key.P);
        _game.Seconds(0.5);
        Assert.Equal(_game.Host.Texts.Get("PHONE_NONE"), Read());
        // The news that were pushed aside must return by themselves once the answer has had its
        // time.
        _game.Until(() => Read() == News, 10.0);

        string? Read() => _game.The<UIManager>().News?.Object.GetBelow<Label>(true)?.Text;
    }

    [Theory]
    [InlineData("Level 4")]
    [InlineData("Done for today: Fourteen Dogs Called Boss\nExperience +690  ·  Gold +2,000")]
    public void News_keep_between_his_health_and_the_clock(string news)
    {
        _game.Screens.ShowLeaderboardToast(news);
        _game.Seconds(1.0);
        Area read = _game.The<UIManager>().News!.ScreenArea, clock = ((Rectangle)_game.The<ClockUI>().Transform).ScreenArea, health = _game.The<PlayerStatsUI>().health!.Rectangle.ScreenArea;
        // Both edges are compared, so that a long text of two lines can't grow into either
        // neighbour. The short one is the ordinary case.
        Assert.True(read.Left > health.Right && read.Right < clock.Left, $"{read} between {health} and {clock}");
    }

    [Fact]
    public void The_cursor_is_free_exactly_while_there_is_something_to_click()
    {
        _game.Frames();
        Assert.False(_game.User.IsCursorFree);
        // Three ways lead to a free cursor or back: hiding the display, opening the map with its
        // key, and closing it with that key or with Escape. The cursor has to agree with the map
        // after each of them.
        _game.Screens.ShowPlayerHUD(false);
        _game.Frames();
        Assert.True(_game.User.IsCursorFree);
        _game.Screens.ShowPlayerHUD(true);
        _game.Press(Key.M);
        Assert.True(_game.User.IsCursorFree && _game.The<MiniMapManager>().IsExpanded);
        _game.Press(Key.M);
        Assert.False(_game.User.IsCursorFree || _game.The<MiniMapManager>().IsExpanded);
        _game.Press(Key.M);
        _game.Press(Key.Escape);
        Assert.False(_game.User.IsCursorFree || _game.The<MiniMapManager>().IsExpanded);
    }

    [Fact]
    public void A_day_begins_with_its_name_and_a_later_one_replaces_it()
    {
        DayTransitionUI banner = _game.The<DayTransitionUI>();
        TimeManager time = _game.Service<TimeManager>();
        // Sets the clock just before midnight, so that the day turns by itself within a few frames
        // and the banner comes the natural way.
        time.SetTimeAndDay(23.999f, 7);
        _game.Until(() => time.CurrentDay == 8);
        _game.Seconds(0.7);
        Assert.Equal(("MONDAY", "Night", 1f), (banner.dayText!.Text, banner.todText!.Text, banner.canvasGroup!.Alpha));
        float rest = banner.dayTextRect!.Offset.X;
        time.SetTime(8f);
        // Going back from 8 to 7 counts as passing midnight, so this begins the next day, Tuesday,
        // while the banner for Monday is still up.
        time.SetTime(7f);
        _game.Seconds(1.5);
        Assert.Equal(("TUESDAY", "Morning", 1f), (banner.dayText.Text, banner.todText.Text, banner.canvasGroup.Alpha));
        // A banner that cuts off another must come to rest at the same place, and not start from
        // wherever the first had got to.
        Assert.Equal(rest, banner.dayTextRect.Offset.X, 0.5f);
        _game.Seconds(1.2);
        Assert.Equal((0f, false), (banner.canvasGroup.Alpha, banner.canvasGroup.BlocksClicks));
    }

    [Fact]
    public void A_day_that_begins_with_a_talk_waits_for_its_end()
    {
        DayTransitionUI banner = _game.The<DayTransitionUI>();
        TimeManager time = _game.Service<TimeManager>();
        time.SetTimeAndDay(23.999f, 3);
        _game.Until(() => time.CurrentDay == 4);
        _game.Seconds(0.3);
        Assert.True(banner.canvasGroup!.Alpha > 0f);
        DialogueTreeController talk = _game.Service<Talks>().Start("tini");
        // The talk hides the banner completely and frees the clicks. The banner must not be used
        // up by this: once the talk has stopped it is there again in full.
        _game.Seconds(0.5);
        Assert.Equal((0f, false), (banner.canvasGroup.Alpha, banner.canvasGroup.BlocksClicks));
        talk.Stop(false);
        _game.Seconds(0.7);
        Assert.Equal(("THURSDAY", 1f), (banner.dayText!.Text, banner.canvasGroup.Alpha));

        // So does a chapter's title, which is still a title afterwards.
        _game.Screens.ShowStory(new StoryBanner("CHAPTER 1", "New Kid", "Somebody owes somebody something.", ["intan"]));
        _game.Seconds(0.3);
        talk = _game.Service<Talks>().Start("tini");
        _game.Seconds(0.5);
        Assert.Equal(0f, banner.canvasGroup.Alpha);
        talk.Stop(false);
        _game.Seconds(0.7);
        Assert.Equal(("CHAPTER 1", "New Kid", 1f), (banner.dayText.Text, banner.todText!.Text, banner.canvasGroup.Alpha));
    }

    [Theory]
    [InlineData(0.5, false)]
    [InlineData(30.0, true)]
    public void Whoever_was_away_reads_who_wants_what(double hours, bool isTold)
    {
        DayTransitionUI banner = _game.The<DayTransitionUI>();
        SaveSystemManager saves = _game.Service<SaveSystemManager>();
        QuestManager quests = _game.Service<QuestManager>();
        quests.ClearAllQuests();
        quests.StartQuest("M11");
        // The banner of the quest that was just started has to be gone, or it would be taken for
        // the one under test.
        _game.Until(() => !banner.IsShown);
        SaveData record = saves.GetSaveData()!;
        record.Profile.lastSaveDate = "some evening";
        // Moves the last save back by the given hours, written in the format that the record uses.
        // Half an hour away must tell nothing, 30 hours must bring the story.
        record.Daily.saveTimestamp = _game.Host.Calendar.UtcNow.AddHours(-hours).ToString(SaveData.TimestampFormat, CultureInfo.InvariantCulture);
        saves.NotifyReloadFromSave();
        // Comes after the reload has been announced, so the quests report themselves when the
        // changed record is already in force.
        quests.TriggerOnQuestsLoadedFromSave();
        _game.Seconds(0.7);
        Assert.Equal((isTold, isTold), (banner.IsShown, banner.story!.Object.IsActive));
        if (isTold)
        {
            Assert.Contains("Rizky", banner.storyText!.Text);
            Assert.Equal(["anton", "yoga", "kevin", "rizky"], banner.faces.Select(static face => face.Person));
        }
    }

    [Fact]
    public void The_day_takes_its_time_at_every_frame_rate_and_in_a_break()
    {
        DayTransitionUI banner = _game.The<DayTransitionUI>();
        var places = new List<float>();
        foreach ((int rate, bool isPaused) in ((int, bool)[])[(20, false), (60, true), (240, false)])
        {
            _game.Registry.SetPaused(isPaused);
            banner.Play(new StoryBanner("FRIDAY", "Night"));
            int frames = 0;
            // Clicks are blocked as long as the banner runs. The second condition ends the loop
            // after three seconds if it never lets go.
            while (banner.canvasGroup!.BlocksClicks && frames < 3 * rate)
            {
                _game.Host.Frame(1.0 / rate);
                // Two fifths of a second, whatever the rate: frame 8 of 20, 24 of 60 or 96 of 240.
                // The banner must be at the same place in all three, and in the paused run too.
                if (++frames == rate * 2 / 5)
                {
                    places.Add(banner.dayTextRect!.Offset.X);
                }
            }

            // The end can only be noticed on a whole frame, so one frame is added to the upper
            // limit: at 20 a second it is 2.631.
            Assert.InRange((double)frames / rate, 2.579, 2.581 + 1.0 / rate);
        }

        Assert.Equal(places[1], places[0], 1f);
        Assert.Equal(places[1], places[2], 1f);
    }

    [Fact]
    public void The_rim_glows_red_while_health_is_low_and_the_player_stands()
    {
        PlayerStatsUI panel = _game.The<PlayerStatsUI>();
        Image rim = panel.lowHealthVignette!;
        Assert.True(panel.health!.IsActiveAndEnabled);
        panel.SetMaxHealth(100f);
        panel.UpdateHealth(25f);
        // A quarter of the health gives a peak of about 0.2, and a single point one of about 0.55.
        // The less is left, the stronger the glow.
        Assert.InRange(Strongest(1.2), 0.19f, 0.221f);
        panel.UpdateHealth(1f);
        Assert.InRange(Strongest(1.2), 0.5f, 0.551f);
        panel.SetStatsUIVisibility(false);
        _game.Seconds(0.6);
        Assert.False(rim.Enabled);
        panel.SetStatsUIVisibility(true);
        // No health at all is not low health: the rim goes out, just as it does when the panel is
        // hidden.
        panel.UpdateHealth(0f);
        _game.Seconds(0.6);
        Assert.False(rim.Enabled);

        float Strongest(double seconds)
        {
            // First lets the change of health take effect, then keeps the highest alpha of the
            // following frames, since a single frame might catch the glow at a weaker moment.
            _game.Seconds(0.6);
            float strongest = 0f;
            for (int i = 0; i < seconds * 60; i++)
            {
                _game.Frames();
                strongest = Math.Max(strongest, rim.Color.A);
            }

            return strongest;
        }
    }

    /// <summary>One blow can end two: each is read, and each lets its story go on. A press that was meant for a door turns no page.</summary>
    [Fact]
    public void Quests_that_end_together_are_told_one_after_the_other()
    {
        QuestManager quests = _game.Service<QuestManager>();
        quests.StartQuest("S08");
        // Read before the quests end, in the order in which the pages are expected.
        string[] titles = [quests.GetQuest("M01")!.title, quests.GetQuest("S08")!.title];
        quests.CompleteQuestById("M01");
        quests.CompleteQuestById("S08");
        foreach (string title in titles)
        {
            _game.Seconds(0.9);
            // Comes 0.9 seconds after the page and must not turn it: the same title still has to
            // be there 0.6 seconds later. The second Enter, at about 1.5 seconds, does turn it.
            _game.Press(Key.Enter);
            _game.Seconds(0.6);
            Assert.Equal(title, _game.The<VictoryScreenUI>().questTitleText!.Text);
            // M02 follows from M01 only when the first page has been put away. It is thus not
            // active while that page is read, and active on the second.
            Assert.Equal(title != titles[0], quests.IsQuestActive("M02"));
            _game.Press(Key.Enter);
        }

        _game.Until(() => !_game.The<VictoryScreenUI>().IsActiveAndEnabled);
    }

    /// <summary>A fight ends in the middle of a row of blows, quick ones or slow ones, and what comes then wants to be read.</summary>
    [Theory]
    [InlineData(0.2, true)]
    [InlineData(0.6, true)]
    [InlineData(0.9, true)]
    [InlineData(0.2, false)]
    [InlineData(0.6, false)]
    [InlineData(0.9, false)]
    public void Nobody_who_strikes_on_loses_the_page_after_a_fight(double between, bool isWon)
    {
        Component page = isWon ? _game.The<VictoryScreenUI>() : _game.The<GameOverUI>();
        // The blows begin before the page does, so that it opens in the middle of the rhythm.
        Strike(2.0);
        if (isWon)
        {
            _game.Service<QuestManager>().CompleteQuestById("M01");
        }
        else
        {
            _game.The<GameOverUI>().Show(() => { }, null);
        }

        Assert.True(page.IsActiveAndEnabled);
        // The page has to withstand this hammering, the one after a defeat for longer. Only after
        // a rest of another 1.2 seconds does Enter close it.
        Strike(isWon ? 1.3 : 4.0);
        Assert.True(page.IsActiveAndEnabled);
        _game.Seconds(1.2);
        _game.Press(Key.Enter);
        _game.Until(() => !page.IsActiveAndEnabled);

        void Strike(double seconds)
        {
            // Real time is used, since the game's own clock can stand still behind a page. The end
            // is drawn forward by one interval, so that the last pause doesn't run past the given
            // time: with 2.0 and 0.9 no blow begins later than 1.1.
            for (double end = _game.Host.Time.RealNow + seconds - between; _game.Host.Time.RealNow < end;)
            {
                _game.Press(Key.Enter);
                _game.Seconds(between);
            }
        }
    }

    [Fact]
    public void Nobody_cheers_before_a_quiet_ending_is_over()
    {
        QuestManager quests = _game.Service<QuestManager>();
        DialogueNotices talk = _game.Service<DialogueNotices>();
        VictoryScreenUI screen = _game.The<VictoryScreenUI>();
        quests.StartQuest("M05");
        quests.CompleteQuestById("M05");
        // Waits for whichever comes first, and the next line insists that it was the talk.
        _game.Until(() => talk.Running != null || screen.IsActiveAndEnabled);
        Assert.False(screen.IsActiveAndEnabled);
        // The same key leads through the talk until the page opens. The page must survive it, as
        // its title is read afterwards.
        _game.Until(() =>
        {
            // Whoever hammers turns no page that opens by itself.
            _game.Press(Key.Enter);
            _game.Seconds(0.6);
            return screen.IsActiveAndEnabled;
        });
        Assert.Null(talk.Running);
        Assert.Equal(quests.GetQuest("M05")!.title, screen.questTitleText!.Text);
    }

    /// <summary>Some have steps that are longer than half the paper.</summary>
    [Theory]
    [InlineData("M12", 0)]
    [InlineData("M16", 0)]
    [InlineData("M16", 1)]
    public void All_steps_of_a_finished_quest_fit_on_the_paper_beside_each_other(string quest, int language)
    {
        _game.Host.Texts.SetLanguage(language);
        QuestManager quests = _game.Service<QuestManager>();
        quests.StartQuest(quest);
        quests.CompleteQuestById(quest);
        _game.Seconds(1.0);
        VictoryScreenUI screen = _game.The<VictoryScreenUI>();
        Label left = screen.objectiveText!, right = screen.moreText!;
        // If everything stood in the left column, the comparison below would prove nothing.
        Assert.NotEmpty(right.Text);
        // Uses the width of the text itself and not that of its box: the left one must end before
        // the right one begins, and the right one before the edge of the paper.
        Assert.True(left.Rectangle.Offset.X + left.ContentWidth < right.Rectangle.Offset.X);
        Assert.InRange(right.Rectangle.Offset.X + right.ContentWidth, 0f, right.Rectangle.Above!.Width);
    }

    [Fact]
    public void The_display_goes_out_with_the_lamps_and_comes_back_for_whoever_fights()
    {
        TownLamps lamps = _game.Service<TownLamps>();
        // The map is found by its place, second from the end, so the order of the panels matters
        // here.
        Group map = _game.The<QuietDisplay>().panels[^2], kite = _game.The<QuestKite>().Get<Group>()!;
        Assert.Equal((0f, 1f), Shown(1f));

        // The map is in his pocket all the same.
        _game.Press(Key.M);
        Assert.True(_game.The<MiniMapManager>().IsExpanded);
        _game.Press(Key.M);
        Assert.False(_game.The<MiniMapManager>().IsExpanded);
        // Hiding the display wins over the lamps: both are gone though nothing is hushed.
        _game.Screens.ShowPlayerHUD(false);
        Assert.Equal((0f, 0f), Shown(0f));
        _game.Screens.ShowPlayerHUD(true);
        Assert.Equal((1f, 1f), Shown(0f));

        (float Map, float Kite) Shown(float hush)
        {
            lamps.Hush = hush;
            // Switched off before the frames run, so that it takes no part in what the given hush
            // does to the display.
            _game.Host.World.Find<LampsGoingOut>()!.Enabled = false;
            _game.Frames(2);
            return (map.Alpha, kite.Alpha);
        }
    }

    [Fact]
    public void The_kite_is_over_what_lies_ahead_and_tells_to_turn_to_what_is_at_the_players_back()
    {
        _game.Service<QuestManager>().SetObjectiveCompleted("M01", "bus");
        Vector3 from = _game.Service<PlayerRegistry>().PlayerManager!.Transform.Position;
        Vector3 ahead = Vector3.Normalize(Maths.Level(_game.Host.Cameras.Main!.View.Forward));
        // One place in front and three behind, from close to far, because something near the
        // player's back is the harder case.
        foreach (float metres in (float[])[3f, -2f, -3.5f, -12f])
        {
            _game.Service<QuestDirectionIndicatorService>().ClaimPosition(this, "M01", null, from + ahead * metres, QuestDirectionIndicatorService.Local + 1);
            _game.Seconds(1.5);
            QuestKite kite = _game.The<QuestKite>();
            // The metres stand on both sides only so that a failure names the distance. What is
            // checked is that the arrow shows exactly for places behind, and the next line adds
            // that the kite then hangs far out at the side.
            Assert.Equal((metres, metres < 0f), (metres, kite.arrow!.Object.IsActive));
            Assert.Equal(metres < 0f, MathF.Abs(kite.kite!.Offset.X) > 600f);
        }
    }

    /// <summary>Below the steps of the quest, as long as they are unfolded, the kite hangs over something else: then it points to its own place.</summary>
    [Fact]
    public void A_kite_that_something_keeps_from_its_place_points_there()
    {
        _game.The<PlayerCameraController>().SetPitch(30f);
        _game.Seconds(1.0);
        Vector3 from = _game.Service<PlayerRegistry>().PlayerManager!.Transform.Position, ahead = Maths.Normalize(Maths.Level(_game.Host.Cameras.Main!.View.Forward));
        _game.Service<QuestManager>().SetObjectiveCompleted("M01", "bus");
        // Turned 46 degrees away from the view and 9 metres off, which puts the kite where the
        // unfolded steps hang.
        _game.Service<QuestDirectionIndicatorService>().ClaimPosition(this, "M01", null, from + Vector3.Transform(ahead, Maths.Turn(-46f)) * 9f, QuestDirectionIndicatorService.Local + 1);
        QuestKite kite = _game.The<QuestKite>();
        Rectangle board = _game.The<ActiveQuestDisplay>().questBoard!;
        _game.Seconds(1.0);
        Assert.Equal((true, true), (board.Object.IsActive, kite.arrow!.Object.IsActive));
        // The kite has given way and hangs entirely below the board, which is why it needs an
        // arrow to its real place.
        Assert.True(kite.kite!.ScreenArea.Top < board.ScreenArea.Bottom);
        // The same claimant now names a place straight ahead. There the kite can hang where it
        // belongs, and the arrow must go.
        _game.Service<QuestDirectionIndicatorService>().ClaimPosition(this, "M01", null, from + ahead * 9f, QuestDirectionIndicatorService.Local + 1);
        _game.Seconds(1.0);
        Assert.False(kite.arrow.Object.IsActive);
    }

    [Fact]
    public void A_sign_that_cannot_rise_over_whoever_hides_its_place_hangs_beside_him_and_not_at_his_feet()
    {
        _game.Seconds(0.5);
        HeadsInView heads = _game.Service<HeadsInView>();
        Vector3 chest = _game.Service<UserInterface>().ToScreen(_game.Service<PlayerRegistry>().PlayerManager!.Transform.Position + Vector3.UnitY * 1.2f);
        Vector2 place = new(chest.X, chest.Y), half = new(20f, 30f);
        HeadsInView.Detour detour = default;
        float aside = 0f;
        // With endless room above, the sign can rise over the head, so there is no need to step
        // aside.
        Assert.Equal(0f, heads.StepAside(place, half, float.PositiveInfinity, ref aside));
        // Now the limit is the height of the sign itself, so it can't rise and must move sideways
        // by more than half its own width.
        float beside = heads.StepAside(place, half, place.Y, ref aside);
        Assert.True(MathF.Abs(beside) > half.X);
        // Seen from the new place nothing is in the way any more. Otherwise the two methods would
        // push the sign back and forth.
        Assert.Equal(0f, heads.PassBy(place + new Vector2(beside, 0f), half, place.Y, ref detour));
    }

    [Fact]
    public void A_step_that_begins_behind_him_leaves_the_view_in_his_hand_and_an_arrow_points_there()
    {
        QuestManager quests = _game.Service<QuestManager>();
        Vector3 from = _game.Service<PlayerRegistry>().PlayerManager!.Transform.Position;
        // Taken once before both steps, so that a turn of the view in the first would still show
        // in the second.
        Vector3 ahead = Vector3.Normalize(Maths.Level(_game.Host.Cameras.Main!.View.Forward));
        Begin("bus", "butini", 8f, false);
        Begin("butini", "orange", -8f, true);

        void Begin(string before, string step, float metres, bool isBehind)
        {
            // Completing the step before makes the named one current, and only then is a place
            // claimed for it.
            quests.SetObjectiveCompleted("M01", before);
            _game.Service<QuestDirectionIndicatorService>().ClaimPosition(this, "M01", step, from + ahead * metres, QuestDirectionIndicatorService.Local + 1);
            _game.Seconds(3);
            Assert.InRange(Maths.Angle(Maths.Level(_game.Host.Cameras.Main!.View.Forward), ahead), 0f, 20f);
            Assert.Equal(isBehind, _game.The<QuestKite>().arrow!.Object.IsActive);
        }
    }

    [Fact]
    public void A_defeat_stops_the_game_and_ends_where_the_story_has_been()
    {
        PlayerStats stats = _game.The<PlayerStats>();
        stats.TakeDamage(100000, true);

        // The first mortal blow leaves one point of health.
        stats.TakeDamage(100000, true);
        _game.Until(() => _game.The<GameOverUI>().IsActiveAndEnabled);
        _game.Seconds(1.0);
        // The game stands still while the page is up, yet the cursor is free and Enter still
        // works.
        Assert.Equal((0f, true), (_game.Host.Time.Scale, _game.User.IsCursorFree));
        Assert.Contains(_game.Service<QuestManager>().GetPriorityActiveQuest()!.title, _game.The<GameOverUI>().questText!.Text);
        _game.Press(Key.Enter);
        // Loading has to be seen to begin first, or the next wait would be over before it had
        // started.
        _game.Until(() => _game.Registry.IsLoading);
        _game.Until(() => !_game.Registry.IsLoading);
        Assert.Equal("City", _game.Registry.CurrentScene!.sceneName);
        _game.Seconds(0.5);
        // The street has been loaded anew, so the player's stats are looked up again instead of
        // asking those from before the defeat.
        stats = _game.The<PlayerStats>();
        Assert.Equal((stats.MaxHealth, 1f, false), (stats.CurrentHealth, _game.Host.Time.Scale, _game.User.IsCursorFree));
    }

    [Fact]
    public void The_list_tells_no_step_too_early_and_folds_to_the_present_one_until_something_changes()
    {
        ActiveQuestDisplay list = _game.The<ActiveQuestDisplay>();
        QuestManager quests = _game.Service<QuestManager>();
        RuntimeQuest quest = quests.GetQuest("M01")!;
        // The steps in their order, each with the count that the folded line shows. Only the third
        // has one.
        foreach ((string step, string count) in ((string, string)[])[("bus", ""), ("butini", ""), ("orange", "0/3")])
        {
            QuestObjective now = quest.GetCurrentObjective(TimeOfDay.Morning)!;
            Assert.Contains(now.description, list.questObjectiveText!.Text);
            // Everything behind the present step is skipped to and compared, so no later
            // description may show up early.
            Assert.DoesNotContain(quest.objectives.SkipWhile(one => one != now).Skip(1), later => list.questObjectiveText.Text.Contains(later.description));
            _game.Seconds(list.foldsAfter + 1.0);
            Assert.Equal((true, false), (list.folded!.Object.IsActive, list.questObjectiveText.Object.IsActive));
            // The pattern leaves the coloured count optional because the first two steps have
            // none. The line below makes it compulsory for "0/3".
            Assert.Matches($"^{now.description}( *<color=[^>]+>{count}</color>)?$", list.foldedText!.Text);
            Assert.Contains(count, list.foldedText.Text);
            quests.SetObjectiveCompleted("M01", step);
            // Completing a step must unfold the list again, and the next round waits for it to
            // fold with the new step.
            _game.Frames(2);
            Assert.Equal((false, true), (list.folded.Object.IsActive, list.questObjectiveText.Object.IsActive));
        }
    }

    /// <summary>
    /// Something to offer the player that has no effect of its own: the tests look at the prompt
    /// and the choice of place, so Act merely reports success.
    /// </summary>
    private sealed class Asked : Interactable
    {
        protected override bool Act() => true;
    }
}
