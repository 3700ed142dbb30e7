/*
 * Checks boxing in two ways. Patience_beats_haste lets ModelPlayer box real boxer templates frame
 * by frame through Box, without a scene, and compares the shares of victories with a table. The
 * other tests open a whole game, step to the ring and press keys or end rounds on the
 * BoxingArenaController, then look at quest, gold and place. The field _open holds a second,
 * private host for Box and Make; it is created on first use and keeps its saves in a temporary
 * folder that Dispose removes.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Minigames.Ring;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Start;
using Corvane.Game.Talk;
using Corvane.Game.UI.Dialogs;
using Corvane.Play;
using Xunit.Abstractions;

namespace Corvane.Game.Tests.Minigames;

public sealed class BoxingTests(ITestOutputHelper output) : IDisposable
{
    /// <summary>
    /// Box advances everything by this fixed step of a sixtieth of a second, and stops a round
    /// after 120 seconds to decide it on health.
    /// </summary>
    private const float Frame = 1f / 60f, RoundSeconds = 120f;

    private readonly string _saves = Directory.CreateTempSubdirectory("corvane-ring-").FullName;
    private Host? _open;

    /// <summary>
    /// Created only when Box or Make first asks for it, so tests that need just an OpenGame do not
    /// pay for it. The fixed seed makes the shares of victories the same in each run.
    /// </summary>
    private Host Game => _open ??= CorvaneGame.Create(_saves, isDeveloper: false, isDeterministic: true, seed: 3);

    public void Dispose()
    {
        // The host goes before the folder, since it was opened on the files in there.
        _open?.Dispose();
        Directory.Delete(_saves, true);
    }

    /// <summary>
    /// Model players box with the real boxers. They see a sign late by their reaction, slip and answer; whoever can wait slips at the
    /// last moment. The masher knows only one key. Of a hundred matches each wins about so many as stand there.
    /// </summary>
    [Fact]
    public void Patience_beats_haste()
    {
        (string Name, float Reaction, float Patience)[] players = [("clumsy", 0.40f, 0f), ("middling", 0.31f, 0.5f), ("good", 0.25f, 1f), ("masher", 0f, 0f)];
        (string Boxer, (int Least, int Most)[] Won)[] table =
        [
            ("dadang", [(85, 100), (90, 100), (90, 100), (80, 100)]),
            ("ferry", [(80, 100), (90, 100), (90, 100), (40, 90)]),
            ("layang", [(55, 95), (85, 100), (90, 100), (0, 20)]),
            ("reza", [(0, 30), (65, 99), (85, 100), (0, 5)]),
        ];
        // Each row lists its ranges in the order of the players above. Zip stops at the shorter
        // list, so a player added without a range in each row would go unchecked without a word.
        foreach ((string boxer, (int, int)[] expected) in table)
        {
            (int Won, float Seconds)[] found = [.. players.Select(player => Box(boxer, player.Reaction, player.Patience, 60))];
            output.WriteLine(boxer + ": " + string.Join(", ", players.Zip(found, (player, result) => $"{player.Name} {result.Won} % in {result.Seconds:0} s")));
            foreach (((int least, int most), (int won, _)) in expected.Zip(found))
            {
                Assert.InRange(won, least, most);
            }
        }
    }

    /// <summary>He has waited for three minutes, and gets them: nobody chooses another boxer, and whoever only takes blows has paid, too.</summary>
    [Fact]
    public void Whom_a_quest_sends_into_the_ring_boxes_his_one_round_and_nobody_loses_it()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        game.Registry.ActivateOneShot();
        QuestManager quests = game.Host.Services.Resolve<QuestManager>()!;
        RuntimeQuest quest = RuntimeQuest.FromDefinition(quests.FindDefinition("S07")!, game.Host.Texts);
        quests.RegisterQuestFromSave(quest, QuestStatus.Active);
        // Steps before the boxing are completed on the objectives directly, so that the ring finds
        // this quest waiting for its fight.
        quest.objectives.TakeWhile(static step => step.type != ObjectiveType.WinBoxing).ToList().ForEach(static step => step.Complete());
        game.Registry.SwitchScene(game.Place("Gym"), 0, true, false, null);
        game.Until(() => game.IsPlayable && game.Registry.CurrentScene?.sceneName == "Gym");
        game.Host.World.Find<PlayerManager>()!.Teleport(game.Host.World.Find<BoxingRingTrigger>()!.Transform.Position, Quaternion.Identity);
        game.Seconds(1.0);
        Press(game, Key.E);
        BoxingArenaController ring = game.Host.World.Find<BoxingArenaController>()!;
        Assert.Equal("mangujang", ring.Enemy?.portrait);
        // 180 seconds are the three minutes of his single round.
        Assert.Equal(180f, ring.Enemy!.onlyRound);
        game.Seconds(5.0);
        Assert.True(ring.IsRoundActive);
        // The round is lost on purpose: the objective below must be completed all the same.
        ring.EndRound(false);
        game.Until(() => !ring.IsActiveVisit);
        Assert.True(quest.objectives.Find(static step => step.type == ObjectiveType.WinBoxing)!.isCompleted);
    }

    /// <summary>By keys from the steps of the ring to the last bell and back, won by whoever strikes first.</summary>
    [Theory]
    [InlineData("Gym", "D23", 1, 0, false)]
    [InlineData("Sportsroom", "D34", 3, 1000, false)]
    [InlineData("Sportsroom", "D34", 3, 1000, true)]
    public void Whoever_boxes_comes_back_and_his_quest_counts_it_once(string room, string quest, int matches, int purse, bool leavesTheCheers)
    {
        using OpenGame game = new OpenGame().InTheStreet();
        game.Registry.ActivateOneShot();
        QuestManager quests = game.Host.Services.Resolve<QuestManager>()!;
        quests.RegisterDailyQuest(RuntimeQuest.FromDefinition(game.Host.Assets.Get<QuestSO>(quest)!, game.Host.Texts));
        game.Registry.SwitchScene(game.Place(room), 0, true, false, null);
        game.Until(() => game.IsPlayable && game.Registry.CurrentScene?.sceneName == room);
        PlayerManager player = game.Host.World.Find<PlayerManager>()!;
        player.Teleport(game.Host.World.Find<BoxingRingTrigger>()!.Transform.Position, Quaternion.Identity);
        game.Seconds(1.0);
        Vector3 stood = player.Transform.Position;
        int gold = game.Host.Services.Resolve<MoneyManager>()!.Gold;
        Press(game, Key.E);
        // In the Gym one more key is needed after stepping up, while the Sportsroom starts its
        // tournament at once.
        if (room == "Gym")
        {
            game.Seconds(1.0);
            Press(game, Key.Enter);
        }

        BoxingArenaController ring = game.Host.World.Find<BoxingArenaController>()!;
        Assert.True(ring.IsActiveVisit);
        Assert.True(game.Host.Services.Resolve<TimeManager>()!.IsTimePaused);
        int rounds = 0;
        // Each pass presses one key and so moves the game on by 0.2 seconds. The limit on rounds
        // ends the loop if a match runs beyond two rounds, and the count after it then fails
        // instead of the test hanging.
        for (bool wasFought = false; ring.IsActiveVisit && rounds <= matches * 2;)
        {
            // Counts only the change from no round to a round, so one that lasts many passes adds
            // a single 1.
            rounds += ring.IsRoundActive && !wasFought ? 1 : 0;
            wasFought = ring.IsRoundActive;
            Press(game, wasFought ? Key.J : Key.D);
            // Only after the last round of the last match, the sixth here, with both rounds of
            // that match won. He leaves while the cheers still run, and gold and quest must come
            // out as if he had stayed.
            if (leavesTheCheers && !ring.IsRoundActive && rounds == matches * 2 && ring.Wins.Player == 2)
            {
                game.Seconds(2.5);
                Press(game, Key.Escape);
                Assert.False(ring.IsActiveVisit);
            }
        }

        // Two rounds won decide a match, and he loses none: 2 rounds for the one match in the Gym,
        // 6 for the three of the tournament.
        Assert.Equal(matches * 2, rounds);
        Assert.True(quests.IsQuestCompleted(quest));
        game.Seconds(3.0);

        // Only what a tournament pays has a page.
        while (game.Host.World.Find<VictoryScreenUI>() != null)
        {
            game.Seconds(1.0);
            Press(game, Key.Enter);
        }

        game.Until(() => game.IsPlayable);
        // Purse and quest reward are each paid exactly once. In the Gym there is no purse, so only
        // the reward is added.
        Assert.Equal(gold + purse + game.Host.Assets.Get<QuestSO>(quest)!.reward!.gold, game.Host.Services.Resolve<MoneyManager>()!.Gold);
        Assert.InRange(Vector3.Distance(stood, player.Transform.Position), 0f, 0.1f);
        Assert.False(game.Host.Services.Resolve<TimeManager>()!.IsTimePaused);
        Assert.Empty(game.Errors);
    }

    /// <summary>Each opponent has one round; whoever loses goes on with whom he lost to; the last one keeps to the rehearsal until he is hit; and the quest itself has the prize.</summary>
    [Fact]
    public void A_quest_has_a_tournament_of_its_own()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        QuestManager quests = game.Host.Services.Resolve<QuestManager>()!;
        quests.ClearAllQuests();
        quests.StartQuest("M16");
        game.Registry.SwitchScene(game.Place("Sportsroom"), 0, true, false, null);
        game.Until(() => game.IsPlayable && game.Registry.CurrentScene?.sceneName == "Sportsroom");
        int gold = game.Host.Services.Resolve<MoneyManager>()!.Gold;
        BoxingArenaController ring = game.Host.World.Find<BoxingArenaController>()!;

        // Before its time the title would be won for nothing: he says what comes first.
        string said = "";
        game.Host.Services.Resolve<Talks>()!.Said += row => said = row.Texts[0].Text;
        game.Host.World.Find<PlayerManager>()!.Teleport(game.Host.World.Find<BoxingRingTrigger>()!.Transform.Position, Quaternion.Identity);
        game.Seconds(1.0);
        Press(game, Key.E);
        game.Seconds(0.2);
        Assert.False(ring.IsActiveVisit);
        Assert.EndsWith(quests.GetQuest("M16")!.objectives[0].description + ".", said, StringComparison.Ordinal);
        // A copy of the list, because completing a step changes the very quest that is being read.
        foreach (QuestObjective step in quests.GetQuest("M16")!.objectives.TakeWhile(static step => step.type != ObjectiveType.WinBoxingTournament).ToList())
        {
            quests.SetObjectiveCompleted("M16", step.objectiveId);
        }

        ring.Enter();
        Match("dadang", isWon: true);
        Match("ferry", isWon: false);
        game.Until(() => !ring.IsActiveVisit);
        // A fresh copy of ferry from the private host, untouched by the defeat, gives the full
        // damage to compare with.
        float hook = Make(BoxingArenaController.BoxersFolder + "ferry").hookDamage;
        ring.Enter();

        // Whoever has lost meets him a little milder, and the next one as he is.
        Assert.InRange(ring.Enemy!.hookDamage, 1f, hook * 0.9f);
        Match("ferry", isWon: true);
        // The memory of a defeat must be wiped once he is beaten, or the next boxer would be made
        // milder too.
        game.Until(() => game.Host.Services.Resolve<SaveSystemManager>()!.GetIntValue(BoxingArenaController.LostKey) == 0);
        game.Until(() => ring is { IsRoundActive: true, Enemy.portrait: "roni" });
        BoxingEnemyAI roni = ring.Enemy!.Get<BoxingEnemyAI>()!;
        List<BoxingMove> blows = [];
        ring.Enemy.OnPunch += (_, blow) => blows.Add(blow);
        // Six blows are two full turns of jab, jab, hook, which shows that the pattern repeats.
        game.Until(() => blows.Count == 6);
        Assert.Equal([BoxingMove.Jab, BoxingMove.Jab, BoxingMove.Hook, BoxingMove.Jab, BoxingMove.Jab, BoxingMove.Hook], blows);
        // The answers depend on how often it was asked: the third call says true, and the fourth
        // false again, so the turn is announced once.
        Assert.Equal([false, false, true, false], Enumerable.Range(0, 4).Select(_ => roni.NoticeHit()));
        Match("roni", isWon: true);
        game.Until(() => !ring.IsActiveVisit);
        game.Seconds(2.0);
        // The step is done, the gold is what it was before the tournament, and no victory page is
        // shown.
        Assert.Equal((true, gold, false), (quests.GetQuest("M16")!.GetObjective("tournament")!.isCompleted, game.Host.Services.Resolve<MoneyManager>()!.Gold, game.Host.World.Find<VictoryScreenUI>() != null));

        // Waits for the round, checks who stands there, and decides it from outside; calling
        // EndRound before the round is active would skip this check of the order of opponents.
        void Match(string boxer, bool isWon)
        {
            // One round is enough for each of them.
            game.Until(() => ring.IsRoundActive);
            Assert.Equal(boxer, ring.Enemy!.portrait);
            ring.EndRound(isWon);
        }
    }

    /// <summary>
    /// Down and up each get a tenth of a second of game time, so the game sees a press and a
    /// release and the next press of the same key counts as a new one.
    /// </summary>
    private static void Press(OpenGame game, Key key)
    {
        game.Host.Devices.Set(key, true);
        game.Seconds(0.1);
        game.Host.Devices.Set(key, false);
        game.Seconds(0.1);
    }

    /// <returns>How many matches of a hundred he wins, and how long a round lasts on average.</returns>
    private (int Won, float Seconds) Box(string boxer, float reaction, float patience, int matches)
    {
        int won = 0, rounds = 0;
        float seconds = 0f;
        for (int match = 0; match < matches; match++)
        {
            (BoxingFighter own, BoxingFighter other) = (Make("minigames/challenger"), Make(BoxingArenaController.BoxersFolder + boxer));
            (own.Opponent, other.Opponent) = (other, own);
            BoxingEnemyAI mind = other.Get<BoxingEnemyAI>()!;
            int ownWins = 0, otherWins = 0;
            while (ownWins < 2 && otherWins < 2)
            {
                // Victories carry over from round to round, but health, stance and place do not:
                // both start fresh, 2.4 units apart and turned to each other.
                own.ResetFighter();
                other.ResetFighter();
                own.ForceIdle();
                other.ForceIdle();
                own.Transform.Place(new Vector3(-1.2f, 0f, 0f), Maths.Turn(90f));
                other.Transform.Place(new Vector3(1.2f, 0f, 0f), Maths.Turn(270f));
                // New for each round, because the time he is given starts again at 0; moments kept
                // from the last round would lie far ahead and leave him standing idle.
                var player = new ModelPlayer(own, other, reaction, patience, Game.Chance);
                float time = 0f;
                // Both minds decide before either fighter moves, so a frame's choices rest on the
                // same positions. The round ends by a knock-down or by the clock.
                for (; time < RoundSeconds && !own.IsDown && !other.IsDown; time += Frame)
                {
                    player.Play(time, Frame);
                    mind.Advance(Frame);
                    own.Advance(Frame);
                    other.Advance(Frame);
                }

                rounds++;
                seconds += time;
                // If the opponent is down the player wins, even if both are. With both standing
                // the larger share of health decides, and a tie goes to the player: 30 of 100
                // beats 40 of 160, since 0.30 is more than 0.25.
                bool isOwn = other.IsDown || (!own.IsDown && own.Hp / own.maxHp >= other.Hp / other.maxHp);
                (ownWins, otherWins) = isOwn ? (ownWins + 1, otherWins) : (ownWins, otherWins + 1);
            }

            won += ownWins > otherWins ? 1 : 0;
            // Both copies live in the shared world, and would pile up there over the 60 matches
            // for each pairing.
            own.Object.Destroy();
            other.Object.Destroy();
        }

        // Whole percent with the fraction cut off: 31 of 60 matches give 51.
        return (won * 100 / matches, seconds / rounds);
    }

    /// <summary>
    /// Places a new copy of the template in the private host's world. Box destroys its copies after
    /// each match; others stay until the host is disposed.
    /// </summary>
    private BoxingFighter Make(string template) => Game.World.Copy(Game.Assets.Get<Template>(template)!).Get<BoxingFighter>()!;

    /// <summary>Somebody at the keys.</summary>
    private sealed class ModelPlayer(BoxingFighter own, BoxingFighter other, float reaction, float patience, Chance chance)
    {
        /// <summary>
        /// Seconds: how shortly before impact a patient player slips, how often the masher strikes,
        /// and the basic rest between blows of the others.
        /// </summary>
        private const float LastMoment = 0.24f, Hammering = 0.12f, Pause = 0.55f;

        private bool _wasAttacked, _waits;
        /// <summary>
        /// Infinity means that there is no blow left to react to; _next is the earliest time for a
        /// blow of his own.
        /// </summary>
        private float _sees = float.PositiveInfinity, _next;

        public void Play(float now, float frame)
        {
            Vector3 way = other.Transform.Position - own.Transform.Position;
            // He closes in to nine tenths of his reach and stops, which leaves him inside the full
            // reach that his own blows ask for below.
            own.MoveAndFace(way.Length() > own.reach * 0.9f ? way : Vector3.Zero, frame);
            // A reaction of 0 marks the masher, who jabs every 0.12 seconds and never looks at the
            // opponent's blows.
            if (reaction <= 0f)
            {
                if (now >= _next)
                {
                    _next = now + Hammering;
                    own.Jab(0);
                }

                return;
            }

            bool isAttacked = other.CurrentState == BoxingFighter.State.Attacking && other.TimeToImpact > 0f;
            if (isAttacked && !_wasAttacked)
            {
                // Set once, in the first frame of a blow. A reaction of 0.40 becomes 0.34 to 0.46
                // seconds; if the impact comes sooner, isAttacked is false again before he sees
                // anything, and he is too late.
                _sees = now + reaction * chance.Between(0.85f, 1.15f);
                // Drawn once for each blow, so he keeps to his choice and does not waver from
                // frame to frame.
                _waits = chance.Happens(patience);
            }

            _wasAttacked = isAttacked;
            if (isAttacked && now >= _sees && (!_waits || other.TimeToImpact <= LastMoment))
            {
                // He slips, and has his answer ready.
                _sees = float.PositiveInfinity;
                own.Dodge(chance.Whole(0, 2));
                own.Hook(0);
                _next = now + Pause;
            }
            else if (!isAttacked && now >= _next && own.Stamina > 40f && way.Length() < own.reach)
            {
                // The rest varies from 0.44 to 0.88 seconds, so his blows do not fall in a fixed
                // beat.
                _next = now + Pause * chance.Between(0.8f, 1.6f);
                if (other.CurrentState == BoxingFighter.State.Hit)
                {
                    own.Hook(1);
                }
                else
                {
                    own.Jab(chance.Whole(0, 2));
                }
            }
        }
    }
}
