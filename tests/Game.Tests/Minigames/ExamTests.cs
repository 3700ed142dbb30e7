using Corvane.Game.Economy;
using Corvane.Game.Minigames.Exam;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Tests.UI;

namespace Corvane.Game.Tests.Minigames;

public sealed class ExamTests
{
    /// <summary>The quest saves when it is done: whoever loses the game then has his pay, too.</summary>
    [Fact]
    public void A_mark_and_the_quest_that_asked_for_it_are_one_save()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        QuestManager quests = game.Service<QuestManager>();
        quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(game.Host.Assets.Get<QuestSO>("D11")!, game.Host.Texts), QuestStatus.Active);
        game.Registry.OpenExam();
        game.Until(() => game.Host.World.Find<SchoolExamController>() is { } sheet && sheet.answerButtons[0].Interactable);
        SchoolExamController exam = game.The<SchoolExamController>();
        exam.Answer(ExamQuestion.ReadAll(game.Service<Talks>()).First(question => question.Question.Texts[0].Text == exam.questionText!.Text).Right);
        game.Until(() => exam.resultPanel!.ActiveSelf);
        Assert.DoesNotContain(quests.GetActiveQuests(), static quest => quest.questId == "D11");
        Assert.Equal((exam.rewardSS.gold, exam.rewardSS.gold), (game.Service<MoneyManager>().Gold, game.Service<SaveSystemManager>().GetSaveData()!.Profile!.playerMoney));
    }
}
