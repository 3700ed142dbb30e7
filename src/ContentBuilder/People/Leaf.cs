namespace Corvane.ContentBuilder.People;

/// <summary>A strand of the lower edge: its middle in degrees from the front, half-width, how low its tip hangs, how far it leans, and how deep the notches beside it are.</summary>
internal readonly record struct Leaf(float Angle, float Width, float Tip, float Lean, float Deep = 1f);
