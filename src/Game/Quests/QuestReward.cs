using Corvane.Engine.Content;
using Corvane.Engine.Localisation;
using Corvane.Game.Characters;
using Corvane.Game.Things;

namespace Corvane.Game.Quests;

/// <summary>What a finished quest pays.</summary>
public sealed class QuestReward
{
    [AtLeast(0)] public int experience;
    [AtLeast(0)] public int gold;

    /// <summary>Somebody who joins the gang.</summary>
    public CharacterBaseStats? characterReward;

    /// <summary>Things for the backpack; one that stands here twice is given twice.</summary>
    public List<ItemSO?> itemRewards = [];

    public QuestReward Clone() => (QuestReward)MemberwiseClone();

    /// <summary>Everything that it pays, in words and pictures.</summary>
    public IEnumerable<Line> Describe(Texts texts)
    {
        if (experience > 0)
        {
            yield return new Line("star", experience, texts.Get("REWARD_EXPERIENCE"));
        }

        if (gold > 0)
        {
            yield return new Line("coin", gold, texts.Get("REWARD_GOLD"));
        }

        if (characterReward is { } character)
        {
            yield return new Line("portrait-" + character.characterSprite, 0, character.characterName);
        }

        foreach (IGrouping<ItemSO, ItemSO> things in itemRewards.OfType<ItemSO>().GroupBy(static item => item))
        {
            yield return new Line(things.Key.itemIcon?.Name ?? "", things.Count(), things.Key.GetDisplayName(texts));
        }
    }

    /// <param name="Picture">A thing, an icon or a person's portrait.</param>
    /// <param name="Amount">0 for somebody or something that there is once.</param>
    public readonly record struct Line(string Picture, int Amount, string Name);
}
