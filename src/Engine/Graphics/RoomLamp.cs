using System.Numerics;

namespace Corvane.Engine.Graphics;

/// <summary>A lamp in a room.</summary>
/// <param name="Half">From its middle to an end of the tube; a bulb has none.</param>
/// <param name="Burning">For each of the four periods, whether it is on.</param>
public readonly record struct RoomLamp(Vector3 Position, Vector3 Half, Vector3 Light, float Reach, Vector4 Burning);
