/*
 * Moves a walker along a queue of corners, which SetOut fills from a navigation path and Add one
 * by one. Go is meant for every frame: it turns and moves him toward the front corner and drops
 * that once reached, until IsOver. SetOut appends, so call Clear first to give up the old way.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Navigation;
using Corvane.Game.Core;

namespace Corvane.Game.Quests.World;

/// <summary>The way of somebody who goes over the ground by himself, from corner to corner.</summary>
internal sealed class Footpath(Component walker, float turnSpeed)
{
    private const float GroundSearch = 4f, HighestStreet = 20f, There = 0.05f, Kerb = 0.3f;

    private readonly Queue<Vector3> _corners = [];
    private readonly NavigationPath _path = new();

    public bool IsOver => _corners.Count == 0;

    public void Add(Vector3 corner) => _corners.Enqueue(corner);

    public void Clear() => _corners.Clear();

    /// <returns>False where no way leads.</returns>
    public bool SetOut(Vector3 goal)
    {
        if (!walker.Host.Navigation.Nearest(walker.Transform.Position, GroundSearch, out Vector3 from) || !FindGround(goal, out Vector3 to)
            || !walker.Host.Navigation.FindPath(from, to, _path))
        {
            return false;
        }

        for (int i = 1; i < _path.Corners.Count; i++)
        {
            _corners.Enqueue(_path.Corners[i]);
        }

        return true;
    }

    /// <summary>Takes the next step.</summary>
    /// <returns>How fast he goes.</returns>
    public float Go(float speed)
    {
        if (!_corners.TryPeek(out Vector3 next))
        {
            return 0f;
        }

        Transform body = walker.Transform;
        float step = speed * walker.Time.FrameTime;
        Vector3 way = next - body.Position;
        // Measured on the level, because his height follows the ground and may differ from the
        // corner's. At speed 2 and 0.02 s a frame, step is 0.04 and 0.09 is near enough.
        if (Maths.Level(way).Length() <= step + There)
        {
            _corners.Dequeue();
        }

        // Between two corners lies a kerb.
        Vector3 place = Maths.MoveToward(body.Position, next, step);
        float ground = walker.Host.Physics.OnGround(place, Kerb, Layers.Ground).Y;
        // Where the ground lies at another height, he rises or sinks by at most one step a frame
        // instead of jumping.
        body.Position = place with { Y = ground == place.Y ? place.Y : Maths.MoveToward(body.Position.Y, ground, step) };
        if (Maths.Level(way).Length() > 0.02f)
        {
            body.Rotation = Maths.Turn(Maths.MoveTowardAngle(body.Yaw, Maths.Yaw(Maths.Level(way)), turnSpeed * walker.Time.FrameTime));
        }

        return speed;
    }

    /// <summary>The street climbs.</summary>
    private bool FindGround(Vector3 place, out Vector3 ground)
    {
        // Tries 0, 4, 8, 12 and 16 above the goal, lowest first, as the goal may lie below the
        // street.
        for (float up = 0f; up < HighestStreet; up += GroundSearch)
        {
            if (walker.Host.Navigation.Nearest(place + Vector3.UnitY * up, GroundSearch, out ground))
            {
                return true;
            }
        }

        ground = default;
        return false;
    }
}
