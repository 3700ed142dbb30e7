/*
 * Computes the light of a room for its periods of the day and packs it into pictures and probes.
 * The constructor builds the search tree over the sheet's triangles; Trace then finds direct
 * light, sun and ray hits once for each covered texel and repeats cheap sums over the hits for the
 * bounces. After that the light is averaged on large flat patches, scaled to the wanted brightness
 * and stored. The probes come last, because they gather from the finished bounce light and use the
 * same exposure. _shine, _light and _sun share one layout: texel * Periods + period.
 */
using System.Collections.Concurrent;
using System.Numerics;
using Corvane.ContentBuilder.Town.Light;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>
/// Light that comes from somewhere: through the windows, from the lamps, and then from wall to wall. All rays are shot once
/// and remember only which texel they met; every bounce and every period of the day is then a sum over them.
/// </summary>
public sealed class LightTracer
{
    /// <summary>
    /// The 16 sets of 24 make 384 directions. A texel on a large patch shoots one set, and a square
    /// of 4 × 4 texels shoots them all; texels on small or round patches shoot 64 of their own.
    /// Gather and the exposure vector are written for exactly four periods.
    /// </summary>
    private const int Periods = RoomLight.Periods, Rounds = 4, Sets = 16, DirectionsInSet = 24, SmallDirections = 64;
    /// <summary>
    /// By the same scheme a square of 4 × 4 texels tests 4 * 16 = 64 points of a window. SunTests
    /// belongs to the bit pattern in SunSeen, which names four places.
    /// </summary>
    private const int WindowPoints = 4, SmallWindowPoints = 20, SunTests = 4;
    /// <summary>
    /// Start lifts a ray off its own surface, which it would otherwise hit at once. Farthest ends
    /// rays that meet nothing.
    /// </summary>
    private const float Start = 0.004f, Farthest = 60f, MeasuredBelow = 2.3f, BulbRadius = 0.07f;

    private readonly LightSheet _sheet;
    private readonly bool _isDark;
    private readonly Vector3[] _toSun;
    private readonly RoomLight _room;
    private readonly TriangleTree _tree;
    /// <summary>
    /// In the order of the corners given to the tree, so the number of a hit is also an index here.
    /// </summary>
    private readonly Triangle[] _triangles;

    /// <summary>Around +z, more of them where a surface takes more light.</summary>
    private readonly Vector3[] _directions = Around(Sets * DirectionsInSet), _smallDirections = Around(SmallDirections);

    /// <summary>Light thrown back by every texel, the four periods beside each other.</summary>
    private readonly Vector3[] _shine;
    /// <summary>
    /// Light that arrives at a texel from sky, lamps and other surfaces. Direct sun is left out and
    /// kept as a share from 0 to 1 in _sun.
    /// </summary>
    private readonly Vector3[] _light;
    private readonly float[] _sun;

    public LightTracer(LightSheet sheet, Vector3 corner, Vector3 size, IReadOnlyList<RoomWindow> windows, IReadOnlyList<RoomLamp> lamps, bool isDark)
    {
        (_sheet, _isDark) = (sheet, isDark);
        _room = new RoomLight { Corner = corner, Size = size, Windows = [.. windows], Lamps = [.. lamps], Width = sheet.Width, Height = sheet.Height };
        _toSun = [.. RoomPeriod.All.Select(period => period.ToSun(windows))];
        (List<Vector3> corners, List<Vector2> texels) = sheet.Triangles();
        // The span looks straight into the list's storage, so nothing may be added to the list
        // while the tree reads it.
        _tree = new TriangleTree(System.Runtime.InteropServices.CollectionsMarshal.AsSpan(corners));
        _triangles = [.. Enumerable.Range(0, corners.Count / 3).Select(i => new Triangle(corners, texels, i * 3))];
        _shine = new Vector3[sheet.Width * sheet.Height * Periods];
        _light = new Vector3[_shine.Length];
        _sun = new float[_shine.Length];
    }

