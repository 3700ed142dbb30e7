/*
 * Sets the flag that the phone is away when one quest starts and clears it when another is
 * completed, listening to the quest manager from OnWake until OnDestroy.
 */
using Corvane.Engine;
using Corvane.Game.Quests;
using Corvane.Game.Save;

namespace Corvane.Game.UI.Phone;

/// <summary>The story begins without a phone; one of its quests ends with one under a note on the fridge.</summary>
public sealed class PhoneHandover : Component
{
    public string firstQuestId = "";
    public string untilQuestId = "";

    [Inject] private QuestManager _quests = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private QuestActionHandler _story = null!;

    protected override void OnWake()
    {
        _quests.QuestStarted += TakeAway;
        _quests.QuestCompleted += HandOver;
    }

    /// <summary>
    /// Without this the quest manager would keep calling a destroyed component.
    /// </summary>
    protected override void OnDestroy()
    {
        _quests.QuestStarted -= TakeAway;
        _quests.QuestCompleted -= HandOver;
    }

    private void TakeAway(RuntimeQuest quest)
    {
        // Where openings aren't played the flag isn't set; HandOver clears it without asking for
        // that.
        if (quest.questId == firstQuestId && _story.PlaysOpenings)
        {
            _saves.SetGameFlag(PhoneOpener.AwayFlag, true);
        }
    }

    private void HandOver(RuntimeQuest quest)
    {
        if (quest.questId == untilQuestId)
        {
            _saves.SetGameFlag(PhoneOpener.AwayFlag, false);
        }
    }
}
