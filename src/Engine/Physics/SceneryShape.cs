using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Corvane.Engine.Physics;

/// <summary>A piece of scenery as loose bodies feel it. Triangles are given a thickness on the side away from the body.</summary>
internal readonly struct SceneryShape(Solid solid, Vector3 body, float softness) : ISupportMappable
{
    private const float Thickness = 0.5f;

    private readonly Vector3 _depth = solid.Kind == SolidKind.Triangle ? DepthOf(solid, body) : Vector3.Zero;

    public void SupportMap(in JVector direction, out JVector result)
    {
        Vector3 wanted = direction;
        Vector3 corner = solid.Farthest(wanted);
        if (Vector3.Dot(_depth, wanted) > 0f)
        {
            corner += _depth;
        }

        result = corner + Maths.Normalize(wanted) * MathF.Max(0f, solid.Radius - softness);
    }

    public void GetCenter(out JVector point) => point = solid.Middle + _depth * 0.5f;

    private static Vector3 DepthOf(in Solid triangle, Vector3 body) =>
        triangle.Face * (Vector3.Dot(triangle.Face, body - triangle.A) > 0f ? -Thickness : Thickness);
}