    /// <summary>
    /// Run it once on an instance: the first round counts on a _shine that is still zero.
    /// </summary>
    public RoomLight Trace()
    {
        // For each covered texel the number of its patch; the next list holds its index in the
        // sheet. Both walk the patches in the same order, so entry i means the same texel in
        // either, and the gaps between patches cost no rays.
        int[] all = [.. _sheet.Patches.SelectMany((patch, number) => Enumerable.Repeat(number, patch.Width * patch.Height))];
        int[] texels = [.. _sheet.Patches.SelectMany(patch => Enumerable.Range(0, patch.Width * patch.Height).Select(i => (patch.Top + i / patch.Width) * _sheet.Width + patch.Left + i % patch.Width))];
        // Running sums of the ray counts. If the first texel is on a large patch and the second on
        // a small one, it begins 0, 24, 88, and the hits of texel i lie between entries i and i +
        // 1.
        var firstRay = new int[texels.Length + 1];
        for (int i = 0; i < texels.Length; i++)
        {
            firstRay[i + 1] = firstRay[i] + (_sheet.Patches[all[i]].IsLarge ? DirectionsInSet : SmallDirections);
        }

        var met = new int[firstRay[^1]];
        // Laid out by i and not by sheet index, unlike the fields.
        var direct = new Vector3[texels.Length * Periods];
        // Runs in parallel without locks, because each i writes only to its own slices and patches
        // do not overlap.
        ForEach(texels.Length, i =>
        {
            int texel = texels[i], set = _sheet.Patches[all[i]].IsLarge ? SetOf(texel) : -1;
            Vector3 normal = _sheet.Normals[texel], place = _sheet.Positions[texel] + normal * Start;
            Direct(place, normal, set, direct.AsSpan(i * Periods, Periods));
            SunSeen(place, normal, _sun.AsSpan(texel * Periods, Periods));
            Shoot(place, normal, set, met.AsSpan(firstRay[i], firstRay[i + 1] - firstRay[i]));
        });
        // Round 0 gathers nothing and leaves the direct light alone; the four rounds after it add
        // a bounce each. Arriving light and light thrown back need separate loops: the first reads
        // _shine all over the room, so it must not change meanwhile.
        for (int round = 0; round <= Rounds; round++)
        {
            ForEach(texels.Length, i =>
            {
                Span<Vector3> light = _light.AsSpan(texels[i] * Periods, Periods);
                Gather(met.AsSpan(firstRay[i], firstRay[i + 1] - firstRay[i]), light);
                for (int period = 0; period < Periods; period++)
                {
                    // Gather has overwritten the slice, so the direct light is added anew in each
                    // round and does not pile up.
                    light[period] += direct[i * Periods + period];
                }
            });
            ForEach(texels.Length, i =>
            {
                int texel = texels[i];
                for (int period = 0; period < Periods; period++)
                {
                    RoomPeriod day = RoomPeriod.All[period];
                    float facing = MathF.Max(0f, Vector3.Dot(_toSun[period], _sheet.Normals[texel]));
                    // Sunlight joins here, where it is thrown back, and not in _light. The
                    // pictures thus hold its bounces, while the share of sun itself is stored
                    // beside the colour.
                    _shine[texel * Periods + period] = _sheet.Colors[texel] * (_light[texel * Periods + period] + day.Sun * (day.SunBounce * facing * _sun[texel * Periods + period]));
                }
            });
        }

        // Smoothing waits until the rounds are over, so the bounces work with the raw values. The
        // exposure is measured on the smoothed light that gets stored.
        Vector3[] calm = Averaged();
        float[] exposure = Exposure(calm);
        _room.Pictures = [.. Enumerable.Range(0, Periods).Select(_ => new byte[_sheet.Width * _sheet.Height * 4])];
        ForEach(texels.Length, i =>
        {
            for (int period = 0; period < Periods; period++)
            {
                int texel = texels[i];
                Span<byte> stored = _room.Pictures[period].AsSpan(texel * 4, 4);
                BitConverter.TryWriteBytes(stored, Stored(calm[texel * Periods + period], period, exposure[period], _sun[texel * Periods + period], Grain(texel)));
            }
        });
        _room.Exposure = new Vector4(exposure);
        Probe(exposure);
        return _room;
    }

    /// <summary>Neighbours take turns, so that a square of 4 × 4 has seen all directions.</summary>
    private int SetOf(int texel) => ((texel / _sheet.Width) & 3) * 4 + (texel % _sheet.Width & 3);

    /// <summary>
    /// Hands out indices in blocks of 512 so that threads seldom ask for more work. The order is
    /// open, so work for one index must not rely on another's result.
    /// </summary>
    private static void ForEach(int count, Action<int> work) => Parallel.ForEach(Partitioner.Create(0, count, 512), range =>
    {
        for (int i = range.Item1; i < range.Item2; i++)
        {
            work(i);
        }
    });

