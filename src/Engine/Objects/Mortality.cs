using System.Diagnostics.CodeAnalysis;

namespace Corvane.Engine;

public static class Mortality
{
    /// <summary>The one test for "is it there": false for nothing and for what was destroyed, true for every plain object.</summary>
    public static bool IsAlive([NotNullWhen(true)] this object? thing) => thing != null && (thing is not IMortal mortal || !mortal.IsDestroyed);
}
