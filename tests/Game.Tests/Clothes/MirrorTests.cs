/*
 * Plays a purchase at the boutique mirror in a running game, from trying shoes on to paying for
 * them in gold. Open brings up the screen and waits until it exists, Take asks for the chosen
 * goods, Answer replies with a key, and Shoes reads the mesh on the player's own body.
 */
using Corvane.Engine.Input;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Player;
using Corvane.Game.Things.Clothes;
using Corvane.Game.UI.Goods;
using Corvane.Play;

namespace Corvane.Game.Tests.Clothes;

public sealed class MirrorTests : IDisposable
{
    private readonly OpenGame _game = new OpenGame().InTheStreet();

    public void Dispose() => _game.Dispose();

    private string Shoes => _game.Service<PlayerRegistry>().PlayerManager!.Object.GetBelow<CharacterSkin>()!.Shoes!.Mesh;

    [Fact]
    public void What_is_tried_on_is_worn_only_after_it_was_paid()
    {
        MoneyManager money = _game.Service<MoneyManager>();
        money.SetCurrency(CurrencyType.Gold, 149);
        BoutiqueUI mirror = Open();
        mirror.tabs!.Choose(mirror.categories.IndexOf(CostumeType.SHOES));
        _game.Frames(3);
        var bodies = new List<CharacterSkin>();
        _game.Host.World.FindAll(bodies);
        // While the mirror is open there are two bodies, so the meshes are sorted to keep the
        // order of FindAll out of the comparison.
        Assert.Equal(["shoes-own", "shoes-sandals"], bodies.Select(body => body.Shoes!.Mesh).Order());

        mirror.Take();
        money.AddCurrency(CurrencyType.Gold, 1);
        mirror.Take();
        Answer(Key.Escape);
        // 149 gold was one short, and at 150 Escape declined, so gold and shoes are both
        // untouched.
        Assert.Equal((150, "shoes-own"), (money.Gold, Shoes));
        mirror.Take();
        Answer(Key.Enter);
        mirror.Take();
        Answer(Key.Enter);
        Assert.Equal((0, "shoes-sandals"), (money.Gold, Shoes));
    }

    private BoutiqueUI Open()
    {
        _game.Service<Screens>().Open(Screens.Boutique);
        _game.Until(() => _game.Host.World.Find<BoutiqueUI>() != null);
        _game.Seconds(0.5);
        return _game.The<BoutiqueUI>();
    }

    private void Answer(Key key)
    {
        // The first wait lets the question come up before the key, the second lets the answer take
        // effect.
        _game.Seconds(0.4);
        _game.Press(key);
        _game.Seconds(0.4);
    }
}
