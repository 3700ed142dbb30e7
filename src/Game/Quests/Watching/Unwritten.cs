using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Quests.Watching;

/// <summary>What a board shows until somebody writes on it.</summary>
public sealed class Unwritten : Component
{
    [Callable]
    public void Write() => Object.SetActive(false);
}
