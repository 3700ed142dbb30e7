/*
 * Checks how a World loads, unloads and activates scenes, and in which order it tells of it.
 * Places supplies the scenes, and the Guest in each of them reports its own life. World events and
 * guests write into the one list _told, so the list shows how both are interleaved. Load and
 * Unload only queue their work until a frame runs, whereas LoadNow finishes before it returns.
 */
using System.Collections;

namespace Corvane.Engine.Tests;

public sealed class SceneTests : IDisposable
{
    private readonly TestGame _game = new();
    private readonly List<string> _told = [];

    public SceneTests()
    {
        _game.World.SceneSources.Add(new Places());
        _game.World.SceneLoaded += scene => _told.Add($"{scene.Name} is there");
        _game.World.SceneUnloaded += name => _told.Add($"{name} has gone");
        _game.World.ActiveSceneChanged += (old, now) => _told.Add($"{old.Name} to {now.Name}");
        // Guest is created by the world and can't be handed the list, so it goes through a static
        // field. That field is per thread, which keeps test classes running side by side apart.
        Guest.Told = _told;
    }

    public void Dispose() => _game.Dispose();

    /// <summary>Scenes with one object each; "Bad" breaks off while it is built.</summary>
    private sealed class Places : ISceneSource
    {
        public bool Has(string name) => name is "Street" or "House" or "Bad";

        public Func<Scene, IEnumerator> Read(string name) => Build;

        private static IEnumerator Build(Scene scene)
        {
            scene.World.Create("guest of " + scene.Name, scene: scene).Add<Guest>();
            // The guest exists before the pause, so "Bad" fails with an object already in its
            // scene, and the world has to clear that away.
            yield return 0.5f;
            if (scene.Name == "Bad")
            {
                throw new InvalidDataException("a wall is missing");
            }
        }
    }

    private sealed class Guest : Component
    {
        [ThreadStatic] public static List<string>? Told;

        protected internal override void OnEnable() => Told!.Add(Name);

        protected internal override void OnStart() => Told!.Add(Name + " starts");

        protected internal override void OnDestroy() => Told!.Add(Name + " leaves");
    }

    [Fact]
    public void Requests_for_one_name_take_turns()
    {
        World world = _game.World;
        SceneOperation coming = world.Load("Street");
        // A request that still waits is shared. After the Unload in between, the next Load is a
        // new operation.
        Assert.Same(coming, world.Load("Street"));
        SceneOperation going = world.Unload("Street");
        SceneOperation again = world.Load("Street");
        Assert.Null(world.GetScene("Street"));
        _game.Frames(1);
        Scene first = coming.Scene!;
        // One frame serves the first load and the unload; the second load has to wait for the next
        // frame.
        Assert.Equal((true, true, false), (coming.IsDone, going.IsDone, again.IsDone));
        _game.Frames(1);
        Assert.Equal((true, false, true), (again.IsDone, first.IsLoaded, again.Scene!.IsLoaded));
        Assert.True(world.Load("Street") is { IsDone: true, Failed: false } known && known.Scene == again.Scene);
        // The scene is active before its guest is enabled, and SceneLoaded comes before the guest
        // starts. On the way out the guest leaves first, then the active scene changes, then the
        // unloading is told.
        Assert.Equal(
        [
            "Persistent to Street", "guest of Street", "Street is there", "guest of Street starts", "guest of Street leaves", "Street to Persistent", "Street has gone",
            "Persistent to Street", "guest of Street", "Street is there", "guest of Street starts",
        ], _told);
    }

    [Fact]
    public void What_can_not_be_is_refused_and_told()
    {
        World world = _game.World;
        Assert.False(world.CanLoad("Moon"));
        Assert.True(world.Load("Moon") is { IsDone: true, Failed: true });
        Assert.True(world.Unload("Street") is { IsDone: true, Failed: true });
        Assert.Null(world.LoadNow("Bad"));
        Assert.Null(world.FindByName("guest of Bad", true));
        Scene street = world.LoadNow("Street")!;
        SceneObject child = world.Create("child", world.Create("parent").Transform);
        // Only a root may change scenes; the child stays in Street with its parent.
        world.MoveToScene(child, world.Persistent);
        Assert.Same(street, child.Scene);
        world.Unload("Street");
        _game.Frames(1);
        Assert.False(world.SetActive(street));
        string[] reasons = ["no scene 'Moon'", "'Street' is not loaded", "a wall is missing", "only the top of a tree", "can't become the active one"];
        // Zip stops at the shorter list, so the counts are compared first. The reasons stand in
        // the order of the calls above, and CanLoad adds none.
        Assert.Equal(reasons.Length, _game.Errors.Length);
        Assert.All(reasons.Zip(_game.Errors), pair => Assert.Contains(pair.First, pair.Second));
    }

    [Fact]
    public void Inside_a_callback_too_a_scene_can_be_had_at_once_and_its_guests_can_stay_behind()
    {
        World world = _game.World;
        Scene? house = null;
        // Loading House raises this event again while house is still null; that inner call leaves
        // it null, and the outer one then stores the result of LoadNow.
        world.SceneLoaded += scene => house = scene.Name == "Street" ? world.LoadNow("House") : house;
        SceneOperation coming = world.Load("Street");
        _game.Frames(1);
        Scene street = coming.Scene!;
        // Street comes first and stays active, although House was completed inside its callback.
        Assert.Equal([street, house!], world.Scenes);
        Assert.Same(street, world.Active);
        SceneObject guest = street.RootTransforms[0].Object;
        // Moved to the persistent scene, the guest outlives Street.
        world.MoveToScene(guest, world.Persistent);
        world.Unload("Street");
        _game.Frames(1);
        Assert.True(guest.IsAlive());
        // The remaining scene takes over as the active one, and new objects go there by default.
        Assert.Same(house, world.Active);
        Assert.Same(house, world.Create("new").Scene);
        Assert.DoesNotContain("guest of Street leaves", _told);
    }
}