    private void Shoot(Vector3 place, Vector3 normal, int set, Span<int> met)
    {
        (Vector3 side, Vector3 up) = Frame(normal);
        for (int i = 0; i < met.Length; i++)
        {
            // A set takes every sixteenth direction: set 5 uses 5, 21, 37 and so on. As the list
            // runs from the normal outwards, each set still covers the whole half sphere.
            Vector3 d = set < 0 ? _smallDirections[i] : _directions[i * Sets + set], way = side * d.X + up * d.Y + normal * d.Z;
            // The tree shortens this to the distance of the hit, so it has to start afresh for
            // each ray.
            float distance = Farthest;
            int hit = _tree.Nearest(place, way, ref distance);
            met[i] = -1;
            if (hit >= 0)
            {
                Vector2 at = _triangles[hit].At(place + way * distance);
                // Adding a half before the cut rounds to the nearest texel; the clamp catches
                // small errors at the picture's edge.
                int texel = Math.Clamp((int)(at.Y + 0.5f), 0, _sheet.Height - 1) * _sheet.Width + Math.Clamp((int)(at.X + 0.5f), 0, _sheet.Width - 1);
                // A surface met from behind counts like a miss, as its texel holds the light of
                // its other side.
                met[i] = Vector3.Dot(_sheet.Normals[texel], way) < 0f ? texel : -1;
            }
        }
    }

    /// <summary>
    /// A plain mean is enough, because the directions already lie denser where the surface takes
    /// more light. It replaces what is in light.
    /// </summary>
    private void Gather(ReadOnlySpan<int> met, Span<Vector3> light)
    {
        Vector3 a = Vector3.Zero, b = a, c = a, d = a;
        foreach (int texel in met)
        {
            if (texel >= 0)
            {
                a += _shine[texel * Periods];
                b += _shine[texel * Periods + 1];
                c += _shine[texel * Periods + 2];
                d += _shine[texel * Periods + 3];
            }
        }

        // Misses are part of the divisor and count as darkness. There must be at least one ray.
        float share = 1f / met.Length;
        (light[0], light[1], light[2], light[3]) = (a * share, b * share, c * share, d * share);
    }

    /// <summary>Sky and lamps.</summary>
    private void Direct(Vector3 place, Vector3 normal, int set, Span<Vector3> light)
    {
        // Adds to the span without clearing it, so the caller has to pass zeros.
        int points = set < 0 ? SmallWindowPoints : WindowPoints;
        foreach (RoomWindow window in _room.Windows)
        {
            // Skips windows whose plane the place lies on or beyond, as seen from inside.
            if (Vector3.Dot(window.Middle - place, window.Outward) <= 0f)
            {
                continue;
            }

            float area = window.Size.X * window.Size.Y;
            for (int i = 0; i < points; i++)
            {
                // Texels on large patches share a pattern of 64 points: set 5 takes points 5, 21,
                // 37 and 53. A negative set uses a full pattern of 20.
                Vector2 at = Spread(set < 0 ? i : i * Sets + set, set < 0 ? SmallWindowPoints : WindowPoints * Sets) - new Vector2(0.5f);
                Vector3 gap = window.Middle + window.Across * (at.X * window.Size.X) + Vector3.UnitY * (at.Y * window.Size.Y) - place;
                float squared = gap.LengthSquared(), distance = MathF.Sqrt(squared);
                Vector3 way = gap / MathF.Max(distance, 0.001f);
                float share = Vector3.Dot(way, normal) * Vector3.Dot(way, window.Outward);
                // The ray test is the dear one and stands last, so points behind the surface never
                // reach it.
                if (Vector3.Dot(way, normal) <= 0f || share <= 0f || _tree.Blocked(place, way, distance))
                {
                    continue;
                }

                // Half the area in the divisor keeps the light finite next to the glass. For an
                // area of 2, the points together weigh at most 2 / 1 = 2 at no distance, and 2 /
                // 29.3 = 0.07 at a distance of 3.
                share *= area / points / (MathF.PI * squared + area / 2f);
                for (int period = 0; period < Periods; period++)
                {
                    RoomPeriod day = RoomPeriod.All[period];
                    // Rays that point down see land, rays that point up see sky, and the two blend
                    // around the horizon.
                    light[period] += Vector3.Lerp(day.LandColor, day.SkyColor, Maths.SmoothStep(-0.2f, 0.2f, way.Y)) * (share * day.Sky);
                }
            }
        }

        foreach (RoomLamp lamp in _room.Lamps)
        {
            // Two points for each lamp soften its shadow a little; their halves are summed through
            // the division by two below.
            for (int i = 0; i < 2; i++)
            {
                Vector2 at = Spread(set < 0 ? i : i * Sets + set, set < 0 ? 2 : 2 * Sets) * 2f - Vector2.One;
                // A lamp without Half is a small bulb, sampled on a level square around its
                // position; otherwise the points lie along the line from -Half to +Half.
                Vector3 gap = lamp.Position + (lamp.Half == Vector3.Zero ? new Vector3(at.X, 0f, at.Y) * BulbRadius : lamp.Half * at.X) - place;
                float squared = gap.LengthSquared(), reach = lamp.Reach * lamp.Reach;
                Vector3 way = Maths.Normalize(gap);
                float facing = Vector3.Dot(way, normal);
                if (squared >= reach || facing <= 0f || _tree.Blocked(place, way, MathF.Sqrt(squared)))
                {
                    continue;
                }

                // Brings the light to zero at the lamp's reach without an edge: at half the reach
                // fade is 0.75, and its square 0.56.
                float fade = 1f - squared / reach;
                // The 0.35 keeps the light finite when a surface nearly touches the lamp.
                Vector3 shine = lamp.Light * (facing * fade * fade / (0.35f + 0.5f * squared) / 2f);
                for (int period = 0; period < Periods; period++)
                {
                    light[period] += shine * (lamp.Burning[period] * RoomPeriod.All[period].Lamps);
                }
            }
        }
    }

