/*
 * Opens the exam screen from a desk once every condition in IsOpen holds; which questions are
 * asked and what they pay is settled by SchoolExamController.
 */
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Quests;

namespace Corvane.Game.Minigames.Exam;

/// <summary>A desk in the classroom where one may sit an exam, unless a quest needs the room.</summary>
public sealed class ExamMiniGameTrigger : Interactable
{
    public string triggerName = "EXAM_SIT";

    [Inject] private Screens _screens = null!;
    [Inject] private QuestManager _quests = null!;

    private bool HasClassroomQuest
    {
        get
        {
            IReadOnlyList<RuntimeQuest> active = _quests.GetActiveQuests();
            for (int i = 0; i < active.Count; i++)
            {
                // One quest must match on both counts, so a daily quest set in the classroom
                // leaves the desk usable.
                if (active[i] is { questType: not QuestType.Daily, questLocation: SpawnArea.CLASSROOM })
                {
                    return true;
                }
            }

            return false;
        }
    }

    /// <summary>
    /// Copied once on waking, so a later change to triggerName doesn't reach objName.
    /// </summary>
    protected override void OnWake() => objName = triggerName;

    /// <summary>
    /// The quests are searched only after the checks before them have passed.
    /// </summary>
    protected override bool IsOpen() => base.IsOpen() && IsBeforePlayer && !HasClassroomQuest && !_screens.IsOpen(Screens.Exam);

    protected override bool Act()
    {
        Leave();
        _screens.Open(Screens.Exam);
        return true;
    }
}
