namespace Corvane.ContentBuilder.Town.Plan;

/// <param name="Lanes">Width of the roadway.</param>
/// <param name="Walk">Width of the pavement on each side.</param>
public sealed record StreetKind(string Name, float Lanes, float Walk, string Surface, bool Drive);
