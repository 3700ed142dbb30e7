using System.Numerics;

namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>A door into another scene.</summary>
/// <param name="Yaw">The direction one looks when coming out.</param>
/// <param name="Arrival">Where one stands after coming out.</param>
/// <param name="Inside">Name of the arrival point behind the door, and of the one before it.</param>
/// <param name="Open">Opening hours such as 8..21, or nothing.</param>
/// <param name="Quest">Shut until this quest is done; empty for whatever was never shut.</param>
/// <param name="Back">Where the way back begins, if it isn't the same gate.</param>
public sealed record PlacedDoor(string Scene, string Title, Vector3 Place, float Yaw, Vector3 Arrival, string Inside, string Outside, string? Open, string Quest, PlacedHouse? House, Plan.Spot? Back = null);
