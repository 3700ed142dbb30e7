namespace Corvane.Game.Core;

/// <summary>The four periods of a day, which gate quests, people and the look of the sky.</summary>
public enum TimeOfDay
{
    Morning = 0,
    Afternoon = 1,
    Evening = 2,
    Night = 3,
}
