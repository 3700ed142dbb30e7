using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// Finds out what houses hide, so that most of a town behind them is never drawn. The nearest houses are drawn as plain
/// boxes into a tiny picture of depths; whatever lies behind it everywhere is hidden.
/// </summary>
public sealed class Cover
{
    /// <summary>What stands in a house's own niches isn't hidden by it.</summary>
    public const float DeepestNiche = 3f;

    /// <summary>The wall of the house that the eye stands in, and the others behind somebody's back.</summary>
    public const int MostFronts = 1 + OpenWalls.Most;

    private const int Width = 160, Height = 90, MostHouses = 64;
    private const float Reach = 120f, LeastHalf = 1.4f, Near = 0.2f;

    /// <summary>Houses are a little smaller than their solid boxes: roofs slope, shop fronts are open.</summary>
    private const float RoofGap = 1.3f, SideGap = 0.35f;

    /// <summary>So near a wall the eye counts as in it, and so near each other houses as one.</summary>
    private const float InWall = 0.25f, Joint = 0.3f;

    private readonly List<House> _houses = [];
    private readonly List<(float Distance, int House)> _nearest = [];

    /// <summary>The houses that the eye stands in, and those that are built onto them.</summary>
    private readonly List<int> _entered = [];

    /// <summary>1 / distance of the nearest house in each pixel, 0 for none.</summary>
    private readonly float[] _depths = new float[Width * Height];
    private readonly Vector4[] _polygon = new Vector4[8];
    private readonly Vector4[] _clipped = new Vector4[8];
    private Matrix4x4 _toCube;

    public void Add(CollisionData solid)
    {
        foreach (CollisionBox box in solid.Boxes)
        {
            Vector3 half = box.HalfSize - new Vector3(SideGap, RoofGap / 2f, SideGap);
            if (half.X > LeastHalf && half.Y > LeastHalf && half.Z > LeastHalf)
            {
                _houses.Add(new House(box.Center - new Vector3(0f, RoofGap / 2f, 0f), half, Maths.Turn(box.Yaw)));
            }
        }
    }

    /// <param name="vanished">So far from the eye walls have opened for the player: what has gone hides nothing.</param>
    public void Update(Vector3 eye, in Matrix4x4 toCube, float vanished = 0f)
    {
        _toCube = toCube;
        Array.Clear(_depths);
        _nearest.Clear();
        Enter(eye);
        for (int i = 0; i < _houses.Count; i++)
        {
            if (_entered.Contains(i) || (vanished > 0f && _houses[i].Holds(eye, vanished)))
            {
                continue;
            }

            House house = _houses[i];
            float distance = Vector3.Distance(eye, house.Middle), size = house.Half.Length();
            if (distance < Reach && Frustum.Sees(toCube, Box.Around(house.Middle, new Vector3(size * 2f))))
            {
                _nearest.Add((distance - size, i));
            }
        }

        _nearest.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
        for (int i = 0; i < Math.Min(MostHouses, _nearest.Count); i++)
        {
            DrawHouse(_houses[_nearest[i].House], eye);
        }
    }

    /// <summary>From inside a house no wall of it is seen, so it hides nothing: with somebody's back to a house the camera stands in it.</summary>
    private void Enter(Vector3 eye)
    {
        _entered.Clear();
        for (int i = 0; i < _houses.Count; i++)
        {
            if (_houses[i].Holds(eye, InWall))
            {
                _entered.Add(i);
            }
        }

        for (int next = 0; next < _entered.Count; next++)
        {
            for (int i = 0; i < _houses.Count; i++)
            {
                if (_houses[i].Touches(_houses[_entered[next]]) && !_entered.Contains(i))
                {
                    _entered.Add(i);
                }
            }
        }
    }

    /// <summary>
    /// The wall through which the eye looks from inside a house: where it faces on the ground, how far out it lies, and how far
    /// frames and lamps stand out of it. Nothing where the eye stands in the open.
    /// </summary>
    public Vector4 FrontBetween(Vector3 eye, Vector3 person)
    {
        const int MostWalls = 4;
        const float Frames = 0.3f;
        Vector3 from = eye, way = Maths.Normalize(Maths.Level(person - eye));
        Vector4 front = default;
        for (int walls = 0, last = -1; walls < MostWalls && EnteredAt(from, last) is >= 0 and var next; walls++)
        {
            // In a row the first wall leads into the neighbour's house.
            last = next;
            Vector3 wall = _houses[last].WallTowards(from, way);
            front = new Vector4(wall, Frames);
            var facing = new Vector3(wall.X, 0f, wall.Y);
            from += way * ((wall.Z - Vector3.Dot(from, facing)) / Vector3.Dot(way, facing));
        }

        return front;
    }

