using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;

namespace Corvane.Game.Gangs.Party;

/// <summary>Somebody who could come along.</summary>
public sealed class AllyButton : Component
{
    public Portrait? characterImage;
    public Label? nameText;
    public Label? worthText;

    [NotAuthored] public CharacterBaseStats? Character { get; private set; }

    /// <summary>What counts in a fight: how much he stands, and how hard he hits.</summary>
    internal static string WorthOf(CharacterBaseStats who) =>
        $"<sprite name=\"heart\">{Maths.Round(who.HealthAt(who.initialVitality))} <sprite name=\"hand-fist\">{Maths.Round(who.DamageAt(who.initialStrength))}";

    internal static Color ColorOf(CharacterTier tier) => Color.Parse(tier switch
    {
        CharacterTier.Rare => "#5AA9FF",
        CharacterTier.SuperRare => "#C77DFF",
        CharacterTier.SuperSuperRare => "#F6C344",
        _ => "#B9B4A8",
    });

    /// <param name="hasRoom">Whether the party has room for him.</param>
    public void Show(CharacterBaseStats who, bool hasRoom)
    {
        Character = who;
        nameText?.Text = who.characterName;
        worthText?.Text = WorthOf(who);
        if (characterImage != null)
        {
            (characterImage.Person, characterImage.Backing) = (who.characterSprite, ColorOf(who.characterTier));
        }

        Get<Button>()!.Interactable = hasRoom;
    }
}
