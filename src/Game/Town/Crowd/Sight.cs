using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Game.Town.Crowd;

/// <summary>What can be seen in the picture: people come and go only where it doesn't look.</summary>
public sealed class Sight(Host host)
{
    /// <summary>Room for somebody with raised arms and his shadow, in metres.</summary>
    private const float Room = 2.5f;

    /// <summary>Farther away nobody makes out a person.</summary>
    private const float Farthest = 140f;

    /// <summary>What is nearer to the lens than this dissolves, so it hides nobody.</summary>
    private const float Dissolved = 0.7f;

    private const float PassingBy = 3f;

    /// <summary>Above his feet and to his sides: he is hidden only if nothing of him shows.</summary>
    private static readonly Vector2[] s_parts = [new(0f, 1.75f), new(0f, 1.2f), new(0.5f, 1.2f), new(-0.5f, 1.2f), new(0f, 0.3f)];

    private readonly Plane[] _sides = new Plane[6];
    private SceneCamera? _camera;
    private long _frame = -1;

    /// <summary>The last question and its answer: whoever decides whether somebody may come asks two or three times for the same place.</summary>
    private (long Frame, Vector3 Eye, Vector3 Feet, bool IsOpen) _asked = (-1, default, default, false);

    /// <summary>Whether somebody who stands at a place would be in the picture and before all walls.</summary>
    /// <param name="room">How far beside the picture he still counts as in it: the next step may show him.</param>
    public bool Sees(Vector3 feet, float room = Room)
    {
        Look();
        return _camera != null && IsInPicture(feet, room) && IsOpen(feet);
    }

    /// <summary>Ground near somebody that the picture doesn't show, and from which one gets to him.</summary>
    public Vector3? FindHidden(Vector3 near)
    {
        const float Step = 30f, Search = 1f;
        foreach (float away in (ReadOnlySpan<float>)[6f, 9f, 13f, 18f, 24f])
        {
            for (float turn = 0f; turn < 360f; turn += Step)
            {
                if (host.Navigation.Nearest(near + Vector3.Transform(Vector3.UnitZ * away, Maths.Turn(turn)), Search, out Vector3 ground) && !Sees(ground) && host.Navigation.CanReach(ground, near))
                {
                    return ground;
                }
            }
        }

        return null;
    }

    /// <summary>Whether no wall would hide him if the picture were turned towards him.</summary>
    public bool IsOpen(Vector3 feet)
    {
        Look();
        if (_camera == null)
        {
            return true;
        }

        Vector3 eye = _camera.Transform.Position;
        if ((_asked.Frame, _asked.Eye, _asked.Feet) != (_frame, eye, feet))
        {
            _asked = (_frame, eye, feet, IsOpen(eye, feet));
        }

        return _asked.IsOpen;
    }

    private bool IsOpen(Vector3 eye, Vector3 feet)
    {
        Vector3 aside = Maths.Normalize(Vector3.Cross(Vector3.UnitY, feet - eye));
        foreach (Vector2 part in s_parts)
        {
            Vector3 way = feet + aside * part.X + Vector3.UnitY * part.Y - eye;
            float length = way.Length();
            if (!IsHidden(eye, way, length))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>A post close to the lens hides half a street, but only until the next step. In a room nobody is hidden: the camera looks in through its walls.</summary>
    private bool IsHidden(Vector3 eye, Vector3 way, float length) =>
        length > Dissolved && host.Physics.Ray(eye + way * (Dissolved / length), way, length - Dissolved, Layers.Cover, out Hit hit) && hit.Object.Get<Scenery>() is not { hasOpenWalls: true }
        && (hit.Object.Layer != Layers.Furniture || hit.Distance > PassingBy || (length > PassingBy && host.Physics.Ray(eye + way * (PassingBy / length), way, length - PassingBy, Layers.Cover, out _)));

    private bool IsInPicture(Vector3 feet, float room)
    {
        Vector3 middle = feet + Vector3.UnitY * 0.9f;
        if (Vector3.DistanceSquared(middle, _camera!.Transform.Position) > Farthest * Farthest)
        {
            return false;
        }

        foreach (Plane side in _sides)
        {
            if (Plane.DotCoordinate(side, middle) < -room)
            {
                return false;
            }
        }

        return true;
    }

    private void Look()
    {
        if (_frame != host.Time.FrameNumber)
        {
            _frame = host.Time.FrameNumber;
            _camera = host.Cameras.Main;
            _camera?.Planes(_sides);
        }
    }
}
