/*
 * Checks how JSON files become scenes, templates and assets, and how these are copied, restored
 * and given back. Town writes a small set of files that refer to each other into a TestGame; most
 * tests load from it and compare the result with the numbers in the files. Mistakes are expected
 * in the game's Errors, with file and line, while the rest still loads. The last two tests build a
 * Host of their own on the same kind of folder, to load beside the main thread.
 */
using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;

namespace Corvane.Engine.Tests.Content;

public class ContentBuildingTests
{
    /// <summary>
    /// Sets the fields of one Stall in their different notations. References come as paths from the
    /// scene's root ('Market/Lamp'), as paths from the object itself ('./Second') or as asset keys.
    /// The lamp comes from a template, and its 'set' changes single values in it, also in its
    /// child.
    /// </summary>
    private const string Market = """
        { "objects": [
          { "name": "Market", "tag": "Place", "layer": "Obstacle", "at": [2, 0, 5], "turn": [0, 90, 0], "components": [ {
            "is": "Stall", "enabled": false, "weather": "Rain", "doors": ["Front", "Back"], "ground": "Road", "hits": ["Default", "Road"],
            "size": [1, 2, 3], "paint": "#FF8000", "rush": [[0, 0], [12, 1]], "price": { "gold": 7 },
            "rewards": [ { "is": "GoldReward", "amount": 30 }, null ], "sales": { "Dry": 2.5 }, "seats": 6, "rent": 9,
            "lamp": "Market/Lamp", "neighbour": "./Second", "others": ["Market/Second", null], "goods": "goods/rice", "later": "old/tea",
            "bag": "props/stall", "opened": [ { "call": "Stall.Serve", "with": 2 }, { "on": "Market/Second", "call": "Stall.Serve", "with": 5 } ] } ],
            "children": [
              { "from": "props/lamp", "name": "Lamp", "set": { "Bulb.active": false, "Stall.seats": 1, "Bulb.Stall.neighbour": "Market/Second" } },
              { "name": "Second", "active": false, "components": [ { "is": "Stall" } ] } ] } ] }
        """;

    private static TestGame Town()
    {
        var game = new TestGame();
        game.Author("scenes/Market.json", Market);
        // Rice and tea name each other, so loading has to cope with a circle. Tea sits in a list
        // and therefore has a key of its own, and it can still be found under its former one,
        // 'old/tea'.
        game.Author("goods/rice.json", """{ "is": "Goods", "price": 12, "goesWith": "tea", "offers": [ { "gold": 3 } ] }""");
        game.Author("goods/drinks.json", """[ { "is": "Goods", "key": "tea", "formerly": ["old/tea"], "goesWith": "goods/rice" } ]""");
        // '/' means the root of the template, so each copy's bulb refers to the lamp it belongs
        // to.
        game.Author("props/lamp.json", """
            { "name": "Lamp", "components": [ { "is": "Stall", "lamp": "Bulb" } ],
              "children": [ { "name": "Bulb", "at": [0, 2, 0], "components": [ { "is": "Stall", "neighbour": "/" } ] } ] }
            """);
        game.Author("props/stall.json", """{ "name": "Bag", "active": false, "scale": 2, "components": [ { "is": "Stall" } ] }""");
        return game;
    }

