using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Interface;

/// <summary>A layer of a small picture: closed lines in one colour. One that lies inside gets no line and no rim.</summary>
internal sealed record ShapeLayer(Color Color, bool IsInside, IReadOnlyList<Vector2[]> Lines);