    /// <summary>
    /// Overwrites seen with 0, 0.25, 0.5, 0.75 or 1, the share of four nearby points that the sun
    /// reaches. The steps between give its edge some softness.
    /// </summary>
    private void SunSeen(Vector3 place, Vector3 normal, Span<float> seen)
    {
        const float Spacing = 0.012f;
        (Vector3 side, Vector3 up) = Frame(normal);
        for (int period = 0; period < Periods; period++)
        {
            Vector3 toSun = _toSun[period];
            seen[period] = 0f;
            for (int i = 0; i < SunTests && Vector3.Dot(toSun, normal) > 0f; i++)
            {
                // The two bits of i choose the signs: 0 is (-, -), 1 is (+, -), 2 is (-, +) and 3
                // is (+, +).
                Vector3 from = place + side * ((i & 1) * 2 - 1) * Spacing + up * ((i >> 1) * 2 - 1) * Spacing;
                // The sun has to pass through the rectangle of a window and find nothing in its
                // way; a line that only misses the triangles is not enough.
                if (_room.Windows.Any(window => IsThrough(window, from, toSun)) && !_tree.Blocked(from, toSun, Farthest))
                {
                    seen[period] += 1f / SunTests;
                }
            }
        }
    }

    /// <summary>
    /// Cuts the ray with the window's plane and compares the point with half the window's size. A
    /// ray along the plane divides by zero, which gives infinity or NaN without an error; the test
    /// of speed then turns it down.
    /// </summary>
    private static bool IsThrough(in RoomWindow window, Vector3 from, Vector3 way)
    {
        float speed = Vector3.Dot(way, window.Outward);
        Vector3 at = from + way * (Vector3.Dot(window.Middle - from, window.Outward) / speed) - window.Middle;
        return speed > 0.01f && MathF.Abs(at.Y) < window.Size.Y / 2f && MathF.Abs(Vector3.Dot(at, window.Across)) < window.Size.X / 2f;
    }

    /// <summary>The mean of 4 × 4 texels, kept inside each rectangle.</summary>
    private Vector3[] Averaged()
    {
        const int Side = LightSheet.LargeSide;
        // Results go to a copy while the sums read _light, so no texel sees values that are
        // already smoothed. Patches that are not large keep theirs.
        var calm = (Vector3[])_light.Clone();
        Parallel.ForEach(_sheet.Patches.Where(patch => patch.IsLarge), patch =>
        {
            for (int i = 0; i < patch.Width * patch.Height; i++)
            {
                // The square starts one texel before this one but stays in the patch: at a width
                // of 10, x = 0 reads 0 to 3, x = 5 reads 4 to 7, and x = 9 reads 6 to 9. IsLarge
                // guarantees the width this needs. Wherever the square starts, it holds each of
                // the 16 sets once.
                int x = i % patch.Width, y = i / patch.Width, left = patch.Left + Math.Clamp(x - 1, 0, patch.Width - Side), top = patch.Top + Math.Clamp(y - 1, 0, patch.Height - Side);
                for (int period = 0; period < Periods; period++)
                {
                    Vector3 sum = Vector3.Zero;
                    for (int near = 0; near < Side * Side; near++)
                    {
                        sum += _light[((top + near / Side) * _sheet.Width + left + near % Side) * Periods + period];
                    }

                    calm[((patch.Top + y) * _sheet.Width + patch.Left + x) * Periods + period] = sum / (Side * Side);
                }
            }
        });
        return calm;
    }

