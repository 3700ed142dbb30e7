using System.Numerics;

namespace Corvane.Engine.Input;

/// <summary>A finger on the screen in one frame. It is there for at least two: one in which it began, one in which it was lifted.</summary>
public record struct Touch(int Id, Vector2 Point, bool HasBegun, bool IsLifted);
