namespace Corvane.ContentBuilder.Town.Plan;

/// <param name="Bay">The usual width of a house.</param>
/// <param name="Gap">Room between two houses.</param>
/// <param name="Set">Depth of the front garden.</param>
public sealed record HouseStyle(string Name, float Bay, float Depth, int LowestFloors, int HighestFloors, float Gap, float Set);
