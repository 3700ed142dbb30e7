/*
 * Pairs a character's id with level, experience and attributes; the id tells whose they are in
 * SaveModule_Profile's list.
 */
namespace Corvane.Game.Save.Records;

/// <summary>How far one character has come.</summary>
public sealed class CharacterStatsData
{
    public string characterId = "";
    public int currentLevel;
    public float currentXP;
    public int availableStatPoints;
    public float vitality;
    public float strength;
    public float defense;
    public float dexterity;
    public float charm;
    public float combatMastery;
}
