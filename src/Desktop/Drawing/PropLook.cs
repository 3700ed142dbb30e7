using System.Numerics;

namespace Corvane.Desktop.Drawing;

/// <summary>How one movable thing is coloured and lit.</summary>
/// <param name="Tint">Multiplies its colours.</param>
/// <param name="Edge">A glowing edge: linear light, and how narrow it is.</param>
/// <param name="Emission">Linear light of its own.</param>
/// <param name="Lamps">Linear light of the lamps around.</param>
/// <param name="Gone">How much of it has left the picture, or <see cref="Opens"/>.</param>
public readonly record struct PropLook(Vector4 Tint, Vector4 Edge, Vector3 Emission, Vector3 Lamps, float Gone = PropLook.Opens)
{
    /// <summary>It stays, and opens grain by grain where it hides the followed person.</summary>
    public const float Opens = -1f;

    /// <summary>The same for what is so large that he can't wear or push it: it opens right before him, too.</summary>
    public const float OpensBesideHim = -2f;

    public static readonly PropLook Plain = new(Vector4.One, Vector4.Zero, Vector3.Zero, Vector3.Zero);
}
