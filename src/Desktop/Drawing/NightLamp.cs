using System.Numerics;

namespace Corvane.Desktop.Drawing;

/// <summary>A lamp of the scenery, for what can't be baked: light on people, its halo, its shine on the road.</summary>
/// <param name="Light">Linear colour times strength.</param>
/// <param name="Ground">The height of what lies below it.</param>
public readonly record struct NightLamp(Vector3 Position, Vector3 Light, float Reach, float Ground);
