/*
 * Checks how a Container hands services to fields, methods and constructors. A container may have
 * a parent, which it asks for what it lacks, and components are served from it through InjectTree,
 * Inject or on waking. Services can be bound ready-made or added as types that MakeAll builds, and
 * those of the game end with it.
 */
namespace Corvane.Engine.Tests;

public class InjectionTests
{
    private interface ILight;

    /// <summary>
    /// Notes its name before it throws, so the test sees both that each service was ended and that
    /// a broken one doesn't keep the next from ending.
    /// </summary>
    private sealed class Service(string name, List<string> ended) : ILight, IDisposable
    {
        public void Dispose()
        {
            ended.Add(name);
            throw new InvalidOperationException("broken");
        }
    }

    /// <summary>
    /// Given grows with every call of Construct, so a second injection of the same component would
    /// show as more than two entries.
    /// </summary>
    private sealed class Consumer : Component
    {
        [Inject] public ILight? Light = null;
        [Inject] public Service? Later = null;
        public List<object?> Given = [];

        [Inject]
        private void Construct(ILight? light, Version? missing) => Given.AddRange([light, missing]);
    }

    /// <summary>
    /// The nullable mark decides: the Uri must be bound, while the Version may be missing.
    /// </summary>
    private sealed class Picky : Component
    {
        [Inject] private Uri _needed = null!;
        [Inject] private Version? _luxury = null;

        public override string ToString() => $"{_needed} {_luxury}";
    }

    [Fact]
    public void Everybody_gets_what_is_there_once_and_the_rest_later()
    {
        var ended = new List<string>();
        var game = new TestGame();
        var light = new Service("light", ended);
        var later = new Service("later", ended);
        game.Host.Services.Bind<ILight>(light);
        SceneObject top = game.World.Create("top");
        Consumer sleeping = game.World.Create("sleeping", top.Transform, active: false).Add<Consumer>();
        game.Host.Services.InjectTree(top);
        Assert.Equal((light, null), (sleeping.Light, sleeping.Later));

        // A scene's own container comes first, asks the project's, and knows whom that one has served.
        var scene = new Container(game.Host.Services);
        // Offers a second ILight, but the sleeper already has one and must keep it; only the empty
        // Later is still filled.
        scene.Bind(later).Bind<ILight>(later);
        scene.Inject(sleeping);
        game.Host.Services.Bind(later);
        sleeping.Object.SetActive(true);
        Assert.Equal((light, later), (sleeping.Light, sleeping.Later));
        // Construct ran once, with null for the Version that nobody binds, and wasn't called again
        // when more services came.
        Assert.Equal([light, null], sleeping.Given);
        Assert.Same(game.Host, scene.Resolve<Host>());
        Assert.Null(scene.Resolve<Version>());

        game.Dispose();
        // Ended in the reverse order of binding. Each throws in Dispose, which gives the two
        // errors counted below.
        Assert.Equal(["later", "light"], ended);
        Assert.Equal(2, game.Errors.Length);
    }

    [Fact]
    public void A_service_that_nobody_binds_is_named_unless_it_may_be_missing()
    {
        var services = new Container();
        // Looks through the whole assembly, so a needed service in another test class counts here
        // as well. The message names the type, the class and the field.
        InvalidOperationException failure = Assert.Throws<InvalidOperationException>(() => services.Check(typeof(InjectionTests).Assembly));
        Assert.Contains("Uri (for Picky._needed)", failure.Message);
        Assert.DoesNotContain("_luxury", failure.Message);
        services.Bind(new Uri("file:///"));
        services.Check(typeof(InjectionTests).Assembly);
    }

    /// <summary>
    /// Bell and Tower need each other. That works because only Tower asks in its constructor; Bell
    /// gets its Tower through a field, which can be filled once both exist.
    /// </summary>
    private sealed class Bell : Component, ILight
    {
        [Inject] public Tower? Tower = null;
        public event Action? Rung;

        public void Ring() => Rung?.Invoke();
    }

    private sealed class Ringer(Tower tower, ILight light)
    {
        public (Tower, ILight) Given => (tower, light);
    }

    private sealed class Tower
    {
        public Tower(Bell bell) => bell.Rung += () => Heard++;

        public int Heard { get; private set; }
    }

    private sealed class Lost(Uri nowhere)
    {
        public override string ToString() => nowhere.ToString();
    }

    [Fact]
    public void Constructors_get_what_they_ask_for_whatever_the_order_and_a_scene_takes_the_service_that_is_there()
    {
        using var game = new TestGame();
        Container services = game.Host.Services;
        // Added in the wrong order on purpose: Ringer needs Tower, and Tower needs Bell. Bell also
        // serves as the ILight Ringer asks for, though it was added only under its own type.
        services.Add<Ringer>().Add<Tower>().Add<Bell>().MakeAll();
        Bell bell = services.Resolve<Bell>()!;
        Assert.Equal((services.Resolve<Tower>(), bell), services.Resolve<Ringer>()!.Given);
        Assert.Same(services.Resolve<Tower>(), bell.Tower);

        // Whoever subscribed before there was a scene hears the bell in it; a second one is another.
        Assert.Same(bell, game.World.Create("tower").Add<Bell>());
        Assert.NotSame(bell, game.World.Create("other tower").Add<Bell>());
        bell.Ring();
        Assert.Equal(1, services.Resolve<Tower>()!.Heard);
        Assert.Contains("Lost needs Uri", Assert.Throws<InvalidOperationException>(() => services.Add<Lost>().MakeAll()).Message);
    }
}
