/*
 * Visits the counters of the town one after another and checks what the player is offered there,
 * whether he can buy, and whether he sees who answers him. Each test notes places and directions
 * first, then teleports to them, waits, and searches the world again, because what was found from
 * the start of the street needn't be the same object on arrival. Places that have no match or no
 * keeper are skipped, so each test also demands a minimum of real attempts beside an empty list of
 * faults. Faults are collected and not asserted at once, so one run names all the places that
 * failed.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Places;
using Corvane.Game.Player;
using Corvane.Game.Town.Crowd;
using Corvane.Play;

namespace Corvane.Game.Tests.Things;

[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class ShopkeeperTests
{
    /// <summary>He comes along the street, under the awnings, and presses the key at every counter where somebody only talks.</summary>
    [Theory]
    [InlineData(90f)]
    [InlineData(-90f)]
    public void Whoever_answers_over_a_counter_is_seen(float along)
    {
        using OpenGame game = new OpenGame().InTheStreet();
        game.The<TimeManager>().SetTime(11f);
        PlayerManager player = game.The<PlayerManager>();
        var counters = new List<ShopCounter>();
        game.Host.World.FindAll(counters);
        var hidden = new List<string>();
        int answers = 0;
        // ConvertAll makes a list of plain values before the first round. The loop can therefore
        // clear and refill counters, and a place stays known even if its counter is replaced.
        foreach ((Vector3 place, float yaw, string title) in counters.ConvertAll(static counter => (counter.Transform.Position, counter.Transform.Yaw, $"{counter.trade} {counter.title} {counter.Transform.Position:0}")))
        {
            // Not on the spot itself: between it and the counter, and a little farther on.
            player.Teleport(place + Vector3.Transform(new Vector3(0f, 0f, 0.6f), Maths.Turn(yaw)) + Vector3.Transform(new Vector3(0f, 0f, 0.5f), Maths.Turn(yaw + along)), Maths.Turn(yaw + along));
            player.LookAhead();
            game.Seconds(2.5);
            counters.Clear();
            game.Host.World.FindAll(counters);
            // Counts only if a counter still lies within 10 cm of the noted place and the key is
            // offered for a talk with a keeper. Counters that sell and those without a keeper are
            // passed over.
            if (!counters.Exists(counter => Vector3.Distance(counter.Transform.Position, place) < 0.1f) || game.Service<PlacesInReach>().Offered is not ShopTrigger { interactionType: InteractionType.DIALOGUE, counter.Keeper: { } keeper })
            {
                continue;
            }

            game.Press(Key.E);
            game.Seconds(1.2);
            answers++;
            // Measured a metre above the keeper's feet. He must be in front of the camera and at
            // least 5 % of the width away from either edge; height in the picture isn't checked,
            // and no result at all counts as hidden.
            if (game.Host.Cameras.Main!.WorldToShare(keeper.Transform.Position + Vector3.UnitY) is not { Z: > 0f, X: > 0.05f and < 0.95f })
            {
                hidden.Add(title);
            }
        }

        // More than ten answers are demanded, since a street where every counter was skipped would
        // also leave nobody hidden.
        Assert.True(hidden.Count == 0 && answers > 10, $"{answers} answer, unseen: {string.Join(", ", hidden)}");
    }

    /// <summary>Whoever stands before an open counter buys there, at its ends too and a step farther off; whoever has turned his back on it doesn't.</summary>
    [Fact]
    public void A_counter_sells_along_its_whole_front()
    {
        // The number of counters visited; with five stances at each, at most 25 are tried, and the
        // final check wants more than 10.
        const int Shops = 5;
        using OpenGame game = new OpenGame().InTheStreet();
        game.The<TimeManager>().SetTime(11f);
        PlayerManager player = game.The<PlayerManager>();
        List<ShopTrigger> shops = [];
        game.Host.World.FindAll(shops);
        List<string> wrong = [];
        int tried = 0;
        // ToArray has to run the query before the loop starts: it reads from shops, which is
        // cleared and refilled in each round.
        foreach ((Vector3 place, float yaw, string name) in shops.Where(static shop => shop is { interactionType: InteractionType.INTERACT, counter.trade: not "cart" }).Select(static shop => (shop.Transform.Position, shop.Transform.Yaw, shop.objName)).Take(Shops).ToArray())
        {
            player.Teleport(place, Maths.Turn(yaw));
            game.Seconds(2.0);
            shops.Clear();
            game.Host.World.FindAll(shops);
            if (shops.Find(shop => Vector3.Distance(shop.Transform.Position, place) < 0.1f) is not { counter.Keeper: not null } open)
            {
                continue;
            }

            // Offsets are in the counter's own directions: aside along its front, nearer towards
            // it, so -0.6 is a step back. The last stance is the counter-check: at the same spot
            // as the first but turned by 180 degrees, nothing may be sold.
            foreach ((float aside, float nearer, float turned, bool sells) in ((float, float, float, bool)[])[(0f, 0.3f, 0f, true), (1.2f, 0.3f, 0f, true), (-1.2f, 0.3f, 0f, true), (0.5f, -0.6f, 35f, true), (0f, 0.3f, 180f, false)])
            {
                // A stance without walkable ground within 15 cm is left out and not counted as
                // tried.
                if (game.Host.Navigation.Nearest(place + Vector3.Transform(new Vector3(aside, 0f, nearer), Maths.Turn(yaw)), 0.15f, out Vector3 foot))
                {
                    tried++;
                    player.Teleport(foot, Maths.Turn(yaw + turned));
                    player.LookAhead();
                    game.Seconds(0.8);
                    // Reads as (offered == open) != sells, so it catches both faults: no offer
                    // where he should buy, and an offer behind his back.
                    if (game.Service<PlacesInReach>().Offered == open != sells)
                    {
                        wrong.Add($"{name}, {aside} m aside, {nearer} m nearer, turned by {turned}: {game.Service<PlacesInReach>().Offered?.objName ?? "nothing"}");
                    }
                }
            }
        }

        Assert.True(wrong.Count == 0 && tried > Shops * 2, $"{tried} tried, wrong: {string.Join("; ", wrong)}");
    }

    /// <summary>One walks all round a cart, and it makes way for the view: beside its seller one reads that he sells, and buys there too.</summary>
    [Fact]
    public void Whoever_speaks_to_a_seller_from_behind_his_cart_buys()
    {
        const int Carts = 8;
        using OpenGame game = new OpenGame().InTheStreet();
        game.The<TimeManager>().SetTime(11f);
        PlayerManager player = game.The<PlayerManager>();
        Screens screens = game.Service<Screens>();
        List<ShopTrigger> shops = [];
        game.Host.World.FindAll(shops);
        List<string> silent = [];
        int sold = 0;
        // Only carts that sell are taken, and again as a finished array, because the loop refills
        // shops.
        foreach ((Vector3 place, float yaw) in shops.Where(static shop => shop is { interactionType: InteractionType.INTERACT, counter.trade: "cart" }).Select(static shop => (shop.Transform.Position, shop.Transform.Yaw)).Take(Carts).ToArray())
        {
            player.Teleport(place, Maths.Turn(yaw));
            game.Seconds(2.0);
            shops.Clear();
            game.Host.World.FindAll(shops);
            // A shop's forward points from the customer to the counter, so 1.1 m further along it
            // than the keeper is the side behind him. Carts without a keeper or without ground to
            // stand on there are skipped.
            if (shops.Find(shop => Vector3.Distance(shop.Transform.Position, place) < 0.1f) is not { counter.Keeper: { } keeper } open
                || !game.Host.Navigation.Nearest(keeper.Transform.Position + open.Transform.Forward * 1.1f, 0.3f, out Vector3 foot))
            {
                continue;
            }

            // He is turned towards the keeper and not along the cart, since an offer depends on
            // where he looks.
            player.Teleport(foot, Maths.Turn(Maths.Yaw(keeper.Transform.Position - foot)));
            player.LookAhead();
            game.Seconds(1.0);
            // A missing offer is noted but the key is tried all the same, so one cart can appear
            // with both faults.
            if (game.Service<PlacesInReach>().Offered != open)
            {
                silent.Add($"no sign at {open.objName} {place:0}");
            }

            game.Press(Key.E);

            // Where there is a way round he goes to its front.
            for (int i = 0; i < 8 && !screens.IsOpen(Screens.Counter); i++)
            {
                game.Seconds(0.5);
            }

            // By now he has had up to four seconds, eight waits of half a second, to get to the
            // page.
            sold += screens.IsOpen(Screens.Counter) ? 1 : 0;
            if (!screens.IsOpen(Screens.Counter))
            {
                silent.Add($"{open.objName} {place:0}");
            }

            // The page must be closed before the next cart, or that one would find it open and
            // count as sold without selling.
            game.Press(Key.Escape);
            game.Seconds(0.5);
        }

        Assert.True(silent.Count == 0 && sold > 0, $"{sold} sell, these don't: {string.Join(", ", silent)}");
    }
}
