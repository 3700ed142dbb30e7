/*
 * Tests the sparring match itself on the bare EnemyCourse, and its daily limit and its numbers
 * apart from any fight. Begin starts a match with a friend whose own body is only a stand for it,
 * and runs frames until the match is active. Its callback stores the outcome and that the match is
 * over. AssertEverybodyIsFree is the common end: no opponent, no combat, the friend's body back
 * and a player who can walk. The tests of the daily limit work with the calendar and with saved
 * games.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Input;
using Corvane.Game.Characters;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Save;
using Corvane.Game.Tests.Fighters;
using Corvane.Game.Tests.Save;

namespace Corvane.Game.Tests.Friends;

[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class SparringMatchTests : IDisposable
{
    /// <summary>
    /// The player enters the match with this much health. Below it afterwards, the match would have
    /// cost him something.
    /// </summary>
    private const float HealthBefore = 60f;

    private readonly EnemyCourse _course = new();
    private readonly SceneObject _body;
    private SparringOutcome? _outcome;
    /// <summary>
    /// Kept beside the outcome because null is an outcome too: a loaded game ends the match with
    /// null, and only this flag tells that from a callback that never came.
    /// </summary>
    private bool _isOver;

    public SparringMatchTests()
    {
        _body = _course.Host.World.Create("Friend");
        _body.Transform.Position = new Vector3(0f, 0f, 1.5f);
        // Takes away what lies above 60, so with a maximum of 100 the damage is 40. Starting below
        // the maximum lets the end check tell restored health from untouched health.
        _course.Stats.TakeDamage((int)(_course.Stats.MaxHealth - HealthBefore), true);
    }

    private SparringController Sparring => _course.Host.Services.Resolve<SparringController>()!;

    private EnemyAI? Opponent => _course.Host.World.Find<EnemyAI>();

    public void Dispose() => _course.Dispose();

    /// <summary>Who doesn't look gets his own blows back; who guards has all the time in the world.</summary>
    [Theory]
    [InlineData("laras", false, SparringOutcome.Loss)]
    [InlineData("laras", true, SparringOutcome.Win)]
    [InlineData("tegar", true, SparringOutcome.Win)]
    public void A_match_is_won_by_watching_and_hurts_nobody(string friend, bool watches, SparringOutcome expected)
    {
        Begin(friend);
        float least = float.MaxValue;
        // Both inputs are set anew in each frame and then the frame runs, so a press of the mouse
        // lasts one frame. The lowest health is noted after the frame, to catch a dip that is
        // healed at the end.
        for (int frame = 0; Sparring.State == SparringState.Active; frame++)
        {
            // Guarding begins when the opponent's next contact is less than 0.3 s away. Without
            // watching the condition is false from the start, and the guard never goes up.
            bool comes = watches && Opponent!.TryGetNextContact(out _, out _, out float seconds) && seconds < 0.3f;
            _course.Host.Devices.Set(Key.Q, comes);
            // No blow while guarding. The watching player strikes in frames 0, 24, 48, the other
            // one twice as often, in 0, 12, 24, and is expected to lose all the same.
            _course.Host.Devices.Set(MouseButton.Left, !comes && frame % (watches ? 24 : 12) == 0);
            _course.Frame();
            least = MathF.Min(least, _course.Stats.CurrentHealth);
        }

        _course.Host.Devices.Set(Key.Q, false);
        _course.Wait(5f);
        // Even the loser never falls below 1 health during the match, so a lost match is not a
        // death.
        Assert.True(_isOver && least >= 1f);
        Assert.Equal(expected, _outcome);
        // Experience is paid for a win only; a lost match has to leave it at 0.
        Assert.Equal(expected == SparringOutcome.Win, _course.Stats.CurrentXP > 0f);
        AssertEverybodyIsFree();
    }

    [Theory]
    [InlineData("he walks away", SparringOutcome.Forfeit)]
    [InlineData("somebody means it", SparringOutcome.Forfeit)]
    [InlineData("the friend is gone", SparringOutcome.Win)]
    [InlineData("another game is loaded", null)]
    public void Whatever_ends_a_match_leaves_nobody_in_it(string what, SparringOutcome? expected)
    {
        Begin("joko");
        EnemyAI? stranger = null;
        switch (what)
        {
            case "he walks away":
                _course.Player.Position = new Vector3(0f, 0f, -18f);
                break;
            case "somebody means it":
                stranger = _course.Meet("ipul", 9f);
                break;
            case "the friend is gone":
                Opponent!.Object.Destroy();
                break;
            default:
                _course.Host.Services.Resolve<SaveSystemManager>()!.NotifyReloadFromSave();
                break;
        }

        _course.Wait(0.5f);
        Assert.Equal((true, expected), (_isOver, _outcome));
        // Combat goes on after the match only where a stranger has joined in. He is removed and
        // combat left by hand, because the check that follows accepts neither an EnemyAI in the
        // world nor combat mode.
        Assert.Equal(stranger != null, _course.Mode.IsCombatModeEnabled);
        stranger?.Object.Destroy();
        _course.Mode.ExitCombat();
        AssertEverybodyIsFree();
    }

    /// <summary>A boxer waits for his noodles right where the two would hit each other.</summary>
    [Fact]
    public void Nobody_stands_between_the_two()
    {
        Vector3 boxer = new(0.2f, 0f, 1.4f);
        _course.Host.World.Create("Boxer").Add<PersonFigure>().Transform.Position = boxer;
        Begin("joko");
        // Finds the point nearest to the boxer on the line between the two and measures the
        // distance to it. With the player at the origin, the friend 3 m ahead and the boxer at
        // (0.2, 0, 1.4), along is 0.47 and the distance 0.2: too near. The two must have been set
        // up elsewhere, but not more than 6 m away.
        Vector3 player = _course.Player.Position, way = Maths.Level(Opponent!.Transform.Position - player);
        float along = Math.Clamp(Vector3.Dot(boxer - player, way) / way.LengthSquared(), 0f, 1f);
        Assert.InRange(Maths.Level(boxer - player - way * along).Length(), 1.8f, 6f);
    }

    [Fact]
    public void Three_matches_a_day_by_the_calendar_on_the_wall()
    {
        DateTimeOffset now = new(2026, 3, 1, 23, 0, 0, TimeSpan.Zero);
        // The calendar asks the lambda, which reads the captured variable. Changing now below
        // therefore moves the day without waiting.
        _course.Host.Calendar.Source = () => now;
        SparringServiceImpl day = _course.Host.Services.Resolve<SparringServiceImpl>()!;
        SaveSystemManager saves = _course.Host.Services.Resolve<SaveSystemManager>()!;
        _course.Host.World.Create("Saves").Add<SaveSystemManager>();
        saves.Initialize();
        for (int left = 3; left > 0; left--)
        {
            Assert.Equal((true, left), (day.CanAcceptChallenge, day.RemainingToday));
            day.ConsumeSlot();
        }

        Assert.False(day.CanAcceptChallenge);
        // Using a match beyond the limit throws instead of counting below zero, so callers have to
        // ask CanAcceptChallenge first.
        Assert.Throws<InvalidOperationException>(day.ConsumeSlot);
        // 23:00 and two hours make 01:00 of 2 March. The three matches come back with the date,
        // not after 24 hours.
        now = now.AddHours(2);
        Assert.Equal(3, day.RemainingToday);
    }

    [Fact]
    public void The_matches_of_a_day_belong_to_their_game_and_outlive_a_restart()
    {
        string folder = Directory.CreateTempSubdirectory("corvane-matches-").FullName;
        // The first game is closed before the second one opens the folder, so whatever next knows
        // comes from the saved files.
        using (var game = new SavingGame(folder))
        {
            game.StartNew(1);
            game.Save(1);
            game.StartNew(2);
            // Game 1 was saved with no match used, game 2 is saved with all three used. Loading 2,
            // 1 and 2 again must show 0, 3 and 0: a count that survives the switch from one game
            // to the other would fail.
            for (int i = 0; i < 3; i++)
            {
                game.Host.Services.Resolve<SparringServiceImpl>()!.ConsumeSlot();
            }

            game.Save(2);
        }

        using (var next = new SavingGame(folder))
        {
            SparringServiceImpl day = next.Host.Services.Resolve<SparringServiceImpl>()!;
            Assert.True(next.Load(2));
            Assert.Equal(0, day.RemainingToday);
            Assert.True(next.Load(1));
            Assert.Equal(3, day.RemainingToday);
            Assert.True(next.Load(2));
            Assert.False(day.CanAcceptChallenge);
        }

        Directory.Delete(folder, true);
    }

    [Theory]
    [InlineData(399, EnemyRank.Basic, 20f, 600, 4.25f)]
    [InlineData(400, EnemyRank.Tough, 20f, 900, 7.083f)]
    [InlineData(600, EnemyRank.Elite, 20f, 1400, 9.444f)]
    [InlineData(1100, EnemyRank.Boss, 20f, 2000, 12.143f)]
    [InlineData(700, EnemyRank.Elite, 100f, 2589, 9.444f)]
    public void The_better_known_somebody_is_the_longer_he_stands_and_the_harder_he_hits(int reputation, EnemyRank rank, float blow, int health, float damage)
    {
        // The first rows test the borders of the ranks: 399 is Basic and 400 Tough, 600 begins
        // Elite and 1100 Boss. The last row keeps Elite but raises the player's blow from 20 to
        // 100, and the health grows from 1400 to 2589 with it.
        SparringConfigSO config = _course.Host.Assets.Get<SparringConfigSO>(SparringConfigSO.SharedKey)!;
        Assert.Equal(rank, config.GetSparringTier(reputation));
        Assert.Equal(health, config.GetSparringHp(rank, blow));
        // Multiplying by the same 10 that was passed in turns the factor into damage: a factor of
        // 0.425 gives the 4.25 of the Basic row.
        Assert.Equal(damage, config.GetSparringDamageMultiplier(rank, 100f, 10f) * 10f, 0.01f);
    }

    private void Begin(string friend)
    {
        Assert.True(Sparring.StartMatch(_course.Host.Assets.Get<NPCDataSO>("friends/" + friend)!, _body.Transform, outcome => (_outcome, _isOver) = (outcome, true), "nobody_speaks"));
        // A second match is refused while the first one is running, and its callback is not the
        // one that counts.
        Assert.False(Sparring.StartMatch(_course.Host.Assets.Get<NPCDataSO>("friends/bimo")!, _body.Transform, _ => { }));
        // The friend's own body is hidden as soon as the match begins, and an EnemyAI fights in
        // his place.
        Assert.False(_body.IsActive);
        while (Sparring.State != SparringState.Active)
        {
            _course.Frame();
        }
    }

    private void AssertEverybodyIsFree()
    {
        _course.Wait(0.5f);
        // Opponent finds any EnemyAI in the world, not just the friend, so a test that brings in a
        // stranger has to remove him first.
        Assert.True(Opponent == null && _body.IsActive && Sparring.State == SparringState.Idle);
        Assert.False(_course.Mode.IsCombatModeForced() || _course.Mode.IsCombatModeEnabled);
        Assert.True(_course.Stats.CurrentHealth >= HealthBefore);
        // Flags alone don't prove that the player is free, so he has to walk: 0.6 s on W must take
        // him more than half a metre.
        Vector3 before = _course.Player.Position;
        _course.Host.Devices.Set(Key.W, true);
        _course.Wait(0.6f);
        _course.Host.Devices.Set(Key.W, false);
        Assert.True(Vector3.Distance(before, _course.Player.Position) > 0.5f, "the player stands still");
    }
}
