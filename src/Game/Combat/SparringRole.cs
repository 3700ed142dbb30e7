namespace Corvane.Game.Combat;

/// <summary>What a sparring partner does when somebody wants to fight him.</summary>
public enum SparringRole
{
    Stand,
    Guard,

    /// <summary>Strikes again and again, at the same beat.</summary>
    Beat,

    /// <summary>Answers with one blow when he is left alone after a hit.</summary>
    FightBack,
}
