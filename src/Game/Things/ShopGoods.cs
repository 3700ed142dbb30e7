namespace Corvane.Game.Things;

/// <summary>What a counter sells.</summary>
/// <param name="Categories">The names of equal shares of the goods, in their order.</param>
public sealed record ShopGoods(string Shop, IReadOnlyList<ItemSO> Items, IReadOnlyList<string> Categories);
