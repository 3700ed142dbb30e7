using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>Something that a character touched while it moved.</summary>
/// <param name="Normal">Points from the other thing to the character.</param>
/// <param name="Direction">Straight up, level, or straight down: the part of the move that touched it.</param>
public readonly record struct CharacterContact(CharacterBody Character, Collider Collider, Vector3 Point, Vector3 Normal, Vector3 Direction);