    [Fact]
    public void A_scene_file_becomes_objects_with_every_kind_of_field()
    {
        using TestGame game = Town();
        Scene scene = game.World.LoadNow("Market")!;
        Assert.Empty(game.Errors);
        SceneObject market = scene.RootTransforms[0].Object;
        Stall stall = market.Get<Stall>()!;
        Stall second = market.Transform.Find("Second")!.Object.Get<Stall>()!;
        Assert.Equal(("Market", "Place", 12), (market.Name, market.Tag, market.Layer));
        Assert.Equal(90f, market.Transform.Yaw, 3);
        Assert.Equal(new Vector3(2f, 0f, 5f), market.Transform.Position);
        // Layer names become numbers, or bits where a mask is wanted: Default is 0 and Road is 17,
        // so the mask is 1 | 1 << 17.
        Assert.Equal((false, Weather.Rain, Doors.Front | Doors.Back, 17, 1 | 1 << 17), (stall.Enabled, stall.weather, stall.doors, stall.ground, stall.hits));
        Assert.Equal((new Vector3(1f, 2f, 3f), new Price(7), 6, 9f), (stall.size, stall.price, stall.Seats, stall.Rent));
        // The curve rises from 0 at 0 to 1 at 12, which makes one half at 6.
        Assert.Equal(0.5f, stall.rush!.Evaluate(6f), 3);
        Assert.Equal(1f, stall.paint.R);
        Assert.Equal((30, null), (((GoldReward)stall.rewards[0]!).amount, stall.rewards[1]));
        Assert.Equal(2.5f, stall.sales[Weather.Dry]);
        Assert.Same(second, stall.neighbour);
        Assert.Equal([second, null], stall.others);
        Assert.Equal("tea", stall.goods!.goesWith!.Key);
        Assert.Same(stall.goods, stall.goods.goesWith.goesWith);
        // 'later' keeps a key instead of the asset; the former name in it leads to the same object
        // as 'tea'.
        Assert.Same(game.Host.Assets.Get(stall.later), stall.goods.goesWith);

        stall.opened.Invoke(game.World);
        // The first call names no target and goes to the stall itself with 2; the second names
        // Market/Second, which gets 5.
        Assert.Equal((2, 5), (stall.Served, second.Served));

        SceneObject lamp = stall.lamp!;
        SceneObject bulb = lamp.Get<Stall>()!.lamp!;
        // The count of 1 shows that 'set' changes the Stall of the template instead of adding a
        // second one.
        Assert.Equal((1, 1, "Bulb", false), (lamp.Components.Count, lamp.Get<Stall>()!.Seats, bulb.Name, bulb.ActiveSelf));
        // The value from the scene replaces the '/' that the template has in this place.
        Assert.Same(second, bulb.Get<Stall>()!.neighbour);
    }

    [Fact]
    public void Mistakes_are_told_with_file_and_line_and_the_rest_stands()
    {
        using TestGame game = Town();
        game.Author("scenes/Bad.json", """
            { "objects": [ { "name": "A", "lyer": "Road", "components": [
              { "is": "Stal" },
              { "is": "Stall", "seets": 3,
                "weather": "Rian",
                "goods": "goods/ricee",
                "neighbour": "B",
                "lamp": "A",
                "seats": 2.5,
                "opened": [ { "call": "Stall.Rob" } ],
                "rent": 4 } ] },
              { "name": "B" }, { "name": "B" } ] }
            """);
        Scene scene = game.World.LoadNow("Bad")!;
        Assert.Equal(4f, scene.RootTransforms[0].Object.Get<Stall>()!.Rent);
        (int Line, string Text)[] expected =
        [
            (1, "'lyer'; is 'layer' meant?"), (2, "'Stal'; is 'Stall' meant?"), (3, "'seets'; is 'seats' meant?"), (4, "'Rian'; is 'Rain' meant?"),
            (5, "'goods/ricee'; is 'goods/rice' meant?"), (6, "ambiguous"), (8, "whole number"), (9, "no callable operation 'Rob'"),
        ];
        // The number is compared as well, so that one mistake doesn't lead to further messages; if
        // it differs, the errors themselves are shown.
        Assert.True(expected.Length == game.Errors.Length, string.Join("\n", game.Errors));
        Assert.All(expected, e => Assert.Contains(game.Errors, error => error.Contains($"scenes/Bad.json({e.Line}): ") && error.Contains(e.Text)));

        // Replaces the good scene by one that can't be parsed. Here the load as a whole fails,
        // whereas the misnamed fields above left a usable scene.
        game.Author("scenes/Market.json", "{ \"objects\": [\n oops ] }");
        SceneOperation broken = game.World.Load("Market");
        game.Frames(1);
        Assert.True(broken.Failed);
        Assert.Contains("scenes/Market.json(2)", game.Errors[^1]);
    }

    [Fact]
    public void Templates_are_copied_with_references_of_their_own()
    {
        using TestGame game = Town();
        Template lamp = game.Host.Assets.Get<Template>("props/lamp")!;
        SceneObject first = game.World.Copy(lamp, null, new Vector3(1f, 0f, 0f));
        SceneObject second = game.World.Copy(lamp);
        // References within a template must lead into the same copy: down from the lamp to its
        // bulb in the first, up from the bulb to the lamp in the second.
        Assert.Same(first.Transform.Children[0].Object, first.Get<Stall>()!.lamp);
        Assert.Same(second.Get<Stall>(), second.Transform.Children[0].Object.Get<Stall>()!.neighbour);
        Assert.True(first.Get<Stall>()!.IsActiveAndEnabled);

        SceneObject sleeping = game.World.Copy(game.Host.Assets.Get<Template>("props/stall")!);
        Assert.False(sleeping.Get<Stall>()!.IsActiveAndEnabled);
        // The file gives the scale as the single number 2, which counts for Y too.
        Assert.Equal(2f, sleeping.Transform.LocalScale.Y);
        Assert.False(game.World.Copy(lamp, active: false).IsActive);
    }

