namespace Corvane.Game.Combat.Blows;

/// <summary>What the player's body and camera have to know of his condition.</summary>
public interface IPlayerStats
{
    float CurrentHealth { get; }

    int CurrentLevel { get; }

    bool IsKnockedDown { get; }

    /// <summary>What buffs and injuries make of his pace.</summary>
    float SpeedMultiplier { get; }

    /// <summary>Ends whatever his body does in the fight, so that it can do something else.</summary>
    void CalmDown();

    /// <summary>Whether it is fair to strike him now: he neither lies nor rolls, and has had a free moment.</summary>
    bool MayBeStruck { get; }

    /// <summary>When he last gave or took a blow, also one that met his guard or only air.</summary>
    double FoughtAt { get; }

    /// <summary>When one of his own blows has last met somebody.</summary>
    double StruckAt { get; }
}

/// <summary>What a character can grow in.</summary>
public enum StatType
{
    Vitality = 0,
    Strength = 1,
    Defense = 2,
    Dexterity = 3,
    Charm = 4,
    CombatMastery = 5,
}
