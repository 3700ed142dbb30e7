using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Player.Feet;

/// <summary>What a body stands on.</summary>
/// <param name="IsValid">Whether feet may be placed now at all.</param>
/// <param name="Ground">The object stood on; none while nothing is there.</param>
/// <param name="Position">Where the body's own feet would rest on that ground.</param>
public readonly record struct GroundedResult(bool IsValid, bool IsGrounded, Transform? Ground, Vector3 Point, Vector3 Position, Vector3 Normal);
