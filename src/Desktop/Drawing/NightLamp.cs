using System.Numerics;

namespace Corvane.Desktop.Drawing;

/// <summary>A lamp of the scenery, for what can't be baked: light on people, its halo, its shine on the road.</summary>
/// <param name="FullLight">Linear colour times strength, while it burns.</param>
/// <param name="Ground">The height of what lies below it.</param>
/// <param name="District">Whoever turns its lamps down turns this one down.</param>
public readonly record struct NightLamp(Vector3 Position, Vector3 FullLight, float Reach, float Ground, District? District = null)
{
    /// <summary>Whatever is weaker hangs in a shop or over a stall.</summary>
    private const float ShopLamp = 3f;

    public bool IsStreetLamp => MathF.Max(FullLight.X, MathF.Max(FullLight.Y, FullLight.Z)) > ShopLamp;

    public Vector3 Light => FullLight * (District?.Lamps ?? 1f);
}