    private int EnteredAt(Vector3 point, int except)
    {
        foreach (int i in _entered)
        {
            if (i != except && _houses[i].Holds(point, InWall))
            {
                return i;
            }
        }

        return -1;
    }

    /// <summary>Whether houses stand before the whole box.</summary>
    /// <param name="ahead">How many metres before it they have to stand: what lies in a house's own niches isn't hidden by it.</param>
    public bool Hides(in Box box, float ahead = 0f)
    {
        float left = float.MaxValue, right = float.MinValue, low = float.MaxValue, high = float.MinValue, nearest = 0f;
        for (int i = 0; i < 8; i++)
        {
            Vector4 p = Vector4.Transform(new Vector3((i & 1) == 0 ? box.Min.X : box.Max.X, (i & 2) == 0 ? box.Min.Y : box.Max.Y, (i & 4) == 0 ? box.Min.Z : box.Max.Z), _toCube);
            if (p.W < Near + ahead)
            {
                return false;
            }

            float inverse = 1f / p.W;
            left = MathF.Min(left, p.X * inverse);
            right = MathF.Max(right, p.X * inverse);
            low = MathF.Min(low, p.Y * inverse);
            high = MathF.Max(high, p.Y * inverse);
            nearest = MathF.Max(nearest, 1f / (p.W - ahead));
        }

        return HidesArea(new Vector2(left, low) * 0.5f + new Vector2(0.5f), new Vector2(right, high) * 0.5f + new Vector2(0.5f), nearest);
    }

    /// <summary>Whether they stand before a part of the picture.</summary>
    /// <param name="from">Its lower left corner, from 0 to 1.</param>
    /// <param name="distance">Of the nearest thing that would be seen there.</param>
    public bool Hides(Vector2 from, Vector2 to, float distance, float ahead) => distance >= Near + ahead && HidesArea(from, to, 1f / (distance - ahead));

    private bool HidesArea(Vector2 from, Vector2 to, float nearest)
    {
        // One pixel more on each side, because a house covers only pixels whose middle it holds.
        int x0 = Math.Max(0, (int)(from.X * Width) - 1), x1 = Math.Min(Width - 1, (int)(to.X * Width) + 1);
        int y0 = Math.Max(0, (int)(from.Y * Height) - 1), y1 = Math.Min(Height - 1, (int)(to.Y * Height) + 1);
        for (int y = y1; y >= y0 && x0 <= x1; y--)
        {
            foreach (float depth in _depths.AsSpan(y * Width + x0, x1 - x0 + 1))
            {
                if (depth <= nearest)
                {
                    return false;
                }
            }
        }

        return true;
    }

    private void DrawHouse(in House house, Vector3 eye)
    {
        Vector3 x = Vector3.Transform(Vector3.UnitX, house.Turn) * house.Half.X, y = Vector3.UnitY * house.Half.Y, z = Vector3.Transform(Vector3.UnitZ, house.Turn) * house.Half.Z;
        Vector3 toEye = eye - house.Middle;
        DrawSide(house.Middle, x, y, z, toEye);
        DrawSide(house.Middle, z, y, x, toEye);
        DrawSide(house.Middle, y, x, z, toEye);
    }

    /// <summary>The one of two opposite sides that faces the eye, if any does.</summary>
    private void DrawSide(Vector3 middle, Vector3 outward, Vector3 a, Vector3 b, Vector3 toEye)
    {
        float facing = Vector3.Dot(toEye, outward), own = outward.LengthSquared();
        if (MathF.Abs(facing) <= own)
        {
            return;
        }

        Vector3 at = middle + (facing > 0f ? outward : -outward);
        _polygon[0] = Vector4.Transform(at - a - b, _toCube);
        _polygon[1] = Vector4.Transform(at + a - b, _toCube);
        _polygon[2] = Vector4.Transform(at + a + b, _toCube);
        _polygon[3] = Vector4.Transform(at - a + b, _toCube);
        int count = 0;
        for (int i = 0; i < 4; i++)
        {
            Vector4 p = _polygon[i], q = _polygon[(i + 1) & 3];
            if (p.W >= Near)
            {
                _clipped[count++] = p;
            }

            if (p.W >= Near != q.W >= Near)
            {
                _clipped[count++] = Vector4.Lerp(p, q, (Near - p.W) / (q.W - p.W));
            }
        }

        for (int i = 0; i < count; i++)
        {
            Vector4 p = _clipped[i];
            _clipped[i] = new Vector4((p.X / p.W * 0.5f + 0.5f) * Width, (p.Y / p.W * 0.5f + 0.5f) * Height, 1f / p.W, 0f);
        }

        for (int i = 2; i < count; i++)
        {
            DrawTriangle(_clipped[0], _clipped[i - 1], _clipped[i]);
        }
    }

