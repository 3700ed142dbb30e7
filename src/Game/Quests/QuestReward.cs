using Corvane.Engine.Content;
using Corvane.Engine.Localisation;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Things;

namespace Corvane.Game.Quests;

/// <summary>What a finished quest pays.</summary>
public sealed class QuestReward
{
    [AtLeast(0)] public int experience;
    [AtLeast(0)] public int gold;

    /// <summary>Somebody who joins the gang.</summary>
    public CharacterBaseStats? characterReward;

    /// <summary>A fighting style that he is taught.</summary>
    public string styleRewardId = "";

    /// <summary>The style that the points are for; without a number they pay for all that is still locked in it.</summary>
    public string fundStyleTreeId = "";
    [AtLeast(0)] public int stylePointsReward;

    /// <summary>Things for the backpack; one that stands here twice is given twice.</summary>
    public List<ItemSO?> itemRewards = [];

    public QuestReward Clone() => (QuestReward)MemberwiseClone();

    /// <summary>What it pays, in words and pictures. A new style shows itself.</summary>
    public IEnumerable<Line> Describe(Texts texts, StyleMasteryService styles)
    {
        if (experience > 0)
        {
            yield return new Line("star", experience, texts.Get("REWARD_EXPERIENCE"));
        }

        if (gold > 0)
        {
            yield return new Line("coin", gold, texts.Get("REWARD_GOLD"));
        }

        if (fundStyleTreeId.Length > 0 && styles.RewardPointsFor(fundStyleTreeId, stylePointsReward) is > 0 and var points)
        {
            yield return new Line(styles.Catalog?.Resolve(fundStyleTreeId)?.Icon ?? "", points, texts.Get("REWARD_STYLE_POINTS"));
        }

        if (characterReward is { } character)
        {
            yield return new Line("portrait-" + character.characterSprite, 0, texts.Get("REWARD_FRIEND", values: [character.characterName]));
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
