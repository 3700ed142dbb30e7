/*
 * Carries one straight coloured segment between two points as a value.
 */
using System.Numerics;

namespace Corvane.Engine.Blueprints;

public readonly record struct BlueprintLine(Vector3 From, Vector3 To, Color Color);