    /// <summary>Brings the mean of all large faces to what the period asks for, so that no room burns out and none stays grey.</summary>
    private float[] Exposure(Vector3[] light)
    {
        var sums = new float[Periods];
        float count = 0f;
        foreach (LightSheet.Patch patch in _sheet.Patches.Where(patch => patch.IsShell))
        {
            for (int i = 0; i < patch.Width * patch.Height; i++)
            {
                int texel = (patch.Top + i / patch.Width) * _sheet.Width + patch.Left + i % patch.Width;
                // Leaves out the upper walls and the ceiling of rooms higher than this limit,
                // measured from the floor.
                if (_sheet.Positions[texel].Y - _room.Corner.Y < MeasuredBelow)
                {
                    count += patch.TexelArea;
                    for (int period = 0; period < Periods; period++)
                    {
                        // Light times colour is what the surface shows. The vector takes the mean
                        // of the three channels and weighs it by the texel's area, so finer texels
                        // do not count for more.
                        sums[period] += Vector3.Dot(_sheet.Colors[texel] * light[texel * Periods + period], new Vector3(patch.TexelArea / 3f));
                    }
                }
            }
        }

        // If the surfaces show 0.1 on average and the period asks for 0.4, the factor is 4. A dark
        // room takes the last period's Mean at all times. A sum of zero, as in a room without
        // shell patches, or one that is not finite throws.
        return [.. sums.Select((sum, period) => sum > 0f && float.IsFinite(sum) ? RoomPeriod.All[_isDark ? Periods - 1 : period].Mean * count / sum : throw new InvalidDataException("No light reaches this room."))];
    }

    /// <summary>
    /// Light for points in the open room, on a grid over the floor at several heights, one value
    /// for each of six directions.
    /// </summary>
    private void Probe(float[] exposure)
    {
        // The order is part of the stored layout, since a direction's number is the last step of
        // the probe index.
        Vector3[] axes = [Vector3.UnitX, -Vector3.UnitX, Vector3.UnitY, -Vector3.UnitY, Vector3.UnitZ, -Vector3.UnitZ];
        int across = _room.ProbesAcross, deep = _room.ProbesDeep, heights = RoomLight.ProbeHeights.Count, places = across * deep * heights;
        _room.Probes = new uint[places * axes.Length * Periods];
        ForEach(places, i =>
        {
            // Height runs fastest, then x, then z: with 2 heights and 3 across, i = 7 is height 1,
            // x = 0, z = 1.
            int height = i % heights, x = i / heights % across, z = i / heights / across;
            Vector3 place = _room.Corner + new Vector3((x + 0.5f) / across * _room.Size.X, RoomLight.ProbeHeights[height], (z + 0.5f) / deep * _room.Size.Z);
            Span<int> met = stackalloc int[SmallDirections];
            Span<Vector3> direct = stackalloc Vector3[Periods], bounced = stackalloc Vector3[Periods];
            Span<float> sun = stackalloc float[Periods], seen = stackalloc float[Periods];
            sun.Clear();
            foreach (Vector3 axis in axes)
            {
                SunSeen(place, axis, seen);
                for (int period = 0; period < Periods; period++)
                {
                    // The best of the six directions counts, so the six values of a probe carry
                    // the same share of sun.
                    sun[period] = MathF.Max(sun[period], seen[period]);
                }
            }

            for (int axis = 0; axis < axes.Length; axis++)
            {
                direct.Clear();
                Direct(place, axes[axis], -1, direct);
                Shoot(place, axes[axis], -1, met);
                Gather(met, bounced);
                for (int period = 0; period < Periods; period++)
                {
                    // Sorted by period, then place, then direction. Grain is 0, as it serves only
                    // the pictures.
                    _room.Probes[(period * places + i) * axes.Length + axis] = Stored(direct[period] + bounced[period], period, exposure[period], sun[period], 0f);
                }
            }
        });
    }

