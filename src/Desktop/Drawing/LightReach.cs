using System.Numerics;
using Corvane.Engine;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// Tells of every triangle of a street what can happen to it in this picture: whether it may open before the player, get the
/// shadow of somebody, or no sun at all. Each gets the cheapest shader that paints it right.
/// </summary>
internal sealed class LightReach
{
    /// <summary>Metres from the lens within which everything dissolves.</summary>
    public const float DissolveEnd = 0.6f;

    /// <summary>Leaves dissolve within more metres while the camera follows somebody: one twig right before it would hide half the street.</summary>
    public const float LeafDissolveEnd = 1.9f;

    /// <summary>Triangles with less sun than this on each corner get none; leaves are lit from behind too. The world's shader says the same.</summary>
    private const float Dark = -0.01f, DarkLeaf = -0.36f;

    /// <summary>Below the hips of whom the camera follows nothing opens, until all before him has vanished.</summary>
    private const float Legs = 0.5f, HasVanished = 0.05f;

    /// <summary>How far the edge of a shadow, and what lies off the surface, reach beyond their place.</summary>
    private static readonly Vector3 s_edge = new(0.12f, 0.12f, 0.12f / StillShadows.Range);

    private readonly List<Box> _casters = [], _veils = [];
    private Vector3 _eye, _sight, _toSun;
    private readonly Vector4[] _fronts = new Vector4[Cover.MostFronts];
    private Vector4 _followed;
    private float _lowest;
    private Matrix4x4 _toSunSpace;
    private Box _opening;
    private bool _hasSun, _hasRays;
    private float _shift;
    private SunnyPlaces? _sunny;

    /// <summary>Begins a picture.</summary>
    /// <param name="followed">The middle of the followed person, and how far all before him has vanished; below 0 nothing opens for him.</param>
    /// <param name="floor">How high the ground lies under the eye and under him.</param>
    /// <param name="fronts">The walls that the eye looks through from behind, see <see cref="Cover.FrontBetween"/> and <see cref="OpenWalls"/>.</param>
    /// <param name="veils">What vanishes as a whole: <see cref="Veils.Values"/> each.</param>
    public void Begin(Vector3 eye, Vector4 followed, Vector2 floor, ReadOnlySpan<Vector4> fronts, ReadOnlySpan<Vector4> veils)
    {
        // The opening is a cone from the eye to him: half a metre to each side of his middle, and his height.
        const float End = 0.89f, Aside = 0.45f, Above = 1.15f;
        (_eye, _followed, _sight) = (eye, followed, followed.AsVector3() - eye);
        Array.Clear(_fronts);
        fronts.CopyTo(_fronts);
        _lowest = followed.W > HasVanished ? MathF.Min(floor.X, floor.Y) : followed.Y - Legs;
        _opening = Box.Around(eye + _sight * End, new Vector3(Aside, Above, Aside) * (2f * End)).Grown(eye);
        _veils.Clear();
        for (int i = 0; i < veils.Length; i += Veils.Values)
        {
            Vector4 turned = veils[i + 1];
            Vector2 x = new(turned.X, turned.Y), z = new(turned.Z, turned.W);
            (x, z) = (Vector2.Abs(x) / x.LengthSquared(), Vector2.Abs(z) / z.LengthSquared());
            _veils.Add(Box.Around(veils[i].AsVector3(), new Vector3(x.X + z.X, 1f / veils[i + 2].X, x.Y + z.Y) * 2f).Grown(0.01f));
        }

        _casters.Clear();
        _hasSun = _hasRays = false;
        _sunny = null;
    }

    /// <summary>Tells where the sun stands; without it no triangle counts as turned from it.</summary>
    /// <param name="hasRays">Whether it shines at all.</param>
    /// <param name="shift">Moves the border between light and shade.</param>
    public void SetSun(Vector3 toSun, bool hasRays, float shift, in Matrix4x4 toSunSpace, SunnyPlaces? sunny = null) =>
        (_toSun, _hasSun, _hasRays, _shift, _toSunSpace, _sunny) = (toSun, true, hasRays, MathF.Max(0f, shift), toSunSpace, sunny);

    /// <summary>What is known of the shadows that never move; nothing where nobody has found that out.</summary>
    public SunnyPlaces? Sunny => _hasSun && _hasRays && _sunny?.Version > 0 ? _sunny : null;

    /// <summary>Adds somebody or something that throws a moving shadow.</summary>
    public void AddCaster(in Box around)
    {
        (Vector3 least, Vector3 most) = around.Transformed(_toSunSpace);
        _casters.Add(new Box(least - s_edge, most + s_edge));
    }

    /// <summary>Adds somebody who throws one: a box that holds all his limbs where his bones have them now.</summary>
    public void AddCaster(ReadOnlySpan<Box> limbs, ReadOnlySpan<Matrix4x4> bones)
    {
        Box body = Box.Empty;
        for (int i = 0; i < Math.Min(limbs.Length, bones.Length); i++)
        {
            if (!limbs[i].IsEmpty)
            {
                body = body.Grown(limbs[i].Transformed(bones[i] * _toSunSpace));
            }
        }

        _casters.Add(new Box(body.Min - s_edge, body.Max + s_edge));
    }

