namespace Corvane.Game.Save.Settings;

/// <summary>The languages of the game, by the numbers that saves hold.</summary>
public enum Language
{
    ENGLISH = 0,
    INDONESIA = 1,
}
