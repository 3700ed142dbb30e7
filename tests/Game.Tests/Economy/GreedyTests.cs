/*
 * Plays the running game as somebody who repeats whatever pays, and checks that gold, levels,
 * affection and buffs stay within bounds. The tests drive an OpenGame through key presses, direct
 * calls and waits, and compare Gold, Stats or Progress before and after. xUnit makes a new
 * instance of the class for each test, so no test inherits the state of another. Time in the
 * limits is the game's own clock, not that of the machine.
 */
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Fighters;
using Corvane.Game.Friends;
using Corvane.Game.Minigames.Exam;
using Corvane.Game.Player;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Things;
using Corvane.Play;

namespace Corvane.Game.Tests.Economy;

/// <summary>Somebody who does nothing else than what pays best, as fast as the game lets him.</summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class GreedyTests : IDisposable
{
    /// <summary>What an hour of nothing else may bring.</summary>
    private const double MostGold = 62_000.0, MostLevels = 0.8, Hour = 3600.0;

    /// <summary>Once the answers can be pressed: nobody reads a question and three of them faster, or a mark and the way back to the desk.</summary>
    private const double Reads = 4.2, Turns = 3.0;

    private readonly OpenGame _game = new OpenGame().InTheStreet();

    /// <summary>
    /// Looked up anew at each read, so it needs a player who is already registered; without one the
    /// read throws.
    /// </summary>
    private PlayerStats Stats => _game.Service<PlayerRegistry>().PlayerManager!.Get<PlayerStats>()!;

    private int Gold => _game.Service<MoneyManager>().Gold;

    public void Dispose() => _game.Dispose();

    /// <summary>He knows all answers, and hands in paper after paper.</summary>
    [Fact]
    public void Papers_pay_no_more_than_an_honest_hour()
    {
        var told = new List<string>();
        double began = _game.Host.Time.RealNow;
        int gold = Gold;
        float level = Progress();
        for (int paper = 0; paper < 12; paper++)
        {
            // Opening is tried again at each look until the sheet exists and its first answer can
            // be pressed.
            _game.Until(() =>
            {
                _game.Service<Screens>().Open(Screens.Exam);
                return _game.Host.World.Find<SchoolExamController>() is { } sheet && sheet.answerButtons[0].Interactable;
            });
            SchoolExamController exam = _game.The<SchoolExamController>();
            _game.Seconds(Reads);
            // Both handlers are added once per paper. Were the same controller used for two
            // papers, the second would be told twice and the list below would be too long.
            exam.OnAnswerSubmitted += (isCorrect, seconds) => told.Add($"{isCorrect}");
            exam.OnExamComplete += (grade, seconds, reward) => told.Add($"{grade} {reward.gold}");
            // Finds the shown question among all of them by its text and presses its right answer;
            // First throws if no text matches.
            exam.Answer(ExamQuestion.ReadAll(_game.Service<Talks>()).First(question => question.Question.Texts[0].Text == exam.questionText!.Text).Right);
            _game.Until(() => exam.resultPanel!.ActiveSelf);
            _game.Seconds(Turns);
            _game.Service<Screens>().Close(Screens.Exam);
            _game.Until(() => !_game.Service<Screens>().IsOpen(Screens.Exam));
        }

        Assert.Equal(Enumerable.Repeat((string[])["True", "SS 250"], 12).SelectMany(static paper => paper), told);
        double hours = (_game.Host.Time.RealNow - began) / Hour;
        // All twelve papers report 250, yet the purse grows by 750, so nine of them bring no gold.
        Assert.Equal(3 * 250, Gold - gold);
        // The waits alone are 12 * 7.2 = 86.4 seconds or 0.024 hours, which makes 750 gold at most
        // 31,250 an hour. If all twelve paid, it would be 125,000 and over the limit.
        Assert.InRange((Gold - gold) / hours, 1.0, MostGold);
        Assert.InRange((Progress() - level) / hours, 0.01, MostLevels);
    }

    /// <summary>Whoever trains in the street gets up each time, and has told all that he knows that day.</summary>
    [Fact]
    public void The_same_round_teaches_once_a_day()
    {
        SparringPartner partner = _game.The<SparringPartner>();
        float before = Progress();
        for (int round = 0; round < 5; round++)
        {
            partner.TakeDamage(new HitData { DamageAmount = 9999f, IsUnblockable = true, OverrideHitSound = "", OverrideHitVFX = "" });
            _game.Seconds(6.0);
        }

        // One lesson's worth after five rounds. With 20 points the expected rise is 0.2 of a
        // level, not 1.0; the division by 100 fits a level that takes 100 points.
        Assert.Equal(partner.experience / 100f, Progress() - before, 0.001f);
    }

    /// <summary>The answer that somebody likes, and then away before the talk is over.</summary>
    [Fact]
    public void Nobody_likes_half_a_talk()
    {
        RelationshipSystemManager bonds = _game.The<RelationshipSystemManager>();
        var liked = new List<int>();
        _game.Service<Talks>().Liked += (_, amount) => liked.Add(amount);
        for (int time = 0; time < 3; time++)
        {
            DialogueTreeController talk = _game.Service<Talks>().Start("gate");
            DialogueScreen screen = _game.The<DialogueScreen>();
            ReadUntil(() => screen.IsWaitingChoice);
            _game.Seconds(0.6);
            _game.Press(Engine.Input.Key.Two);
            _game.Frames(3);
            // Breaks the talk off after the liked answer was pressed but before its end.
            talk.Stop(false);
            _game.Frames(3);
        }

        Assert.Empty(liked);
        for (int time = 0; time < 2; time++)
        {
            DialogueTreeController talk = _game.Service<Talks>().Start("gate");
            DialogueScreen screen = _game.The<DialogueScreen>();
            ReadUntil(() => screen.IsWaitingChoice);
            _game.Seconds(0.6);
            _game.Press(Engine.Input.Key.Two);
            ReadUntil(() => !talk.IsRunning);
        }

        // Two whole talks bring a single 3, so the second adds nothing, and the three broken ones
        // did not use up the first.
        Assert.Equal([3], liked);
        Assert.InRange(bonds.GetRelationshipData("joko")!.relationshipLevel, 1, 10);

        // Presses before it asks, so E goes down at least once even if the condition already
        // holds.
        void ReadUntil(Func<bool> isThere) => _game.Until(() =>
        {
            _game.Press(Engine.Input.Key.E);
            _game.Seconds(0.6);
            return isThere();
        });
    }

    [Fact]
    public void Two_hundred_coffees_are_one_long_coffee()
    {
        ItemSO coffee = _game.Service<InventoryManager>().Find("coffee")!;
        for (int cup = 0; cup < 200; cup++)
        {
            Stats.ApplyBuff(coffee.effectType, coffee.effectValue, coffee.duration, coffee);
            _game.Frames();
        }

        // The effect of one cup: a value of 20 gives 1.2, however many were drunk.
        Assert.Equal(1f + coffee.effectValue / 100f, Stats.SpeedMultiplier, 0.001f);
        _game.Seconds(coffee.duration - 5f);
        Assert.True(Stats.SpeedMultiplier > 1f);
        // Ends one second after the duration of the last cup. Durations that added up would still
        // be running here.
        _game.Seconds(6.0);
        Assert.Equal(1f, Stats.SpeedMultiplier, 0.001f);
    }

    /// <summary>Levels, and the share of the next one.</summary>
    private float Progress() => Stats.CurrentLevel + Stats.CurrentXP / Stats.XPToNextLevel;
}