    /// <param name="mesh">The dearest that any of its mesh may need.</param>
    /// <param name="facingA">Where its corners look.</param>
    public SurfaceVariant Find(SurfaceVariant mesh, bool isLeaf, Vector3 a, Vector3 b, Vector3 c, Vector3 facingA, Vector3 facingB, Vector3 facingC)
    {
        var box = new Box(Vector3.Min(a, Vector3.Min(b, c)), Vector3.Max(a, Vector3.Max(b, c)));
        if (mesh == SurfaceVariant.Close && MayOpen(box, isLeaf && _followed.W >= 0f ? LeafDissolveEnd : DissolveEnd, a, b, c))
        {
            return SurfaceVariant.Close;
        }

        if (_hasSun)
        {
            float dark = (isLeaf ? DarkLeaf : Dark) - _shift;
            if (!_hasRays || (Vector3.Dot(facingA, _toSun) < dark && Vector3.Dot(facingB, _toSun) < dark && Vector3.Dot(facingC, _toSun) < dark))
            {
                return SurfaceVariant.Dark;
            }
        }

        return mesh != SurfaceVariant.Still && IsShadowed(a, b, c) ? SurfaceVariant.Shaded : SurfaceVariant.Still;
    }

    /// <summary>The variant for a triangle of which is known how much of it lies in the sun.</summary>
    public SurfaceVariant Find(SurfaceVariant found, Sunlight sun, Vector3 facingA, Vector3 facingB, Vector3 facingC) => sun switch
    {
        Sunlight.All when found == SurfaceVariant.Still => SurfaceVariant.Sunny,
        Sunlight.None when !IsGrazed(facingA) && !IsGrazed(facingB) && !IsGrazed(facingC) => SurfaceVariant.Dark,
        _ => found,
    };

    /// <summary>Walls that the sun only grazes get an even part of its light, also in the shade.</summary>
    private bool IsGrazed(Vector3 facing)
    {
        const float Grazed = 0.21f, Level = 0.995f;
        return facing.Y < Level && Vector3.Dot(facing, _toSun) < Grazed + _shift;
    }

    private bool MayOpen(in Box box, float dissolveEnd, Vector3 a, Vector3 b, Vector3 c)
    {
        const float Himself = 0.89f;
        if (Vector3.DistanceSquared(box.ClosestPoint(_eye), _eye) < dissolveEnd * dissolveEnd)
        {
            return true;
        }

        foreach (Box veil in _veils)
        {
            if (veil.Overlaps(box))
            {
                return true;
            }
        }

        if (_followed.W < 0f || box.Max.Y < _lowest)
        {
            return false;
        }

        foreach (ref readonly Vector4 front in _fronts.AsSpan())
        {
            if (front.W > 0f && IsAtFront(front, a, b, c))
            {
                return true;
            }
        }

        float square = _sight.LengthSquared(), atA = Vector3.Dot(a - _eye, _sight), atB = Vector3.Dot(b - _eye, _sight), atC = Vector3.Dot(c - _eye, _sight);
        return MathF.Max(atA, MathF.Max(atB, atC)) > 0f && MathF.Min(atA, MathF.Min(atB, atC)) < Himself * square
            && (_followed.W > HasVanished || _opening.Overlaps(box));
    }

    private static bool IsAtFront(Vector4 front, Vector3 a, Vector3 b, Vector3 c)
    {
        (float outA, float outB, float outC) = (Out(a), Out(b), Out(c));
        return MathF.Min(outA, MathF.Min(outB, outC)) < front.W && MathF.Max(outA, MathF.Max(outB, outC)) > -front.W;

        float Out(Vector3 corner) => corner.X * front.X + corner.Z * front.Y - front.Z;
    }

    private bool IsShadowed(Vector3 a, Vector3 b, Vector3 c)
    {
        (a, b, c) = (Vector3.Transform(a, _toSunSpace), Vector3.Transform(b, _toSunSpace), Vector3.Transform(c, _toSunSpace));
        Vector3 least = Vector3.Min(a, Vector3.Min(b, c)), most = Vector3.Max(a, Vector3.Max(b, c));
        foreach (Box caster in _casters)
        {
            // Behind it is everything that lies deeper.
            if (least.X < caster.Max.X && most.X > caster.Min.X && least.Y < caster.Max.Y && most.Y > caster.Min.Y && most.Z > caster.Min.Z
                && !IsBeside(caster, a, b, c) && !IsBeside(caster, b, c, a) && !IsBeside(caster, c, a, b))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Whether a side of a triangle parts it from a box, as the sun sees both.</summary>
    private static bool IsBeside(in Box box, Vector3 from, Vector3 to, Vector3 third)
    {
        Vector2 inward = new(from.Y - to.Y, to.X - from.X);
        inward = (third.X - from.X) * inward.X + (third.Y - from.Y) * inward.Y < 0f ? -inward : inward;
        float x = inward.X > 0f ? box.Max.X : box.Min.X, y = inward.Y > 0f ? box.Max.Y : box.Min.Y;
        return (x - from.X) * inward.X + (y - from.Y) * inward.Y < 0f;
    }
}
