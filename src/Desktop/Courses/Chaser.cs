/*
 * Hands the target's current position to the navigation agent on the same object each frame, while
 * a target is set.
 */
using Corvane.Engine;
using Corvane.Engine.Navigation;

namespace Corvane.Desktop.Courses;

/// <summary>Follows somebody wherever a way leads.</summary>
internal sealed class Chaser : Component
{
    public Transform? Target { get; set; }

    protected override void OnFrame()
    {
        if (Target != null)
        {
            Get<NavigationAgent>()!.SetDestination(Target.Position);
        }
    }
}
