using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;

namespace Corvane.Game.Combat.Styles;

/// <summary>Every style that can be learned, in the order of the screen's tabs.</summary>
public sealed class CombatStyleCatalog : Asset
{
    public const string SharedKey = "CombatStyleCatalog";

    public List<CombatStance> Styles = [];

    /// <summary>Of two styles with one name the later one counts.</summary>
    public CombatStance? Resolve(string? styleId)
    {
        for (int i = Styles.Count - 1; i >= 0 && !string.IsNullOrEmpty(styleId); i--)
        {
            if (Styles[i]?.StyleId == styleId)
            {
                return Styles[i];
            }
        }

        return null;
    }
}
