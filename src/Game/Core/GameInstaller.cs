using Corvane.Engine;

namespace Corvane.Game.Core;

/// <summary>The composition root: every registry and plain service is made here, once, before any scene exists.</summary>
public sealed class GameInstaller(Host host)
{
    public void InstallBindings(Container container)
    {
        container.Bind(new GameRegistry(host.Time));
        container.Bind(new TimeRegistry());
    }
}
