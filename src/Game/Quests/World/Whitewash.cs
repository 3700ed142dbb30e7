using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Quests.World;

/// <summary>What lies over a painted wall until somebody washes it.</summary>
public sealed class Whitewash : Component
{
    [Callable]
    public void Wash() => Object.SetActive(false);
}
