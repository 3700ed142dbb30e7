/*
 * Reads the costume assets once, on first use, into a lookup by itemID that all queries share.
 */
using Corvane.Engine.Content;

namespace Corvane.Game.Things.Clothes;

/// <summary>Every costume of the game, in the order in which content lists them.</summary>
public sealed class CostumeLibrary(AssetStore assets)
{
    /// <summary>
    /// Two costumes with one itemID make ToDictionary throw, and Lazy rethrows that at each later
    /// access.
    /// </summary>
    private readonly Lazy<Dictionary<string, CostumeSO>> _lookup = new(() =>
        assets.KeysOf<CostumeSO>().Select(key => assets.Get<CostumeSO>(key)!).ToDictionary(costume => costume.itemID));

    public IReadOnlyCollection<CostumeSO> GetAll() => _lookup.Value.Values;

    public IEnumerable<CostumeSO> GetByCategory(CostumeType category) => GetAll().Where(costume => costume.category == category);

    /// <summary>
    /// Unknown ids give null too, so GetEquippedSkin can fall back to DefaultSkin.
    /// </summary>
    public CostumeSO? FindById(string? id) => string.IsNullOrEmpty(id) ? null : _lookup.Value.GetValueOrDefault(id);
}
