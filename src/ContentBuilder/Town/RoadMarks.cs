/*
 * Puts marks on the streets that are open to traffic. Place walks along them, and Meets tells it
 * where another roadway runs through, so that marks keep off the crossings or gather at them.
 * Positions are given as metres along a street and metres to the side, and On turns them into
 * points just above the ground. The shapes are worked out at once, but drawn only when an action
 * handed to add is run with a mesh, whose detail decides what appears.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>Paint and iron on the roadway: dashes, zebra crossings, the school's red field, drains, covers, mended spots.</summary>
public sealed class RoadMarks(TownLayout layout, Action<Vector2, Action<MeshBuilder>> add)
{
    /// <summary>
    /// Lift is higher than the 0.008 of mended spots and the 0.005 of wheel tracks, so painted
    /// lines lie on top of both.
    /// </summary>
    private const float Lift = 0.024f, Dash = 2.4f, DashStep = 6f, Stripe = 0.48f, StripeStep = 0.92f, ZebraDepth = 2.8f;
    private static readonly Paint White = Paint.Plain("E4DED0"), Worn = Paint.Plain("B9B6B8"), Patch = Paint.Asphalt(Color.Parse("575D72")), Polished = Paint.Asphalt(Color.Parse("70768C")), Yellow = Paint.Plain("D8B04E"), Iron = Paint.Plain("56545C");

    /// <summary>
    /// Gathered once when the object is made, so the streets must be read by then.
    /// </summary>
    private readonly List<Street> _drives = [.. layout.Plan.Streets.Values.Where(s => s.Kind.Drive)];

    public void Place()
    {
        foreach (Street street in _drives)
        {
            // A track gets no crossings or dashes of its own, but still counts as a roadway in
            // Meets.
            if (street.Kind.Name == "track")
            {
                StartGrid(street);
                continue;
            }

            // The seed comes from the name, so a street looks the same at each build. One more
            // draw anywhere in the loops shifts the spots that follow it.
            var random = new Random(street.Name.Sum(letter => letter));
            bool before = Meets(street, 0f, 0.5f);
            for (float at = 0.5f; at < street.Line.Length; at += 0.5f)
            {
                bool inside = Meets(street, at, 0.5f);
                // A change means that an edge of a crossing roadway lies here. The zebra's middle
                // goes 2.1 m outside it: entering at 40 puts it at 37.9, leaving at 48 puts it at
                // 50.1.
                if (inside != before)
                {
                    float middle = at + (inside ? -1f : 1f) * (ZebraDepth / 2f + 0.7f);
                    if (middle > 3f && middle < street.Line.Length - 3f && !Meets(street, middle, 0.3f))
                    {
                        Zebra(street, middle);
                        if (street.Kind.Name == "main")
                        {
                            // Entering, the arrow points forward along the street; leaving, it
                            // serves those who come the other way.
                            Arrow(street, middle, inside ? 1f : -1f);
                        }
                    }
                }

                before = inside;
            }

            if (street.Kind.Name == "main")
            {
                Tracks(street);
            }

            for (float at = 3f; at < street.Line.Length - 3f; at += DashStep)
            {
                // Both ends are tested, or a dash could reach into a crossing that begins after
                // its start.
                if (!Meets(street, at, 5f) && !Meets(street, at + Dash, 5f))
                {
                    float from = at;
                    Quad(street, from, from + Dash, -0.06f, 0.06f, White);
                }

                foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
                {
                    // A line along the gutter, as far as it hasn't worn off.
                    float edge = side * (street.HalfLanes - 0.62f), end = at + DashStep * (0.7f + 0.3f * Noise.At((int)at, (int)edge, street.Name.Length));
                    if (street.Kind.Walk > 0f && !Meets(street, at, 4.5f) && !Meets(street, end, 4.5f))
                    {
                        Quad(street, at, end, edge - 0.05f, edge + 0.05f, Worn);
                    }
                }

                if (!Meets(street, at, 1f))
                {
                    Drain(street, at + 1f, random.Next(2) == 0 ? 1f : -1f);
                }
            }

            for (float at = 5f; at < street.Line.Length; at += 9f + 14f * random.NextSingle())
            {
                float side = (random.NextSingle() - 0.5f) * street.HalfLanes * 1.3f, length = 1.2f + 2.6f * random.NextSingle(), wide = 0.5f + 0.8f * random.NextSingle();
                // A room of -1 asks for places more than 1 m inside the other roadway. A spot may
                // lie wholly in a crossing or well away from it, but not over its edge.
                bool isOnCrossing = Meets(street, at, -1f) && Meets(street, at + length, -1f);
                if (!isOnCrossing && (Meets(street, at, 2f) || Meets(street, at + length, 2f)))
                {
                    continue;
                }

                if (random.Next(3) == 0)
                {
                    Cover(street, at, side);
                }
                else
                {
                    Quad(street, at, at + length, side - wide, side + wide, Patch, 0.008f);
                }
            }
        }

        List<Street> main = [.. _drives.Where(static street => street.Kind.Name == "main")];
        for (int i = 0; i < main.Count; i++)
        {
            // Taking only the later streets gives each pair once, so no field is painted twice.
            main.Skip(i + 1).ToList().ForEach(other => KeepClear(main[i], other));
        }

        foreach (Street street in _drives.Where(s => s.Name is "pelajar"))
        {
            foreach (float at in (ReadOnlySpan<float>)[34f, 74f, 178f])
            {
                School(street, at);
            }
        }
    }

    /// <summary>Who comes to a crossing learns what he knows: there it goes on. People drive on the left.</summary>
    private void Arrow(Street street, float zebra, float way)
    {
        const float Before = 4.6f, Shaft = 2.2f, Head = 1.1f, Half = 0.42f, Thin = 0.09f;
        // Worked back from the zebra: with it at 37.9 and way 1 the foot is at 30, the neck at
        // 32.2 and the tip at 33.3. The sign of side puts the arrow in the left lane as the driver
        // sees it.
        float side = -way * street.HalfLanes / 2f, foot = zebra - way * (Before + Shaft + Head), neck = foot + way * Shaft, tip = neck + way * Head;
        if (foot < 2f || foot > street.Line.Length - 2f || Meets(street, foot, 1f) || Meets(street, tip, 0.5f))
        {
            return;
        }

        Quad(street, MathF.Min(foot, neck), MathF.Max(foot, neck), side - Thin, side + Thin, Worn);
        Vector3 a = On(street, neck, side - Half), b = On(street, neck, side + Half), c = On(street, tip, side);
        add(street.Line.At(neck), mesh =>
        {
            if (!mesh.Far)
            {
                // With way -1 the tip lies on the other side of the base; swapping two corners
                // keeps the triangle turned the same way up.
                mesh.Triangle(Worn, a, way > 0f ? b : c, way > 0f ? c : b);
            }
        });
    }

    /// <summary>Wheels have polished the tar where they always run.</summary>
    private void Tracks(Street street)
    {
        const float Piece = 5.6f, Apart = 0.74f, Half = 0.17f;
        for (float at = 1f; at < street.Line.Length - Piece; at += Piece)
        {
            foreach (float lane in (ReadOnlySpan<float>)[-1f, 1f])
            {
                for (int wheel = -1; wheel <= 1; wheel += 2)
                {
                    // Here and there somebody has just swept, or the tar is new.
                    float side = lane * street.HalfLanes * 0.47f + wheel * Apart;
                    if (Noise.At((int)at, (int)(side * 10f), street.Name.Length) > 0.16f && !Meets(street, at, 0f) && !Meets(street, at + Piece, 0f))
                    {
                        Quad(street, at, at + Piece, side - Half, side + Half, Polished, 0.005f);
                    }
                }
            }
        }
    }

    /// <summary>Where two main streets meet nobody may stop, says a yellow field, and everybody does.</summary>
    private void KeepClear(Street street, Street other)
    {
        const float Line = 0.07f, FromEdge = 0.35f, Upright = 0.3f, Touch = 0.3f;
        for (float at = 4f; at < street.Line.Length - 4f; at += 0.25f)
        {
            Vector2 middle = street.Line.At(at), ahead = street.Line.Along(at);
            if (other.Line.Nearest(middle).Distance > Touch)
            {
                continue;
            }

            float along = other.HalfLanes - FromEdge, across = street.HalfLanes - FromEdge;
            Vector2 crossing = other.Line.Along(other.Line.Nearest(middle).Passed);
            // The field is a rectangle, so streets that cross at less than about 73 degrees get
            // none.
            if (MathF.Abs(Vector2.Dot(ahead, crossing)) > Upright)
            {
                return;
            }

            foreach (float end in (ReadOnlySpan<float>)[-1f, 1f])
            {
                Stroke(new(-along, end * across), new(along, end * across));
                Stroke(new(end * along, -across), new(end * along, across));
            }

            // Each start gives a diagonal, cut off at the frame, and its mirror image. With along
            // and across both 3 the first start is -4.7, and its stroke runs from (-3, 1.7) to
            // (-1.7, 3).
            for (float start = -along - across + 1.3f; start < along + across - 0.6f; start += 1.5f)
            {
                float low = MathF.Max(-along, start - across), high = MathF.Min(along, start + across);
                Stroke(new(low, low - start), new(high, high - start));
                Stroke(new(low, start - low), new(high, start - high));
            }

            // One field per pair: without this the next steps, still close to the line, would
            // paint more.
            return;

            void Stroke(Vector2 from, Vector2 to)
            {
                Vector2 way = Maths.Normalize(to - from), thick = new Vector2(way.Y, -way.X) * Line;
                Vector3 a = Place(from - thick), b = Place(from + thick), c = Place(to + thick), d = Place(to - thick);
                add(middle, mesh =>
                {
                    if (!mesh.Far)
                    {
                        mesh.Quad(Yellow, b, a, d, c, 2.5f);
                    }
                });
            }

            Vector3 Place(Vector2 p)
            {
                // p.X runs along the street and p.Y across it, both from the crossing's middle.
                Vector2 on = middle + ahead * p.X + new Vector2(ahead.Y, -ahead.X) * p.Y;
                return new Vector3(on.X, layout.Land.Heights.Sample(on) + Lift, on.Y);
            }
        }
    }

    /// <summary>A chequered line and a place for each of eight riders behind it.</summary>
    private void StartGrid(Street street)
    {
        const float Line = 72f, Square = 0.6f, Places = 6.5f;
        // Half lanes of 4 give 13 squares; the rest of the width, less than one square, stays bare
        // at one side.
        int count = (int)(street.HalfLanes * 2f / Square);
        for (int row = 0; row < 2; row++)
        {
            for (int i = row; i < count; i += 2)
            {
                float side = -street.HalfLanes + i * Square;
                Quad(street, Line + row * Square, Line + (row + 1) * Square, side, side + Square, White);
            }
        }

        for (int i = 0; i < 8; i++)
        {
            // The first place is at 68 and the eighth at 22.5, left and right in turn.
            float at = Line - 4f - i * Places, side = i % 2 == 0 ? -2.4f : 2.4f;
            Quad(street, at, at + 0.14f, side - 0.8f, side + 0.8f, White);
            Quad(street, at - 1.6f, at, side - 0.8f, side - 0.66f, White);
            Quad(street, at - 1.6f, at, side + 0.66f, side + 0.8f, White);
        }
    }

    /// <summary>Whether another roadway runs through this place of a street.</summary>
    private bool Meets(Street street, float at, float room)
    {
        Vector2 place = street.Line.At(at);
        // Room widens the other roadway, or narrows it when negative: half lanes of 4 and a room
        // of 5 reach 9 from its middle line. Without the test for the street itself each place
        // would meet its own roadway.
        return _drives.Exists(other => other != street && other.Line.Nearest(place).Distance < other.HalfLanes + room);
    }

    private void Zebra(Street street, float middle)
    {
        int count = (int)((street.HalfLanes * 2f - 0.4f) / StripeStep);
        for (int i = 0; i < count; i++)
        {
            float side = (i - (count - 1) / 2f) * StripeStep;
            Quad(street, middle - ZebraDepth / 2f, middle + ZebraDepth / 2f, side - Stripe / 2f, side + Stripe / 2f, White);
        }
    }

    private void School(Street street, float middle)
    {
        Vector3 a = On(street, middle - 2f, -street.HalfLanes + 0.1f), b = On(street, middle - 2f, street.HalfLanes - 0.1f), c = On(street, middle + 2f, street.HalfLanes - 0.1f), d = On(street, middle + 2f, -street.HalfLanes + 0.1f);
        add(street.Line.At(middle), mesh =>
        {
            if (!mesh.Far)
            {
                mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.School, a, b, c, d);
            }
        });
    }

    private void Drain(Street street, float at, float side)
    {
        float edge = street.HalfLanes - 0.08f;
        (float from, float to) = side > 0f ? (edge - 0.4f, edge) : (-edge, -edge + 0.4f);
        Vector3 a = On(street, at, from), b = On(street, at, to), c = On(street, at + 0.8f, to), d = On(street, at + 0.8f, from);
        add(street.Line.At(at), mesh =>
        {
            if (mesh.Near)
            {
                mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.Drain, d, a, b, c, 9f);
            }
        });
    }

    private void Cover(Street street, float at, float side)
    {
        Vector3 middle = On(street, at, side);
        add(street.Line.At(at), mesh =>
        {
            if (mesh.Near)
            {
                mesh.Disc(Iron, middle, Vector3.UnitY, 0.42f, 16);
                // Raised by 0.003, or the two discs would flicker in the same plane.
                mesh.Disc(Iron.Shaded(0.82f), middle + new Vector3(0f, 0.003f, 0f), Vector3.UnitY, 0.34f, 16);
            }
        });
    }

    private void Quad(Street street, float from, float to, float left, float right, Paint paint, float lift = Lift)
    {
        Vector3 a = On(street, from, left, lift), b = On(street, from, right, lift), c = On(street, to, right, lift), d = On(street, to, left, lift);
        add(street.Line.At((from + to) / 2f), mesh =>
        {
            // White and worn paint shows at middle distance too; patches and polished tar need a
            // near mesh. Another paint is drawn only near unless it is named here.
            if (!mesh.Far && (mesh.Near || paint == White || paint == Worn))
            {
                mesh.Quad(paint, a, b, c, d, 1.5f);
            }
        });
    }

    private Vector3 On(Street street, float at, float side, float lift = Lift)
    {
        // Height is sampled at the point itself, so a mark follows the ground at its corners but
        // stays flat between them.
        Vector2 p = street.Line.At(at) + street.Line.Right(at) * side;
        return new Vector3(p.X, layout.Land.Heights.Sample(p) + lift, p.Y);
    }
}
