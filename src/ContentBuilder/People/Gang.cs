using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

/// <summary>A gang's colour, its mark and its suits as cast.txt writes them.</summary>
internal sealed record Gang(string Id, string Name, Color Color, string Mark, List<string> Suits);