    [Fact]
    public void A_template_within_itself_is_told_and_ends()
    {
        using TestGame game = Town();
        game.Author("props/doll.json", """{ "name": "Doll", "children": [ { "from": "props/doll", "name": "Inner" } ] }""");
        SceneObject doll = game.World.Copy(game.Host.Assets.Get<Template>("props/doll")!);
        // The inner doll is made but stays empty: the template isn't opened a second time inside
        // itself, and this is told once.
        Assert.Equal((1, 0), (doll.Transform.ChildCount, doll.Transform.Children[0].ChildCount));
        Assert.Contains("props/doll.json(1): 'props/doll' contains itself", Assert.Single(game.Errors));
    }

    [Fact]
    public void Living_objects_are_copied_with_present_values_and_without_private_state()
    {
        using TestGame game = Town();
        game.World.LoadNow("Market");
        Stall original = game.World.Find<Stall>()!;
        original.Seats = 11;
        original.price = new Price(99);
        // Calls written in the file are copied, handlers added in code are not; if this one were,
        // the Invoke on the copy would fail the test.
        original.opened.Called += () => Assert.Fail("subscriptions stay behind");
        Stall copy = game.World.Copy(original);
        copy.opened.Invoke(game.World);
        // Served is 2 on the copy and 0 on the original, so the copied call has been turned to the
        // new stall.
        Assert.Equal((11, 99, 2, 0), (copy.Seats, copy.price!.Gold, copy.Served, original.Served));
        // Plain values such as prices and rewards are copied along, so a change to one stall can't
        // reach the other. Assets like the goods stay shared.
        Assert.NotSame(original.price, copy.price);
        Assert.NotSame(original.rewards[0], copy.rewards[0]);
        Assert.Same(original.goods, copy.goods);
        // References to objects below the original point to their counterparts below the copy.
        Assert.Same(copy.Transform.Find("Lamp")!.Object, copy.lamp);
        Assert.Equal(5, copy.neighbour!.Served);
        Assert.NotSame(original.neighbour, copy.neighbour);
        Assert.Equal((original.Transform.Position, "Market", false), (copy.Transform.Position, copy.Name, copy.Enabled));
    }

    [Fact]
    public void Copied_rows_keep_to_their_new_parent_as_the_hidden_one_does_to_its_own()
    {
        using var game = new TestGame();
        Rectangle Panel(string name, Transform? parent, float width, float height) =>
            ((Rectangle)game.World.Create(name, parent, transform: new Rectangle()).Transform).Put(Pin.TopLeft, 0f, 0f, width, height);
        // Fill makes the size follow the parent: 400 less 10 on both sides is 380, and 300 less 20
        // above and below is 260.
        Rectangle row = Panel("Row", Panel("Narrow", null, 400f, 300f), 0f, 0f).Fill(new Edges(10f, 20f));
        Rectangle hook = Panel("Hook", row, 30f, 40f).Put(Pin.BottomRight, 5f, 6f, 30f, 40f);
        var copy = (Rectangle)game.World.Copy(row.Object, Panel("Wide", null, 800f, 600f)).Transform;
        var copiedHook = (Rectangle)copy.Children[0];
        // Under the 800 by 600 parent the copy measures 780 by 560. Had the finished size been
        // copied instead of the rule, it would still be 380 by 260.
        Assert.Equal((380f, 260f, 780f, 560f), (row.Width, row.Height, copy.Width, copy.Height));
        Assert.Equal((hook.Offset, hook.Size, hook.AnchorMin), (copiedHook.Offset, copiedHook.Size, copiedHook.AnchorMin));
    }

