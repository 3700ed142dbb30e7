/*
 * Plays a whole exam in the running game and checks that the grade, the quest's completion, the
 * gold and the saved money agree. The test registers an active quest, opens the exam screen, tries
 * the keys once and then answers from inside a polling loop until the result panel shows. The
 * number of wrong answers is a budget which that loop uses up.
 */
using Corvane.Engine.Input;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Minigames.Exam;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Play;

namespace Corvane.Game.Tests.Minigames;

public sealed class ExamTests
{
    /// <summary>The quest saves when it is done: whoever loses the game then has his pay, too.</summary>
    [Theory]
    [InlineData(0, ExamGrade.SS)]
    [InlineData(1, ExamGrade.S)]
    public void A_paper_and_the_quest_that_asked_for_it_are_one_save(int wrong, ExamGrade grade)
    {
        using OpenGame game = new OpenGame().InTheStreet();
        QuestManager quests = game.Service<QuestManager>();
        // The quest carries the id M03, under which the questions are read further down, but
        // borrows its objectives from D11.
        var paper = new QuestSO { questId = "M03", objectiveConfigs = game.Host.Assets.Get<QuestSO>("D11")!.objectiveConfigs };
        quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(paper, game.Host.Texts), QuestStatus.Active);
        game.The<TimeManager>().SetTime(13f);
        game.Service<Screens>().Open(Screens.Exam);
        game.Until(() => game.Host.World.Find<SchoolExamController>() != null);
        SchoolExamController exam = game.The<SchoolExamController>();

        // The key that has turned the last lines of a talk answers nothing; an answer's own number does, also while it still appears.
        bool isAnswered = false;
        exam.OnAnswerSubmitted += (_, _) => isAnswered = true;
        if (wrong == 0)
        {
            game.Seconds(0.2);
            Assert.False(exam.answerButtons[0].Interactable);
            game.Press(Key.One + exam.Question!.Right);
            game.Until(() => isAnswered, 2.0);
        }
        else
        {
            game.Until(() => exam.answerButtons[0].Interactable);
            game.Press(Key.Enter);
            game.Frames(2);
            Assert.False(isAnswered);
        }

        game.Until(() =>
        {
            if (exam.answerButtons[0].Interactable)
            {
                ExamQuestion asked = ExamQuestion.Read(game.Service<Talks>(), "M03").First(question => question.Question.Texts[0].Text == exam.questionText!.Text);
                // An open question is not used for an error, so the budget waits for the next one
                // that is not open. The wrong answer is the one after the right one, wrapping
                // round: right 3 of 4 gives 0.
                bool errs = wrong > 0 && !asked.IsOpen;
                wrong -= errs ? 1 : 0;
                exam.Answer(errs ? (asked.Right + 1) % asked.Answers.Length : asked.Right);
            }

            return exam.resultPanel!.ActiveSelf;
        });
        Assert.Equal((true, grade), (quests.IsQuestCompleted("M03"), exam.FinalGrade));
        game.Frame();
        int pay = (grade == ExamGrade.SS ? exam.rewardSS : exam.rewardS).gold;
        // Both sums must equal the pay exactly, so the test counts on an empty purse at the start.
        Assert.Equal((pay, pay), (game.Service<MoneyManager>().Gold, game.Service<SaveSystemManager>().GetSaveData()!.Profile!.playerMoney));
    }
}
