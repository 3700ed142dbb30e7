/*
 * Tells line breaking, typing and drawing how to treat a letter.
 */
namespace Corvane.Engine.Interface;

internal enum LetterKind : byte
{
    Shown,
    Space,
    LineEnd,
    Inline,
}
