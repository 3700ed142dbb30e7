using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Quests.Bell;

/// <summary>A door that something holds open. Without it, it falls shut: behind it the wall has the same door, closed.</summary>
public sealed class WedgedDoor : Component
{
    /// <summary>What holds it.</summary>
    public SceneObject? wedge;

    [Callable]
    public void Shut() => Object.SetActive(false);
}
