/*
 * KeyField counts from Left to Extra, so both stay the ends.
 */
namespace Corvane.Engine.Input;

public enum MouseButton
{
    Left,
    Right,
    Middle,
    Side,
    Extra,
}
