namespace Corvane.Game.Save.Records;

/// <summary>Somebody of a quest's fight who was beaten: he pays no second time.</summary>
public sealed class BeatenOpponent
{
    public string questId = "";
    public string objectiveId = "";

    /// <summary>His place in the list of the fight.</summary>
    public int number;

    /// <summary>Whether he still lies there. After a defeat he stands again.</summary>
    public bool isDown;

    /// <summary>Where a leader goes on who hasn't fallen yet, and with whom the player doesn't have to begin anew.</summary>
    public int phase;

    /// <summary>What was left of his health then; 0 if nobody has noted it.</summary>
    public float health;

    /// <summary>How much he has used up by now.</summary>
    public int spent;
}
