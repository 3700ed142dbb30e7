/*
 * Paints one place by changing the caller's brush, without returning a colour.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.People;

internal delegate void Painter(Vector3 place, ref Brush brush);
