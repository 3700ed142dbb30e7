namespace Corvane.Game.Fighters.Enemies;

/// <summary>The one thing that helps against somebody who shows it to the player.</summary>
public enum FightLesson
{
    None = 0,
    Hit = 1,
    Guard = 2,
    Dodge = 3,
    Parry = 4,
}
