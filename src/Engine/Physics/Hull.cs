/*
 * Builds a closed skin of triangles around points and answers distance and support queries on it.
 * Around drops duplicates, lets Begin find a first tetrahedron and Grow extend it point by point,
 * then computes one normal for each face. Faces and normals share their index, and faces wind so
 * that their normals point outward; Gap and IsLevelAt rely on both. Points inside the skin stay in
 * Points but belong to no face.
 */
using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>The convex body around some points: what a rubber skin round them would enclose.</summary>
internal sealed class Hull
{
    private readonly List<(int A, int B, int C)> _faces = [];
    private Vector3[] _normals = [];

    private Hull(Vector3[] points) => Points = points;

    public Vector3[] Points { get; }

    public IReadOnlyList<(int A, int B, int C)> Faces => _faces;

    public ReadOnlySpan<Vector3> Normals => _normals;

    /// <summary>Nothing when the points lie in one plane.</summary>
    public static Hull? Around(ReadOnlySpan<Vector3> points)
    {
        Vector3[] distinct = points.ToArray().Distinct().ToArray();
        var hull = new Hull(distinct);
        if (!hull.Grow())
        {
            return null;
        }

        // The normals are taken only now, because Grow still removes and adds faces.
        hull._normals = [.. hull._faces.Select(face => Vector3.Normalize(Vector3.Cross(
            distinct[face.B] - distinct[face.A], distinct[face.C] - distinct[face.A])))];
        return hull;
    }

    /// <summary>
    /// The distance from the line between a and b to the skin, negative when the line reaches
    /// inside. The line is first clipped against the planes of the faces; only if nothing of it is
    /// left inside are the triangles measured one by one.
    /// </summary>
    public float Gap(Vector3 a, Vector3 b, out Vector3 point, out Vector3 normal)
    {
        float enter = 0f;
        float leave = 1f;
        float least = float.PositiveInfinity;
        point = a;
        normal = Vector3.UnitY;
        for (int f = 0; f < _normals.Length; f++)
        {
            Vector3 face = _normals[f];
            float heightA = Vector3.Dot(face, a - Points[_faces[f].A]);
            float heightB = Vector3.Dot(face, b - Points[_faces[f].A]);
            // Both ends beyond one face mean that the line misses the body. An entry of 2 lies
            // past any exit, which is 1 at most.
            if (heightA > 0f && heightB > 0f)
            {
                enter = 2f;
                break;
            }

            if (heightA * heightB < 0f)
            {
                // Heights of 1 and -3 cross the plane at 1 / 4 of the way, going in.
                float t = heightA / (heightA - heightB);
                if (heightA > 0f)
                {
                    enter = MathF.Max(enter, t);
                }
                else
                {
                    leave = MathF.Min(leave, t);
                }
            }

            // The lower end decides how far the line must move to leave through this face: heights
            // of 1 and -3 need 3. The face that needs least gives the normal.
            float depth = -MathF.Min(heightA, heightB);
            if (depth < least)
            {
                least = depth;
                normal = face;
            }
        }

        if (enter <= leave)
        {
            Vector3 inside = Vector3.Lerp(a, b, enter);
            point = inside;
            return -least;
        }

        float best = float.PositiveInfinity;
        for (int f = 0; f < _normals.Length; f++)
        {
            (int i, int j, int k) = _faces[f];
            float gap = Solid.TriangleGap(Points[i], Points[j], Points[k], _normals[f], a, b, out Vector3 facePoint, out Vector3 faceNormal);
            if (gap < best)
            {
                (best, point, normal) = (gap, facePoint, faceNormal);
            }
        }

        return best;
    }

    public Vector3 Farthest(Vector3 direction)
    {
        Vector3 best = Points[0];
        float most = float.NegativeInfinity;
        foreach (Vector3 point in Points)
        {
            float along = Vector3.Dot(point, direction);
            if (along > most)
            {
                (most, best) = (along, point);
            }
        }

        return best;
    }

    /// <summary>
    /// Looks for a face flat enough to walk on whose plane the point lies on or above, with a
    /// little slack. Only the plane counts, not the outline of the face.
    /// </summary>
    public bool IsLevelAt(Vector3 point, Vector3 up, float walkableNormal)
    {
        for (int f = 0; f < _normals.Length; f++)
        {
            if (Vector3.Dot(_normals[f], up) >= walkableNormal && Vector3.Dot(_normals[f], point - Points[_faces[f].A]) > -1e-3f)
            {
                return true;
            }
        }

        return false;
    }

    private bool Grow()
    {
        if (!Begin(out int a, out int b, out int c, out int d))
        {
            return false;
        }

        _faces.AddRange([(a, b, c), (a, c, d), (a, d, b), (b, d, c)]);
        var rim = new List<(int From, int To)>();
        // Grows with the size of the body, so that rounding doesn't make a point stick out of a
        // face it lies on.
        float tolerance = Box.Of(Points).Size.Length() * 1e-5f;
        for (int i = 0; i < Points.Length; i++)
        {
            rim.Clear();
            // Faces that the new point can see are taken away, from the back because RemoveAt
            // shifts those behind. A point inside sees none and changes nothing.
            for (int f = _faces.Count - 1; f >= 0; f--)
            {
                (int p, int q, int r) = _faces[f];
                Vector3 face = Maths.Normalize(Vector3.Cross(Points[q] - Points[p], Points[r] - Points[p]));
                if (Vector3.Dot(face, Points[i] - Points[p]) > tolerance)
                {
                    AddEdge(rim, p, q);
                    AddEdge(rim, q, r);
                    AddEdge(rim, r, p);
                    _faces.RemoveAt(f);
                }
            }

            foreach ((int from, int to) in rim)
            {
                // Rim edges keep their direction, so the new faces wind outward like those they
                // replace.
                _faces.Add((from, to, i));
            }
        }

        return true;
    }

    private static void AddEdge(List<(int From, int To)> rim, int from, int to)
    {
        // Two removed faces run along their common edge in opposite directions, which cancels it.
        // From (0, 1, 2) and (0, 2, 3) the edge between 0 and 2 vanishes and the four outer ones
        // remain.
        if (!rim.Remove((to, from)))
        {
            rim.Add((from, to));
        }
    }

    /// <summary>Four corners that span a room, with their faces outward.</summary>
    private bool Begin(out int a, out int b, out int c, out int d)
    {
        a = b = c = d = 0;
        if (Points.Length < 4)
        {
            return false;
        }

        Vector3 origin = Points[0];
        b = Farthest(p => (p - origin).Length());
        Vector3 line = Maths.Normalize(Points[b] - origin);
        c = Farthest(p => Vector3.Cross(p - origin, line).Length());
        Vector3 face = Maths.Normalize(Vector3.Cross(Points[b] - origin, Points[c] - origin));
        d = Farthest(p => MathF.Abs(Vector3.Dot(p - origin, face)));
        float height = Vector3.Dot(Points[d] - origin, face);
        if (MathF.Abs(height) < 1e-4f)
        {
            return false;
        }

        // The fourth corner must lie behind the first face; swapping two corners turns that face
        // round.
        if (height > 0f)
        {
            (b, c) = (c, b);
        }

        return true;
    }

    private int Farthest(Func<Vector3, float> measure)
    {
        int best = 0;
        for (int i = 1; i < Points.Length; i++)
        {
            if (measure(Points[i]) > measure(Points[best]))
            {
                best = i;
            }
        }

        return best;
    }
}
