/*
 * Tests the running race on two levels. ShareWon runs many bare races between a simulated player
 * and the game's own rival, frame by frame and without a scene, so that the rules' difficulty can
 * be held to a range of wins. The other tests go to the school yard through InTheYard and drive
 * the real race manager: starting, leaving, winning, losing without a display, and a course free
 * of obstacles. A single runner is also stepped by hand to pin down the rule of alternating feet.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Minigames.Race;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Start;
using Corvane.Game.Town.Crowd;
using Corvane.Play;

namespace Corvane.Game.Tests.Minigames;

public sealed class RaceTests
{
    /// <summary>
    /// The step by which ShareWon moves both runners and its own clock.
    /// </summary>
    private const float Frame = 1f / 60f;

    /// <summary>Model players who strike so often a second, a little unevenly, from 0.2 s after the start on.</summary>
    [Theory]
    [InlineData(0.0, 0, 0)]
    [InlineData(4.0, 0, 15)]
    [InlineData(5.0, 75, 97)]
    [InlineData(5.5, 97, 100)]
    [InlineData(10.0, 100, 100)]
    public void Steady_beats_wild(double strokes, int least, int most)
    {
        const int Races = 200;
        string nothing = Path.GetTempPath();
        // The rules are built in code and no content is read, so a temporary folder will do. The
        // fixed seed makes the same races come out in every run.
        using var host = new Host(new HostOptions { SavesFolder = nothing, ContentFolder = nothing, IsDeterministic = true, Seed = 5 });
        Assert.InRange(ShareWon(host, new RunningRaceSO(), Races, player =>
        {
            // ShareWon calls the outer function once per race, so each player begins with his own
            // first stroke at 0.2 s.
            double next = 0.2;
            return time =>
            {
                // Whoever does not strike must not move at all.
                Assert.True(strokes > 0.0 || player.DistanceTraveled == 0f);
                if (strokes > 0.0 && time >= next)
                {
                    player.OnTap();
                    // At 5 strokes a second the gap lies between 0.18 and 0.22 s. It is added to
                    // the planned moment and not to the current time, so that waiting for the next
                    // frame does not lower the rate.
                    next += host.Chance.Between(0.9f, 1.1f) / strokes;
                }
            };
        }), least, most);
    }

    /// <summary>In sacks and on clogs each step counts: model players strike so long after they have landed, or so often without looking.</summary>
    [Theory]
    [InlineData("sacks", 0.1, 0.0, 90, 100)]
    [InlineData("sacks", 0.3, 0.0, 40, 90)]
    [InlineData("sacks", 0.0, 6.0, 0, 0)]
    [InlineData("clogs", 0.1, 0.0, 90, 100)]
    [InlineData("clogs", 0.25, 0.0, 20, 90)]
    [InlineData("clogs", 0.0, 6.0, 0, 0)]
    public void One_step_at_a_time(string name, double late, double strokes, int least, int most)
    {
        const int Races = 100;
        string saves = Directory.CreateTempSubdirectory("corvane-race-").FullName;
        // The inner block disposes of the host before its folder is deleted below, as it may still
        // hold files there.
        using (Host host = CorvaneGame.Create(saves, isDeveloper: false, isDeterministic: true, seed: 5))
        {
            Assert.InRange(ShareWon(host, host.Assets.Get<RunningRaceSO>(RunningRaceManager.RulesFolder + name)!, Races, player =>
            {
                double next = late;
                return time =>
                {
                    // A player who looks has his moment moved on in every frame until he is ready,
                    // so it ends up counted from the landing: with 0.3 the stroke comes 0.18 to
                    // 0.42 s after it. One who strikes by rate skips this branch and taps about
                    // every 0.17 s, ready or not.
                    if (strokes <= 0.0 && !player.IsReady)
                    {
                        next = time + late * host.Chance.Between(0.6f, 1.4f);
                    }
                    else if (time >= next)
                    {
                        player.OnTap();
                        // For the player who looks nothing is added; the branch above sets a new
                        // moment once he is no longer ready.
                        next += strokes > 0.0 ? 1.0 / strokes : 0.0;
                    }
                };
            }), least, most);
        }

        Directory.Delete(saves, true);
    }

    [Fact]
    public void The_wrong_foot_is_a_fall()
    {
        string nothing = Path.GetTempPath();
        using var host = new Host(new HostOptions { SavesFolder = nothing, ContentFolder = nothing, IsDeterministic = true, Seed = 5 });
        RaceRunner team = host.World.Create("Team").Add<RaceRunner>();
        team.Initialize(new RunningRaceSO { stepSeconds = 0.4f, takesTurns = true });
        team.StartRunning();
        team.OnTap(false);
        // Just longer than the step of 0.4 s, so the runner has landed and may step again. False
        // was the left foot, therefore the right one is next.
        team.Advance(0.41f);
        Assert.True(team.IsReady && team.IsRightNext);
        // The same foot twice is the fall.
        team.OnTap(false);
        Assert.True(team.IsLying);
        team.Advance(2f);

        // Getting up they begin with whichever foot the player gives them.
        team.OnTap(false);
        team.Advance(0.41f);
        Assert.True(team.IsReady && team.IsRightNext);
        team.OnTap(true);
        Assert.False(team.IsLying);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Whoever_leaves_a_race_or_cannot_begin_it_has_his_own_legs_back(bool hasOpponent)
    {
        using OpenGame game = InTheYard(out RunningRaceManager race);
        // Without a place for the opponent the race cannot begin.
        race.aiStartPosition = hasOpponent ? race.aiStartPosition : null;
        race.StartRace();
        // The second call must change nothing: a running race goes on, and one that cannot begin
        // is still reported only once, as the count of errors at the end shows.
        race.StartRace();
        game.Seconds(1.0);
        Assert.Equal(hasOpponent, race.IsRaceInProgress);
        if (hasOpponent)
        {
            Assert.False(game.Host.World.Find<PlayerManager>()!.IsMovementEnabled);
            // While he runs, nothing within reach is offered to him.
            Assert.Null(game.Host.Services.Resolve<PlacesInReach>()!.Offered);
            game.Host.Devices.Set(Key.Escape, true);
            game.Seconds(0.1);
            game.Host.Devices.Set(Key.Escape, false);
            game.Seconds(0.5);
            Assert.False(race.IsRaceInProgress);
        }

        Assert.True(game.IsPlayable);
        Assert.False(game.Host.World.Find<GameManager>()!.IsInteractionLocked);
        Assert.Null(race.PlayerRunner);
        Assert.Equal(hasOpponent ? 0 : 1, game.Errors.Length);
    }

    [Fact]
    public void A_race_that_nobody_can_see_ends_by_itself()
    {
        using OpenGame game = InTheYard(out RunningRaceManager race);
        // The display is destroyed and its field cleared, so the manager has to finish the race
        // without it.
        race.raceUI!.Object.Destroy();
        race.raceUI = null;
        var results = new List<string>();
        race.OnRaceFinished += (winner, _) => results.Add(winner);
        race.StartRace();
        game.Seconds(1.0);
        Assert.True(race.IsRaceInProgress);
        game.Until(() => !race.IsRaceInProgress);
        // Nobody taps for the player, so the rival wins. Comparing the whole list also proves that
        // the event is raised exactly once.
        Assert.Equal(["AI"], results);
        Assert.True(game.IsPlayable);
    }

    [Fact]
    public void A_race_is_won_at_the_line()
    {
        using OpenGame game = InTheYard(out RunningRaceManager race);
        QuestManager quests = game.Host.Services.Resolve<QuestManager>()!;
        quests.RegisterDailyQuest(RuntimeQuest.FromDefinition(game.Host.Assets.Get<QuestSO>("D12")!, game.Host.Texts));
        race.StartRace();
        game.Until(() =>
        {
            // The tap is given each time the condition is asked, until the runner has crossed the
            // line.
            race.OnPlayerTap();
            return race.PlayerRunner is { IsFinished: true };
        });
        game.Seconds(0.1);
        game.Host.Devices.Set(Key.Escape, true);
        game.Seconds(0.1);
        game.Host.Devices.Set(Key.Escape, false);
        // No frame runs after the key is let go, so the race must already be over and the quest
        // counted by then.
        Assert.False(race.IsRaceInProgress);
        Assert.Contains(quests.GetCompletedQuests(), static quest => quest.questId == "D12");
    }

    /// <summary>Neither the runners nor the camera behind them meet anything, and nobody stands on the course.</summary>
    [Fact]
    public void The_course_is_clear()
    {
        using OpenGame game = InTheYard(out RunningRaceManager race);
        race.StartRace();
        game.Until(() => race.PlayerRunner != null);
        (Vector3 start, Vector3 ahead, Vector3 aside) = (race.Transform.Position, race.Transform.Forward, race.Transform.Right);
        // Seven lanes at three heights make 21 rays along the whole distance. Steps of 0.25 are
        // exact in binary, so the last lane at 0.75 is not lost to rounding.
        for (float lane = -0.75f; lane <= 0.75f; lane += 0.25f)
        {
            foreach (float height in (float[])[0.4f, 1.1f, 2.1f])
            {
                Vector3 from = start + aside * lane + Vector3.UnitY * height;
                // Layers.Closed goes into the mask as it is, while Layers.Prop is a layer's number
                // and has to be shifted first.
                Assert.False(game.Host.Physics.Ray(from, ahead, race.Rules!.raceDistance, Layers.Closed | (1 << Layers.Prop), out Hit hit), $"Something stands at {hit.Point}.");
            }
        }

        var people = new List<AmbientNPC>();
        game.Host.World.FindAll(people);
        foreach (AmbientNPC person in people)
        {
            // In the race's own space Z runs along the course and X across it, so the position can
            // be compared with the distance and half the width directly.
            Vector3 at = race.Transform.PointToLocal(person.Transform.Position);
            Assert.False(at.Z > 0f && at.Z < race.Rules!.raceDistance && MathF.Abs(at.X) < 0.75f, $"{person.Object.Name} stands {at.Z} m along the course.");
        }
    }

    /// <summary>Runs so many races against the game's own runner.</summary>
    /// <param name="sendToStart">Gives each player his hands, which hear the time of every frame.</param>
    /// <returns>How many of a hundred the player wins.</returns>
    private static int ShareWon(Host host, RunningRaceSO settings, int races, Func<RaceRunner, Action<double>> sendToStart)
    {
        int won = 0;
        for (int race = 0; race < races; race++)
        {
            (RaceRunner player, RaceRunner other) = (host.World.Create("Player").Add<RaceRunner>(), host.World.Create("Other").Add<RaceRunner>());
            RaceAIController rival = other.Object.Add<RaceAIController>();
            player.Initialize(settings);
            other.Initialize(settings);
            rival.Initialize(other, settings);
            player.StartRunning();
            other.StartRunning();
            rival.StartAI(0.0);
            Action<double> hands = sendToStart(player);
            // The strokes of both sides are given before either runner moves, so neither gains a
            // frame. There is no time limit: the loop relies on one of the two arriving.
            for (double time = 0.0; !player.IsFinished && !other.IsFinished; time += Frame)
            {
                hands(time);
                rival.Advance(time);
                player.Advance(Frame);
                other.Advance(Frame);
            }

            // If both arrive in the same frame, the race does not count as won.
            won += player.IsFinished && !other.IsFinished ? 1 : 0;
            // The runners are removed so that hundreds of them do not pile up in the one world.
            player.Object.Destroy();
            other.Object.Destroy();
        }

        // Whole-number division rounds down: 199 wins of 200 give 99, so a limit of 100 means that
        // every race was won.
        return won * 100 / races;
    }

    /// <summary>
    /// Hands over a game standing in the school yard, which the caller has to dispose of.
    /// </summary>
    private static OpenGame InTheYard(out RunningRaceManager race)
    {
        OpenGame game = new OpenGame().InTheStreet();
        game.Registry.SwitchScene(game.Place("Front_School"), 0, true, false, null);
        game.Until(() => game.IsPlayable && game.Registry.CurrentScene?.sceneName == "Front_School");
        race = game.Host.World.Find<RunningRaceManager>()!;
        return game;
    }
}
