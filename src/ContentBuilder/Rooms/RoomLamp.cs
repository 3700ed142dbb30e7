using System.Numerics;

namespace Corvane.ContentBuilder.Rooms;

/// <param name="ByDay">It burns at noon too, as tubes in shops do.</param>
public sealed record RoomLamp(Vector3 Position, Vector3 Light, float Reach, bool ByDay);
