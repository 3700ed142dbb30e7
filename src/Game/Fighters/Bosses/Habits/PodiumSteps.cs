using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Fighters.Bosses.Habits;

/// <summary>Something with steps on which a winner stands.</summary>
public sealed class PodiumSteps : Component
{
    /// <summary>Where one stands, from the lowest.</summary>
    public List<Vector3> steps = [];
}
