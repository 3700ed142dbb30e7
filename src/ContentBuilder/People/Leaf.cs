namespace Corvane.ContentBuilder.People;

/// <summary>A strand of the lower edge: its middle in degrees from the front, half-width, how low its tip hangs, and how far it leans.</summary>
internal readonly record struct Leaf(float Angle, float Width, float Tip, float Lean);
