using System.Diagnostics.CodeAnalysis;
using Corvane.Engine;

namespace Corvane.Game.Combat.Attacks;

internal static class Targets
{
    /// <summary>Whether a target still exists and is switched on.</summary>
    public static bool IsHere([NotNullWhen(true)] this Transform? target) => target is { Object: { IsDestroyed: false, IsActive: true } };
}