    [Fact]
    public void Assets_keep_their_identity_and_get_authored_values_back()
    {
        using TestGame game = Town();
        AssetStore assets = game.Host.Assets;
        Goods rice = assets.Get<Goods>("goods/rice")!;
        // Copied before the changes, with an offers list of its own; otherwise the 1 written into
        // rice.offers would show up here.
        Goods mine = assets.CopyOf(rice);
        rice.price = 1;
        rice.offers[0] = new Price(1);
        rice.goesWith!.price = 1;
        Assert.Equal((12, 3), (mine.price, mine.offers[0].Gold));
        assets.RestoreAuthored<Goods>();
        // Restoring writes the values back into the same object, so whoever holds a reference sees
        // them without asking again.
        Assert.Same(rice, assets.Get<Goods>("goods/rice"));
        // The 5 stands in no file: tea names no price, so it gets back the value that Goods itself
        // begins with.
        Assert.Equal((12, 3, 5, 1), (rice.price, rice.offers[0].Gold, rice.goesWith.price, rice.Loads));
        // An asset goes by its 'key' where it has one, else by the path of its file without the
        // ending.
        Assert.Equal(["tea", "goods/rice"], assets.KeysOf<Goods>());

        Assert.Null(assets.Get<Goods>("goods/salt"));
        // Asked twice on purpose: a missing asset is reported the first time and then silently
        // stays null.
        Assert.Null(assets.Get<Goods>("goods/salt"));
        Assert.Single(game.Errors);
    }

    [Fact]
    public void Handles_finish_on_the_main_thread_and_can_be_given_back_twice()
    {
        using TestGame town = Town();
        // Town only supplies the files here. This host is declared after it and so is disposed
        // first, while the folder is still in use.
        using var host = new Host(new HostOptions { SavesFolder = town.Folder, ContentFolder = town.Folder, Assemblies = [typeof(Stall).Assembly] });
        AssetHandle<Goods> handle = host.Assets.LoadLater<Goods>("goods/rice");
        int thread = 0;
        handle.Completed += _ => thread = Environment.CurrentManagedThreadId;
        Assert.True(SpinWait.SpinUntil(() =>
        {
            // The handle is finished during a frame, so frames have to be run for it to get done;
            // the thread noted in Completed must then be this one.
            host.Frame(0.01);
            return handle.IsDone;
        }, 60_000));
        Assert.Equal((true, 12, Environment.CurrentManagedThreadId), (handle.Succeeded, handle.Result!.price, thread));
        // Already loaded, so the handle is done without a further frame. An unknown key is also
        // done at once, but with an error.
        Assert.True(host.Assets.LoadLater<Goods>("goods/rice").IsDone);
        AssetHandle<Goods> missing = host.Assets.LoadLater<Goods>("nothing");
        Assert.True(missing is { IsDone: true, Succeeded: false, Error: not null });

        AssetHandle<SceneObject> copy = host.Assets.CopyLater("props/lamp");
        SceneObject lamp = copy.Wait()!;
        copy.Release();
        // Giving the handle back destroys the copied lamp; the second Release must do nothing.
        copy.Release();
        Assert.False(lamp.IsAlive());
        Assert.False(copy.IsValid);
    }

    [Fact]
    public void Heavy_contents_can_go_while_others_are_on_their_way()
    {
        using var town = new TestGame();
        string[] keys = [.. Enumerable.Range(0, 1000).Select(i => $"goods/{i}")];
        // All of them refer to goods/0, also goods/0 itself, so each load needs an asset that the
        // freeing beside it must not take away.
        Array.ForEach(keys, key => town.Author(key + ".json", $$"""{ "is": "Goods", "offers": [ { "gold": 1 }, { "gold": 2 } ], "goesWith": "goods/0" }"""));
        using var host = new Host(new HostOptions { SavesFolder = town.Folder, ContentFolder = town.Folder, Assemblies = [typeof(Stall).Assembly] });
        // A stall in the world holds goods/0, so it is in use and has to outlast FreeUnused.
        host.World.Create("stall").Add<Stall>().goods = host.Assets.Get<Goods>("goods/0");
        host.Assets.FreeUnused();
        Task loading = Task.Run(() => Array.ForEach(keys, key => host.Assets.Get<Goods>(key)));
        while (!loading.IsCompleted)
        {
            // Frees again and again on this thread while the thousand files are loaded on another,
            // so that the two meet at many different moments.
            host.Assets.FreeUnused();
        }

        Assert.Empty(host.Log.Lines);
    }
}
