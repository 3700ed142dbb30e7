using Corvane.Engine.Content;

namespace Corvane.Game.Things;

/// <summary>What the shops of some trades sell, three things a shelf; the last shelf takes what is left.</summary>
public sealed class ShopStock : Asset
{
    /// <summary>As the town's shops name their trade.</summary>
    public List<string> trades = [];

    /// <summary>For shops without a sign; the keys of texts, as the names of the shelves.</summary>
    public string shopName = "";
    public List<string> shopCategoryNames = [];
    public List<ItemSO> shopItems = [];
}
