namespace Corvane.ContentBuilder.People;

/// <summary>One cross-section: half-width, half-depth and how far its middle lies in front of the axis.</summary>
internal readonly record struct Section(float At, float Width, float Depth, float Offset = 0f);
