using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Quests.Climbing;

/// <summary>A chair that a talk tips over, because somebody got up too fast.</summary>
public sealed class TippingChair : Component
{
    [MustBeSet] public SceneObject? standing;
    [MustBeSet] public SceneObject? fallen;

    [Callable]
    public void Tip()
    {
        standing!.SetActive(false);
        fallen!.SetActive(true);
    }
}
