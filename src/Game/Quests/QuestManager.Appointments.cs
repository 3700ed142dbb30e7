using Corvane.Game.Core;

namespace Corvane.Game.Quests;

/// <content>What friends have agreed on with the player stands among his quests, as long as they wait for him. It isn't saved or won as one.</content>
public sealed partial class QuestManager
{
    /// <summary>Half an hour of the town's time lasts three minutes: nobody sets out then for what is nearly over, or goes to bed.</summary>
    private const float SoonHours = 0.5f;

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

    /// <summary>Whoever has hardly any time left for a friend doesn't set out to him.</summary>
    private RuntimeQuest? AppointmentNow()
    {
        if (_time.HoursLeft < SoonHours)
        {
            return null;
        }

        foreach (RuntimeQuest quest in _appointments)
        {
            if (!IsWaiting(quest))
            {
                return quest;
            }
        }

        return null;
    }

    /// <summary>Whether it goes on in a few minutes, so that one can wait where that is.</summary>
    internal bool IsSoon(RuntimeQuest quest) => _time.HoursLeft < SoonHours && IsWaiting(quest) && Weekdays.Matches(quest.dayRequirement, Weekdays.FromDayNumber(_time.CurrentDay))
        && QuestSO.IsTimeIn(quest.GetCurrentObjective(Now)!.timeRequirement, (TimeOfDay)(((int)Now + 1) % 4));

    /// <summary>Whether the story had nothing to do then, and only waited for the hour that it is now.</summary>
    internal bool WasIdleAt(TimeOfDay hour) => Array.Exists(_active, quest => quest.questType == QuestType.Main && !IsWaiting(quest) && quest.GetCurrentObjective(Now) is { } step && !QuestSO.IsTimeIn(step.timeRequirement, hour));

    /// <summary>Whether nothing of it can be done at this hour.</summary>
    internal bool IsWaiting(RuntimeQuest quest) => quest.GetCurrentObjective(Now) is { } step && !QuestSO.IsTimeIn(step.timeRequirement, Now);
}