    /// <summary>
    /// Packs light into four bytes: three for colour and the last for the share of sun.
    /// </summary>
    private static uint Stored(Vector3 light, int period, float exposure, float sun, float grain)
    {
        RoomPeriod day = RoomPeriod.All[period];
        light *= exposure;
        float bright = Vector3.Dot(light, new Vector3(1f / 3f));
        // Dark places take on the period's Shade: fully up to 0.3 of Mean, not at all from 2.5 of
        // it.
        light *= Vector3.Lerp(day.Shade, Vector3.One, Maths.SmoothStep(0.3f, 2.5f, bright / day.Mean)) / 4f;
        // The division by four above leaves room for light up to 4, and the root gives dark tones
        // more of the steps: 1 is stored as 0.5, 4 as 1. To get the light back, square the value
        // and multiply by 4.
        return new Color(MathF.Sqrt(light.X) + grain, MathF.Sqrt(light.Y) + grain, MathF.Sqrt(light.Z) + grain, sun).Packed;
    }

    /// <summary>Less than one step of a byte, or dark walls would show the steps as squares.</summary>
    private float Grain(int texel) => (52.9829f * ((texel % _sheet.Width * 0.06711f + texel / _sheet.Width * 0.00584f) % 1f) % 1f - 0.5f) / 255f;

    private static (Vector3 Side, Vector3 Up) Frame(Vector3 normal)
    {
        // The cross product with a parallel axis would be zero, so upright normals use x as their
        // helper instead of y.
        Vector3 side = Maths.Normalize(Vector3.Cross(MathF.Abs(normal.Y) > 0.9f ? Vector3.UnitX : Vector3.UnitY, normal));
        return (side, Vector3.Cross(normal, side));
    }

    private static Vector3[] Around(int count) => [.. Enumerable.Range(0, count).Select(i =>
    {
        Vector2 at = Spread(i, count);
        (float sin, float cos) = MathF.SinCos(at.Y * MathF.Tau);
        // The root spreads the points evenly over a disc, and lifting them onto the half sphere
        // makes them dense around the normal: at.X = 0.25 gives r = 0.5 and z = 0.87.
        float r = MathF.Sqrt(at.X);
        return new Vector3(r * cos, r * sin, MathF.Sqrt(MathF.Max(0f, 1f - at.X)));
    })];

    /// <summary>Points that lie evenly in a square, in any number.</summary>
    private static Vector2 Spread(int number, int count)
    {
        const float Golden = 0.618034f;
        // The first value climbs in even steps while the second leaps by the golden section: of 4
        // points, the first three are (0.125, 0), (0.375, 0.618) and (0.625, 0.236).
        return new Vector2((number + 0.5f) / count, number * Golden % 1f);
    }

    /// <summary>Finds the texel below a point of a triangle.</summary>
    private readonly struct Triangle
    {
        /// <summary>
        /// Two directions that turn a step in the room into a step in the picture, one for each
        /// picture axis.
        /// </summary>
        private readonly Vector3 _from, _toX, _toY;
        private readonly Vector2 _texel;

        public Triangle(List<Vector3> corners, List<Vector2> texels, int first)
        {
            _from = corners[first];
            _texel = texels[first];
            Vector3 b = corners[first + 1] - _from, c = corners[first + 2] - _from;
            float bb = Vector3.Dot(b, b), bc = Vector3.Dot(b, c), cc = Vector3.Dot(c, c), size = bb * cc - bc * bc;
            // A triangle without area would divide by almost zero. It keeps zero vectors, and At
            // then answers with the first corner's texel.
            if (size > 1e-14f)
            {
                // alongB yields 1 for a step along b and 0 along c, alongC the reverse, so
                // weighing them with the texel steps gives the wanted vectors.
                Vector3 alongB = (b * cc - c * bc) / size, alongC = (c * bb - b * bc) / size;
                Vector2 texelB = texels[first + 1] - _texel, texelC = texels[first + 2] - _texel;
                _toX = alongB * texelB.X + alongC * texelC.X;
                _toY = alongB * texelB.Y + alongC * texelC.Y;
            }
        }

        /// <summary>
        /// Any offset along the triangle's normal drops out, so a hit slightly off the plane still
        /// finds its texel.
        /// </summary>
        public Vector2 At(Vector3 place) => _texel + new Vector2(Vector3.Dot(place - _from, _toX), Vector3.Dot(place - _from, _toY));
    }
}
