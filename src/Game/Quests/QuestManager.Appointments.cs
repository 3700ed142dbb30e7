namespace Corvane.Game.Quests;

/// <content>What friends have agreed on with the player stands among his quests, as long as they wait for him. It isn't saved or won as one.</content>
public sealed partial class QuestManager
{
    private RuntimeQuest[] _appointments = [];

    public IReadOnlyList<RuntimeQuest> GetAppointments() => _appointments;

    public void SetAppointments(RuntimeQuest[] appointments)
    {
        if (_appointments.Length + appointments.Length > 0)
        {
            _appointments = appointments;
            Tell(OnActiveQuestsReset);
        }
    }

    private RuntimeQuest? AppointmentNow()
    {
        foreach (RuntimeQuest quest in _appointments)
        {
            if (!IsWaiting(quest))
            {
                return quest;
            }
        }

        return null;
    }

    /// <summary>Whether nothing of it can be done at this hour.</summary>
    internal bool IsWaiting(RuntimeQuest quest) => quest.GetCurrentObjective(Now) is { } step && !QuestSO.IsTimeIn(step.timeRequirement, Now);
}
