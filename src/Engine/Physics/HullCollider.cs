/*
 * Turns corners into a placed solid and keeps the hull between placements, since building it is
 * the costly part. New points or another scale make Place build it anew, while moving and turning
 * reuse it.
 */
using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>A convex body, given by its corners.</summary>
public sealed class HullCollider : Collider
{
    private Vector3[] _points = [];
    private Vector3 _scale;
    private Hull? _hull;

    public Vector3[] Points
    {
        get => _points;
        set
        {
            // The array is kept as given, so changing its elements later doesn't rebuild the hull.
            _points = value;
            _hull = null;
            MarkReshaped();
        }
    }

    private protected override string? Place(out Box bounds)
    {
        bounds = Box.Empty;
        if (_hull == null || _scale != Transform.Scale)
        {
            _scale = Transform.Scale;
            _hull = Array.TrueForAll(_points, Maths.IsFinite) ? Hull.Around(Array.ConvertAll(_points, point => point * _scale)) : null;
        }

        if (_hull == null)
        {
            return "has corners that enclose no room";
        }

        Solid = Solid.Of(_hull, Transform.Position, Transform.Rotation, default);
        bounds = Solid.Bounds;
        return null;
    }
}