    private void DrawTriangle(Vector4 a, Vector4 b, Vector4 c)
    {
        float area = (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X);
        if (MathF.Abs(area) < 1e-4f)
        {
            return;
        }

        if (area < 0f)
        {
            (b, c, area) = (c, b, -area);
        }

        int y0 = Math.Max(0, (int)MathF.Floor(MathF.Min(a.Y, MathF.Min(b.Y, c.Y)))), y1 = Math.Min(Height - 1, (int)MathF.Ceiling(MathF.Max(a.Y, MathF.Max(b.Y, c.Y))));
        int x0 = Math.Max(0, (int)MathF.Floor(MathF.Min(a.X, MathF.Min(b.X, c.X)))), x1 = Math.Min(Width - 1, (int)MathF.Ceiling(MathF.Max(a.X, MathF.Max(b.X, c.X))));
        float inverse = 1f / area;
        for (int y = y0; y <= y1; y++)
        {
            float py = y + 0.5f;
            for (int x = x0; x <= x1; x++)
            {
                float px = x + 0.5f;
                float u = ((b.X - px) * (c.Y - py) - (b.Y - py) * (c.X - px)) * inverse;
                float v = ((c.X - px) * (a.Y - py) - (c.Y - py) * (a.X - px)) * inverse;
                float w = 1f - u - v;
                if (u >= 0f && v >= 0f && w >= 0f)
                {
                    ref float depth = ref _depths[y * Width + x];
                    depth = MathF.Max(depth, u * a.Z + v * b.Z + w * c.Z);
                }
            }
        }
    }

    private readonly record struct House(Vector3 Middle, Vector3 Half, Quaternion Turn)
    {
        /// <summary>Whether a point lies in the solid box that it was made from, or so near.</summary>
        public bool Holds(Vector3 point, float near)
        {
            Vector3 from = Vector3.Transform(point - Middle, Quaternion.Conjugate(Turn));
            return MathF.Abs(from.X) < Half.X + SideGap + near && MathF.Abs(from.Z) < Half.Z + SideGap + near && from.Y > -Half.Y - near && from.Y < Half.Y + RoofGap + near;
        }

        /// <summary>Which of its four walls one meets first: where it faces on the ground, and how far out it lies.</summary>
        public Vector3 WallTowards(Vector3 from, Vector3 way)
        {
            Quaternion back = Quaternion.Conjugate(Turn);
            (from, way) = (Vector3.Transform(from - Middle, back), Vector3.Transform(way, back));
            float x = Half.X + SideGap, z = Half.Z + SideGap;
            bool isSide = (x - from.X * MathF.Sign(way.X)) * MathF.Abs(way.Z) < (z - from.Z * MathF.Sign(way.Z)) * MathF.Abs(way.X);
            Vector3 facing = Vector3.Transform(isSide ? Vector3.UnitX * MathF.Sign(way.X) : Vector3.UnitZ * MathF.Sign(way.Z), Turn);
            return new Vector3(facing.X, facing.Z, Vector3.Dot(Middle, facing) + (isSide ? x : z));
        }

        /// <summary>Whether a corner or the middle of a side of one lies in the other.</summary>
        public bool Touches(in House other)
        {
            float reach = Half.Length() + other.Half.Length() + 2f * RoofGap;
            return Vector3.DistanceSquared(Middle, other.Middle) < reach * reach && (Reaches(other) || other.Reaches(this));
        }

        private bool Reaches(in House other)
        {
            for (int x = -1; x <= 1; x++)
            {
                for (int z = -1; z <= 1; z++)
                {
                    if (other.Holds(Middle + Vector3.Transform(new Vector3(x * (Half.X + SideGap), 0f, z * (Half.Z + SideGap)), Turn), Joint))
                    {
                        return true;
                    }
                }
            }

            return false;
        }
    }
}
