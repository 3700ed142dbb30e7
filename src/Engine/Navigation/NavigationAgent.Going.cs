using System.Numerics;

namespace Corvane.Engine.Navigation;

public sealed partial class NavigationAgent
{
    /// <summary>Others who would be met within this many seconds are avoided.</summary>
    private const float Foresight = 1.5f;

    /// <summary>How much faster it can turn its way than gain speed; people don't drift round corners.</summary>
    private const float Grip = 4f;

    private const float Arrived = 0.02f;

    private const float Entangled = 0.75f;

    private Vector3 _wish;
    private Vector3 _written;

    internal void Decide(float time)
    {
        if (MovesObject && Transform.Position != _written)
        {
            Put(Transform.Position);
        }

        if (!IsOnMesh && !FindMesh())
        {
            DesiredVelocity = _wish = Vector3.Zero;
            return;
        }

        DesiredVelocity = Want(time);
        _wish = AvoidsOthers && DesiredVelocity != Vector3.Zero ? Avoid(DesiredVelocity) : DesiredVelocity;
    }

    internal void Go(float time)
    {
        if (!IsOnMesh)
        {
            Velocity = Vector3.Zero;
            return;
        }

        Velocity = Steer(Velocity, _wish, time);
        Vector3 start = _position;
        if (Velocity != Vector3.Zero)
        {
            Slide(Velocity * time);
            PassCorners();
        }

        Velocity = Maths.Level(_position - start) / time;
        if (MovesObject)
        {
            Transform.Position = _position;
            _written = Transform.Position;
            if (Velocity.LengthSquared() > 0.01f)
            {
                Transform.Yaw = Maths.MoveTowardAngle(Transform.Yaw, Maths.Yaw(Velocity), TurnSpeed * time);
            }
        }
    }

    /// <summary>Towards the next corner, as fast as still lets it stop in time.</summary>
    private Vector3 Want(float time)
    {
        if (!HasPath || IsStopped)
        {
            return Vector3.Zero;
        }

        float left = RemainingDistance - StoppingDistance;
        if (left <= Arrived)
        {
            return Vector3.Zero;
        }

        float speed = MathF.Min(Speed, MathF.Min(MathF.Sqrt(2f * Acceleration * left), left / time));
        return Maths.Normalize(Maths.Level(_path.Corners[_next] - _position)) * speed;
    }

    private Vector3 Steer(Vector3 velocity, Vector3 wish, float time)
    {
        Vector3 ahead = wish != Vector3.Zero ? Maths.Normalize(wish) : Maths.Normalize(velocity);
        float along = Vector3.Dot(velocity, ahead);
        Vector3 aside = velocity - ahead * along;
        float target = wish.Length();
        along = target >= along ? MathF.Min(target, along + Acceleration * time) : MathF.Max(target, along - Acceleration * 1.5f * time);
        return ahead * along + Maths.MoveToward(aside, Vector3.Zero, Acceleration * Grip * time);
    }

    /// <summary>Goes over the mesh, along its rim where the way leads off it.</summary>
    private void Slide(Vector3 step)
    {
        for (int turn = 0; turn < 3 && step.LengthSquared() > 1e-10f; turn++)
        {
            Vector3 goal = _position + step;
            _place = _mesh!.Walk(_place, goal, out Vector3 rim);
            _position = _place.Position;
            if (rim == Vector3.Zero)
            {
                return;
            }

            step = Maths.Level(goal - _position);
            step -= rim * MathF.Min(0f, Vector3.Dot(step, rim));

            // A hair off the rim, or the next part of the way would start on the wrong side of it.
            step += rim * 1e-3f;
        }
    }

    private void PassCorners()
    {
        while (HasPath && _next < _path.Corners.Count - 1)
        {
            Vector3 corner = _path.Corners[_next];
            Vector3 way = Maths.Level(corner - _path.Corners[_next - 1]);
            Vector3 gap = Maths.Level(corner - _position);
            if (gap.Length() > 0.05f && Vector3.Dot(gap, way) > 0f)
            {
                return;
            }

            _next++;
            if (!IsWayFree())
            {
                Plan(_destination);
                return;
            }
        }
    }

    /// <summary>Bends a way round those whom it would meet soon.</summary>
    private Vector3 Avoid(Vector3 wish)
    {
        Vector3 bend = Vector3.Zero;
        Vector3 end = _path.Corners[^1];
        foreach (NavigationAgent other in Host.Navigation.Agents)
        {
            if (other == this || other._mesh != _mesh || !other.AvoidsOthers || other.Priority > Priority)
            {
                continue;
            }

            Vector3 between = other._position - _position, coming = other.Velocity + other.Carried;
            float room = Radius + other.Radius + 0.1f;
            if (MathF.Abs(between.Y) > 2f || between.LengthSquared() > Foresight * Foresight * (Speed + other.Speed + coming.Length()) * (Speed + other.Speed + coming.Length())
                || Maths.Level(other._position - end).Length() < StoppingDistance + room)
            {
                continue;
            }

            between = Maths.Level(between);
            if (between.Length() < (Radius + other.Radius) * Entangled)
            {
                // They are in each other already: only going on parts them.
                continue;
            }

            Vector3 approach = wish - coming;
            float speed = approach.LengthSquared();
            float soon = speed > 1e-4f ? Vector3.Dot(between, approach) / speed : -1f;
            if (soon <= 0f || soon >= Foresight)
            {
                continue;
            }

            Vector3 miss = approach * soon - between;
            float distance = miss.Length();
            if (distance < room)
            {
                // Dead ahead there is no side to choose; both keep to their right. Who stands leaves it all to the other.
                Vector3 side = distance > 0.02f ? miss / distance : Maths.Normalize(new Vector3(wish.Z, 0f, -wish.X));
                float share = other.Priority == Priority && other.Velocity != Vector3.Zero ? 0.5f : 1f;
                bend += side * ((room - distance) / MathF.Max(soon, 0.25f) * share);
            }
        }

        Vector3 bent = wish + bend;
        float length = bent.Length();
        float most = wish.Length();
        return length > most ? bent * (most / length) : bent;
    }
}
