namespace Corvane.Engine.Tests;

public class InjectionTests
{
    private interface ILight;

    private sealed class Service(string name, List<string> ended) : ILight, IDisposable
    {
        public void Dispose()
        {
            ended.Add(name);
            throw new InvalidOperationException("broken");
        }
    }

    private sealed class Consumer : Component
    {
        [Inject] public ILight? Light = null;
        [Inject] public Service? Later = null;
        public List<object?> Given = [];

        [Inject]
        private void Construct(ILight? light, Version? missing) => Given.AddRange([light, missing]);
    }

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
        scene.Bind(later).Bind<ILight>(later);
        scene.Inject(sleeping);
        game.Host.Services.Bind(later);
        sleeping.Object.SetActive(true);
        Assert.Equal((light, later), (sleeping.Light, sleeping.Later));
        Assert.Equal([light, null], sleeping.Given);
        Assert.Same(game.Host, scene.Resolve<Host>());
        Assert.Null(scene.Resolve<Version>());

        game.Dispose();
        Assert.Equal(["later", "light"], ended);
        Assert.Equal(2, game.Errors.Length);
    }

    [Fact]
    public void A_service_that_nobody_binds_is_named_unless_it_may_be_missing()
    {
        var services = new Container();
        InvalidOperationException failure = Assert.Throws<InvalidOperationException>(() => services.Check(typeof(InjectionTests).Assembly));
        Assert.Contains("Uri (for Picky._needed)", failure.Message);
        Assert.DoesNotContain("_luxury", failure.Message);
        services.Bind(new Uri("file:///"));
        services.Check(typeof(InjectionTests).Assembly);
    }
}
