/*
 * Checks what the wardrobe shows after costumes are put on, saved and loaded again. The
 * constructor makes a temporary folder, a SavingGame that works in it and a new game in slot 1.
 * Look joins the mesh worn on each part into one line, which is compared before and after a load.
 * A load takes two calls, Load and then ApplyLoadedData, before Look is read again.
 */
using Corvane.Game.Core;
using Corvane.Game.Tests.Save;
using Corvane.Game.Things;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.Tests.Clothes;

public sealed class WardrobeTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-clothes-").FullName;
    private readonly SavingGame _game;
    private readonly SkinManager _wardrobe;

    public WardrobeTests()
    {
        _game = new SavingGame(_folder);
        _wardrobe = _game.Host.Services.Resolve<SkinManager>()!;
        _game.StartNew(1);
    }

    private string Look => string.Join(' ', CostumeSO.Parts.Select(part => _wardrobe.GetEquippedPart(part).GetMesh(part)));

    public void Dispose()
    {
        // The game is disposed first, so that it is done with the folder when that is deleted.
        _game.Dispose();
        Directory.Delete(_folder, true);
    }

    [Theory]
    [InlineData("runners", "hair-own top-own bottom-own shoes-runners")]
    [InlineData("hair_curls set_crown", "hair-curls top-crown bottom-crown shoes-crown")]
    [InlineData("set_festival hoodie", "hair-parted top-hoodie bottom-festival shoes-festival")]
    [InlineData("set_shadows own", "hair-own top-own bottom-own shoes-own")]
    public void What_one_puts_on_changes_no_more_than_it_covers(string worn, string look)
    {
        // Costumes go on in the order given, and a later one replaces only the parts it covers:
        // after set_festival, hoodie changes the top and leaves hair, bottom and shoes of the set.
        foreach (string id in worn.Split(' '))
        {
            _wardrobe.Wear(Costume(id));
            Assert.True(_wardrobe.IsWorn(Costume(id)));
        }

        Assert.Equal(look, Look);
        _game.Save(1);
        // Boots go on after saving, so the expected look can come back only through the load.
        _wardrobe.Wear(Costume("boots"));
        Assert.True(_game.Load(1));
        _game.Saves.ApplyLoadedData(1);
        Assert.Equal(look, Look);
    }

    [Fact]
    public void Each_slot_has_its_own_wardrobe()
    {
        _game.Host.Services.Resolve<InventoryManager>()!.AddItem("set_crown", 2);
        _wardrobe.Wear(Costume("set_crown"));
        _game.Record.equippedItems["SHOES"] = "rollerskates";
        // Two pieces of set_crown were added, yet they count as one owned id.
        Assert.Equal((CharacterFaction.Crown, 1), (_wardrobe.WornColours, _wardrobe.GetOwnedSkinIds().Count));
        _game.Save(1);
        _game.StartNew(2);
        Assert.Equal("hair-own top-own bottom-own shoes-own", Look);
        Assert.Empty(_wardrobe.GetOwnedSkinIds());
        Assert.All(_wardrobe.GetOwnedCostumes(), costume => Assert.True(costume.isDefaultCostume));
        _game.Save(2);
        _game.Load(1);
        _game.Saves.ApplyLoadedData(1);
        // The record's "rollerskates" shows as the default shoes instead of shoes-crown, but the
        // id itself must survive the load.
        Assert.Equal("hair-own top-crown bottom-crown shoes-own", Look);
        Assert.Equal("rollerskates", _game.Record.equippedItems["SHOES"]);
        Assert.Equal(["set_crown"], _wardrobe.GetOwnedSkinIds());
    }

    private CostumeSO Costume(string id) => _wardrobe.Library.FindById(id)!;
}
