using Corvane.Game.Core;

namespace Corvane.Game.Quests.Trackers;

public sealed class ExamObjectiveTracker(QuestManager quests, TimeManager time) : ObjectiveTracker(quests, time)
{
    /// <summary>The worst mark counts only where the quest accepts any.</summary>
    /// <returns>Whether a quest has waited for it.</returns>
    public bool OnExamCompleted(ExamGrade grade) => CompleteFirst(ObjectiveType.CompleteExam, step => grade != ExamGrade.F || step.completeEvenIfWrong);
}

public enum ExamGrade
{
    SS = 0,
    S = 1,
    A = 2,
    B = 3,
    C = 4,
    F = 5,
}
