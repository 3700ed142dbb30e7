/*
 * Plays brawls in another school's yard in a full game, from the start in the city to the way
 * home, and checks pay, saves and the daily challenge. GoThere starts the brawl and waits out the
 * loading, FellEverybody wins it, and IsHome tells when the player is back in the city with no
 * brawl left. Until keeps the game going until its condition holds, so steps that take game time
 * have to be waited for with it. The day comes from _now, which the test of the daily limit moves
 * by hand.
 */
using System.Numerics;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Gangs;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Things;
using Corvane.Game.UI.Dialogs;
using Corvane.Play;

namespace Corvane.Game.Tests.Gangs;

/// <summary>Brawls in other schools' yards, from the bus stop and back, in the real game.</summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class BrawlTests : IDisposable
{
    private readonly OpenGame _game = new OpenGame().InTheStreet();
    /// <summary>
    /// Eight in the evening, four hours before the day changes.
    /// </summary>
    private DateTimeOffset _now = new(2026, 3, 2, 20, 0, 0, TimeSpan.Zero);

    public BrawlTests() => _game.Host.Calendar.Source = () => _now;

    private BrawlManager Brawls => Get<BrawlManager>();

    private SaveModule_Profile Saved => Get<SaveSystemManager>().GetSaveData()!.Profile;

    /// <summary>
    /// Some tests write to this asset before a brawl, which works because the assets hand out the
    /// same object at each call.
    /// </summary>
    private BrawlSO Yard => _game.Host.Assets.Get<BrawlSO>("brawls/bara")!;

    /// <summary>
    /// The city scene alone isn't enough: the brawl's configuration must be gone too, or the next
    /// StartBrawl might still meet the old one.
    /// </summary>
    private bool IsHome => _game is { IsPlayable: true, Registry.CurrentScene.sceneName: "City" } && Brawls.GetCurrentBrawlConfig() == null;

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// The score is 100 for each second left plus 50 for each of the 12 beaten: 250 seconds give
    /// 25000 + 600 = 25600. The time is cut, not rounded, so 59.9 shows as 00:59 and just misses
    /// the C that 60 gets.
    /// </summary>
    [Theory]
    [InlineData(250f, "S", "04:10", 25600)]
    [InlineData(240f, "S", "04:00", 24600)]
    [InlineData(180f, "A", "03:00", 18600)]
    [InlineData(120f, "B", "02:00", 12600)]
    [InlineData(60f, "C", "01:00", 6600)]
    [InlineData(59.9f, "D", "00:59", 6590)]
    [InlineData(0f, "D", "00:00", 600)]
    public void The_mark_depends_on_the_time_that_is_left(float left, string rank, string time, int score)
    {
        var result = new BrawlResult(new SceneSO(), left, 12, new QuestReward());
        Assert.Equal((rank, time, score), (result.Rank, result.Time, result.Score));
    }

    [Fact]
    public void Four_friends_stand_around_him_and_what_the_card_shows_is_his()
    {
        foreach (string name in (ReadOnlySpan<string>)["Joko", "Bimo", "Rangga", "Yudha"])
        {
            CharacterBaseStats friend = Get<CharacterManager>().GetCharacterByName(name)!;
            // A friend has to be available before he can join the party, and the party is what
            // comes along to the yard.
            Get<GangManager>().AddAvailableAlly(friend);
            Get<GangManager>().AddCharacterToUIParty(friend);
        }

        GoThere();
        Vector3 middle = Player.Position;
        // Height is levelled out first, so uneven ground doesn't change the distance of 2.
        Assert.Equal([2f, 2f, 2f, 2f], Get<EnemyAIManager>().GetActiveAllies().OfType<AllyAI>().Select(friend => MathF.Round(Vector3.Distance(friend.Transform.Position with { Y = middle.Y }, middle), 1)));
        (int gold, float experience, int things) before = (Get<MoneyManager>().Gold, Experience, Owned);
        // A second start is refused while a brawl is running.
        Assert.False(Brawls.StartBrawl(Yard));
        FellEverybody();
        Assert.Equal((before.gold + Yard.moneyReward, before.things + 1), (Get<MoneyManager>().Gold, Owned));
        // At least the reward, since experience gained in the fight itself may come on top.
        Assert.True(Experience >= before.experience + Yard.xpReward);
        _game.Until(() => _game.Host.World.Find<ResultUI>() is { IsActiveAndEnabled: true });
        // The save already holds the city and the new money while the result is still on show, so
        // ending the program here loses nothing.
        Assert.Equal(("City", Get<MoneyManager>().Gold), (Saved.currentScene, Saved.playerMoney));
        Assert.False(Brawls.StartBrawl(Yard));
        // Closing the result is what sends the player home.
        _game.Host.World.Find<ResultUI>()!.Object.SetActive(false);
        _game.Until(() => IsHome);
        Assert.False(Get<ICombatModeService>().IsCombatModeForced());
        Assert.Equal(0, Brawls.GetRemainingChallenges());

        // Whoever is invited by an errand can go all the same, until he has won there.
        _game.Host.World.Find<DailyQuestManager>()!.Bring("D15", 1);
        Assert.Equal(1, Brawls.GetRemainingChallenges());
        Get<QuestManager>().CompleteQuestById("D15");
        Assert.Equal(0, Brawls.GetRemainingChallenges());

        // Another day begins at midnight, also while he plays.
        Assert.False(Brawls.StartBrawl(Yard));
        // 20:00 plus four hours is midnight exactly, and that first moment already belongs to the
        // new day.
        _now = _now.AddHours(4);
        Assert.Equal(1, Brawls.GetRemainingChallenges());

        // Whoever turns the calendar back has had that day.
        _now = _now.AddDays(-3);
        Assert.Equal(0, Brawls.GetRemainingChallenges());
    }

    [Fact]
    public void Whoever_finds_nobody_there_gets_nothing_and_has_his_challenge_back()
    {
        // No brawl, one without spawn points and one without a scene are refused at the start, and
        // none of them uses up the challenge.
        Assert.False(Brawls.StartBrawl(null));
        Assert.False(Brawls.StartBrawl(new BrawlSO { brawlScene = Yard.brawlScene }));
        Assert.False(Brawls.StartBrawl(new BrawlSO { enemySpawnPoints = Yard.enemySpawnPoints }));
        Assert.Equal(1, Brawls.GetRemainingChallenges());

        int gold = Get<MoneyManager>().Gold;
        // Its one spawn point lets it past the check at the start, but puts no enemy in the yard.
        var nobody = new BrawlSO { brawlScene = Yard.brawlScene, playerSpawnPosition = Yard.playerSpawnPosition, enemySpawnPoints = [new BrawlSpawnPoint { spawnPointName = "nobody" }] };
        Assert.True(Brawls.StartBrawl(nobody));
        _game.Until(() => IsHome);
        Assert.Equal((gold, 1), (Get<MoneyManager>().Gold, Brawls.GetRemainingChallenges()));

        // The next brawl counts its own people, from the bus on.
        Assert.True(Brawls.StartBrawl(Yard));
        // Asked right after the start, before the yard has loaded: the count already equals the
        // new spawn points and holds nothing of the empty brawl.
        Assert.Equal(Yard.enemySpawnPoints.Count, Brawls.GetRemainingEnemyCount());
    }

    [Fact]
    public void Whoever_only_has_to_hold_out_has_won_when_the_time_is_over()
    {
        (Yard.timeLimit, Yard.requireAllEnemiesDefeatedToWin) = (3f, false);
        GoThere();
        int gold = Get<MoneyManager>().Gold;
        // Nobody is felled here, so the three seconds running out are what brings the result.
        _game.Until(() => _game.Host.World.Find<ResultUI>() is { IsActiveAndEnabled: true });
        Assert.Equal(gold + Yard.moneyReward, Get<MoneyManager>().Gold);
    }

    /// <summary>
    /// The first two end in the game over screen and its restart button; the other two break the
    /// brawl off and start the game from the save.
    /// </summary>
    public enum Ending
    {
        KnockedOut,
        OutOfTime,
        LeavesForMenu,
        LoadsAgain,
    }

    [Theory]
    [InlineData(Ending.KnockedOut)]
    [InlineData(Ending.OutOfTime)]
    [InlineData(Ending.LeavesForMenu)]
    [InlineData(Ending.LoadsAgain)]
    public void Whoever_loses_or_leaves_is_free_again_and_has_had_his_day(Ending ending)
    {
        // Must be set before GoThere, which starts the brawl with the yard's limit.
        Yard.timeLimit = ending == Ending.OutOfTime ? 3f : Yard.timeLimit;
        GoThere();

        // A program that ends now begins again at the bus stop.
        Get<SaveSystemManager>().SaveGame();
        Assert.Equal("City", Saved.currentScene);
        if (ending is Ending.LeavesForMenu or Ending.LoadsAgain)
        {
            if (ending == Ending.LeavesForMenu)
            {
                _game.Registry.ReturnToMainMenu();
                _game.Until(() => _game.IsInMenu);
            }

            // Both ways of leaving come through here; LoadsAgain does so straight from the yard,
            // without the menu.
            _game.Registry.StartGame();
        }
        else
        {
            if (ending == Ending.KnockedOut)
            {
                _game.Host.World.Find<PlayerStats>()!.Defeat();
            }

            _game.Until(() => _game.Host.World.Find<GameOverUI>() is { IsActiveAndEnabled: true });
            _game.Host.World.Find<GameOverUI>()!.restartButton!.Click();
        }

        _game.Until(() => IsHome);
        // Unlike the brawl without enemies, a lost or abandoned one doesn't give the challenge
        // back.
        Assert.Equal((0, false, false), (Brawls.GetRemainingChallenges(), Brawls.IsBrawlActive, Get<ICombatModeService>().IsCombatModeForced()));
        Assert.True(_game.Host.World.Find<PlayerStats>()!.CurrentHealth > 0f);
    }

    private Corvane.Engine.Transform Player => _game.Host.World.Find<PlayerManager>()!.Transform;

    /// <summary>
    /// Counts 100 for each level gained, so a level-up doesn't look like a loss: level 3 with 40
    /// gives 240. Without a player in the world it is 0.
    /// </summary>
    private float Experience => _game.Host.World.Find<PlayerStats>() is { } stats ? stats.CurrentXP + (stats.CurrentLevel - 1) * 100f : 0f;

    private int Owned => Get<InventoryManager>().GetOwnedItems().Count(thing => thing == Yard.itemReward);

    private T Get<T>() where T : class => _game.Host.Services.Resolve<T>()!;

    /// <summary>
    /// The scene's name is checked after loading, so that a journey that ended elsewhere fails here
    /// and not later in the test.
    /// </summary>
    private void GoThere()
    {
        Assert.True(Brawls.StartBrawl(Yard));
        _game.Until(() => !_game.Registry.IsLoading);
        Assert.Equal("Sma_1_Hq", _game.Registry.CurrentScene!.sceneName);
    }

    /// <summary>
    /// The felling is part of the condition, so it is repeated until the brawl ends and also
    /// reaches enemies who appear later. The list is copied because a death may change it during
    /// the loop, and the dead are skipped so that nobody dies twice.
    /// </summary>
    private void FellEverybody() => _game.Until(() =>
    {
        foreach (EnemyAI enemy in Get<EnemyAIManager>().GetActiveEnemies().ToArray())
        {
            if (!enemy.IsDead)
            {
                ((IFighter)enemy).Die(new HitData { HitDirection = Vector3.UnitZ });
            }
        }

        return !Brawls.IsBrawlActive;
    });
}
