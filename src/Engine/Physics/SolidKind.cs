/*
 * Names the shapes a solid can have, stored in one byte.
 */
namespace Corvane.Engine.Physics;

internal enum SolidKind : byte
{
    Triangle,
    Box,
    Capsule,
    Hull,
}
