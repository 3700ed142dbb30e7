using Corvane.Game.Characters;

namespace Corvane.Game.Quests;

/// <summary>What a finished quest pays.</summary>
public sealed class QuestReward
{
    public int experience;
    public int gold;

    /// <summary>Somebody who joins the gang.</summary>
    public CharacterBaseStats? characterReward;

    public QuestReward Clone() => (QuestReward)MemberwiseClone();
}
