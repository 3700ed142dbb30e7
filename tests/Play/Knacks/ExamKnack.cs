/*
 * Points at the right answer while a question is open, no result is showing and his errand is an
 * exam that wrong answers don't complete.
 */
using Corvane.Game.Minigames.Exam;
using Corvane.Game.Quests;

namespace Corvane.Play.Knacks;

/// <summary>For an exam that has to be passed he has learned.</summary>
internal sealed class ExamKnack(Wanderer player) : Knack<SchoolExamController>(player)
{
    public override Urgency Urgency => Urgency.AtOnce;

    public override bool Play(double now)
    {
        if (Game is not { Question: { } question, resultPanel: not { ActiveSelf: true } } exam || Player.Errand is not { type: ObjectiveType.CompleteExam, completeEvenIfWrong: false })
        {
            return false;
        }

        // Right is used as an index, so answerButtons must be in the order of the answers.
        Player.Point(exam.answerButtons[question.Right]);
        return true;
    }
}
